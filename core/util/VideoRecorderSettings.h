#pragma once

#include "engine/Math.h"
#include "engine/Record.h"

#include <string>

struct PCRecorderSettings {
    Engine::Vector2 VideoResolution{0}; // in pixels; 0 0: the screen's
    int AntiAliasing = 1;               // samples
    std::string CaptureDirectory;       // below the data folder
    RECORD(PCRecorderSettings, VideoResolution, AntiAliasing, CaptureDirectory)
};

struct MobileRecorderSettings {
    Engine::Vector2 VideoResolution{0};
    int AntiAliasing = 1;
    std::string CaptureDirectory;
    RECORD(MobileRecorderSettings, VideoResolution, AntiAliasing, CaptureDirectory)
};

struct VR360RecorderSettings {
    Engine::Vector2 VideoResolution{0};
    int CubemapResolution = 1024; // a face's edge, a power of two
    int AntiAliasing = 1;
    std::string CaptureDirectory;
    RECORD(VR360RecorderSettings, VideoResolution, CubemapResolution, AntiAliasing, CaptureDirectory)
};

/// How videos are recorded, by the kind of device.
struct VideoRecorderSettings {
    VR360RecorderSettings _VR360RecorderSettings;
    PCRecorderSettings _PCRecorderSettings;
    MobileRecorderSettings _MobileRecorderSettings;
    RECORD(VideoRecorderSettings, _VR360RecorderSettings, _PCRecorderSettings, _MobileRecorderSettings)
};
