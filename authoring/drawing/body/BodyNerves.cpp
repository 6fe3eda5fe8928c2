#include "authoring/drawing/body/BodyNerves.h"

#include "authoring/drawing/body/BetweenMuscles.h"
#include "authoring/drawing/body/FingerBranches.h"
#include "authoring/drawing/body/SpinalNerves.h"
#include "authoring/drawing/body/VesselTables.h"

namespace Drawing {

Parts MakeBodyNerves() {
    std::vector<VesselTree> trees = NervesOfSpine();
    std::ranges::move(SympatheticTrunks(), std::back_inserter(trees));
    for (const auto table : {Plexuses, ArmNerves, LegNerves})
        std::ranges::move(TreesOf(table(), Tissue::Nerve), std::back_inserter(trees));
    LayBetweenMuscles(trees);
    for (VesselTree& tree : trees) {
        const auto add = [&](int firstFinger, int lastFinger) {
            std::ranges::move(AlongFingers(firstFinger, lastFinger, 0.5f, 0.05f),
                              std::back_inserter(tree.branches));
        };
        if (tree.id == "07220320" || tree.id == "07210320") // the phrenic nerves
            KeepBesideOrgans(tree);
        if (tree.id == "07620040") // the median nerve
            add(0, 2);
        if (tree.id == "07620050") // the ulnar nerve
            add(3, 4);
    }
    return MakeTrees(trees);
}

} // namespace Drawing
