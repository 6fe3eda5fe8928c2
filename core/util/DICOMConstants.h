#pragma once

#include "engine/Math.h"

#include <array>
#include <string_view>

/// What the DICOM viewer goes by.
struct DICOMConstants {
    // The range of the viewer, in Hounsfield units.
    static constexpr float _HUSCALEMIN = -1024, _HUSCALEMAX = 3071;
    // Steps on a ray through the volume.
    static constexpr int _DENSITYMIN = 0, _DENSITYMAX = 3000, _DENSITYDEFAULT = 512;

    // Where the volume stands.
    static constexpr Engine::Vector3 _VR_DEFAULT_LOCAL_POSITION{0, 0.5f, 0};
    static constexpr Engine::Vector3 _DESKTOP_DEFAULT_LOCAL_POSITION{0, 0, 4.5f};

    // Render layers, which cameras can leave out.
    static constexpr int _SLICE_TOOL_LAYER = 7, _CUTOFF_TOOL_LAYER = 8;

    // Places of sliders: of a slicing plane along its axis, of the cut-off box, and of the box's size.
    static constexpr float _SLICE_AXIS_MIN = -0.5f, _SLICE_AXIS_MAX = 0.5f, _SLICE_AXIS_DEFAULT = 0.5f;
    // Where headsets have that plane first, in degrees and in shares of the volume's largest side.
    static constexpr Engine::Vector3 _SLICE_VR_DEFAULT_LOCAL_POSITION{0, 0, 0.5f},
        _SLICE_VR_DEFAULT_LOCAL_ROTATION{90, 0, 0.5f};
    static constexpr float _CUTOFF_AXIS_MIN = -0.8f, _CUTOFF_AXIS_MAX = 0.8f;
    static constexpr float _CUTOFF_X_AXIS_DEFAULT = 0, _CUTOFF_Y_AXIS_DEFAULT = 0.8f,
                           _CUTOFF_Z_AXIS_DEFAULT = 0;
    static constexpr float _CUTOFF_SCALE_MIN = 0.1f, _CUTOFF_SCALE_MAX = 1, _CUTOFF_SCALE_DEFAULT = 1;

    // Where a user's volumes lie, below the user's folder.
    static constexpr std::string_view LOCAL_DICOM_FOLDER = "DICOM";
    static constexpr std::string_view LOCAL_DICOM_LIBRARY = "DICOM/DICOM Files";
    static constexpr std::string_view LOCAL_PRESETS_LIBRARY = "DICOM/Preset Files";
    static constexpr std::string_view LOCAL_SCENES_LIBRARY = "DICOM/Scene Files";
    static constexpr std::string_view COLOR_SCHEMES_FOLDER = "DICOM/Color Scheme Files";
    static constexpr std::array<std::string_view, 8> DEFAULT_COLOR_SCHEMES{
        "Profile_1", "Profile_2", "Profile_3", "Angio", "Bronchial_tree__Lungs",
        "Profile_4", "Profile_5", "Profile_6"};
};
