#pragma once

#include "core/scheduling/Feature.h"
#include "engine/Component.h"

#include <deque>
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
    /// At once, beside the queue.
    void RunFeature(Feature feature, Engine::Action<> onComplete = {});

protected:
    void OnCreated() override;

private:
    Engine::Running Run(Engine::Routine routine);
    Engine::Routine TriggerSequencialCoroutines();

    std::deque<Feature> _featuresSequenceList; // the first one runs
    bool _sequenceIsRunning = false;
};

} // namespace Brantor::Scheduling::Coroutines
