#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "tools/ToolsIds.h"

namespace Brantor::Tools {

/// The range of one setting, and where it stands while the tool isn't in use.
struct ArtifactToolSettingsValues {
    float MinValue = 0, MaxValue = 0, CurrentValue = 0;
};

/// Which settings a tool offers, and with which values it begins when it is next opened.
struct ToolProfile {
    Anatomy::ToolsIds Tool = Anatomy::ToolsIds::none;
    bool ToolObjectSize = false;
    float ToolObjectSizeVal = 0, MaxToolObjectSizeVal = 0, MinToolObjectSizeVal = 0; // metres across
    bool ToolObjectDensity = false;
    float ToolObjectDensityVal = 0, MaxToolObjectDensityVal = 0, MinToolObjectDensityVal = 0; // metres apart
    bool ToolBrushSize = false;
    float ToolBrushSizeVal = 0, MaxToolBrushSizeVal = 0, MinToolBrushSizeVal = 0;
    bool ToolColor = false;
    Engine::Color ToolColorVal;
    float RandomScaleRange = 0; // how much smaller than the rest a mark may be, as a share
    bool Continuous = false;    // marks are placed and taken back in strokes
    bool DissolveSettings = false;
    RECORD(ToolProfile, Tool, ToolObjectSize, ToolObjectSizeVal, MaxToolObjectSizeVal, MinToolObjectSizeVal,
           ToolObjectDensity, ToolObjectDensityVal, MaxToolObjectDensityVal, MinToolObjectDensityVal,
           ToolBrushSize, ToolBrushSizeVal, MaxToolBrushSizeVal, MinToolBrushSizeVal, ToolColor, ToolColorVal,
           RandomScaleRange, Continuous, DissolveSettings)

    ArtifactToolSettingsValues Size() const {
        return {MinToolObjectSizeVal, MaxToolObjectSizeVal, ToolObjectSizeVal};
    }
    ArtifactToolSettingsValues Density() const {
        return {MinToolObjectDensityVal, MaxToolObjectDensityVal, ToolObjectDensityVal};
    }
    ArtifactToolSettingsValues Brush() const {
        return {MinToolBrushSizeVal, MaxToolBrushSizeVal, ToolBrushSizeVal};
    }
};

/// How far and how fast parts spread, and in how many steps.
struct ExplodeSettings {
    float Speed = 0.5f, MaxDistance = 0.5f, MinValue = 0, MaxValue = 1; // seconds, metres
    int ExplodeToolStep = 10;
    RECORD(ExplodeSettings, Speed, MaxDistance, MinValue, MaxValue, ExplodeToolStep)

    float ValueStep() const { return (MaxValue - MinValue) / float(ExplodeToolStep); }
};

/// `content/data/ToolsSettings.xml`: how all tools begin when the module opens.
struct ToolsSettings {
    ToolProfile Growth, Spur, Pain, Paint, Dissolve;
    Tools::ExplodeSettings ExplodeSettings;
    RECORD(ToolsSettings, Growth, Spur, Pain, Paint, Dissolve, ExplodeSettings)
};

} // namespace Brantor::Tools
