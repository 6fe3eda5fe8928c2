/*
 * Hands the headset's component types to the engine's registration in a single call, so that
 * templates can name them.
 */
#include "engine/xr/Components.h"

#include "engine/Template.h"
#include "engine/xr/ArPlaneManager.h"
#include "engine/xr/ArSession.h"
#include "engine/xr/HandLook.h"
#include "engine/xr/HandSwitch.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/TrackedHand.h"

namespace Engine {

void RegisterHeadsetComponents() {
    RegisterComponents<ArPlaneManager, ArSession, HeadsetRig, HandSwitch, TrackedHand, HandLook>();
}

} // namespace Engine
