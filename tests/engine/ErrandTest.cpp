/*
 * Hands out an answer callback from an errand, lets something happen to the errand or its owner,
 * then calls the callback late with 7. The sum in heard shows whether the value got through: 7 if
 * nothing happened, 0 once the errand was replaced, ended or lost its owner.
 */
#include "engine/Errand.h"
#include "engine/Event.h"

#include <gtest/gtest.h>

#include <functional>

using namespace Engine;

TEST(Errand, IsAnsweredAsLongAsItsOwnerWantsIt) {
    struct Owner : Tracked {
        Errand errand{*this};
    };
    const struct {
        const char* meanwhile;
        std::function<void(Owner&)> happen;
        int heard;
    } cases[] = {
        {"nothing", [](Owner&) {}, 7},
        {"another one begins", [](Owner& owner) { owner.errand = Errand(owner); }, 0},
        {"it ends", [](Owner& owner) { owner.errand.End(); }, 0},
        {"its owner is gone", [](Owner& owner) { Tracked::Dispose(&owner); }, 0},
    };
    for (const auto& [meanwhile, happen, expected] : cases) {
        auto* const owner = new Owner;
        const Pin memory(*owner); // as a routine of its own keeps it
        int heard = 0;
        const Action<int> answer = owner->errand.Answer([&](int value) { heard += value; });
        happen(*owner);
        answer(7);
        EXPECT_EQ(heard, expected) << meanwhile;
        // In the last case this disposes of the same owner a second time; the pin still holds the
        // memory the pointer refers to.
        Tracked::Dispose(owner);
    }
}
