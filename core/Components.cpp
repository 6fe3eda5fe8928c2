/*
 * Makes the core's component types known to the engine in a single call. A further component needs
 * its header above and a place in the list below.
 */
#include "core/Components.h"

#include "core/scheduling/FeaturesInitializer.h"
#include "core/util/FaceTarget.h"
#include "core/util/FollowTarget.h"
#include "core/util/FollowTransformPosition.h"
#include "core/util/ParentColor.h"
#include "core/util/SpeechPlayer.h"
#include "core/util/UserInputCorrection.h"
#include "core/util/ViewDrag.h"
#include "engine/Template.h"

void RegisterCoreComponents() {
    Engine::RegisterComponents<FaceTarget, FeaturesInitializer, FollowTarget, FollowTransformPosition,
                               ParentColor, SpeechPlayer, UserInputCorrection, ViewDrag>();
}
