/*
 * Keeps a panel near the hand that the user has chosen for it. The choice is one value for the
 * whole runtime, so changing it moves all such panels at their next late update. While that hand
 * is missing, nothing moves the panel except ComeIntoSight.
 */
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

Handle<TrackedHand> HandNow() {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    return user ? user->HandAt(VrOnHandUiPanelsController::s_Handiness()) : nullptr;
}

} // namespace

HandSide& VrOnHandUiPanelsController::s_Handiness() { return Runtime::Current().Single<Chosen>()->side; }

void VrOnHandUiPanelsController::ChangeToolsPanelHand() {
    s_Handiness() = s_Handiness() == HandSide::Left ? HandSide::Right : HandSide::Left;
}

void VrOnHandUiPanelsController::OnLateUpdate(float) {
    if (const Handle<TrackedHand> hand = HandNow())
        Stand(hand->Transform().Position() + _offset);
}

void VrOnHandUiPanelsController::ComeIntoSight() {
    constexpr Vector3 FromEyes{0, -0.25f, 0.55f}; // there it begins, and reaches up
    const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera();
    // With a hand there, the next OnLateUpdate would overwrite this place anyway.
    if (!eyes || HandNow())
        return;
    Vector3 ahead = eyes->Transform().Rotation() * Vector3(0, 0, 1);
    // Without the height the panel keeps its distance when the user looks up or down: eyes at 1.6
    // put it at 1.35. A look straight up or down leaves no direction, and the panel stays.
    ahead.y = 0;
    if (ahead != Vector3(0))
        Stand(eyes->Transform().Position() + LookAlong(ahead) * FromEyes);
}

void VrOnHandUiPanelsController::Stand(const Vector3& place) {
    const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera();
    if (!eyes)
        return;
    Vector3 toEyes = eyes->Transform().Position() - place;
    toEyes.y = 0;
    Transform().SetPosition(place);
    // Right above or below the eyes there is nowhere to turn to, so the old rotation stays.
    if (toEyes != Vector3(0))
        Transform().SetRotation(LookAlong(toEyes));
}
