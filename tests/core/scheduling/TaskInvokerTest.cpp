#include "core/scheduling/TaskInvoker.h"
#include "engine/Tasks.h"
#include "tests/SceneTest.h"

#include <stdexcept>
#include <thread>

using namespace Engine;
using Brantor::Scheduling::Tasks::FeatureTask;
using Brantor::Scheduling::Tasks::TaskInvoker;

namespace {

class TaskInvokerTest : public SceneTest {
protected:
    void RunAllTasks() {
        while (!runtime->Tasks().IsIdle()) {
            std::this_thread::yield();
            Frame();
        }
    }
    Action<> Write(const char* text) {
        return [this, text] { trace += text; };
    }
    static void Fail() { throw std::runtime_error("on purpose"); }

    std::string trace; // one task at a time writes it
};

} // namespace

TEST_F(TaskInvokerTest, AFailureEndsAllFormsButTheOneWhoseTasksHaveTheirOwnCompletions) {
    const struct {
        const char* what;
        std::function<void()> run;
        const char* trace;
        std::size_t errors;
    } cases[] = {
        {"one", [&] { TaskInvoker::RunAsTask(Write("a"), Write("!")); }, "a!", 0},
        {"one that fails", [&] { TaskInvoker::RunAsTask(Fail, Write("!")); }, "", 1},
        {"in order", [&] { TaskInvoker::RunAsSequencialTasks({Write("a"), Write("b")}, Write("!")); }, "ab!",
         0},
        {"in order with a failure",
         [&] { TaskInvoker::RunAsSequencialTasks({Write("a"), Fail, Write("c")}, Write("!")); }, "a", 1},
        {"side by side", [&] { TaskInvoker::RunAsConcurrentTasks({[] {}, Write("a")}, Write("!")); }, "a!",
         0},
        {"side by side with a failure",
         [&] { TaskInvoker::RunAsConcurrentTasks({Fail, Write("a")}, Write("!")); }, "a", 1},
        {"with their own completions",
         [&] {
             TaskInvoker::RunAsSequencialFeatureTasks(
                 {{Write("a"), Write("1")}, {Fail, Write("2")}, {Write("c"), {}}}, Write("!"));
         },
         "a12c!", 1},
    };
    for (const auto& each : cases) {
        trace.clear();
        each.run();
        RunAllTasks();
        EXPECT_EQ(trace, each.trace) << each.what;
        EXPECT_EQ(TakeErrors().size(), each.errors) << each.what;
    }
}

TEST_F(TaskInvokerTest, NothingToDoIsDoneAtOnceAndAllElseInALaterFrame) {
    TaskInvoker::RunAsSequencialTasks({}, Write("a"));
    TaskInvoker::RunAsConcurrentTasks({}, Write("b"));
    TaskInvoker::RunAsSequencialFeatureTasks({}, Write("c"));
    EXPECT_EQ(trace, "abc");

    std::thread::id completedOn;
    TaskInvoker::RunAsTask([] { return std::make_unique<int>(7); },
                           [&](std::unique_ptr<int> result) {
                               trace += std::to_string(*result);
                               completedOn = std::this_thread::get_id();
                           });
    EXPECT_EQ(trace, "abc");
    RunAllTasks();
    EXPECT_EQ(trace, "abc7");
    EXPECT_EQ(completedOn, std::this_thread::get_id());
}
