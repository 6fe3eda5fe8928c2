#include "core/scheduling/CoroutineInvoker.h"

#include "engine/Runtime.h"

namespace Brantor::Scheduling::Coroutines {

using namespace Engine;

namespace {

Handle<CoroutineInvoker> s_instance;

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

Routine CoroutineInvoker::WaitConcurrentCoroutines(std::vector<Routine> enumerators, Action<> onComplete) {
    std::vector<Running> started;
    for (Routine& routine : enumerators)
        started.push_back(Run(std::move(routine)));
    for (const Running& running : started)
        co_await running;
    onComplete();
}

void CoroutineInvoker::RunConcurrentCoroutines(std::vector<Routine> enumerators, Action<> onComplete) {
    Run(WaitConcurrentCoroutines(std::move(enumerators), std::move(onComplete)));
}

void CoroutineInvoker::RunFeature(Feature feature, Action<> onComplete) {
    Run(feature.InitializeFeature(std::move(onComplete)));
}

} // namespace Brantor::Scheduling::Coroutines
