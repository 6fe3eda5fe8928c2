#include "authoring/body/LooseEnds.h"

#include "authoring/body/AttachedMuscles.h"
#include "authoring/body/Sides.h"
#include "authoring/body/Surfaces.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <string_view>
#include <unordered_map>

using namespace Engine;

namespace Content {

namespace {

/// Places all over a surface, which are found by where they lie.
class Cover {
public:
    explicit Cover(const std::vector<MeshRef>& meshes) {
        for (const MeshRef& mesh : meshes) {
            const std::vector<std::uint32_t>& corners = mesh->Levels().front().corners;
            const auto at = [&](std::size_t corner) { return mesh->Vertices()[corners[corner]].position; };
            for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
                Add(at(i), at(i + 1), at(i + 2));
        }
    }

    const std::vector<Vector3>& Places() const { return _places; }

    /// `visit` hears each place that is no further away than `reach`, until it returns true.
    template <typename Visitor> bool Visit(const Vector3& middle, float reach, const Visitor& visit) const {
        const glm::ivec3 first = CellOf(middle - reach), last = CellOf(middle + reach);
        glm::ivec3 cell;
        for (cell.x = first.x; cell.x <= last.x; ++cell.x) {
            for (cell.y = first.y; cell.y <= last.y; ++cell.y) {
                for (cell.z = first.z; cell.z <= last.z; ++cell.z) {
                    const auto found = _cells.find(KeyOf(cell));
                    if (found != _cells.end() && std::ranges::any_of(found->second, [&](std::uint32_t place) {
                            return glm::distance(_places[place], middle) <= reach && visit(_places[place]);
                        }))
                        return true;
                }
            }
        }
        return false;
    }

private:
    static constexpr float Step = 0.002f, CellSize = 0.005f;

    static glm::ivec3 CellOf(const Vector3& place) { return glm::ivec3(glm::floor(place / CellSize)); }
    static std::uint64_t KeyOf(const glm::ivec3& cell) {
        constexpr int Middle = 1 << 20;
        return std::uint64_t(cell.x + Middle) << 42 | std::uint64_t(cell.y + Middle) << 21 |
               std::uint64_t(cell.z + Middle);
    }

    void Add(const Vector3& a, const Vector3& b, const Vector3& c) {
        const float longest = std::max({glm::distance(a, b), glm::distance(b, c), glm::distance(c, a)});
        const int steps = int(longest / Step) + 1;
        for (int i = 0; i < steps; ++i) {
            for (int j = 0; i + j < steps; ++j) {
                const Vector3 place = a + (b - a) * ((float(i) + 0.33f) / float(steps)) +
                                      (c - a) * ((float(j) + 0.33f) / float(steps));
                _cells[KeyOf(CellOf(place))].push_back(std::uint32_t(_places.size()));
                _places.push_back(place);
            }
        }
    }

    std::vector<Vector3> _places;
    std::unordered_map<std::uint64_t, std::vector<std::uint32_t>> _cells;
};

/// What parts have to do with each other.
class Contacts {
public:
    Contacts(const BodySource& source, const BodyShapes& shapes) : _source(source), _shapes(shapes) {}

    const std::vector<SourceItem>& Items() const { return _source.Items(); }

    bool Touch(const SourceItem& one, const SourceItem& other) {
        constexpr float Gap = 0.005f; // some are attached by thin ligaments or fasciae
        return Meet(one, other, Gap, [](const Vector3&) { return true; });
    }

    /// Where one of them ends, so that those which only cross don't count.
    bool TouchAtEnd(const SourceItem& one, const SourceItem& other) {
        constexpr float Gap = 0.002f;
        return Meet(one, other, Gap, [&](const Vector3& place) {
            return IsEnd(CoverOf(one), place) || IsEnd(CoverOf(other), place);
        });
    }

private:
    const Cover& CoverOf(const SourceItem& item) {
        auto found = _covers.find(item.id);
        if (found == _covers.end())
            found = _covers.emplace(item.id, Cover(ShapesOf(item.id, _shapes))).first;
        return found->second;
    }

    Box ExtentOf(const SourceItem& item) const {
        Box extent;
        for (const MeshRef& mesh : ShapesOf(item.id, _shapes))
            extent.Add(mesh->Extent());
        return extent;
    }

    template <typename Condition>
    bool Meet(const SourceItem& one, const SourceItem& other, float gap, const Condition& condition) {
        const Box a = ExtentOf(one), b = ExtentOf(other);
        const Vector3 low = glm::max(a.low, b.low) - gap, high = glm::min(a.high, b.high) + gap;
        if (glm::any(glm::greaterThan(low, high)))
            return false;
        const Cover& there = CoverOf(other);
        return std::ranges::any_of(CoverOf(one).Places(), [&](const Vector3& place) {
            return glm::all(glm::greaterThanEqual(place, low)) && glm::all(glm::lessThanEqual(place, high)) &&
                   there.Visit(place, gap, [](const Vector3&) { return true; }) && condition(place);
        });
    }

    /// At an end, what is near lies on one side.
    static bool IsEnd(const Cover& cover, const Vector3& place) {
        constexpr float OfThin = 0.01f, OfThick = 0.025f;
        return RunsToOneSide(cover, place, OfThin) || RunsToOneSide(cover, place, OfThick);
    }

