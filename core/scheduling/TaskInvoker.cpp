#include "core/scheduling/TaskInvoker.h"

#include "engine/Runtime.h"
#include "engine/Tasks.h"

namespace Brantor::Scheduling::Tasks {

using namespace Engine;

namespace {

enum class AfterFailure { Stop, GoOn };

void Run(const Action<>& work, std::function<void(bool succeeded)> ended) {
    Runtime::Current().Tasks().Run(work, [ended](std::exception_ptr failure) {
        if (failure)
            Log::Exception(failure, "A task failed");
        ended(!failure);
    });
}

void RunInOrder(std::shared_ptr<const std::vector<FeatureTask>> tasks, std::size_t next,
                AfterFailure afterFailure, Action<> onComplete) {
    if (next == tasks->size())
        return onComplete();
    Run((*tasks)[next].Task, [=](bool succeeded) {
        if (!succeeded && afterFailure == AfterFailure::Stop)
            return;
        (*tasks)[next].OnComplete();
        RunInOrder(tasks, next + 1, afterFailure, onComplete);
    });
}

} // namespace

void TaskInvoker::RunAsTask(Action<> asTask, Action<> onComplete) {
    Run(asTask, [onComplete](bool succeeded) {
        if (succeeded)
            onComplete();
    });
}

void TaskInvoker::RunAsConcurrentTasks(std::vector<Action<>> asTasks, Action<> onComplete) {
    if (asTasks.empty())
        return onComplete();
    struct Progress {
        std::size_t running;
        bool allSucceeded = true;
    };
    const auto progress = std::make_shared<Progress>(Progress{asTasks.size()}); // main thread only
    for (const Action<>& task : asTasks) {
        Run(task, [progress, onComplete](bool succeeded) {
            progress->allSucceeded &= succeeded;
            if (--progress->running == 0 && progress->allSucceeded)
                onComplete();
        });
    }
}

void TaskInvoker::RunAsSequencialTasks(std::vector<Action<>> asTasks, Action<> onComplete) {
    std::vector<FeatureTask> tasks;
    for (Action<>& task : asTasks)
        tasks.push_back({std::move(task), {}});
    RunInOrder(std::make_shared<const std::vector<FeatureTask>>(std::move(tasks)), 0, AfterFailure::Stop,
               std::move(onComplete));
}

void TaskInvoker::RunAsSequencialFeatureTasks(std::vector<FeatureTask> asTasks, Action<> onComplete) {
    RunInOrder(std::make_shared<const std::vector<FeatureTask>>(std::move(asTasks)), 0, AfterFailure::GoOn,
               std::move(onComplete));
}

} // namespace Brantor::Scheduling::Tasks
