/*
 * Checks that a part reads its system, subsystem and gender from the folders in its asset address,
 * and that a region takes system and gender from its parts.
 */
#include "anatomy/RegionalPart.h"

#include <gtest/gtest.h>

using namespace Brantor::Anatomy;

TEST(RegionalPart, BelongsWhereItsAddressSays) {
    const struct {
        const char *address, *system, *subsystem;
        Gender gender;
    } cases[] = {
        {"Assets/S11/S11M1_Testes/N11M10010.glb", "S11", "S11M1", Gender::MALE},
        {"S11/S11F1/N11F10010.glb", "S11", "S11F1", Gender::FEMALE},
        {"Assets/S01/S0101_Head/N01130010.glb", "S01", "S0101", Gender::SHARED},
        {"N01130010.glb", "", "", Gender::SHARED},
    };
    // "S11M1_Testes" counts up to the underscore, the leading "Assets" may be missing, and without
    // folders both ids stay empty and the gender is SHARED.
    for (const auto& [address, system, subsystem, gender] : cases) {
        const RegionalPart part("N1", address, {}, {});
        EXPECT_EQ(part._SystemID, system) << address;
        EXPECT_EQ(part._SubSystemID, subsystem) << address;
        EXPECT_EQ(part._Gender, gender) << address;
    }
    RegionalSubSystemPart region("S11F1", {});
    region.AssignSystemAndPart({"N1", cases[1].address, {}, {}});
    region.AssignSystemAndPart({"N2", cases[1].address, {}, {}});
    EXPECT_EQ(region.ToString(), "ID: S11F1, Gender: FEMALE, System: S11, Parts: [N1, N2, ]");
}
