/*
 * Moves numbers, vectors and transforms over time in frames of a quarter second, and checks the
 * values on the way and who wins when several want the same object. A routine advances with the
 * frames; its completion is called if it arrives and dropped if something else takes the object.
 * Gliding can bring running moves to their end early.
 */
#include "core/util/LerpFunctions.h"
#include "core/util/Gliding.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

class LerpFunctionsTest : public SceneTest {
protected:
    Running Start(Routine routine) { return Scene().Routines().Start(std::move(routine)); }

    // Values and ends share a list, with -1 as a mark outside the range of the values, so their
    // order shows as well.
    std::vector<float> seen;
    Action<float> see = [this](float value) { seen.push_back(value); };
    Action<> end = [this] { seen.push_back(-1); };
};

} // namespace

TEST_F(LerpFunctionsTest, NumbersGoEvenlyAndVectorsSlowDown) {
    Start(LerpFunctions::LerpFloat(0, 10, 1, see, end));
    for (int i = 0; i < 5; ++i)
        Frame(0.25f);
    EXPECT_EQ(seen, (std::vector<float>{0, 2.5f, 5, 7.5f, 10, -1}));

    seen.clear();
    Start(
        LerpFunctions::LerpVector3({0, 0, 0}, {8, 0, 0}, 1, [&](Vector3 value) { seen.push_back(value.x); }));
    for (int i = 0; i < 5; ++i)
        Frame(0.25f);
    // Follows 8 * (1 - (1 - t)^2): at t = 0.25 that is 8 * 0.4375 = 3.5, at 0.5 it is 6.
    EXPECT_EQ(seen, (std::vector<float>{0, 3.5f, 6, 7.5f, 8}));

    // Without a duration the last value and the completion come within Start, before any frame.
    seen.clear();
    Start(LerpFunctions::LerpFloat(0, 10, 0, see, end));
    EXPECT_EQ(seen, (std::vector<float>{10, -1}));
}

TEST_F(LerpFunctionsTest, AMoveBeginsWhereItsObjectIsWhenItStartsAndEndsWithIt) {
    Transform& thing = Scene().Create("Thing").Transform();
    Routine move = LerpFunctions::LerpLocalPosition(thing, {4, 0, 0}, 1, end);
    // Moved after the routine was made but before it starts: from 2, three quarters of the way to
    // 4 is 3.5; from 0 it would be 3.
    thing.SetLocalPosition({2, 0, 0});
    Start(std::move(move));
    Frame(0.25f);
    Frame(0.25f);
    EXPECT_EQ(thing.LocalPosition(), Vector3(3.5f, 0, 0));
    thing.Object().Destroy();
    Frame(0.25f);
    Frame(0.25f);
    Frame(0.25f);
    EXPECT_EQ(seen, std::vector<float>());
}

TEST_F(LerpFunctionsTest, ATurnTakesTheShorterWay) {
    Transform& thing = Scene().Create("Thing").Transform();
    thing.SetLocalEuler({0, 350, 0});
    Start(LerpFunctions::LerpLocalRotation(thing, FromEuler({0, 10, 0}), 1));
    Frame(0.25f);
    Frame(0.25f);
    // Half of the 20 degrees through 0 are done; the long way would be near 180. The remainder
    // lets 359.995 count as close to 0 too.
    EXPECT_LT(std::abs(std::remainder(thing.LocalEuler().y, 360.0f)), 0.01f);
}

TEST_F(LerpFunctionsTest, WhoeverSetsAThingLastHasIt) {
    // Each set comes when the thing is at x = 3. Writing a position, even the same one, ends the
    // move without its completion; a rotation leaves it alone.
    const struct {
        const char* who;
        std::function<void(Transform&)> set;
        Vector3 end;
        bool isFirstCompleted;
    } cases[] = {
        {"nobody", [](Transform&) {}, {4, 0, 0}, true},
        {"another routine",
         [this](Transform& thing) { Start(LerpFunctions::LerpWorldPosition(thing, {0, 8, 0}, 1)); },
         {0, 8, 0},
         false},
        {"somebody at once", [](Transform& thing) { thing.SetPosition({1, 1, 1}); }, {1, 1, 1}, false},
        {"somebody who keeps it there",
         [](Transform& thing) { thing.SetPosition(thing.Position()); },
         {3, 0, 0},
         false},
        {"somebody who turns it", [](Transform& thing) { thing.SetLocalEuler({0, 9, 0}); }, {4, 0, 0}, true},
    };
    for (const auto& [who, set, target, isFirstCompleted] : cases) {
        seen.clear();
        Transform& thing = Scene().Create("Thing").Transform();
        Start(LerpFunctions::LerpLocalPosition(thing, {4, 0, 0}, 1, end));
        Frame(0.25f);
        Frame(0.25f);
        set(thing);
        for (int i = 0; i < 5; ++i)
            Frame(0.25f);
        EXPECT_TRUE(AlmostEqual(thing.Position(), target)) << who;
        EXPECT_EQ(seen.size(), isFirstCompleted ? 1u : 0u) << who;
    }
}

