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

/// Two fingers hold the model. The strengths of zooming and moving are read for the documents that have them.
struct MobilePlayerControllerSettings {
    float _ZoomStrength = 3, _CameraMoveSmoothness = 0.5f;
    Engine::Vector3 CameraInitialPosition{0, -0.04f, 5.5f};
    float _MoveStrength = 0.0027f, _RotationStrenght = 37, _ZoomThreshold = 0.05f;
    RECORD(MobilePlayerControllerSettings, _ZoomStrength, _CameraMoveSmoothness, CameraInitialPosition,
           _MoveStrength, _RotationStrenght, _ZoomThreshold)
};

/// Speeds count by the second: a share of the model's size, metres, and degrees. The limits are shares of its
/// size, and metres up and down from where it stands at first.
struct VRPlayerControllerSettings {
    float _ScaleStrenght = 0.5f, _MovementStrenght = 0.5f, _RotationStrenght = 60;
    float _MinModelScale = 0.5f, _MaxModelScale = 1.5f, _MinModelY = -1, _MaxModelY = 1;
    RECORD(VRPlayerControllerSettings, _ScaleStrenght, _MovementStrenght, _RotationStrenght, _MinModelScale,
           _MaxModelScale, _MinModelY, _MaxModelY)
};

/// How model and camera answer a user's hand, by the kind of device.
struct PlayerControllerSettings {
    PcPlayerControllerSettings _PcPlayerControllerSettings;
    MobilePlayerControllerSettings _MobilePlayerControllerSettings;
    VRPlayerControllerSettings _VRPlayerControllerSettings;
    RECORD(PlayerControllerSettings, _PcPlayerControllerSettings, _MobilePlayerControllerSettings,
           _VRPlayerControllerSettings)
};

} // namespace Brantor::Zelq::Settings
