/*
 * Runs work as tasks, alone, side by side or in a row, and checks which completions follow. The
 * actions append characters to one trace, so its text shows what ran and in what order. The tests
 * start their tasks, pass frames until none is left and then compare the trace.
 */
#include "core/scheduling/TaskInvoker.h"
#include "engine/Tasks.h"
#include "tests/SceneTest.h"

#include <stdexcept>
#include <thread>

using namespace Engine;
using Brantor::Scheduling::Tasks::TaskInvoker;

namespace {

class TaskInvokerTest : public SceneTest {
protected:
    // Completions are handed over in frames, so waiting for the workers alone would not finish;
    // the yield gives them time in between.
    void RunAllTasks() {
        while (!runtime->Tasks().IsIdle()) {
            std::this_thread::yield();
            Frame();
        }
    }
    Action<> Write(const char* text) {
        // Keeps the pointer, not a copy of the text, so the text has to outlive the task; the
        // callers pass literals.
        return [this, text] { trace += text; };
    }
    static void Fail() { throw std::runtime_error("on purpose"); }

    std::string trace; // one task at a time writes it
};

} // namespace

TEST_F(TaskInvokerTest, OnlyWorkThatSucceedsIsCompleted) {
    TaskInvoker::RunAsTask(Write("a"), Write("!"));
    RunAllTasks();
    TaskInvoker::RunAsTask(Fail, Write("?"));
    RunAllTasks();
    EXPECT_EQ(trace, "a!");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(TaskInvokerTest, CompletionsComeOnTheMainThreadInALaterFrame) {
    std::thread::id completedOn;
    TaskInvoker::RunAsTask([] { return std::make_unique<int>(7); },
                           [&](std::unique_ptr<int> result) {
                               trace += std::to_string(*result);
                               completedOn = std::this_thread::get_id();
                           });
    // Holds even if the worker is already done, since the completion waits for a frame.
    EXPECT_EQ(trace, "");
    RunAllTasks();
    EXPECT_EQ(trace, "7");
    EXPECT_EQ(completedOn, std::this_thread::get_id());
}

TEST_F(TaskInvokerTest, SeveralEndTogetherOrOneAfterAnother) {
    using Brantor::Scheduling::Tasks::FeatureTask;
    const Action<> a = Write("a"), b = Write("b"), end = Write("!"), next = Write(".");
    const struct {
        const char* what;
        std::function<void()> run;
        const char* expected;
        std::size_t errors = 0;
    } cases[] = {
        {"none", [&] { TaskInvoker::RunAsConcurrentTasks({}, end); }, "!"},
        {"at once", [&] { TaskInvoker::RunAsConcurrentTasks({a, [] {}}, end); }, "a!"},
        {"at once, one fails", [&] { TaskInvoker::RunAsConcurrentTasks({a, Fail}, end); }, "a", 1},
        {"in order", [&] { TaskInvoker::RunAsSequencialTasks({a, b, a}, end); }, "aba!"},
        {"in order up to a failure", [&] { TaskInvoker::RunAsSequencialTasks({a, Fail, b}, end); }, "a", 1},
        {"in order past a failure",
         [&] {
             // A failure costs just its own task: a writes "a" and its completion ".", Fail writes
             // nothing but is still followed by ".", then b without a completion and the end give
             // "b!".
             TaskInvoker::RunAsSequencialFeatureTasks({FeatureTask{a, next}, {Fail, next}, {b, {}}}, end);
         },
         "a..b!", 1},
    };
    for (const auto& [what, run, expected, errors] : cases) {
        trace.clear();
        run();
        RunAllTasks();
        EXPECT_EQ(trace, expected) << what;
        EXPECT_EQ(TakeErrors().size(), errors) << what;
    }
}