    static bool RunsToOneSide(const Cover& cover, const Vector3& place, float reach) {
        Vector3 middle(0);
        glm::mat3 spread(0);
        float count = 0;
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
        for (int i = 0; i < 20; ++i)
            along = spread * glm::normalize(along);
        constexpr float Aside = 0.7f; // of the spread; 1.7 at a straight one's very end
        return std::abs(glm::dot(middle, glm::normalize(along))) > Aside * std::sqrt(glm::length(along));
    }

    const BodySource& _source;
    const BodyShapes& _shapes;
    std::map<std::string, Cover> _covers;
};

bool AreOnOneSide(const SourceItem& one, const SourceItem& other) {
    const char side = one.id[SidePlace], otherSide = other.id[SidePlace];
    return side == otherSide || side == Midline || otherSide == Midline;
}

/// A muscle reaches a bone itself, or by a tendon that is a part of its own.
bool Reaches(const SourceItem& muscle, const SourceItem& bone, Contacts& contacts) {
    return contacts.Touch(muscle, bone) ||
           std::ranges::any_of(contacts.Items(), [&](const SourceItem& tendon) {
               return tendon.IsPart() && tendon.id.starts_with("03") && SurfaceOf(tendon) == "tendon" &&
                      AreOnOneSide(tendon, muscle) && contacts.Touch(tendon, bone) &&
                      contacts.Touch(muscle, tendon);
           });
}

void FindLooseMuscles(const std::vector<DividedPart>& maps, const BodySource& source, Contacts& contacts,
                      std::vector<std::string>& found) {
    for (const DividedPart& map : OfAllParts(maps)) {
        const SourceItem* const bone = FindPart(source, map.part);
        if (map.kind != "Muscle_Attachments" || !bone)
            continue;
        std::set<std::string> seen;
        for (const BodyRegion& attachment : map.regions) {
            if (attachment.name.empty() ||
                !seen.insert(attachment.name.substr(0, attachment.name.find(" ("))).second)
                continue; // origin and insertion on one bone
            const std::vector<const SourceItem*> muscles = MusclesOf(attachment, source);
            for (const char side : {RightSide, LeftSide, Midline}) {
                const auto isHere = [&](const SourceItem* muscle) {
                    return muscle->id[SidePlace] == side && AreOnOneSide(*muscle, *bone);
                };
                const auto first = std::ranges::find_if(muscles, isHere);
                if (first != muscles.end() && std::ranges::none_of(muscles, [&](const SourceItem* muscle) {
                        return isHere(muscle) && Reaches(*muscle, *bone, contacts);
                    }))
                    found.push_back("\"" + (*first)->name + "\" doesn't reach \"" + bone->name + "\"");
            }
        }
    }
}

/// What hangs together with the first ones, which are taken out of the others.
std::vector<const SourceItem*> Network(std::vector<const SourceItem*> network,
                                       std::vector<const SourceItem*>& others, Contacts& contacts) {
    const std::size_t goals = network.size();
    for (std::size_t i = 0; i < network.size(); ++i) {
        const SourceItem& last = *network[i];
        const auto leadsOn = [&](const SourceItem* vessel) {
            const bool isOther = vessel->sex != last.sex && vessel->sex != "Both" && last.sex != "Both";
            return !isOther &&
                   (vessel->id.substr(0, 2) == last.id.substr(0, 2) ? contacts.TouchAtEnd(*vessel, last)
                                                                    : contacts.Touch(*vessel, last));
        };
        const auto next =
            std::ranges::stable_partition(others, [&](const SourceItem* vessel) { return !leadsOn(vessel); });
        network.insert(network.end(), next.begin(), next.end());
        others.erase(next.begin(), next.end());
    }
    network.erase(network.begin(), network.begin() + std::ptrdiff_t(goals));
    return network;
}

/// `goals` are surfaces of what they lead to.
void FindLooseVessels(std::string_view system, const std::set<std::string>& goals, const BodySource& source,
                      Contacts& contacts, std::vector<std::string>& found) {
    std::vector<const SourceItem*> ends, loose;
    for (const SourceItem& item : source.Items()) {
        if (item.IsPart() && item.id.starts_with(system))
            loose.push_back(&item);
        else if (item.IsPart() && goals.contains(SurfaceOf(item)))
            ends.push_back(&item);
    }
    if (ends.empty())
        return;
    Network(ends, loose, contacts);
    while (!loose.empty()) { // where a trunk has parted, all behind it have
        const SourceItem& first = *loose.front();
        loose.erase(loose.begin());
        const std::size_t others = Network({&first}, loose, contacts).size();
        found.push_back("\"" + first.name + "\"" +
                        (others == 0 ? " doesn't" : " and " + std::to_string(others) + " beside it don't") +
                        " lead to the heart");
    }
}

} // namespace

std::vector<std::string> FindLooseEnds(const std::vector<DividedPart>& maps, const BodySource& source,
                                       const BodyShapes& shapes) {
    Contacts contacts(source, shapes);
    std::vector<std::string> found;
    FindLooseMuscles(maps, source, contacts, found);
    FindLooseVessels("04", {"heart"}, source, contacts, found);          // arteries
    FindLooseVessels("05", {"heart", "liver"}, source, contacts, found); // veins
    return found;
}

} // namespace Content
