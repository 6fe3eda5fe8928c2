#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

namespace Brantor::Zelq::Settings {

struct PcPlayerControllerSettings {
    float _ZoomStrength = 3, _CameraMoveSmoothness = 0.5f;
    Engine::Vector3 CameraInitialPosition{0, -0.04f, 5.5f};
    float _MoveStrength = 0.0027f, _RotationStrenght = 40000, _ZoomThreshold = 0.05f;
    RECORD(PcPlayerControllerSettings, _ZoomStrength, _CameraMoveSmoothness, CameraInitialPosition,
           _MoveStrength, _RotationStrenght, _ZoomThreshold)
};

struct MobilePlayerControllerSettings {
    float _ZoomStrength = 3, _CameraMoveSmoothness = 0.5f;
    Engine::Vector3 CameraInitialPosition{0, -0.04f, 5.5f};
    float _MoveStrength = 0.0027f, _RotationStrenght = 15, _ZoomThreshold = 0.05f;
    RECORD(MobilePlayerControllerSettings, _ZoomStrength, _CameraMoveSmoothness, CameraInitialPosition,
           _MoveStrength, _RotationStrenght, _ZoomThreshold)
};

/// How model and camera answer a user's hand, by the kind of device.
struct PlayerControllerSettings {
    PcPlayerControllerSettings _PcPlayerControllerSettings;
    MobilePlayerControllerSettings _MobilePlayerControllerSettings;
    RECORD(PlayerControllerSettings, _PcPlayerControllerSettings, _MobilePlayerControllerSettings)
};

} // namespace Brantor::Zelq::Settings
