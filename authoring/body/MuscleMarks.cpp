/*
 * Moves the marks on a bone to where its muscles really touch it. The bone is sampled into places
 * with normals, and each muscle is gathered with its tendons into something that can be asked
 * whether it touches a place. For each named region and each half of the bone, the touching place
 * that is nearest to the mark decides: the mark stays, is shifted there, or is reported as missed.
 * The marks are changed within the division itself, through pointers, so its lists must not grow
 * or shrink meanwhile.
 */
#include "authoring/body/MuscleMarks.h"

#include "authoring/body/AttachedMuscles.h"
#include "authoring/body/Sides.h"

#include <algorithm>
#include <array>
#include <limits>

using namespace Engine;

namespace Content {

namespace {

// Metres. Some muscles are attached by thin ligaments or fasciae.
constexpr float Touching = 0.004f, Farthest = 0.01f;

/// A place on a bone, and where its surface looks to.
struct OnBone {
    // The normal belongs to the whole triangle; all places on it share it.
    Vector3 place, normal;
};

std::vector<OnBone> PlacesOn(const Mesh& mesh) {
    std::vector<OnBone> places;
    const std::vector<std::uint32_t>& corners = mesh.Levels().front().corners;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        const std::array<const MeshVertex*, 3> corner = {
            &mesh.Vertices()[corners[i]], &mesh.Vertices()[corners[i + 1]], &mesh.Vertices()[corners[i + 2]]};
        // The small addend keeps normals that cancel each other out from giving a zero vector,
        // which can't be normalized.
        const Vector3 normal =
            glm::normalize(corner[0]->Normal() + corner[1]->Normal() + corner[2]->Normal() + 1e-6f);
        VisitTriangle(corner[0]->position, corner[1]->position, corner[2]->position,
                      [&](const Vector3& place) { places.push_back({place, normal}); });
    }
    return places;
}

/// A muscle and its tendons.
struct Holding {
    const SourceItem* muscle;
    // These point to what Contacts holds, which therefore must outlive this and keep its covers in
    // place while others are fetched.
    std::vector<const Cover*> covers;
    Box extent;

    // The box, widened by the same 4 mm, rules out most places cheaply before the covers are
    // searched.
    bool Touches(const Vector3& place) const {
        return glm::all(glm::greaterThan(place, extent.low - Touching)) &&
               glm::all(glm::lessThan(place, extent.high + Touching)) &&
               std::ranges::any_of(covers,
                                   [&](const Cover* cover) { return cover->HasWithin(place, Touching); });
    }
};

Holding HoldingOf(const SourceItem& muscle, Contacts& contacts) {
    Holding holding{&muscle, {&contacts.CoverOf(muscle)}, contacts.ExtentOf(muscle)};
    for (const SourceItem* tendon : contacts.TendonsOf(muscle)) {
        holding.covers.push_back(&contacts.CoverOf(*tendon));
        // The box has to grow with each tendon, else Touches would turn down places that just the
        // tendon reaches.
        holding.extent.Add(contacts.ExtentOf(*tendon));
    }
    return holding;
}

/// How far a mark with these places would have to go. The other side of a thin bone is far away.
float Beyond(const std::vector<RegionPlace*>& mark, const OnBone& on, float scale) {
    // A normal up to about 66 degrees off costs nothing. One at a right angle adds 0.03 * 0.4 = 12
    // mm, more than Farthest, and one that looks the opposite way adds 42 mm.
    constexpr float Around = 0.03f, StillThere = 0.4f; // the second is a cosine
    float least = std::numeric_limits<float>::max();
    for (const RegionPlace* place : mark) {
        const float distance = glm::distance(NearestOnLine(on.place, place->from, place->to), on.place);
        // A facing of zero length means that the place looks nowhere in particular, so normals
        // don't count for it.
        const bool isFacing = glm::length(place->facing) > 0;
        const float aside =
            isFacing ? std::max(StillThere - glm::dot(glm::normalize(place->facing), on.normal), 0.0f) : 0;
        // The reach is a share of the bone's longest side. On a bone of 0.4 m, a reach of 0.02
        // covers 8 mm, so a place 12 mm away lies 4 mm beyond. The best place of the mark counts.
        least = std::min(least, std::max(distance - place->reach * scale, 0.0f) + Around * aside);
    }
    return least;
}

// Moves the whole mark by one vector, so that it keeps its shape and its closest line passes
// through the middle of the touched area.
void Shift(const std::vector<RegionPlace*>& mark, const OnBone& nearest, const Holding& holding,
           const std::vector<OnBone>& bone, float scale) {
    const auto beside = [&](const RegionPlace* place) {
        return glm::distance(NearestOnLine(nearest.place, place->from, place->to), nearest.place);
    };
    const RegionPlace& closest = **std::ranges::min_element(mark, {}, beside);
    // At least 3 mm, so that a mark with hardly any reach still averages over some area.
    const float around = std::max(closest.reach * scale, 0.003f);
    OnBone middle{Vector3(0), Vector3(0)};
    float count = 0;
    for (const OnBone& on : bone) { // not only the edge of where it touches
        // The nearest place passes these tests itself, so the count is at least 1 and the division
        // below holds. The normals keep out the other side of a thin bone.
        if (glm::distance(on.place, nearest.place) < around && glm::dot(on.normal, nearest.normal) > 0 &&
            holding.Touches(on.place)) {
            middle.place += on.place;
            middle.normal += on.normal;
            ++count;
        }
    }
    middle.place /= count;
    const Vector3 way = middle.place - NearestOnLine(middle.place, closest.from, closest.to);
    for (RegionPlace* place : mark) {
        place->from += way;
        place->to += way;
        // Each normal summed lies within a right angle of the nearest one, so they can't cancel
        // out. Places without a facing stay without.
        if (glm::length(place->facing) > 0)
            place->facing = glm::normalize(middle.normal);
    }
}

/// -1 and 1 for the halves of a bone in the middle of the body, else 0.
int HalfOf(const Vector3& place, const SourceItem& bone, const Box& extent) {
    // A share of the bone's width. On one 100 mm wide, a place 4 mm from the middle gives 0, and
    // one 6 mm from it gives -1 or 1.
    constexpr float InMiddle = 0.05f;
    const float aside = (place.x - extent.Center().x) / extent.Size().x;
    return bone.id[SidePlace] != Midline || std::abs(aside) < InMiddle ? 0 : aside < 0 ? -1 : 1;
}

} // namespace

