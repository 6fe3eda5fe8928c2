/*
 * Checks the order in which the invoker runs features, each a routine with an optional completion
 * action. The routines and actions add letters to one shared trace, so the string tells both what
 * ran and when. Features run one at a time through the queue, beside it, or in groups that can be
 * stopped as a whole. Much may happen inside the enlisting call itself, which is why the trace is
 * often compared before a frame has run.
 */
#include "core/scheduling/CoroutineInvoker.h"
#include "tests/SceneTest.h"

#include <stdexcept>

using namespace Engine;
using namespace Brantor::Scheduling::Coroutines;

namespace {

class CoroutineInvokerTest : public SceneTest {
protected:
    CoroutineInvokerTest() : queue(Add<CoroutineInvoker>("CoroutineInvoker")) {}

    /// "a" when it begins, "A" after its frames, "." in its completion action.
    static Routine Steps(std::string* trace, char name, int frames) {
        *trace += name;
        for (int i = 0; i < frames; ++i)
            co_await NextFrame();
        *trace += char(name - 'a' + 'A');
    }
    static Routine Enlists(std::string* trace, Handle<CoroutineInvoker> queue) {
        // Enlisted while this one is still running, so it has to wait behind all that were queued
        // earlier.
        queue->EnlistSequenceFeature(Steps(trace, 'x', 0));
        co_await Steps(trace, 'e', 1);
    }
    static Routine Throws() {
        // Waiting a frame first makes the exception come up while the frames run, not inside the
        // call that enlists.
        co_await NextFrame();
        throw std::runtime_error("on purpose");
    }
    Action<> Dot() {
        return [this] { trace += '.'; };
    }
    Action<> DotAndEnlist(char name) {
        return [this, name] {
            trace += '.';
            // What stands between '.' and '|' ran inside this call. If the two are neighbours, the
            // feature was only queued.
            queue->EnlistSequenceFeature({Steps(&trace, name, 0), Dot()});
            trace += '|';
        };
    }

    std::string trace;
    Handle<CoroutineInvoker> queue;
};

} // namespace

TEST_F(CoroutineInvokerTest, TheQueueRunsOneFeatureAtATimeInTheOrderEnlisted) {
    // Each case is compared twice: right after enlisting, and after six frames, which are enough
    // for all of them to end.
    const struct {
        const char* what;
        std::function<void()> enlist;
        const char* atOnce;
        const char* afterwards;
        std::size_t errors = 0;
    } cases[] = {
        {"three, one after the other",
         [&] {
             // Only "a" begins at once. The frame that ends it also runs "b", which needs none,
             // and begins "c".
             queue->EnlistSequenceFeature({Steps(&trace, 'a', 1), Dot()});
             queue->EnlistSequenceFeature({Steps(&trace, 'b', 0), Dot()});
             queue->EnlistSequenceFeature({Steps(&trace, 'c', 2), Dot()});
         },
         "a", "aA.bB.cC."},
        {"one enlisted from inside comes last",
         [&] {
             queue->EnlistSequenceFeature(Steps(&trace, 'a', 1));
             queue->EnlistSequenceFeature(Enlists(&trace, queue));
             queue->EnlistSequenceFeature(Steps(&trace, 'b', 1));
         },
         "a", "aAeEbBxX"},
        {"one enlisted by a completion action comes last too",
         [&] {
             // "b" is waiting already when the action enlists "x", so the call returns at once and
             // "x" runs after "b".
             queue->EnlistSequenceFeature({Steps(&trace, 'a', 1), DotAndEnlist('x')});
             queue->EnlistSequenceFeature(Steps(&trace, 'b', 1));
         },
         "a", "aA.|bBxX."},
        {"one enlisted by the last completion action starts inside it, once",
         [&] { queue->EnlistSequenceFeature({Steps(&trace, 'a', 1), DotAndEnlist('x')}); }, "a", "aA.xX.|"},
        {"one that throws, and one whose completion action does",
         [&] {
             // The completion action runs even though its routine threw, and neither exception
             // keeps the next feature from starting. Both are logged.
             queue->EnlistSequenceFeature({Throws(), Dot()});
             queue->EnlistSequenceFeature(
                 {Steps(&trace, 'a', 1), [] { throw std::runtime_error("on purpose"); }});
             queue->EnlistSequenceFeature({Steps(&trace, 'b', 0), Dot()});
         },
         "", ".aAbB.", 2},
    };
    for (const auto& each : cases) {
        trace.clear();
        each.enlist();
        EXPECT_EQ(trace, each.atOnce) << each.what;
        for (int i = 0; i < 6; ++i)
            Frame();
        EXPECT_EQ(trace, each.afterwards) << each.what;
        EXPECT_EQ(TakeErrors().size(), each.errors) << each.what;
    }
}

