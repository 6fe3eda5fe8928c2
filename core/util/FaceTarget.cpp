#include "core/util/FaceTarget.h"

#include "engine/Camera.h"
#include "engine/Scene.h"

using namespace Engine;

void FaceTarget::OnEnabled() {
    const Handle<Camera> camera = Scene().FindComponent<Camera>();
    target = camera ? &camera->Transform() : nullptr;
}

void FaceTarget::OnUpdate(float) {
    if (!target)
        return;
    const Vector3 toTarget = target->Position() - Transform().Position();
    const Vector3 behindTarget = -(target->Rotation() * Vector3(0, 0, 1));
    Transform().SetRotation(LookAlong(IsOnHand ? -toTarget : toTarget + behindTarget));
}
