/*
 * Checks which of several past looks a view goes back to when parts vanish, are hidden or come
 * back. The tests build an order of looks from the constants at the top, let Follow or Widen
 * change it, and read off the number of the thing that it is then about. Follow takes one test for
 * parts that still exist and one for parts that are shown, and tells whether the view has changed
 * to something else.
 */
#include "interaction/camera/LookOrder.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace Brantor::Anatomy;

namespace {

using Ids = LookOrder::Ids;

/// Things are told apart by their number; 0: the whole body.
Look At(int number, Ids parts) {
    if (number == 0)
        return {{}, std::move(parts)};
    ShownThing thing;
    // The number travels in the scale, from which NumberOf casts it back.
    thing.scale = float(number);
    return {thing, std::move(parts)};
}
int NumberOf(const LookOrder& order) { return order.Thing() ? int(order.Thing()->scale) : 0; }

LookOrder OrderOf(const std::vector<Look>& looks) {
    LookOrder order;
    for (const Look& look : looks)
        order.Add(look);
    return order;
}

// The ids are copied into the predicate, because callers pass temporaries that can be gone before
// it is called.
LookOrder::IsPart NoneOf(const Ids& ids) {
    return [ids](const std::string& id) { return std::ranges::count(ids, id) == 0; };
}

const Look Ankle = At(1, {"tibia", "talus", "ligament"}), Talus = At(2, {"talus"}),
           Patella = At(3, {"patella"}), Femur = At(4, {"femur"}), Heart = At(0, {"heart"}),
           Lungs = At(0, {"lungs"});

} // namespace

TEST(LookOrder, TheViewIsAboutTheLastOneOfWhichPartsAreStillShown) {
    const struct {
        const char* what;
        std::vector<Look> looks;
        Ids gone, hidden;
        int about;
        bool isOther = false; // than before these went
    } cases[] = {
        {"nothing was looked at", {}, {"heart"}, {}, 0},
        {"all is there", {Ankle, Talus}, {}, {}, 2},
        {"something else has gone", {Ankle}, {"artery"}, {}, 1},
        {"some of it has gone", {Patella, Ankle}, {"tibia", "talus"}, {}, 1},
        {"the last one has gone", {Patella, Femur}, {"femur"}, {}, 3, true},
        {"an earlier one has gone", {Patella, Femur}, {"patella"}, {}, 4},
        {"what was only seen with the whole body has gone", {Patella, Heart}, {"heart"}, {}, 3, true},
        {"something else is still seen with that", {Patella, Heart, Lungs}, {"heart"}, {}, 0},
        {"something was found meanwhile", {Patella, Heart, Femur}, {"heart"}, {}, 4},
        {"it is hidden with its system", {Patella, Heart}, {}, {"heart"}, 3, true},
        {"all has gone", {Patella, Femur}, {"patella", "femur"}, {}, 0, true},
    };
    for (const auto& [what, looks, gone, hidden, about, isOther] : cases) {
        LookOrder order = OrderOf(looks);
        // A part exists unless it is gone, but it is shown only if it is not hidden either.
        EXPECT_EQ(order.Follow(NoneOf(gone),
                               [&](const std::string& id) { return NoneOf(gone)(id) && NoneOf(hidden)(id); }),
                  isOther)
            << what;
        EXPECT_EQ(NumberOf(order), about) << what;
        // With all parts back, a look that was merely hidden leads again, while one whose parts
        // were gone stays forgotten: after the femur went, the answer remains 3 and not 4.
        order.Follow(NoneOf({}), NoneOf({}));
        const bool comesBack = !hidden.empty();
        EXPECT_EQ(NumberOf(order), comesBack ? NumberOf(OrderOf(looks)) : about)
            << what << ", and comes back";
    }
}

TEST(LookOrder, TheViewStaysWithWhatLiesBehindThePartsThatGo) {
    const LookOrder::IsPart isShown = NoneOf({"patella"});
    LookOrder order = OrderOf({Femur, Patella});
    // The patella goes, but the callback names the ligament behind it, so the look at thing 3
    // lives on. Once the ligament goes too, the look at the femur takes over.
    EXPECT_FALSE(order.Follow(isShown, isShown, [] { return Ids{"ligament"}; }));
    EXPECT_EQ(NumberOf(order), 3);
    EXPECT_TRUE(order.Follow(NoneOf({"patella", "ligament"}), isShown, [] { return Ids(); }));
    EXPECT_EQ(NumberOf(order), 4);
}

TEST(LookOrder, CentreLeadsBackToAllThatIsShown) {
    const struct {
        const char* what;
        std::vector<Look> looks;
        Ids seen;
        int about, afterwards; // the latter when only the ankle is left
    } cases[] = {
        {"a region", {Ankle}, {"tibia", "talus"}, 1, 1},
        {"a part of a region", {Ankle, Talus}, {"tibia", "talus"}, 1, 1},
        {"a part of the body", {Talus}, {"femur", "tibia", "talus"}, 0, 0},
        {"a region with arteries", {Ankle}, {"tibia", "talus", "artery"}, 0, 1},
        {"a part that was isolated", {Ankle, Talus}, {"talus"}, 1, 1},
    };
    for (const auto& [what, looks, seen, about, afterwards] : cases) {
        LookOrder order = OrderOf(looks);
        // Talus holds just one of the two seen parts, so the view widens to Ankle, which holds
        // both. An artery is not in Ankle, which leads to the whole body; that look has to rest on
        // the artery alone, or the tibia would keep it when the artery goes.
        order.Widen(seen);
        EXPECT_EQ(NumberOf(order), about) << what;
        order.Follow(NoneOf({"artery"}), NoneOf({"artery"}));
        EXPECT_EQ(NumberOf(order), afterwards) << what;
    }
}
