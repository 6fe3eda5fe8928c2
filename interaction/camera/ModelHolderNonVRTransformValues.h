#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "multiuser/wire/WireForm.h"

/// How a model stands in the world. Its scale is the local one.
struct ModelHolderNonVRTransformValues {
    Engine::Vector3 _Position{0};
    Engine::Quaternion _Rotation{1, 0, 0, 0};
    Engine::Vector3 _Scale{1};
    RECORD(ModelHolderNonVRTransformValues, _Position, _Rotation, _Scale)
    WIRE_FORM(250, 12)
};
