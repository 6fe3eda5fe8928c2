#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"

#include <string>
#include <vector>

/// On the player controller: starts and stops those of its components that take part in the current module.
class FeaturesInitializer : public Engine::Component, public Brantor::Manager {
public:
    /// Objects with features, in the order in which they start.
    struct ModuleFeatures {
        std::vector<Engine::Handle<Engine::SceneObject>> _features;
        RECORD(ModuleFeatures, _features)
    };
    RECORD(FeaturesInitializer, _anatomyFeatures, _dicomFeatures, _quizFeatures)

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    using Operation = Engine::Routine (IFeature::*)(Engine::Action<>, Engine::Action<>, Engine::Action<>);
    Engine::Routine Walk(Operation operation, std::string complaint);

    ModuleFeatures _anatomyFeatures, _dicomFeatures, _quizFeatures;
};
