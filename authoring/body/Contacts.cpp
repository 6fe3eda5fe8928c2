/*
 * Decides whether two items of a body meet by comparing places sampled over their surfaces. Meet
 * first cuts the search down to the box that both share, then asks the other item's Cover for a
 * place within the gap, and the public tests differ in the gap and in the condition they add.
 * Covers and tendon lists are made when first asked for and then kept by item id, so repeated
 * questions cost little.
 */
#include "authoring/body/Contacts.h"

#include "authoring/body/Sides.h"
#include "authoring/body/Surfaces.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Content {

namespace {

// Compares how far the middle of the near places lies from `place` with their spread along the
// longest way. On a straight strand with a reach of 10 mm the limit is passed about 4 mm before
// its end; halfway along, the middle lies at `place` itself and the result is false.
bool RunsToOneSide(const Cover& cover, const Vector3& place, float reach) {
    Vector3 middle(0);
    glm::mat3 spread(0);
    float count = 0;
    // Returning false keeps Visit going, so that all places in reach are counted.
    cover.Visit(place, reach, [&](const Vector3& near) {
        const Vector3 way = near - place;
        middle += way;
        spread += glm::outerProduct(way, way);
        ++count;
        return false;
    });
    if (count == 0)
        return false;
    middle /= count;
    spread = spread / count - glm::outerProduct(middle, middle);
    Vector3 along = spread * Vector3(1, 0.9f, 0.8f); // turns towards the longest way
    // Repeated multiplication leaves `along` as long as the variance in its direction, so the
    // square root of its length below is a standard deviation.
    for (int i = 0; i < 20; ++i)
        along = spread * glm::normalize(along);
    constexpr float Aside = 0.7f; // of the spread; 1.7 at a straight one's very end
    return std::abs(glm::dot(middle, glm::normalize(along))) > Aside * std::sqrt(glm::length(along));
}

/// At an end, what is near lies on one side.
bool IsEnd(const Cover& cover, const Vector3& place) {
    constexpr float OfThin = 0.01f, OfThick = 0.025f;
    return RunsToOneSide(cover, place, OfThin) || RunsToOneSide(cover, place, OfThick);
}

} // namespace

const Cover& Contacts::CoverOf(const SourceItem& item) {
    // References into a std::map stay valid when others are added. Meet needs that, as its
    // condition may ask for covers while it holds one.
    auto found = _covers.find(item.id);
    if (found == _covers.end())
        found = _covers.emplace(item.id, Cover(ShapesOf(item.id, _shapes))).first;
    return found->second;
}

Box Contacts::ExtentOf(const SourceItem& item) const {
    Box extent;
    for (const MeshRef& mesh : ShapesOf(item.id, _shapes))
        extent.Add(mesh->Extent());
    return extent;
}

bool Contacts::Meet(const SourceItem& one, const SourceItem& other, float gap,
                    const std::function<bool(const Vector3&)>& condition) {
    const Box a = ExtentOf(one), b = ExtentOf(other);
    // Example: one ends at x = 0.100, the other begins at 0.103. With a gap of 0.005 the box runs
    // from 0.098 to 0.105. Any place of `one` within the gap of the other lies inside, so no hit
    // is lost.
    const Vector3 low = glm::max(a.low, b.low) - gap, high = glm::min(a.high, b.high) + gap;
    if (glm::any(glm::greaterThan(low, high)))
        return false;
    const Cover& there = CoverOf(other);
    return std::ranges::any_of(CoverOf(one).Places(), [&](const Vector3& place) {
        return glm::all(glm::greaterThanEqual(place, low)) && glm::all(glm::lessThanEqual(place, high)) &&
               there.HasWithin(place, gap) && condition(place);
    });
}

bool Contacts::Touch(const SourceItem& one, const SourceItem& other, float gap) {
    return Meet(one, other, gap, [](const Vector3&) { return true; });
}

bool Contacts::TouchAtEnd(const SourceItem& one, const SourceItem& other) {
    constexpr float Gap = 0.002f;
    return Meet(one, other, Gap, [&](const Vector3& place) {
        return IsEnd(CoverOf(one), place) || IsEnd(CoverOf(other), place);
    });
}

const std::vector<const SourceItem*>& Contacts::TendonsOf(const SourceItem& muscle) {
    // An empty list is kept too, so a muscle without such tendons isn't searched for again.
    const auto [known, isNew] = _tendons.try_emplace(muscle.id);
    if (!isNew)
        return known->second;
    for (const SourceItem& item : Items()) {
        if (item.IsPart() && item.id.starts_with("03") && SurfaceOf(item) == "tendon" &&
            AreOnOneSide(item, muscle) && Touch(muscle, item))
            known->second.push_back(&item);
    }
    return known->second;
}

bool AreOnOneSide(const SourceItem& one, const SourceItem& other) {
    // Both ids must reach as far as SidePlace.
    const char side = one.id[SidePlace], otherSide = other.id[SidePlace];
    return side == otherSide || side == Midline || otherSide == Midline;
}

} // namespace Content
