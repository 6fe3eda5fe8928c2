/*
 * Checks which complaints FindLooseEnds makes about bodies built of plain boxes: muscles that miss
 * the bones their regions are on, and vessels that don't lead to the heart. LooseEndsOf turns the
 * pieces into a body and passes on its source and shapes, together with the divided bones if there
 * are any. Most cases differ by a small shift of one box, so the gaps can be read from the
 * coordinates.
 */
#include "authoring/body/LooseEnds.h"

#include "tests/content/BlockBody.h"

#include <gtest/gtest.h>

using namespace Content;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

Texts LooseEndsOf(const std::vector<Piece>& pieces, const std::vector<DividedPart>& maps = {}) {
    const BlockBody body(pieces);
    return body.source ? FindLooseEnds(maps, *body.source, body.shapes) : Texts();
}

} // namespace

TEST(LooseEnds, AMuscleReachesTheBonesOfItsAttachments) {
    DividedPart femur{"Right femur", "Muscle_Attachments", {}, {}};
    for (const char* name : {"Vastus medialis (origin)", "Triceps surae (insertion)", "Unknown (origin)"})
        femur.regions.push_back({.name = name});
    // This region is named after one muscle but belongs to another piece, the tendon. Regions
    // whose muscle isn't among the pieces bring no complaint: Unknown in all cases, the tendon
    // where it is left out.
    femur.regions[1].muscle = "Achilles tendon";
    const Piece right{"01710190", "Right femur", {0, 0, 0}, {2, 40, 2}},
        left{"01720190", "Left femur", {20, 0, 0}, {22, 40, 2}},
        achilles{"03710010", "Right Achilles tendon", {2, 0, 0}, {3, 9, 1}};
    // The right femur ends at x 2, so the gap is from minus 2: 0.1 counts as attached, 0.4 as in
    // the air, 2 as not reaching.
    const auto vastus = [](float from, float to) {
        return Piece{"03710030", "Right vastus medialis muscle", {from, 5, 0}, {to, 30, 2}};
    };
    // Fills the gap between the bone and a muscle that begins at 4, so that name and layer alone
    // decide whether it connects them.
    const auto vastusOfOtherName = [](const std::string& name) {
        return Piece{"03710040", name, {2.1f, 5, 0}, {4, 30, 2}};
    };
    Piece tendonsAbove = vastusOfOtherName("Right tendons of the thigh");
    tendonsAbove.layer = "4";
    const Texts loose = {"\"Right vastus medialis muscle\" doesn't reach \"Right femur\""},
                inTheAir = {"\"Right vastus medialis muscle\" ends in the air before \"Right femur\""};
    // Spans 1.9 to 2.4, from inside the bone to the muscle's start, and so closes the gap of 0.4.
    const Piece ligament{"02710010", "Right ligament", {1.9f, 20, 0}, {2.4f, 22, 2}};
    const struct {
        std::vector<Piece> pieces;
        Texts found;
    } cases[] = {
        {{right, left, achilles, vastus(2.1f, 5)}, {}},
        {{right, left, vastus(2.4f, 5)}, inTheAir},
        {{right, left, ligament, vastus(2.4f, 5)}, {}},
        {{right, left, achilles, vastus(4, 7)}, loose},
        {{right, left, achilles, vastus(4, 7), vastusOfOtherName("Right vastus lateralis muscle")}, loose},
        {{right, left, achilles, vastus(4, 7), vastusOfOtherName("Right tendons of the thigh")}, {}},
        {{right, left, achilles, vastus(4, 7), tendonsAbove}, loose}, // away when one sees the muscle
        {{right, left, achilles, vastus(18, 19.8f)}, loose},          // touches the other leg's
    };
    for (const auto& [pieces, found] : cases)
        EXPECT_EQ(LooseEndsOf(pieces, {femur}), found) << pieces.back().name << pieces.back().low.x;
}

TEST(LooseEnds, AVesselLeadsToTheHeart) {
    // The aorta's top meets the ventricle at y 100. The portal vein touches the liver at x -6 and
    // not the aorta, and yet no case expects a complaint about it.
    const Piece heart{"08310010", "Left ventricle", {-4, 100, -4}, {4, 108, 4}},
        aorta{"04330010", "Aorta", {-1, 60, -1}, {1, 100, 1}},
        liver{"11430010", "Liver", {-20, 80, -5}, {-6, 90, 5}},
        portal{"05430010", "Portal vein", {-6, 84, -0.5f}, {-3, 85, 0.5f}};
    const auto branch = [](const Vector3& low, const Vector3& high) {
        return Piece{"04410020", "Right testicular artery", low, high};
    };
    const Texts loose = {"\"Right testicular artery\" doesn't lead to the heart"};
    // The aorta's side is at x -1, and the artery has to end there: 0.5 short is too far, touching
    // the front at z 1 on the way past doesn't count, and neither does beginning at the liver.
    const struct {
        const char* what;
        Piece artery;
        Texts found;
    } cases[] = {
        {"begins at the trunk", branch({-8, 70, 0}, {-1, 70.2f, 0.2f}), {}},
        {"ends in the air", branch({-8, 70, 0}, {-1.5f, 70.2f, 0.2f}), loose},
        {"only crosses it", branch({-8, 70, 1}, {8, 70.2f, 1.2f}), loose},
        {"begins at the liver", branch({-6, 84, 2}, {-3, 84.2f, 2.2f}), loose},
    };
    for (const auto& [what, artery, found] : cases)
        EXPECT_EQ(LooseEndsOf({heart, aorta, liver, portal, artery}), found) << what;
}
