/*
 * Folds a name and a typed text with AsTyped and compares the two results, so the table fixes
 * which spellings count as equal without prescribing the folded form.
 */
#include "engine/LetterCase.h"

#include <gtest/gtest.h>

using namespace Engine;

TEST(LetterCase, WhoTypesWithoutAccentsMeansTheSameWord) {
    // One letter may match two, as œ does OE and ß does SS, and a combining tilde matches the
    // composed ñ. Thai vowel and tone signs stay significant, since dropping them gives another
    // word.
    const struct {
        const char *name, *typed;
        bool isSame;
    } cases[] = {
        {"Δεξιός πνεύμονας", "δεξιοσ πνευμονας", true},
        {"Δεξιός πνεύμονας", "ΔΕΞΙΟΣ ΠΝΕΥΜΟΝΑΣ", true},
        {"Γνάθος, προϊόν", "γναθος, προιον", true},
        {"Cœur", "COEUR", true},
        {"Os zygomatique côté gauche", "os zygomatique cote gauche", true},
        {"Großer Gesäßmuskel", "GROSSER GESASSMUSKEL", true},
        {"Łokieć, żołądek", "lokiec, zoladek", true},
        {"Coração, pulmões", "CORACAO, PULMOES", true},
        {"Riñón", "rin\u0303on", true},
        {"ışık İnce", "isik ince", true},
        {"Жёлчный пузырь", "ЖЕЛЧНЫЙ ПУЗЫРЬ", true},
        {"М’яз ґудзика", "м'яз гудзика", true},
        {"T6–T7", "t6-t7", true},
        {"ხერხემალი", "ᲮᲔᲠᲮᲔᲛᲐᲚᲘ", true},
        {"หู", "หู", true},
        {"หู", "ห", false}, // an ear is no letter
        {"เสื้อ", "เสือ", false},
        {"肝脏", "肝", false},
        {"骨", "骨", true},
        {"Rippe", "Lippe", false},
    };
    for (const auto& [name, typed, isSame] : cases)
        EXPECT_EQ(AsTyped(name) == AsTyped(typed), isSame) << name << " " << typed;
}
