/*
 * Starts or stops, one after another, the features on the scene objects listed for the current
 * module.
 */
#include "core/scheduling/FeaturesInitializer.h"

#include "core/ModuleSwitch.h"
#include "engine/Log.h"
#include "engine/Text.h"

using namespace Engine;
using namespace Brantor;
using Brantor::AppModule;

Routine FeaturesInitializer::Begin() {
    return Walk(&IFeature::InitializeFeature, "Object Given In * Features Does Not Implement IFeature");
}

Routine FeaturesInitializer::End() {
    return Walk(&IFeature::DestroyFeature, "Objects Given In * Features Do Not Implement IFeature");
}

// Without a list for the current module nothing happens. Begin and End both go from front to back.
Routine FeaturesInitializer::Walk(Operation operation, std::string complaint) {
    const struct {
        AppModule module;
        const char* name;
        const ModuleFeatures& features;
    } lists[] = {{AppModule::Anatomy, "Anatomy", _anatomyFeatures},
                 {AppModule::Dicom, "Dicom", _dicomFeatures},
                 {AppModule::Quiz, "quiz", _quizFeatures}};
    for (const auto& [module, name, list] : lists) {
        if (module != ModuleSwitch::Current()._AppModule)
            continue;
        // A copy, so that a change to the list while a feature is awaited can't upset the loop.
        const std::vector<Handle<SceneObject>> objects = list._features;
        for (const Handle<SceneObject>& object : objects) {
            const auto features = object ? object->GetAll<IFeature>() : std::vector<Handle<IFeature>>();
            // An empty handle counts as an object without features, and either ends the whole
            // walk: if B of A, B, C is such a one, A's features have run and C's are never
            // reached.
            if (features.empty()) {
                Log::Error(Replaced(complaint, "*", name), this);
                co_return;
            }
            for (const Handle<IFeature>& feature : features)
                co_await (*feature.*operation)({}, {}, {});
        }
        co_return;
    }
}
