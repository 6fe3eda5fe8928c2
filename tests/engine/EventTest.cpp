/*
 * Raises events whose handlers add, remove or destroy things during the raise, and reads the
 * resulting call order from a trace string or a counter. The fixture collects what a throwing
 * handler reports, which TakeErrors then hands over.
 */
#include "engine/Event.h"
#include "tests/SceneTest.h"

#include <stdexcept>

using namespace Engine;

TEST_F(SceneTest, HandlersComeAndGoWhileAnEventIsRaised) {
    Event<std::string&> event;
    const auto says = [](std::string word) {
        return Action<std::string&>([word](std::string& trace) { trace += word; });
    };
    const auto raised = [&event] {
        std::string trace;
        event(trace);
        return trace;
    };
    const Action<std::string&> twice = says("a"), late = says("c");
    Action<std::string&> once;
    once = [&](std::string& trace) {
        trace += "b";
        event.Remove(once);
        // This clears the variable that holds the running lambda, yet the next line still uses its
        // captures, so the event has to keep the callable alive until it returns.
        once = nullptr; // while it runs
        event.Add(late);
    };
    event.Add(twice);
    event.Add(once);
    event.Add(twice);
    EXPECT_EQ(raised(), "aba");
    // The handler added during the first raise is first heard here, behind the two older ones.
    EXPECT_EQ(raised(), "aac");
    event.Remove(says("a")); // an equal text isn't the same handler
    event.Remove(twice);
    EXPECT_EQ(raised(), "ac");

    event.Add([](std::string&) { throw std::runtime_error("on purpose"); });
    event.Add(says("d"));
    EXPECT_EQ(raised(), "acd");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(SceneTest, AHandlerLeavesWithItsOwner) {
    struct Listener : Component {};
    Event<> event;
    const Handle<Listener> first = Add<Listener>("First"), second = Add<Listener>("Second");
    int heard = 0;
    event.Add(*first, [&] {
        ++heard;
        // The second listener goes before its turn, so its 10 is not added and its entry no longer
        // counts.
        second->Object().Destroy();
    });
    event.Add(*second, [&] { heard += 10; });
    event();
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(event.Count(), 1u);
}
