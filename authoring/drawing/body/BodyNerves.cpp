#include "authoring/drawing/body/BodyNerves.h"

#include "authoring/drawing/body/BetweenMuscles.h"
#include "authoring/drawing/body/FingerBranches.h"
#include "authoring/drawing/body/SpinalNerves.h"
#include "authoring/drawing/body/VesselTables.h"

namespace Drawing {

namespace {

/// Along the sides of fingers, as `AlongFingers` counts them, from where the palm's branches end.
void AddToFingers(VesselTree& nerve, int firstSide, int lastSide) {
    std::vector<Curve> branches = AlongFingers(firstSide, lastSide, 0.5f, 0.05f);
    for (Curve& branch : branches) {
        vec4& start = branch.points.front();
        const auto away = [&](const Curve& other) { return length(vec3(other.points.back()) - vec3(start)); };
        const Curve& nearest = *std::ranges::min_element(nerve.branches, {}, away);
        start = vec4(vec3(nearest.points.back()), start.w);
    }
    std::ranges::move(branches, std::back_inserter(nerve.branches));
}

} // namespace

Parts MakeBodyNerves() {
    std::vector<VesselTree> trees = NervesOfSpine();
    std::ranges::move(SympatheticTrunks(), std::back_inserter(trees));
    for (const auto table : {Plexuses, ArmNerves, LegNerves})
        std::ranges::move(TreesOf(table(), Tissue::Nerve), std::back_inserter(trees));
    LayBetweenMuscles(trees);
    for (VesselTree& tree : trees) {
        if (tree.id == "07220320" || tree.id == "07210320") // the phrenic nerves
            KeepBesideOrgans(tree);
        if (tree.id == "07620040") // the median nerve, as far as the middle of the ring finger
            AddToFingers(tree, 0, 6);
        if (tree.id == "07620050") // the ulnar nerve
            AddToFingers(tree, 7, 9);
    }
    return MakeTrees(trees);
}

} // namespace Drawing
