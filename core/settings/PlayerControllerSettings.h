#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

namespace Brantor::Zelq::Settings {

struct VrPlayerControllerSettings {
    float _ScaleStrenght = 0.5f, _MovementStrenght = 0.5f, _RotationStrenght = 45;
    float _MaxModelScale = 1.5f, _MinModelScale = 0.5f, _MaxModelY = 1, _MinModelY = -1;
    RECORD(VrPlayerControllerSettings, _ScaleStrenght, _MovementStrenght, _RotationStrenght, _MaxModelScale,
           _MinModelScale, _MaxModelY, _MinModelY)
};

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
    VrPlayerControllerSettings _VrPlayerControllerSettings;
    PcPlayerControllerSettings _PcPlayerControllerSettings;
    MobilePlayerControllerSettings _MobilePlayerControllerSettings;
    RECORD(PlayerControllerSettings, _VrPlayerControllerSettings, _PcPlayerControllerSettings,
           _MobilePlayerControllerSettings)
};

} // namespace Brantor::Zelq::Settings
