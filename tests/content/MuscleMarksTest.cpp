/*
 * Checks that GoToMuscles moves the marks on a bone to where their muscle touches it, and reports
 * those that are too far away. Two muscles lie just before a sternum made of a box, and one mark
 * for each goes through every case.
 */
#include "authoring/body/MuscleMarks.h"

#include "tests/content/BlockBody.h"

using namespace Content;
using namespace Engine;

TEST(MuscleMarks, GoToWhereTheMuscleTouchesTheBone) {
    const Piece sternum{"01330010", "Sternum", {-4, 100, 0}, {4, 120, 2}};
    const auto pectoral = [](const char* id, const char* name, float from, float to) {
        return Piece{id, name, {from, 110, 2.1f}, {to, 112, 4}};
    };
    const BlockBody body({sternum, pectoral("03310010", "Right pectoral muscle", -4, -1),
                          pectoral("03320010", "Left pectoral muscle", 1, 4)});
    ASSERT_TRUE(body.source);
    Contacts contacts(*body.source, body.shapes);
    const Mesh& bone = *body.shapes.at(sternum.id);
    // The muscles cover heights 110 to 112: a mark at 109.2 moves 0.8 up to their edge, while one
    // at 115 stays where it is and is reported.
    const struct {
        const char* what;
        float height, moved, beside; // centimetres, and millimetres
    } cases[] = {
        {"is touched", 111, 0, 0},
        {"lies a little below", 109.2f, 0.8f, 0},
        {"lies far above", 115, 0, 25},
    };
    for (const auto& [what, height, moved, beside] : cases) {
        // Made anew for each case, as GoToMuscles changes it.
        Division division = Divide({{.id = "N01A0101", .name = "Pectoral (origin)"}}, bone.Extent());
        // The middles of the two muscles, which span -4 to -1 and 1 to 4.
        for (const float aside : {-2.5f, 2.5f}) {
            const Vector3 place = Vector3(aside, height, 2) / 100.0f;
            division.places[0].places.push_back({place, place, 0.01f});
        }
        const std::vector<MissedMark> missed =
            GoToMuscles(division, *body.source->Find(sternum.id), bone, contacts);
        EXPECT_EQ(missed.size(), beside > 0 ? 2u : 0u) << what;
        for (const MissedMark& mark : missed)
            EXPECT_NEAR(mark.beside * 1000, beside, 4) << what;
        for (const RegionPlace& place : division.places[0].places) { // each goes to its own side's
            EXPECT_NEAR(place.from.y * 100, height + moved, moved > 0 ? 0.5f : 0) << what;
            EXPECT_NEAR(std::abs(place.from.x) * 100, 2.5f, 0.5f) << what;
        }
    }
}
