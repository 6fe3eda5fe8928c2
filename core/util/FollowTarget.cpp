/*
 * Copies a target's rotation and its position, shifted by a fixed offset.
 */
#include "core/util/FollowTarget.h"

void FollowTarget::OnLateUpdate(float) {
    if (!_Target)
        return;
    Transform().SetPosition(_Target->Position() + _Correction);
    Transform().SetRotation(_Target->Rotation());
}
