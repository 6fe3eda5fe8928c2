/*
 * Lays out the arteries and veins that follow the ribs, and the arteries of the loins, as trees of
 * curves, with a separate tree and id for each side. The great vessels keep their true places,
 * while most other places are given for the left and mirrored by OnSide. A vessel first gets a way
 * from its great vessel past the vertebra; RibVessel then adds points from the curve below the
 * rib. Ribs count from 0, so a rib belongs to the vertebra NeckVertebrae + rib.
 */
#include "authoring/drawing/body/RibVessels.h"

#include "authoring/drawing/body/Chest.h"
#include "authoring/drawing/body/GreatVessels.h"
#include "authoring/drawing/body/Spine.h"
#include "authoring/drawing/body/VesselTables.h"

namespace Drawing {

namespace {

constexpr float Exactness = 0.6f; // of what lies hidden along the ribs

constexpr int FirstRib = 1; // the one above it is served from the neck
constexpr float BesideSpine = 2.15f;

// Larger z lies farther to the front, so whatever is subtracted from this value leads backwards
// along the vertebra.
float FrontOf(int vertebra) {
    return SpineAt(VertebraHeights()[std::size_t(vertebra)]).z + FrontOfVertebra(vertebra);
}

vec3 OnSide(vec3 left, float side) { return left * vec3(side, 1, 1); }

std::string IdOf(std::string_view left, std::string_view right, int number, float side) {
    return PartId(side > 0 ? left : right, number);
}

/// From a great vessel around the vertebra's body, on the left (1) or the right (-1).
std::vector<vec3> AroundVertebra(int vertebra, vec3 start, float side) {
    const float height = VertebraHeights()[std::size_t(vertebra)] - 0.3f, front = FrontOf(vertebra);
    std::vector<vec3> way{start};
    // A start near the middle or on the other side needs a place before the bone, or the way would
    // cut through it. With start.x = 1, side 1 goes straight on, while side -1 gives -1 and passes
    // x = 0 first.
    if (start.x * side < 0.3f)
        way.push_back(vec3(0, mix(start.y, height, 0.4f), front + 0.15f));
    way.push_back(OnSide({1.5f, mix(start.y, height, 0.75f), front - 0.45f}, side));
    way.push_back(OnSide({BesideSpine, height, front - 2.0f}, side));
    return way;
}

// The way must already lie on its own side, since only the points from the rib are mirrored here.
Curve RibVessel(int rib, const std::vector<vec3>& way, float distance, float thickness, float side) {
    Curve course;
    for (const vec3& place : way)
        course.points.push_back(vec4(place, thickness));
    const Curve below = BelowRib(CourseOfRib(rib), distance, thickness, 0.04f);
    // Number 0 is left out, then every second point is taken: of five points, 1 and 3. This leaves
    // room for a smooth bend from the spine into the groove.
    for (std::size_t i = 1; i < below.points.size(); i += 2) { // in the groove on the rib's inner side
        const vec3 place(below.points[i]), inside = place - OutOfChest(place) * 0.2f;
        course.points.push_back(vec4(OnSide(inside, side), below.points[i].w));
    }
    return course;
}

/// Where the veins beside the spine, into which those of the ribs flow, come nearest to this place.
vec3 OnAzygosVeins(vec3 place) {
    // Sampled once, on the first call, and kept; each branch gives 101 places, both ends included.
    static const std::vector<vec3> courses = [] {
        std::vector<vec3> all;
        for (const VesselTree& vein : TreesOf(ChestVeins(), Tissue::Vein)) {
            if (vein.id != "05330030" && vein.id != "05330050" && vein.id != "05330060")
                continue;
            for (const Curve& branch : vein.branches) {
                constexpr int Pieces = 100;
                for (int i = 0; i <= Pieces; ++i)
                    all.push_back(vec3(branch.At(float(i) / Pieces)));
            }
        }
        return all;
    }();
    // The result is a sample, not the exact nearest point. At least one of the three ids must be
    // among the chest's veins, as an empty list has no element to return.
    return *std::ranges::min_element(courses, {}, [&](vec3 on) { return length(on - place); });
}

/// Four on each side, between the transverse processes to the muscles of back and belly.
VesselTree ArteriesOfLoins(float side) {
    VesselTree tree{IdOf("0442", "0441", 40, side), Tissue::Artery, Sides::One, {}};
    // The lowest vertebra is left out, so there is one pair fewer than LoinVertebrae.
    for (int i = AllVertebrae - LoinVertebrae; i + 1 < AllVertebrae; ++i) {
        const float height = VertebraHeights()[std::size_t(i)], front = FrontOf(i);
        std::vector<vec3> way = AroundVertebra(i, AortaAt(height), side);
        const vec3 onwards[] = {{2.7f, height - 1.2f, front - 3.6f},
                                {4.2f, height - 2.0f, front - 4.6f},
                                {6.6f, height - 2.3f, front - 4.8f},
                                {9.0f, height - 2.6f, front - 4.0f}};
        for (const vec3& place : onwards)
            way.push_back(OnSide(place, side));
        Curve course;
        // The size is read before the point is added, so the share runs from 0 to 7/8 for eight
        // points, and the thickness from 0.13 to about 0.05.
        for (const vec3& place : way)
            course.points.push_back(vec4(place, mix(0.13f, 0.04f, float(course.points.size()) / 8)));
        const vec3 back[] = {{2.5f, height - 1.9f, front - 5.4f}, {2.2f, height - 2.6f, front - 7.4f}};
        // It starts at a place that the main course passes through, so the two stay connected.
        Curve twig{{vec4(OnSide(onwards[0], side), 0.07f)}};
        for (const vec3& place : back)
            twig.points.push_back(vec4(OnSide(place, side), 0.04f));
        tree.branches.push_back(std::move(course));
        tree.branches.push_back(std::move(twig));
    }
    return tree;
}

} // namespace

std::vector<VesselTree> ArteriesOfTrunkWall() {
    constexpr float TopOfAorta = 136.6f, FromNeck = 142.4f;
    std::vector<VesselTree> trees;
    for (const float side : {1.0f, -1.0f}) {
        for (int rib = FirstRib; rib < RibPairs; ++rib) {
            const int vertebra = NeckVertebrae + rib;
            const float height = VertebraHeights()[std::size_t(vertebra)];
            const bool isLast = rib + 1 == RibPairs;
            // Vertebrae above the aorta's top all start from its top and climb: at height 140 the
            // start is taken at 136.6, and the way rises to 139.7 beside the spine.
            const std::vector<vec3> way =
                rib == FirstRib ? std::vector{OnSide({4.6f, FromNeck, -6.1f}, side)}
                                : AroundVertebra(vertebra, AortaAt(min(height, TopOfAorta)), side);
            trees.push_back(
                {isLast ? IdOf("0442", "0441", 50, side) : IdOf("0432", "0431", 110 + rib * 10, side),
                 Tissue::Artery,
                 Sides::One,
                 {RibVessel(rib, way, 1.1f, 0.115f, side)},
                 Exactness,
                 {},
                 Bones::Through});
        }
        trees.push_back(ArteriesOfLoins(side));
    }
    return trees;
}

std::vector<VesselTree> VeinsOfRibs() {
    std::vector<VesselTree> trees;
    for (const float side : {1.0f, -1.0f}) {
        // The last rib gets an artery above but no vein here.
        for (int rib = FirstRib; rib + 1 < RibPairs; ++rib) {
            const int vertebra = NeckVertebrae + rib;
            const float height = VertebraHeights()[std::size_t(vertebra)], front = FrontOf(vertebra);
            // Beside the spine this is 0.4 above the artery of the same rib, which runs at height
            // - 0.3; along the rib the smaller distance, 0.8 against 1.1, keeps them apart too.
            const vec3 besideSpine = OnSide({BesideSpine + 0.05f, height + 0.1f, front - 2.1f}, side);
            const std::vector<vec3> way{OnAzygosVeins(besideSpine), besideSpine};
            trees.push_back({IdOf("0532", "0531", 110 + rib * 10, side),
                             Tissue::Vein,
                             Sides::One,
                             {RibVessel(rib, way, 0.8f, 0.15f, side)},
                             Exactness,
                             {},
                             Bones::Through});
        }
    }
    return trees;
}

} // namespace Drawing
