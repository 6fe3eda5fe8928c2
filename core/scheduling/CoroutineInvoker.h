#pragma once

#include "core/scheduling/Feature.h"
#include "engine/Component.h"

#include <deque>
#include <memory>
#include <vector>

namespace Brantor::Scheduling::Coroutines {

/// Runs what must outlive whoever asked for it: the one global queue, in which each feature waits for the end
/// of the one before, and waits for several at once.
class CoroutineInvoker : public Engine::Component {
public:
    /// The first that was created.
    static Engine::Handle<CoroutineInvoker> Instance();

    /// Into an idle queue: its first step runs inside this call. Else behind all that wait already. A feature
    /// must not wait for one that it has enlisted itself.
    void EnlistSequenceFeature(Feature feature);
    /// With the one that runs.
    std::size_t Enlisted() const { return _featuresSequenceList.size(); }

    /// They start at once, in order.
    Engine::Routine WaitConcurrentCoroutines(std::vector<Engine::Routine> enumerators,
                                             Engine::Action<> onComplete = {});
    void RunConcurrentCoroutines(std::vector<Engine::Routine> enumerators, Engine::Action<> onComplete = {});
    Engine::Routine WaitConcurrentFeatures(std::vector<Feature> features);
    /// At once, beside the queue.
    void RunFeature(Feature feature, Engine::Action<> onComplete = {});

    // Groups of features that run side by side and are stopped together. They are numbered from 0; the next
    // free number makes a new one, and one that is over gives its number to those behind it.
    /// It starts at once. Of the feature that ends last, `onEndExecution` is called.
    void AddCoroutineFeatureToThread(int threadNumber, Feature feature, Engine::Action<> onEndExecution = {});
    /// Without any action.
    void StopCoroutineFeatureThread(int threadNumber);

    // As those of `TaskInvoker`.
    static void RunAsTask(Engine::Action<> asTask, Engine::Action<> onComplete = {});
    static void RunAsSequencialTasks(std::vector<Engine::Action<>> asTasks, Engine::Action<> onComplete = {});

protected:
    void OnCreated() override;

private:
    struct FeatureThread {
        std::vector<Feature> features;
        int running = 0;
    };

    Engine::Running Run(Engine::Routine routine);
    Engine::Routine TriggerSequencialCoroutines();

    std::deque<Feature> _featuresSequenceList; // the first one runs
    bool _sequenceIsRunning = false;
    std::vector<std::shared_ptr<FeatureThread>> _coroutineFeatureThreads;
};

} // namespace Brantor::Scheduling::Coroutines