TEST_F(LerpFunctionsTest, WhoeverNeedsAThingAtRestHasItArrive) {
    Transform &model = Scene().Create("Model").Transform(),
              &part = Scene().Create("Part", &model).Transform(),
              &other = Scene().Create("Other").Transform();
    const auto turnPart = [&] { Start(LerpFunctions::LerpLocalRotation(part, FromEuler({0, 90, 0}), 1)); };
    Start(LerpFunctions::LerpLocalPosition(other, {4, 0, 0}, 1, end));
    Start(LerpFunctions::LerpLocalPosition(model, {4, 0, 0}, 1, turnPart));
    Start(LerpFunctions::LerpLocalScale(model, Vector3(2), 1));
    Frame(0.25f);
    Frame(0.25f);
    // Ends the moves of the part and of the model it hangs on, and also the turn that the model's
    // completion starts meanwhile. The other object stays at 3, three quarters of its way.
    Gliding::End(part);
    EXPECT_EQ(part.Position(), Vector3(4, 0, 0));
    EXPECT_EQ(model.LocalScale(), Vector3(2));
    EXPECT_TRUE(AlmostEqual(part.LocalEuler(), Vector3(0, 90, 0))) << "what follows, too";
    EXPECT_EQ(other.Position(), Vector3(3, 0, 0));
    Gliding::EndAll();
    EXPECT_EQ(other.Position(), Vector3(4, 0, 0));
    other.SetPosition(Vector3(0));
    Frame(0.25f);
    Frame(0.25f);
    EXPECT_EQ(other.Position(), Vector3(0));
    EXPECT_EQ(seen.size(), 1u);
}

TEST_F(LerpFunctionsTest, APlaceInTheWorldMeansAModelAtRest) {
    Transform &model = Scene().Create("Model").Transform(),
              &part = Scene().Create("Part", &model).Transform();
    Start(LerpFunctions::LerpWorldPosition(model, {4, 0, 0}, 1));
    // The goal is taken relative to where the model is heading: 5 - 4 = 1. So the part ends at 1
    // once the model is set back to 0; the model's current place would have led to 5.
    Start(LerpFunctions::LerpWorldPosition(part, {5, 0, 0}, 1));
    model.SetPosition(Vector3(0)); // later
    for (int i = 0; i < 5; ++i)
        Frame(0.25f);
    EXPECT_TRUE(AlmostEqual(part.Position(), Vector3(1, 0, 0)));
}

TEST_F(LerpFunctionsTest, TurnsAroundAPointUntilSomebodyTakesTheThing) {
    const Vector3 middle(1, 0, 0);
    for (const bool isTaken : {false, true}) {
        Transform& thing = Scene().Create("Thing").Transform();
        thing.SetPosition({3, 0, 0});
        Start(LerpFunctions::LerpAround(thing, middle, FromEuler({0, 90, 0}), 1));
        for (int i = 0; i < 3; ++i) {
            Frame(0.25f);
            // A straight line would come as near as 1.41 to the middle; on the circle the distance
            // stays 3 - 1 = 2.
            EXPECT_NEAR(glm::distance(thing.Position(), middle), 2, 1e-4f);
        }
        // This move turns the thing as well, so setting its rotation is enough to stop it. Left
        // alone, the offset (2, 0, 0) becomes (0, 0, -2), which ends at (1, 0, -2).
        if (isTaken)
            thing.SetRotation(Quaternion(1, 0, 0, 0));
        const Vector3 taken = thing.Position();
        for (int i = 0; i < 3; ++i)
            Frame(0.25f);
        EXPECT_TRUE(AlmostEqual(thing.Position(), isTaken ? taken : Vector3(1, 0, -2)));
    }
}