TEST_F(CoroutineInvokerTest, EachFeatureFollowsFromWhateverHasEnlistedIt) {
    struct Room : Cause {};
    const auto say = [&] { trace += Cause::Present() ? 'r' : 'u'; }; // the room, or the user
    // Captures nothing and takes the action by value, so that the action lives in the routine and
    // not in a lambda that may be gone after the first wait.
    const auto work = [](Action<> act) -> Routine {
        co_await NextFrame();
        act();
    };
    for (const bool isRoomsOwn : {true, false, true}) {
        // Ends with each round, before any frame has run. The letters can therefore only come from
        // the cause kept with each feature, one for its routine and one for its action: "rr",
        // "uu", "rr".
        const Cause::Scope scope(isRoomsOwn ? std::make_shared<const Room>() : nullptr);
        queue->EnlistSequenceFeature({work(say), say});
    }
    for (int i = 0; i < 5; ++i)
        Frame();
    EXPECT_EQ(trace, "rruurr");
}

TEST_F(CoroutineInvokerTest, ManyFeaturesThatEndAtOnceNeedNoDeeperStack) {
    queue->EnlistSequenceFeature(Steps(&trace, 'a', 1));
    // All of these wait for "a" and then end in the same frame. If each were started from within
    // the one before, the stack would grow with their number. Two letters each and two for "a"
    // make 200,002.
    for (int i = 0; i < 100'000; ++i)
        queue->EnlistSequenceFeature(Steps(&trace, 'b', 0));
    Frame();
    EXPECT_EQ(trace.size(), 200'002u);
}

TEST_F(CoroutineInvokerTest, WaitsForSeveralAtOnce) {
    const auto several = [&] {
        std::vector<Routine> routines;
        routines.push_back(Steps(&trace, 'a', 2));
        routines.push_back(Throws());
        routines.push_back(Steps(&trace, 'b', 0));
        return routines;
    };
    queue->EnlistSequenceFeature({queue->WaitConcurrentCoroutines(several(), Dot())});
    queue->EnlistSequenceFeature({queue->WaitConcurrentCoroutines({}, Dot())});
    // All three have begun together and "b" has ended already. The second group has no routines,
    // but it waits its turn all the same.
    EXPECT_EQ(trace, "abB");
    // Its "xX." appears at once, although the first group still holds the queue.
    queue->RunFeature({Steps(&trace, 'x', 0), Dot()}); // beside the queue
    Frame();
    Frame();
    // The routine that threw doesn't end its group early: the first action waits for "A", and the
    // empty group's action follows in the same frame.
    EXPECT_EQ(trace, "abBxX.A..");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(CoroutineInvokerTest, AGroupEndsWithItsLastFeatureOrIsStoppedAsAWhole) {
    const auto say = [&](char end) { return [this, end] { trace += end; }; };
    queue->AddCoroutineFeatureToThread(0, {Steps(&trace, 'a', 1), Dot()}, say('1'));
    queue->AddCoroutineFeatureToThread(0, {Steps(&trace, 'b', 2), Dot()}, say('2'));
    EXPECT_EQ(trace, "ab");
    for (int i = 0; i < 4; ++i)
        Frame();
    // Only the end action of the feature that ends last is called, so '1' never appears. It comes
    // before that feature's own action, hence "2." and not ".2".
    EXPECT_EQ(trace, "abA.B2.");

    trace.clear();
    // Needs no frame and is alone in its group, so the group ends at once. The next feature begins
    // group 0 anew.
    queue->AddCoroutineFeatureToThread(0, {Steps(&trace, 'a', 0), Dot()}, say('1')); // gone at once
    queue->AddCoroutineFeatureToThread(0, {Steps(&trace, 'b', 2), Dot()}, say('2'));
    queue->AddCoroutineFeatureToThread(1, {Steps(&trace, 'c', 2), Dot()}, say('3')); // soon the first
    Frame();
    // Stops "b" for good, so neither "B" nor its actions appear, while group 1 goes on to its end.
    // Stopping a group that doesn't exist changes nothing.
    queue->StopCoroutineFeatureThread(0);
    queue->StopCoroutineFeatureThread(7);
    for (int i = 0; i < 4; ++i)
        Frame();
    EXPECT_EQ(trace, "aA1.bcC3.");
}

TEST_F(CoroutineInvokerTest, WaitsForFeaturesWithTheirOwnActions) {
    std::vector<Feature> features;
    features.emplace_back(Steps(&trace, 'a', 1), Dot());
    features.emplace_back(Steps(&trace, 'b', 0), Dot());
    queue->EnlistSequenceFeature(
        {queue->WaitConcurrentFeatures(std::move(features)), [this] { trace += '!'; }});
    // Each feature's own action runs as soon as that feature ends, not when all have. The '!'
    // waits for both.
    EXPECT_EQ(trace, "abB.");
    for (int i = 0; i < 3; ++i)
        Frame();
    EXPECT_EQ(trace, "abB.A.!");
}
