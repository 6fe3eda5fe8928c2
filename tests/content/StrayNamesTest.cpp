/*
 * Checks which entries of a list's names are reported as matching nothing in a body of two parts,
 * with the messages compared in full and in order.
 */
#include "authoring/body/StrayNames.h"

#include "tests/content/BlockBody.h"

using namespace Content;
using Texts = std::vector<std::string>;

TEST(StrayNames, AreThoseThatFindNothingWhereAListLooksForThem) {
    const BlockBody body({{"01720320", "Left calcaneus", {0, 0, 0}, {1, 1, 1}},
                          {"03720250", "Left Achilles tendon", {0, 1, 0}, {1, 2, 1}}});
    // An entry may be the start of a word, as calcan is of calcaneus, but not its tail: chilles is
    // reported.
    const struct {
        const char* list;
        Texts found;
    } cases[] = {
        {"ids=\"03\"", {}},
        {"ids=\"0372\" names=\"achilles, Left\"", {}},
        {"ids=\"01 03\" names=\"calcan, achilles\" without=\"patella\"", {}},
        {"ids=\"0372\" names=\"achilles, calcaneal tendon\"", {}}, // as others call it
        {"ids=\"0272\" names=\"achilles\"", {"line 2: the body has no \"achilles\" in 0272"}},
        {"ids=\"03\" names=\"tendon, chilles, patella\"",
         {"line 2: the body has no \"chilles\" in 03", "line 2: the body has no \"patella\" in 03"}},
    };
    for (const auto& [list, found] : cases) {
        const std::string document = "<A><b id=\"1\">\n<beside " + std::string(list) + "/></b></A>";
        // No part is called calcaneal tendon; it passes because the last argument has it.
        EXPECT_EQ(FindStrayNames(document, *body.source, "plantaris,\ncalcaneal tendon"), found) << list;
    }
}
