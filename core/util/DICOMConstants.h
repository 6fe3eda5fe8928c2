#pragma once

#include <array>
#include <string_view>

/// Where a user's volumes lie, below the user's folder.
struct DICOMConstants {
    static constexpr std::string_view LOCAL_DICOM_FOLDER = "DICOM";
    static constexpr std::string_view LOCAL_DICOM_LIBRARY = "DICOM/DICOM Files";
    static constexpr std::string_view LOCAL_PRESETS_LIBRARY = "DICOM/Preset Files";
    static constexpr std::string_view LOCAL_SCENES_LIBRARY = "DICOM/Scene Files";
    static constexpr std::string_view COLOR_SCHEMES_FOLDER = "DICOM/Color Scheme Files";
    static constexpr std::array<std::string_view, 8> DEFAULT_COLOR_SCHEMES{
        "Profile_1", "Profile_2", "Profile_3", "Angio", "Bronchial_tree__Lungs",
        "Profile_4", "Profile_5", "Profile_6"};
};
