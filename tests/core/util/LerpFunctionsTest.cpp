#include "core/util/LerpFunctions.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

class LerpFunctionsTest : public SceneTest {
protected:
    Running Start(Routine routine) { return Scene().Routines().Start(std::move(routine)); }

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
    EXPECT_EQ(seen, (std::vector<float>{0, 3.5f, 6, 7.5f, 8}));

    seen.clear();
    Start(LerpFunctions::LerpFloat(0, 10, 0, see, end));
    EXPECT_EQ(seen, (std::vector<float>{10, -1}));
}

TEST_F(LerpFunctionsTest, AMoveBeginsWhereItsObjectIsWhenItStartsAndEndsWithIt) {
    Transform& thing = Scene().Create("Thing").Transform();
    Routine move = LerpFunctions::LerpLocalPosition(thing, {4, 0, 0}, 1, end);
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
    EXPECT_LT(std::abs(std::remainder(thing.LocalEuler().y, 360.0f)), 0.01f);
}
