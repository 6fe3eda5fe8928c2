/*
 * Checks, case by case, whose use WhoGivesWay picks when a newcomer needs room. Each case spreads
 * its groups into a flat list of single uses, asks for an index into that list and compares the
 * account and address found there with the expected ones.
 */
#include "service/rooms/Shares.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Service;

TEST(Shares, WhoeverUsesMostGivesWay) {
    // The bound for needed uses: ann with exactly 4 keeps hers and nobody gives way, while the
    // villain with 5 loses one.
    constexpr std::size_t Little = 4;
    struct Group {
        std::string account, address;
        std::size_t count;
        bool isNeeded = true, isKnown = true;
    };
    const Group teacher{"ada", "school", 2}, idle{"tom", "school", 1, false};
    const struct {
        const char* what;
        std::vector<Group> groups;
        Group newcomer;
        std::string givesWay; // account, address
    } cases[] = {
        {"an account with many",
         {teacher, {"villain", "lab", 89}, {"other", "lab", 80}},
         {"eva", "school", 0},
         "villain lab"},
        {"from the newcomer's address, too",
         {teacher, {"villain", "school", 89}},
         {"eva", "school", 0},
         "villain school"},
        {"strangers together", {teacher, idle, {"", "lab", 2000}}, {"", "school", 0, true, false}, " lab"},
        {"never for somebody who has as many",
         {teacher, {"villain", "lab", 89}},
         {"other", "lab", 0},
         "villain lab"},
        {"nor for himself", {teacher, {"villain", "lab", 89}}, {"villain", "lab", 0}, ""},
        {"what nobody needs",
         {teacher, idle, {"eva", "home", 1, false}, {"ann", "school", 1}},
         {"zoe", "home", 0},
         "tom school"},
        {"nobody who uses little and needs it", {teacher, {"ann", "lab", 4}}, {"zoe", "home", 0}, ""},
        {"those who haven't told yet count alone",
         {teacher, {"", "school", 50, false, false}, {"villain", "lab", 5}},
         {"zoe", "home", 0},
         "villain lab"},
        {"nobody where there is none", {}, {"zoe", "home", 0}, ""},
    };
    for (const auto& [what, groups, newcomer, givesWay] : cases) {
        std::vector<Use> uses;
        // A group of count 89 becomes 89 equal uses. Mind the order: Group names isNeeded before
        // isKnown, but a use takes isKnown first.
        for (const Group& group : groups)
            uses.insert(uses.end(), group.count,
                        {group.account, group.address, group.isKnown, group.isNeeded});
        // Of the newcomer only account, address and isKnown are passed on; its count and isNeeded
        // play no part.
        const auto found = WhoGivesWay(uses, {newcomer.account, newcomer.address, newcomer.isKnown}, Little);
        const std::string who =
            found ? std::string(uses[*found].account) + " " + std::string(uses[*found].address) : "";
        EXPECT_EQ(who, givesWay) << what;
    }
}
