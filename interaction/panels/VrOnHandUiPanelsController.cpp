#include "interaction/panels/VrOnHandUiPanelsController.h"

#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/TrackedHand.h"

using namespace Engine;

namespace {

struct Chosen : Tracked {
    HandSide side = HandSide::Left;
};

} // namespace

HandSide& VrOnHandUiPanelsController::s_Handiness() { return Runtime::Current().Single<Chosen>()->side; }

void VrOnHandUiPanelsController::ChangeToolsPanelHand() {
    s_Handiness() = s_Handiness() == HandSide::Left ? HandSide::Right : HandSide::Left;
}

void VrOnHandUiPanelsController::OnLateUpdate(float) {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    const Handle<TrackedHand> hand = user ? user->HandAt(s_Handiness()) : nullptr;
    const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera();
    if (!hand || !eyes)
        return;
    const Vector3 place = hand->Transform().Position() + _offset;
    Vector3 toEyes = eyes->Transform().Position() - place;
    toEyes.y = 0;
    Transform().SetPosition(place);
    if (toEyes != Vector3(0))
        Transform().SetRotation(LookAlong(toEyes));
}
