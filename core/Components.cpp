#include "core/Components.h"

#include "core/scheduling/FeaturesInitializer.h"
#include "core/util/FollowTarget.h"
#include "core/util/SpeechPlayer.h"
#include "engine/Template.h"

void RegisterCoreComponents() {
    Engine::RegisterComponents<FeaturesInitializer, FollowTarget, SpeechPlayer>();
}
