/*
 * Hands work to the runtime's tasks, and chains or counts it through their completion handlers.
 */
#include "core/scheduling/TaskInvoker.h"

#include "engine/Runtime.h"
#include "engine/Tasks.h"

namespace Brantor::Scheduling::Tasks {

using namespace Engine;

void TaskInvoker::RunAsTask(Action<> asTask, Action<> onComplete) {
    Runtime::Current().Tasks().Run(asTask, [onComplete](std::exception_ptr failure) {
        if (failure)
            Log::Exception(failure, "A task failed");
        else
            onComplete();
    });
}

void TaskInvoker::RunAsConcurrentTasks(const std::vector<Action<>>& asTasks, Action<> onComplete) {
    if (asTasks.empty())
        return onComplete();
    // One count for all handlers, without a lock because they run on the main thread. Three tasks
    // take it from 3 to 0, and the last calls `onComplete`. A task that fails doesn't count down,
    // so `onComplete` then stays uncalled.
    const auto left = std::make_shared<std::size_t>(asTasks.size());
    for (const Action<>& task : asTasks) {
        RunAsTask(task, [left, onComplete] {
            if (--*left == 0)
                onComplete();
        });
    }
}

void TaskInvoker::RunAsSequencialTasks(std::vector<Action<>> asTasks, Action<> onComplete) {
    if (asTasks.empty())
        return onComplete();
    const Action<> first = asTasks.front();
    asTasks.erase(asTasks.begin());
    // The handler of the first starts the rest, so if A of A, B, C fails, B and C never begin and
    // `onComplete` isn't called.
    RunAsTask(first, [rest = std::move(asTasks), onComplete] { RunAsSequencialTasks(rest, onComplete); });
}

void TaskInvoker::RunAsSequencialFeatureTasks(std::vector<FeatureTask> asTasks, Action<> onComplete) {
    if (asTasks.empty())
        return onComplete();
    const FeatureTask first = asTasks.front();
    asTasks.erase(asTasks.begin());
    // Goes to Run directly, since RunAsTask would end the chain at a failure; here `then` runs in
    // either case, before the next task starts.
    Runtime::Current().Tasks().Run(first.Task, [rest = std::move(asTasks), then = first.OnComplete,
                                                onComplete](std::exception_ptr failure) {
        if (failure)
            Log::Exception(failure, "A task failed");
        then();
        RunAsSequencialFeatureTasks(rest, onComplete);
    });
}

} // namespace Brantor::Scheduling::Tasks
