/*
 * Turns its object in late updates, using the camera found when it was enabled.
 */
#include "core/util/FaceTarget.h"

#include "core/Session.h"

using namespace Engine;

void FaceTarget::OnEnabled() {
    if (const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera())
        target = eyes->Transform();
}

void FaceTarget::OnLateUpdate(float) {
    if (!target)
        return;
    const Vector3 place = Transform().Position(), eyes = target->Position();
    // One unit behind the eyes, so the direction doesn't vanish when the object is exactly at
    // them.
    const Vector3 behindEyes = eyes - target->Rotation() * Vector3(0, 0, 1);
    Transform().SetRotation(LookAlong(IsOnHand ? place - eyes : behindEyes - place));
}
