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

} // namespace Brantor::Scheduling::Tasks
