#include "core/scheduling/CoroutineInvoker.h"

#include "core/scheduling/TaskInvoker.h"
#include "engine/Runtime.h"

#include <algorithm>

namespace Brantor::Scheduling::Coroutines {

using namespace Engine;

namespace {

Handle<CoroutineInvoker> s_instance;

Routine WaitForAll(std::vector<Running> all) {
    for (const Running& running : all)
        co_await running;
}

} // namespace

Handle<CoroutineInvoker> CoroutineInvoker::Instance() { return s_instance; }

void CoroutineInvoker::OnCreated() {
    if (!s_instance)
        s_instance = this;
}

Running CoroutineInvoker::Run(Routine routine) { return Scene().Routines().Start(std::move(routine)); }

void CoroutineInvoker::EnlistSequenceFeature(Feature feature) {
    _featuresSequenceList.push_back(std::move(feature));
    if (_featuresSequenceList.size() > 1 || _sequenceIsRunning)
        return;
    _sequenceIsRunning = true;
    Run(TriggerSequencialCoroutines());
}

Routine CoroutineInvoker::TriggerSequencialCoroutines() {
    const Runtime::Haste haste; // the program starts or changes its module
    bool goesOn = true;
    while (goesOn) {
        // Decided when the entry leaves the queue: one that its own action enlists into the empty queue has
        // started a run by itself.
        const auto leaveQueue = [this, &goesOn] {
            _featuresSequenceList.pop_front();
            goesOn = _sequenceIsRunning = !_featuresSequenceList.empty();
        };
        co_await _featuresSequenceList.front().InitializeFeature(leaveQueue);
    }
}

void CoroutineInvoker::AddCoroutineFeatureToThread(int threadNumber, Feature feature,
                                                   Action<> onEndExecution) {
    Require(threadNumber >= 0, "Groups of features are numbered from 0");
    if (std::size_t(threadNumber) >= _coroutineFeatureThreads.size()) {
        threadNumber = int(_coroutineFeatureThreads.size());
        _coroutineFeatureThreads.push_back(std::make_unique<FeatureThread>());
    }
    FeatureThread& thread = *_coroutineFeatureThreads[std::size_t(threadNumber)];
    // By the group itself: its number may be another's by then.
    Routine routine = feature.InitializeFeature(
        [this, group = Handle(thread), onEndExecution] { EndThreadMember(group, onEndExecution); });
    thread.features.push_back(std::move(feature));
    ++thread.runningCount;
    Run(std::move(routine));
}

void CoroutineInvoker::EndThreadMember(Handle<FeatureThread> thread, const Action<>& onEndExecution) {
    if (!thread || --thread->runningCount > 0)
        return;
    std::erase_if(_coroutineFeatureThreads, [&](const auto& each) { return thread == each.get(); });
    onEndExecution();
}

void CoroutineInvoker::StopCoroutineFeatureThread(int threadNumber) {
    if (threadNumber < 0 || std::size_t(threadNumber) >= _coroutineFeatureThreads.size())
        return;
    const auto place = _coroutineFeatureThreads.begin() + threadNumber;
    const std::unique_ptr<FeatureThread> stopped = std::move(*place); // what ends may ask for groups again
    _coroutineFeatureThreads.erase(place);
    for (const Feature& feature : stopped->features)
        feature.StopFeature();
}

Routine CoroutineInvoker::WaitConcurrentCoroutines(std::vector<Routine> enumerators, Action<> onComplete) {
    std::vector<Running> started;
    for (Routine& routine : enumerators)
        started.push_back(Run(std::move(routine)));
    co_await WaitForAll(std::move(started));
    onComplete();
}

void CoroutineInvoker::RunConcurrentCoroutines(std::vector<Routine> enumerators, Action<> onComplete) {
    Run(WaitConcurrentCoroutines(std::move(enumerators), std::move(onComplete)));
}

Routine CoroutineInvoker::WaitConcurrentFeatures(std::vector<Feature> features) {
    std::vector<Running> started;
    for (Feature& feature : features)
        started.push_back(Run(feature.InitializeFeature()));
    co_await WaitForAll(std::move(started));
}

void CoroutineInvoker::RunFeature(Feature feature, Action<> onComplete) {
    Run(feature.InitializeFeature(std::move(onComplete)));
}

void CoroutineInvoker::RunAsTask(Action<> asTask, Action<> onComplete) {
    Tasks::TaskInvoker::RunAsTask(std::move(asTask), std::move(onComplete));
}

void CoroutineInvoker::RunAsSequencialTasks(std::vector<Action<>> asTasks, Action<> onComplete) {
    Tasks::TaskInvoker::RunAsSequencialTasks(std::move(asTasks), std::move(onComplete));
}

} // namespace Brantor::Scheduling::Coroutines
