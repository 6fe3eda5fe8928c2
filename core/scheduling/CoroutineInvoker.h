#pragma once

#include "core/scheduling/Feature.h"
#include "engine/Component.h"

#include <deque>
#include <memory>
#include <vector>

namespace Brantor::Scheduling::Coroutines {

/// Runs what must outlive whoever asked for it: the one global queue, in which each feature waits for the end
/// of the one before, numbered groups of features that run side by side, and waits for several at once.
class CoroutineInvoker : public Engine::Component {
public:
    /// The first that was created.
    static Engine::Handle<CoroutineInvoker> Instance();

    /// Into an idle queue: its first step runs inside this call. Else behind all that wait already. A feature
    /// must not wait for one that it has enlisted itself.
    void EnlistSequenceFeature(Feature feature);

    /// Starts at once as a member of a group: an existing one or, with the next free number, a new one. When
    /// its last member has ended, the group is gone and that member's `onEndExecution` runs.
    void AddCoroutineFeatureToThread(int threadNumber, Feature feature, Engine::Action<> onEndExecution = {});
    /// None of its actions runs.
    void StopCoroutineFeatureThread(int threadNumber);

    /// They start at once, in order.
    Engine::Routine WaitConcurrentCoroutines(std::vector<Engine::Routine> enumerators,
                                             Engine::Action<> onComplete = {});
    void RunConcurrentCoroutines(std::vector<Engine::Routine> enumerators, Engine::Action<> onComplete = {});
    Engine::Routine WaitConcurrentFeatures(std::vector<Feature> features);
    /// At once, beside the queue.
    void RunFeature(Feature feature, Engine::Action<> onComplete = {});

    void RunAsTask(Engine::Action<> asTask, Engine::Action<> onComplete = {});
    void RunAsSequencialTasks(std::vector<Engine::Action<>> asTasks, Engine::Action<> onComplete = {});

protected:
    void OnCreated() override;

private:
    struct FeatureThread : Engine::Tracked {
        std::vector<Feature> features;
        std::size_t runningCount = 0;
    };

    Engine::Running Run(Engine::Routine routine);
    Engine::Routine TriggerSequencialCoroutines();
    void EndThreadMember(Engine::Handle<FeatureThread> thread, const Engine::Action<>& onEndExecution);

    std::deque<Feature> _featuresSequenceList; // the first one runs
    bool _sequenceIsRunning = false;
    std::vector<std::unique_ptr<FeatureThread>> _coroutineFeatureThreads;
};

} // namespace Brantor::Scheduling::Coroutines
