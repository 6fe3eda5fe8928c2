/*
 * Runs routines and features in the scene: one after another from a queue, side by side with one
 * wait for all, or in numbered groups that can be stopped together. All of them start through
 * `Run`. The queue and the groups learn of a feature's end from the callback they give to
 * `InitializeFeature`, and do their bookkeeping there. Work for tasks is passed on to
 * `TaskInvoker`.
 */
#include "core/scheduling/CoroutineInvoker.h"

#include "core/scheduling/TaskInvoker.h"
#include "engine/Runtime.h"

namespace Brantor::Scheduling::Coroutines {

using namespace Engine;

namespace {

Handle<CoroutineInvoker> s_instance;

} // namespace

Handle<CoroutineInvoker> CoroutineInvoker::Instance() { return s_instance; }

// The first one created stays the instance; a later one doesn't replace it.
void CoroutineInvoker::OnCreated() {
    if (!s_instance)
        s_instance = this;
}

Running CoroutineInvoker::Run(Routine routine) { return Scene().Routines().Start(std::move(routine)); }

// Only an entry that finds the queue empty starts a run. If B is enlisted while A is at work, the
// size is 2 and A's run takes B next.
void CoroutineInvoker::EnlistSequenceFeature(Feature feature) {
    _featuresSequenceList.push_back(std::move(feature));
    if (_featuresSequenceList.size() > 1 || _sequenceIsRunning)
        return;
    _sequenceIsRunning = true;
    Run(TriggerSequencialCoroutines());
}

Routine CoroutineInvoker::TriggerSequencialCoroutines() {
    const Runtime::Haste haste; // the program starts or changes its module
    // Belongs to this run alone. Were `_sequenceIsRunning` read instead, a new run that has just
    // set it would keep this one going too, and both would take the same entry.
    bool goesOn = true;
    while (goesOn) {
        // Decided when the entry leaves the queue: one that its own action enlists into the empty queue has
        // started a run by itself.
        const auto leaveQueue = [this, &goesOn] {
            _featuresSequenceList.pop_front();
            goesOn = _sequenceIsRunning = !_featuresSequenceList.empty();
        };
        // `leaveQueue` has to be called before this wait ends: otherwise `goesOn` stays true and
        // the same entry starts again.
        co_await _featuresSequenceList.front().InitializeFeature(leaveQueue);
    }
}

// All are started before the first wait, so routines of 1, 2 and 3 seconds take about 3 together,
// not 6. With none, `onComplete` comes at once.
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

Routine CoroutineInvoker::WaitConcurrentFeatures(std::vector<Feature> features) {
    std::vector<Routine> enumerators;
    for (Feature& feature : features)
        enumerators.push_back(feature.InitializeFeature());
    return WaitConcurrentCoroutines(std::move(enumerators));
}

void CoroutineInvoker::RunFeature(Feature feature, Action<> onComplete) {
    Run(feature.InitializeFeature(std::move(onComplete)));
}

// A "thread" here is a group of features that run side by side. A number outside the list opens a
// new group at its end: with two groups, both 7 and -1 become 2.
void CoroutineInvoker::AddCoroutineFeatureToThread(int threadNumber, Feature feature,
                                                   Action<> onEndExecution) {
    if (std::size_t(threadNumber) >= _coroutineFeatureThreads.size()) {
        threadNumber = int(_coroutineFeatureThreads.size());
        _coroutineFeatureThreads.push_back(std::make_shared<FeatureThread>());
    }
    const std::shared_ptr<FeatureThread> thread = _coroutineFeatureThreads[std::size_t(threadNumber)];
    // Counted before the feature can run, so that one which ends at once brings the count to 0 and
    // not below.
    ++thread->running;
    // Only the last feature to end closes the group, and its own `onEndExecution` is the one
    // called. With two at work, the first end leaves 1 and returns.
    Routine routine = feature.InitializeFeature([this, thread, onEndExecution] {
        if (--thread->running > 0)
            return;
        // Later groups move down by one number.
        std::erase(_coroutineFeatureThreads, thread);
        onEndExecution();
    });
    thread->features.push_back(std::move(feature));
    Run(std::move(routine));
}

void CoroutineInvoker::StopCoroutineFeatureThread(int threadNumber) {
    if (std::size_t(threadNumber) >= _coroutineFeatureThreads.size())
        return;
    const std::shared_ptr<FeatureThread> thread = _coroutineFeatureThreads[std::size_t(threadNumber)];
    // Taken out first, so that a feature added meanwhile can't join this group and change the list
    // being walked.
    std::erase(_coroutineFeatureThreads, thread);
    for (Feature& feature : thread->features)
        feature.StopFeature();
}

void CoroutineInvoker::RunAsTask(Action<> asTask, Action<> onComplete) {
    Tasks::TaskInvoker::RunAsTask(std::move(asTask), std::move(onComplete));
}

void CoroutineInvoker::RunAsSequencialTasks(std::vector<Action<>> asTasks, Action<> onComplete) {
    Tasks::TaskInvoker::RunAsSequencialTasks(std::move(asTasks), std::move(onComplete));
}

} // namespace Brantor::Scheduling::Coroutines
