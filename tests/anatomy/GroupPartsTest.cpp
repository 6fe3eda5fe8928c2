/*
 * Checks which parts a named group yields for a model of a given sex. Rows form the tree of items,
 * parts carry gender and opposite, and Collect walks from the rows with the group's name down to
 * the parts, filling a list of names and a list of ids side by side.
 */
#include "anatomy/GroupParts.h"

#include <gtest/gtest.h>

using namespace Brantor::Anatomy;
using Texts = std::vector<std::string>;

TEST(GroupParts, AreThoseOfTheModelsSex) {
    GroupParts::Rows rows;
    const auto add = [&](const std::string& id, const std::string& name, const Texts& children = {}) {
        rows[id] = {.dataname = name, .childrenids = children};
    };
    // The empty child and 99999999 have no row and must be passed over.
    add("13000000", "Genital system", {"13500000", "13600000", "", "99999999"});
    add("13500000", "Organs", {"13500010", "13500020", "13500030", "13500040", "13500050"});
    // A second group called Organs, so a search by that name has to gather from both. Its link
    // back to the top would make an unguarded walk endless.
    add("13600000", "Organs", {"13600010", "13000000"}); // leads back
    add("13500010", "Bladder");
    add("13500020", "Prostate");
    add("13500030", "Uterus");
    add("13500040", "Ovary");
    // Has the name of 13500010 again; the expected lists hold the first Bladder and not this one.
    add("13500050", "Bladder");
    add("13600010", "Vessel");
    GroupParts::Parts parts;
    parts["N13500010"] = {._Id = "N13500010", ._Gender = Gender::SHARED};
    parts["N13500020"] = {._Id = "N13500020", ._Gender = Gender::MALE, ._OppositeGenderId = "N13500030"};
    parts["N13500030"] = {._Id = "N13500030", ._Gender = Gender::FEMALE, ._OppositeGenderId = "N13500020"};
    parts["N13500040"] = {._Id = "N13500040", ._Gender = Gender::FEMALE};
    parts["N13500050"] = {._Id = "N13500050", ._Gender = Gender::SHARED};
    parts["N13600010"] = {._Id = "N13600010", ._Gender = Gender::SHARED};

    // A male model gets shared and male parts, a female one shared and female parts, and SHARED
    // the shared ones alone. Bladder is an item without children and gives nothing, and organs
    // fails because letter case counts.
    const struct {
        const char* group;
        Gender gender;
        Texts names, ids;
    } cases[] = {
        {"Organs", Gender::MALE, {"Bladder", "Prostate", "Vessel"}, {"N13500010", "N13500020", "N13600010"}},
        {"Genital system",
         Gender::FEMALE,
         {"Bladder", "Uterus", "Ovary", "Vessel"},
         {"N13500010", "N13500030", "N13500040", "N13600010"}},
        {"Organs", Gender::SHARED, {"Bladder", "Vessel"}, {"N13500010", "N13600010"}},
        {"Bladder", Gender::MALE, {}, {}},
        {"organs", Gender::MALE, {}, {}},
    };
    for (const auto& [group, gender, names, ids] : cases) {
        // New lists for each case, so results can't pile up.
        Texts foundNames, foundIds;
        GroupParts(rows, parts, gender).Collect(group, foundNames, foundIds);
        EXPECT_EQ(foundNames, names) << group;
        EXPECT_EQ(foundIds, ids) << group;
    }
}
