#include "ui/headset/StandsBeforeUser.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"

using namespace Engine;

void StandsBeforeUser::OnCreated() {
    Runtime::Current().Headset().OnWorn.Add(*this, [this](bool isWorn) {
        if (isWorn)
            Place();
    });
}

void StandsBeforeUser::Place() {
    const Handle<HeadsetRig> user = HeadsetRig::Current();
    if (!user)
        return;
    const HeadsetReport& report = Runtime::Current().Headset().Now();
    const Quaternion ahead = user->Transform().Rotation();
    Transform().SetPosition(user->InWorld(report.head).position + ahead * _offset);
    Transform().SetRotation(ahead * FromEuler({0, _turned, 0}));
    _waitsForHead = report.isWorn && !report.isTracked;
}

void StandsBeforeUser::OnUpdate(float) {
    if (_waitsForHead && Runtime::Current().Headset().Now().isTracked)
        Place();
}
