#pragma once

#include "core/scheduling/IFeature.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

/// On the player controller: starts and stops those of its components that take part in the current module.
class FeaturesInitializer : public Engine::Component, public Brantor::Scheduling::Coroutines::IFeature {
public:
    /// Objects with features, in the order in which they start.
    struct ModuleFeatures {
        std::vector<Engine::Handle<Engine::SceneObject>> _features;
        RECORD(ModuleFeatures, _features)
    };
    RECORD(FeaturesInitializer, _anatomyFeatures, _dicomFeatures, _quizFeatures)

    Engine::Routine InitializeFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

private:
    using Operation = Engine::Routine (IFeature::*)(Engine::Action<>, Engine::Action<>, Engine::Action<>);
    Engine::Routine Walk(Operation operation, std::string complaint);

    ModuleFeatures _anatomyFeatures, _dicomFeatures, _quizFeatures;
};
