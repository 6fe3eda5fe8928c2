#pragma once

#include "engine/Math.h"

#include <map>
#include <string_view>

/// The sides from which a model or a volume can be looked at.
enum class ViewObjectFace { Top, Bottom, Left, Right, Front, Back };

/// Values that several subsystems share.
struct Consts {
    // Paths below the address of the file server and of the account service.
    static constexpr std::string_view FILE_SERVER_URL_PREFIX = "/files/nuvelta_files/";
    static constexpr std::string_view API_URL_PREFIX = "/api/nuvelta/files/";

    // The types of the user's files, as they are stored and sent.
    static constexpr std::string_view DICOM_FILE_TYPE = "dicom_file";
    static constexpr std::string_view DICOM_SCENE_FILE_TYPE = "dicom_scene";
    static constexpr std::string_view DICOM_VR_SCENE_FILE_TYPE = "dicom_sceneVR";
    static constexpr std::string_view DICOM_RESTORE_SCENE_FILE_TYPE = "dicom_restore_scene";
    static constexpr std::string_view DICOM_VR_RESTORE_SCENE_FILE_TYPE = "dicom_restore_sceneVR";
    static constexpr std::string_view DICOM_PRESET_FILE_TYPE = "dicom_preset";
    static constexpr std::string_view ANATOMY_VR_SCENE_FILE_TYPE = "anatomy_sceneVR";
    static constexpr std::string_view ANATOMY_SCENE_FILE_TYPE = "anatomy_scene";
    static constexpr std::string_view ANATOMY_QUESTION_FILE_TYPE = "anatomy_question";

    // Local rotations that turn each side towards the camera, in degrees.
    static inline const std::map<ViewObjectFace, Engine::Vector3> DICOM_OBJECT_FACES{
        {ViewObjectFace::Front, {-90, 0, 0}}, {ViewObjectFace::Back, {-90, 180, 0}},
        {ViewObjectFace::Top, {0, 0, 0}},     {ViewObjectFace::Bottom, {180, 0, 0}},
        {ViewObjectFace::Left, {-90, 0, 90}}, {ViewObjectFace::Right, {-90, 0, -90}}};
    static inline const std::map<ViewObjectFace, Engine::Vector3> ANATOMY_OBJECT_FACES{
        {ViewObjectFace::Front, {0, 0, 0}}, {ViewObjectFace::Back, {0, 180, 0}},
        {ViewObjectFace::Top, {90, 0, 0}},  {ViewObjectFace::Bottom, {-90, 0, 0}},
        {ViewObjectFace::Left, {0, 90, 0}}, {ViewObjectFace::Right, {0, -90, 0}}};

    /// Seconds that a turn to one of these sides takes.
    static constexpr float LERPING_SPEED = 0.27f;
};
