/*
 * Checks the hand-over between worker threads and the one that calls RunPosted. Work runs on the
 * workers, while its callback waits in a queue until RunPosted is called, here by RunAll in place
 * of a frame loop. The callback gets what the work threw, or null.
 */
#include "engine/Tasks.h"

#include "engine/Log.h"

#include <gtest/gtest.h>

#include <atomic>
#include <future>
#include <thread>

using namespace Engine;

namespace {

// Must be called before a test ends: the lambdas refer to locals declared after tasks, which are
// gone before its destructor runs.
void RunAll(Tasks& tasks) {
    while (!tasks.IsIdle()) {
        tasks.RunPosted();
        std::this_thread::yield();
    }
}

} // namespace

TEST(Tasks, ReportInTheOrderInWhichTheyEnded) {
    Tasks tasks;
    std::promise<void> secondEnded;
    std::vector<int> order;
    // The first task can't end until the callback of the second has run. Callbacks in the order of
    // starting would therefore wait for ever, and so would a single worker.
    tasks.Run([&] { secondEnded.get_future().wait(); }, [&](std::exception_ptr) { order.push_back(1); });
    tasks.Run([] {},
              [&](std::exception_ptr) {
                  order.push_back(2);
                  secondEnded.set_value();
              });
    EXPECT_TRUE(order.empty()) << "never inside the call";
    RunAll(tasks);
    EXPECT_EQ(order, (std::vector{2, 1}));
}

TEST(Tasks, HandOverWhatTheWorkThrows) {
    Tasks tasks;
    std::string caught;
    tasks.Run([] { throw std::runtime_error("full disk"); },
              [&](std::exception_ptr thrown) {
                  try {
                      std::rethrow_exception(thrown);
                  } catch (const std::exception& error) {
                      caught = error.what();
                  }
              });
    RunAll(tasks);
    EXPECT_EQ(caught, "full disk");
}

TEST(Tasks, ThatMustRunDoSoBeforeTheEnd) {
    std::atomic<int> written = 0;
    {
        Tasks tasks;
        for (int i = 0; i < 100; ++i)
            tasks.Run([&] { ++written; }, {}, Tasks::At::Must);
    }
    // The destructor at the end of the block has waited for the 100 tasks, though RunPosted was
    // never called.
    EXPECT_EQ(written, 100);
}

TEST(Tasks, RunsPostedCallbacksOnlyInTheNextFrame) {
    Tasks tasks;
    int calls = 0;
    std::function<void()> again = [&] {
        ++calls;
        // Posts itself again while RunPosted is running. That call must leave the new one for the
        // next time, or it would never return.
        tasks.Post(again);
    };
    std::thread([&] { tasks.Post(again); }).join();
    for (int frame = 1; frame <= 3; ++frame) {
        tasks.RunPosted();
        EXPECT_EQ(calls, frame);
    }
}

TEST(Tasks, ShareWorkAndItsFirstFailure) {
    Tasks tasks;
    std::atomic<int> sum = 0;
    std::string caught;
    // More at once than there are threads: whoever shares something helps with it.
    for (int i = 0; i < 50; ++i)
        tasks.Run([&] { tasks.Share(100, [&](int number) { sum += number; }); }, {});
    tasks.Run(
        [&] {
            tasks.Share(100, [](int number) {
                if (number == 30)
                    throw std::runtime_error("full disk");
            });
        },
        [&](std::exception_ptr thrown) { caught = thrown ? "thrown" : "nothing"; });
    RunAll(tasks);
    // The numbers 0 to 99 add up to 4950, once for each of the 50 tasks.
    EXPECT_EQ(sum, 50 * 4950);
    // What one part throws comes out of Share in the task that shared, and from there reaches its
    // callback.
    EXPECT_EQ(caught, "thrown");
}
