/*
 * Gathers the body's arteries and veins as trees of curves, bends these to fit their surroundings
 * and turns them into parts. Tables give the rough courses. Later steps find a tree by its id
 * through TreeOf and add branches or correct points, so the two lists in MakeVessels are what the
 * steps share. Their order matters: courses are laid between muscles before veins are drawn beside
 * arteries, and twigs come once the branches are there. MakeTrees then makes the parts and
 * collects the courses, which the great vessels need.
 */
#include "authoring/drawing/body/Vessels.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/BetweenMuscles.h"
#include "authoring/drawing/body/CompanionVeins.h"
#include "authoring/drawing/body/FingerBranches.h"
#include "authoring/drawing/body/GreatVessels.h"
#include "authoring/drawing/body/HeartVessels.h"
#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/LowerBrain.h"
#include "authoring/drawing/body/LymphNodes.h"
#include "authoring/drawing/body/Mesentery.h"
#include "authoring/drawing/body/RibVessels.h"
#include "authoring/drawing/body/VesselTables.h"
#include "authoring/drawing/shapes/Noise.h"

#include <string_view>

namespace Drawing {

namespace {

using Table = std::span<const Vessel> (*)();

// The order counts: MakeTrees lets a vessel grow out of one drawn before it, so the tables of the
// trunk stand before those of arm and leg.
constexpr Table ArteryTables[] = {HeadArteries,   ChestArteries, BellyArteries,
                                  PelvisArteries, ArmArteries,   LegArteries};
constexpr Table VeinTables[] = {HeadVeins, ChestVeins, BellyVeins, ArmVeins, LegVeins};

/// They run to the bowel.
constexpr std::string_view OfBowel[] = {"04430020", "04430030", "04430070", "04430080",
                                        "04430090", "04430110", "04430120", "04430130",
                                        "04430140", "05430030", "05430040"};

// One row asks for veins along a part of an artery. The strings are ids that MakeVessels looks up
// with TreeOf. It unpacks the fields by position, so their order has to match there.
struct Companions {
    const char *veins, *artery;
    float from, to; // parts of the artery's way
    float radius;
    const char* trunk = nullptr; // which ends where they begin
};

// The fourth row, for example, lays "05720050" beside "04720040" from 0.11 to 0.88 of its way,
// with radius 0.2, and ends it at "05720010". Artery and trunk must already have a branch when the
// rows are worked through, since their first one is read.
constexpr Companions VeinsBesideArteries[] = {
    {"05620010", "04620010", 0.38f, 1, 0.17f},
    {"05620060", "04620020", 0, 0.68f, 0.11f},
    {"05620070", "04620030", 0, 0.75f, 0.11f},
    {"05720050", "04720040", 0.11f, 0.88f, 0.2f, "05720010"},
    {"05720040", "04720030", 0.05f, 0.95f, 0.16f, "05720010"},
    {"05720080", "04720080", 0.02f, 0.75f, 0.16f},
};

// Calls the table functions in turn and joins what the TreesOf for a single table makes of them,
// keeping the order of the tables.
std::vector<VesselTree> TreesOf(std::span<const Table> tables, Tissue tissue) {
    std::vector<VesselTree> trees;
    for (const Table table : tables)
        std::ranges::move(TreesOf(table(), tissue), std::back_inserter(trees));
    return trees;
}

// Gives the first tree with this id, or appends one for both sides. Appending may move the whole
// vector, so a reference got earlier holds only as long as no tree is added. Whoever reads
// branches.front() needs an id that is already there, since a new tree has no branches.
VesselTree& TreeOf(std::vector<VesselTree>& trees, std::string_view id, Tissue tissue) {
    const auto found = std::ranges::find(trees, id, &VesselTree::id);
    return found != trees.end() ? *found : trees.emplace_back(std::string(id), tissue, Sides::Both);
}

void Add(std::vector<VesselTree>& trees, std::vector<VesselTree> more) {
    std::ranges::move(more, std::back_inserter(trees));
}

void AddBranches(VesselTree& tree, std::vector<Curve> branches) {
    std::ranges::move(branches, std::back_inserter(tree.branches));
}

/// The last part of a vessel, a little thinner. It shows where another begins when the vessel itself is away.
Curve StumpOf(const Curve& vessel, float from) {
    // Five pieces give six points. From 0.84 on they lie at 0.84, 0.872, 0.904 and so on up to 1,
    // and a radius of 0.1 becomes 0.09.
    constexpr int Pieces = 5;
    Curve stump;
    for (int i = 0; i <= Pieces; ++i)
        stump.points.push_back(vessel.At(mix(from, 1.0f, float(i) / Pieces)) * vec4(1, 1, 1, 0.9f));
    return stump;
}

/// What branches off a trunk before the brain stem lies on that and on the cerebellum.
void LayBranchesOnBrain(VesselTree& tree) {
    constexpr int PiecesBetweenPlaces = 4;
    constexpr float Near = 0.6f, Embedded = 0.4f;
    // The first branch is the trunk and stays as it is, so the tree must have one. The loop
    // changes branches but adds none, so this reference holds.
    const Curve& trunk = tree.branches.front();
    for (Curve& branch : std::span(tree.branches).subspan(1)) {
        // More points come first, because they are moved one by one: between two distant ones the
        // curve could still cut through the brain.
        branch = Eased(branch, PiecesBetweenPlaces);
        for (vec4& point : branch.points) {
            const vec3 place = vec3(point) - HeadAt;
            // Points within the trunk stay, so that the branch still begins inside it.
            const bool isInTrunk = Around(vec3(point), trunk, 2 * int(trunk.points.size())) < 0;
            // Points 0.6 or more from the brain stay too. Nearer ones are set 0.6 of their radius
            // from its surface: with a radius of 0.1 the middle lies at 0.06, and the vessel sinks
            // in by 0.04.
            if (!isInTrunk && LowerBrain(place) < Near)
                point = vec4(HeadAt + Onto(LowerBrain, place, (1 - Embedded) * point.w), point.w);
        }
    }
}

/// Whether nothing else runs here.
bool IsFree(const std::vector<VesselTree>& trees, const Curve& own, vec3 end) {
    constexpr float Reach = 0.35f;
    for (const VesselTree& tree : trees) {
        for (const Curve& branch : tree.branches) {
            // The vessel itself is told apart by its address, so `own` must be the element of
            // `trees` and not a copy. A copy would meet its original here and not count as free.
            if (&branch != &own && Around(end, branch, 2 * int(branch.points.size())) < Reach)
                return false;
        }
    }
    return true;
}

/// In belly and pelvis one often sees vessels without what they serve: there they part into twigs and thin
/// out instead of breaking off.
void EndInTwigs(std::vector<VesselTree>& trees) {
    constexpr float Thickest = 0.12f, Thinnest = 0.018f; // thicker ones go on elsewhere
    // Twigs are kept aside until the ends are checked. Added at once, they could move the branches
    // that the loop walks over, and IsFree would take them for neighbours.
    std::vector<std::vector<Curve>> twigs(trees.size());
    for (std::size_t i = 0; i < trees.size(); ++i) {
        if (!trees[i].id.starts_with("044") && !trees[i].id.starts_with("045") &&
            !trees[i].id.starts_with("054") && !trees[i].id.starts_with("055"))
            continue;
        for (const Curve& branch : trees[i].branches) {
            const vec4 end = branch.points.back();
            // An end of radius 0.12 still gets twigs, one of 0.13 doesn't. Nor does one that
            // reaches another branch, as where vessels join.
            if (end.w > Thickest || !IsFree(trees, branch, vec3(end)))
                continue;
            // Grows by two with every end that gets twigs, so that the ends of one tree draw
            // different random numbers.
            const int seed = int(twigs[i].size());
            const vec3 along = branch.Direction(1);
            const vec3 any(Random(seed, 0, 1) - 0.5f, Random(seed, 0, 2) - 0.5f, Random(seed, 0, 3) - 0.5f);
            // The cross product makes a random direction one that is square to the course. The two
            // twigs use it with opposite signs and so part to both sides.
            const vec3 aside = normalize(cross(along, any));
            for (const float side : {-1.0f, 1.0f}) {
                // Thicker ends get longer twigs: a radius of 0.1 gives 1.0 and up to 0.5 more,
                // drawn separately for the two sides.
                const float reach = 0.6f + 4 * end.w + 0.5f * Random(seed, int(side), 4);
                const auto at = [&](float forwards, float beside, float radius) {
                    return vec4(vec3(end) + reach * (along * forwards + aside * side * beside), radius);
                };
                // With an end radius of 0.1, a twig thins from 0.08 over about 0.051 to 0.018.
                twigs[i].push_back({{at(0, 0, 0.8f * end.w), at(0.4f, 0.2f, mix(end.w, Thinnest, 0.6f)),
                                     at(1, 0.38f, Thinnest)}});
            }
        }
    }
    for (std::size_t i = 0; i < trees.size(); ++i)
        AddBranches(trees[i], std::move(twigs[i]));
}

} // namespace

Parts MakeVessels() {
    std::vector<VesselTree> arteries = TreesOf(ArteryTables, Tissue::Artery),
                            veins = TreesOf(VeinTables, Tissue::Vein);
    // Larger numbers lie deeper. The arteries of the dura, at 0.80, stay just outside those of the
    // brain, at 0.82.
    constexpr float Furrow = 0.56f, InnerFace = 0.80f, Brain = 0.82f; // from the outer face of the braincase
    std::vector<VesselTree> ofBrain = TreesInSkull(BrainArteries(), Tissue::Artery, Brain);
    for (VesselTree& tree : ofBrain)
        tree.exactness = 2;
    // This points into ofBrain, whose trees are moved away below, so the work on the basilar tree
    // has to be done before that.
    VesselTree& basilar = TreeOf(ofBrain, "04130010", Tissue::Artery);
    LayBranchesOnBrain(basilar);
    // The branches are laid on the brain before they are mirrored, so both sides come out alike.
    // They are copied first, because push_back may move the vector they stand in. The trunk is
    // left out, as it needs no second one.
    const std::vector<Curve> ofLeft(basilar.branches.begin() + 1, basilar.branches.end());
    for (const Curve& branch : ofLeft)
        basilar.branches.push_back(branch.Mirrored());
    Add(arteries, std::move(ofBrain));
    LayBranchesOnBrain(TreeOf(arteries, "04220050", Tissue::Artery));
    Add(arteries, ArteriesOfTrunkWall());
    Add(veins, TreesInSkull(DuralSinuses(), Tissue::Vein, Furrow));
    Add(veins, VeinsOfRibs());
    LayBetweenMuscles(arteries);
    LayBetweenMuscles(veins);
    // Comes after LayBetweenMuscles, so that the veins follow the arteries' corrected courses and
    // not the rough ones of the tables.
    for (const auto& [id, artery, from, to, radius, trunk] : VeinsBesideArteries) {
        const Curve& course = TreeOf(arteries, artery, Tissue::Artery).branches.front();
        const Curve* into = trunk ? &TreeOf(veins, trunk, Tissue::Vein).branches.front() : nullptr;
        // Made before the vein's own tree is looked up: that may add a tree to `veins`, and `into`
        // would then point to memory no longer in use.
        std::vector<Curve> companions = CompanionVeins(course, from, to, radius, into);
        AddBranches(TreeOf(veins, id, Tissue::Vein), std::move(companions));
    }
    // The superficial arch of the palm serves the fingers, the deep one the thumb.
    AddBranches(TreeOf(arteries, "04620050", Tissue::Artery), AlongFingers(2, 9, 0.3f, 0.055f));
    AddBranches(TreeOf(arteries, "04620060", Tissue::Artery), AlongFingers(0, 1, 0.3f, 0.055f));
    // The veins take the whole range from 0 to 9, which the two arches of the arteries share as 2
    // to 9 and 0 to 1.
    AddBranches(TreeOf(veins, "05620050", Tissue::Vein), AlongFingers(0, 9, -0.45f, 0.06f));

    const Curve trunkOfBowel = TreeOf(arteries, "04430020", Tissue::Artery).branches.front();
    arteries.push_back({"04430070", Tissue::Artery, Sides::One, MesentericArches(trunkOfBowel, 0.09f)});

    const Curve carotid = StumpOf(TreeOf(arteries, "04220010", Tissue::Artery).branches.front(), 0.84f);
    const std::vector<Curve>& ofVertebral = TreeOf(arteries, "04220050", Tissue::Artery).branches;
    // The last 0.16 of the vertebral artery, thinned, and after it the tree's other branches at
    // full length.
    std::vector<Curve> intoBasilar{StumpOf(ofVertebral.front(), 0.84f)};
    std::copy(ofVertebral.begin() + 1, ofVertebral.end(), std::back_inserter(intoBasilar));
    TreeOf(arteries, "04120010", Tissue::Artery).stumps = {carotid};
    for (const Curve& stump : intoBasilar) {
        std::vector<Curve>& stumps = TreeOf(arteries, "04130010", Tissue::Artery).stumps;
        // Each goes in twice, as drawn and mirrored, since the basilar tree receives vessels from
        // both sides.
        stumps.insert(stumps.end(), {stump, stump.Mirrored()});
    }

    // Both vertebral arteries flow into it, so it is there before them.
    std::ranges::rotate(arteries, std::ranges::find(arteries, "04130010", &VesselTree::id));

    for (const char* ofDiaphragm : {"04420060", "04410060"})
        KeepBesideOrgans(TreeOf(arteries, ofDiaphragm, Tissue::Artery));
    for (const char* besideSpine : {"05330030", "05330060"})
        KeepBesideOrgans(TreeOf(veins, besideSpine, Tissue::Vein));

    TreeOf(arteries, "04430050", Tissue::Artery).exactness = 3; // the splenic artery winds

    // Comes after the last branches are added, because IsFree has to see them, and before the
    // bowel's vessels are moved, so that their twigs move along. Arteries and veins are checked
    // apart: a vein close by doesn't keep an artery from getting twigs.
    EndInTwigs(arteries);
    EndInTwigs(veins);
    for (std::vector<VesselTree>* trees : {&arteries, &veins}) {
        for (VesselTree& tree : *trees) {
            if (std::ranges::find(OfBowel, tree.id) == std::end(OfBowel))
                continue;
            for (Curve& branch : tree.branches) {
                for (vec4& point : branch.points)
                    point = vec4(HeldByMuscles(vec3(point)), point.w);
            }
        }
    }

    // The fourth digit of the ids tells the side: "04410010" is on the right, "04420010" on the
    // left.
    for (const bool isRight : {false, true}) {
        VesselTree &artery = TreeOf(arteries, isRight ? "04410010" : "04420010", Tissue::Artery),
                   &vein = TreeOf(veins, isRight ? "05410010" : "05420010", Tissue::Vein);
        artery.nodes = VesselsInKidney(Tissue::Artery, isRight);
        vein.nodes = VesselsInKidney(Tissue::Vein, isRight);
        artery.exactness = vein.exactness = 2.5f;
    }

    std::vector<Curve> courses;
    // Close to the brain's arteries, but with the dura between: they join none of those.
    const std::vector<VesselTree> ofDura = TreesInSkull(MeningealArteries(), Tissue::Artery, InnerFace);
    // Braced lists are evaluated from left to right, so `courses` gets those of arteries, dura and
    // veins in this order and is complete before MakeGreatVessels reads it.
    const Parts trees[] = {MakeTrees(arteries, &courses, FromWallOfAorta), MakeTrees(ofDura, &courses),
                           MakeTrees(veins, &courses, FromWallsOfVenaeCavae)};
    Parts parts = MakeGreatVessels(courses);
    Append(parts, MakeHeartVessels());
    for (const Parts& tree : trees)
        Append(parts, tree);
    Append(parts, MakeLymphNodes());
    return parts;
}

} // namespace Drawing
