/*
 * Drives routines by hand through frames and reads from traces and flags when they ran. A routine
 * runs inside Start up to its first wait; later steps happen in AdvanceRoutines, or in EndFrame
 * for those that wait for the frame's end. The tests cover nesting, failures, stopping, and how
 * long a component's memory lasts while its own code is suspended.
 */
#include "engine/Log.h"
#include "engine/Scene.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>

using namespace Engine;

namespace {

// Its routines append to trace before and after their waits, so the string shows how far they got
// and in which order.
struct Worker : Component {
    std::string trace;

    Routine Inner(std::string name) {
        trace += name;
        co_await NextFrame();
        trace += name;
    }
    // Ends without having waited, so whoever awaits it goes on at once.
    Routine AtOnce(std::string name) {
        trace += name;
        co_return;
    }
    Routine Work() {
        co_await Inner("a");
        co_await AtOnce("b");
        trace += "c";
    }
    Routine Throws() {
        co_await NextFrame();
        throw std::runtime_error("on purpose");
    }
    Routine GoesOnAfterAFailure() {
        co_await Throws();
        trace += "on";
    }
    Routine StopsItself() {
        trace += "1";
        StopRoutines();
        trace += "2"; // what runs goes on to its next wait
        co_await NextFrame();
        trace += "3";
    }
    Routine EndsItsObject() {
        Object().Destroy();
        co_await NextFrame();
        trace += "never";
    }
};

// Routines advance after Update, so one started in OnUpdate meets AdvanceRoutines in that same
// frame.
void Frame(Scene& scene, float seconds = 0.25f) {
    scene.BeginFrame(seconds);
    scene.StartComponents();
    scene.Update(seconds);
    scene.AdvanceRoutines();
    scene.LateUpdate(seconds);
    scene.EndFrame();
}

} // namespace

TEST(Routine, RunsAtOnceUpToItsFirstWaitAndGoesOnInTheFrameInWhichTheInnerOneEnds) {
    Scene scene;
    Worker& worker = scene.Create("Worker").Add<Worker>();
    // Calling the function merely creates the routine; its body doesn't run until Start gets it.
    const Routine cold = worker.Work();
    EXPECT_EQ(worker.trace, "");
    worker.Start(worker.Work());
    EXPECT_EQ(worker.trace, "a");
    Frame(scene);
    // In one frame the inner routine adds its second "a" and ends, and the outer one carries on
    // through "b" and "c".
    EXPECT_EQ(worker.trace, "aabc");
}

TEST(Routine, OneThatThrowsCountsAsEndedForWhoeverWaits) {
    Scene scene;
    Worker& worker = scene.Create("Worker").Add<Worker>();
    std::string logged;
    Log::SetSink([&](Log::Level, const std::string& text) { logged += text; });
    const Running running = worker.Start(worker.GoesOnAfterAFailure());
    Frame(scene);
    // The sink refers to the local string, so it has to go before the test returns.
    Log::SetSink({});
    EXPECT_EQ(worker.trace, "on");
    EXPECT_TRUE(running.HasEnded());
    EXPECT_NE(logged.find("on purpose"), std::string::npos);
}

TEST(Routine, EndsWithItsObjectAndMayStopItself) {
    Scene scene;
    SceneObject& object = scene.Create("Worker");
    const Handle<Worker> worker = object.Add<Worker>();
    worker->Start(worker->StopsItself());
    Frame(scene);
    Frame(scene);
    EXPECT_EQ(worker->trace, "12");

    worker->Start(worker->Inner("x"));
    // Deactivating the object ends the routine for good: activating it again doesn't resume the
    // wait, and the second "x" stays out.
    object.SetActive(false);
    object.SetActive(true);
    Frame(scene);
    EXPECT_EQ(worker->trace, "12x");

    worker->Start(worker->EndsItsObject());
    // The routine destroyed its object within Start, before its first wait, so the handle is
    // already empty.
    EXPECT_FALSE(worker);
    Frame(scene);
    EXPECT_EQ(scene.ObjectCount(), 0u);
}

