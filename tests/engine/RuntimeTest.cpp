/*
 * Checks a running engine from outside: managers made on demand, the taking down of a runtime, and
 * how frames, physics steps and time relate. The helpers count in an int that belongs to the test,
 * since it must outlive the runtime they live in. TestPacer stands in for a real clock, which
 * makes times and numbers of frames exact.
 */
#include "engine/Pacer.h"
#include "engine/input/Pointing.h"
#include "tests/SceneTest.h"

using namespace Engine;

namespace {

/// Waits for nobody.
struct TestPacer : Pacer {
    double time = 0;
    int between = 0; // frames, before each that is drawn
    int left = 0;

    double Now() const override { return time; }
    void WaitForFrame() override {
        // 1/64 is exact in binary, so 64 waits add up to 1 without rounding and the test may
        // compare with EXPECT_EQ.
        time += 1.0 / 64;
        left = between;
    }
    // With between = 3 this is true three times and then false, until WaitForFrame fills left
    // again.
    bool HasTimeBetween() override { return left-- > 0; }
};

// Asks for the next lower one while it is itself being made, so Manager<9> nests ten
// constructions.
template <int n> struct Manager : Tracked {
    Manager() {
        if constexpr (n > 0)
            next = Runtime::Current().Single<Manager<n - 1>>();
    }
    Handle<Tracked> next;
};

/// Cleans up behind itself, as windows and managers do.
struct Tidy {
    int* done;
    ~Tidy() {
        Runtime::Current().Pointing().Focus(nullptr);
        Runtime::Current().Scene().Find("Window");
        *done += Runtime::Current().Single<Manager<0>>() ? 1 : 0;
    }
};

struct Leaving : Component {
    int* done = nullptr;
    void OnDestroyed() override { const Tidy tidy{done}; }
};

Routine WaitForever(int* done) {
    const Tidy tidy{done};
    // Far longer than the test, so the routine is still suspended when the runtime goes, and tidy
    // is destroyed along with its frame.
    co_await Seconds(1e9f);
}

Routine WaitFor(Running other, int* done) {
    const Tidy tidy{done};
    co_await other;
}

struct Namesake : Tracked {};

} // namespace

Handle<Tracked> NamesakeElsewhere();

TEST_F(SceneTest, ASingleManagerMayAskForOthersWhileItIsMade) {
    const Handle<Manager<9>> manager = runtime->Single<Manager<9>>();
    EXPECT_EQ(runtime->Single<Manager<9>>(), manager);
    EXPECT_EQ(manager->next, runtime->Single<Manager<8>>());
}

TEST_F(SceneTest, ManagersOfOneNameInTwoSourcesAreTwo) {
    const Handle<Tracked> own = runtime->Single<Namesake>();
    EXPECT_NE(own, NamesakeElsewhere());
    EXPECT_EQ(own, runtime->Single<Namesake>());
}

TEST_F(SceneTest, WhoeverTakesLeaveStillFindsTheRest) {
    int done = 0;
    Add<Leaving>("Leaving")->done = &done;
    const Running first = Scene().Routines().Start(WaitForever(&done));
    Scene().Routines().Start(WaitFor(first, &done));
    // Three Tidy go here: one in the hook of Leaving and one in each of the two routines.
    runtime.reset();
    EXPECT_EQ(done, 3);
}

TEST_F(SceneTest, WorkInHasteNeedNotWaitForPictures) {
    constexpr int Steps = 200;
    // Captures nothing, as the closure dies with this statement while the routine runs on.
    const Running work = Scene().Routines().Start([]() -> Routine {
        const Runtime::Haste haste;
        for (int step = 0; step < Steps; ++step)
            co_await NextFrame();
    }());
    int drawn = 0;
    for (; !work.HasEnded() && drawn < Steps; ++drawn)
        runtime->RunFrame();
    EXPECT_LT(drawn, Steps);

    const std::uint64_t before = runtime->FrameCount();
    runtime->RunFrame();
    EXPECT_EQ(runtime->FrameCount(), before + 1);
}

TEST_F(SceneTest, PhysicsDoesntFollowThePictures) {
    int steps = 0;
    runtime->OnPhysicsStep.Add([&] { ++steps; });
    for (const float seconds : {0.25f, 0.0078125f, 0.0078125f, 0.234375f, 0.25f, 0.25f})
        Frame(seconds);
    // The frames, some shorter than a step, add up to 1 second: 50 steps of 0.02 seconds.
    EXPECT_EQ(steps, 50);
}

TEST_F(SceneTest, APacerSaysWhenFramesBeginAndHowLongTheyLast) {
    auto made = std::make_unique<TestPacer>();
    TestPacer& pacer = *made;
    pacer.time = 1000;
    runtime->SetPacer(std::move(made));
    const double begin = runtime->Time();
    for (int frame = 0; frame < 64; ++frame)
        runtime->RunFrame();
    EXPECT_EQ(runtime->Time() - begin, 1);
    EXPECT_EQ(runtime->FrameCount(), 64u);

    const Runtime::Haste haste;
    pacer.between = 3;
    runtime->RunFrame();
    // Three frames between and the drawn one: 64 + 4.
    EXPECT_EQ(runtime->FrameCount(), 68u);
}