std::vector<MissedMark> GoToMuscles(Division& division, const SourceItem& bone, const Mesh& mesh,
                                    Contacts& contacts) {
    const Box extent = mesh.Extent();
    const Vector3 size = extent.Size();
    const float scale = std::max({size.x, size.y, size.z});
    const std::vector<OnBone> places = PlacesOn(mesh);
    std::vector<MissedMark> missed;
    for (std::size_t i = 0; i < division.regions.size(); ++i) {
        if (division.regions[i].name.empty())
            continue;
        std::vector<Holding> muscles;
        for (const SourceItem* muscle : MusclesOf(division.regions[i], contacts.Source())) {
            if (AreOnOneSide(*muscle, bone))
                muscles.push_back(HoldingOf(*muscle, contacts));
        }
        // The halves are moved apart from each other: a muscle on the left must not drag the mark
        // on the right along.
        for (const int half : {-1, 0, 1}) {
            std::vector<RegionPlace*> mark;
            // Regions and places are parallel lists: the same index means the same region.
            for (RegionPlace& place : division.places[i].places) {
                if (HalfOf((place.from + place.to) / 2.0f, bone, extent) == half)
                    mark.push_back(&place);
            }
            float least = std::numeric_limits<float>::max();
            const OnBone* nearest = nullptr;
            const Holding* holding = nullptr;
            for (const Holding& muscle : muscles) {
                // A muscle in the middle of the body may serve either half, and a mark in the
                // middle may go to a muscle of any side.
                const bool isOfSide = muscle.muscle->id[SidePlace] == Midline || half == 0 ||
                                      HalfOf(muscle.extent.Center(), bone, extent) == half;
                for (const OnBone& on : places) {
                    // Giving back the least so far makes the comparison below fail, which skips
                    // this place. The distance is asked first, so that Touches, which costs more,
                    // runs just for places that would be better.
                    const float beyond = mark.empty() || !isOfSide ? least : Beyond(mark, on, scale);
                    if (beyond < least && muscle.Touches(on.place)) {
                        least = beyond;
                        nearest = &on;
                        holding = &muscle;
                    }
                }
            }
            // With 0 the muscle touches within the mark, which stays. At 6 mm the mark is shifted,
            // at 15 mm it stays and is reported. Where no muscle touches the bone nothing happens.
            // A region can be reported once for each half.
            if (nearest && least > Farthest)
                missed.push_back({holding->muscle, least});
            else if (nearest && least > 0)
                Shift(mark, *nearest, *holding, places, scale);
        }
    }
    return missed;
}

} // namespace Content