TEST(Routine, AMemberRoutineStartedElsewhereKeepsItsObjectsMemoryUntilItHasEnded) {
    struct Ending : Component {
        bool* freed = nullptr;
        ~Ending() override { *freed = true; }
        Routine Destroys() {
            Object().Destroy();
            co_await NextFrame();
            co_await NextFrame();
        }
    };
    Scene scene;
    bool freed = false;
    Ending& ending = scene.Create("Ending").Add<Ending>();
    ending.freed = &freed;
    // Started on the scene's routines and not on the component, it isn't ended by the component's
    // destruction and still needs the memory for two frames.
    const Running running = scene.Routines().Start(ending.Destroys());
    Frame(scene);
    EXPECT_FALSE(freed);
    Frame(scene);
    EXPECT_TRUE(running.HasEnded());
    EXPECT_TRUE(freed);
}

TEST(Routine, WaitsForSecondsConditionsOthersAndTheFramesEnd) {
    struct Waits {
        // Static, so no component owns it. The wait is taken by value and thus lives in the
        // coroutine's own frame; done points to a local of the test that must outlive the routine.
        static Routine For(Wait wait, bool* done) {
            co_await std::move(wait);
            *done = true;
        }
        static Routine ForOther(Running other, bool* done) {
            co_await other;
            *done = true;
        }
    };
    Scene scene;
    bool seconds = false, condition = false, other = false, frameEnd = false, open = false;
    const Running first = scene.Routines().Start(Waits::For(Seconds(0.5f), &seconds));
    scene.Routines().Start(Waits::For(Until([&] { return open; }), &condition));
    scene.Routines().Start(Waits::ForOther(first, &other));
    scene.Routines().Start(Waits::For(FrameEnd(), &frameEnd));
    scene.BeginFrame(0.25f);
    scene.AdvanceRoutines();
    EXPECT_FALSE(frameEnd);
    scene.EndFrame();
    EXPECT_TRUE(frameEnd);
    // After one frame 0.25 of the 0.5 seconds have passed, the condition is still false, and the
    // third routine waits for the first.
    EXPECT_FALSE(seconds || condition || other);
    open = true;
    scene.BeginFrame(0.25f);
    scene.AdvanceRoutines();
    // The second frame completes the 0.5 seconds, and the routine waiting for the first one goes
    // on in the same advance.
    EXPECT_TRUE(seconds && condition && other);
}

TEST(Routine, TheNextFrameIsNeverThePresentOne) {
    struct Counter : Component {
        int frame = 0, startedIn = 0, wokenIn = 0, secondLaterIn = 0;
        Routine Wait() {
            startedIn = frame;
            co_await NextFrame();
            wokenIn = frame;
        }
        Routine WaitASecond() {
            co_await Seconds(1);
            secondLaterIn = frame;
        }
        void OnUpdate(float) override {
            // Both routines start in frame 3, during Update and before that frame's
            // AdvanceRoutines.
            if (++frame != 3)
                return;
            Start(Wait());
            Start(WaitASecond());
        }
    };
    Scene scene;
    const Counter& counter = scene.Create("Counter").Add<Counter>();
    for (int frame = 0; frame < 9; ++frame)
        Frame(scene);
    EXPECT_EQ(counter.startedIn, 3);
    EXPECT_EQ(counter.wokenIn, 4);
    // One second is four frames of 0.25, counted from frame 3: 3 + 4 = 7. Counting the starting
    // frame too would give 6.
    EXPECT_EQ(counter.secondLaterIn, 7);
}

TEST(Routine, AConditionMayEndTheRoutineThatAsksIt) {
    struct Asker : Component {
        bool wentOn = false;
        Routine Ask(std::string held) {
            // The second call stops the routine that owns this condition and then still reads
            // held, so the closure must not be freed before it returns. As held isn't empty, the
            // answer is false both times.
            co_await Until([this, held] {
                const bool isFirst = asked++ == 0;
                if (!isFirst)
                    StopRoutines();
                return held.empty();
            });
            wentOn = true;
        }
        int asked = 0;
    };
    Scene scene;
    Asker& asker = scene.Create("Asker").Add<Asker>();
    // Text too long for the string's internal buffer makes a read after release visible to a
    // memory checker.
    asker.Start(asker.Ask("long enough to lie on the heap"));
    Frame(scene);
    Frame(scene);
    EXPECT_EQ(asker.asked, 2);
    EXPECT_FALSE(asker.wentOn);
}
