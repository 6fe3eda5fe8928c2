#pragma once

#include "anatomy/AnatomyModule.h"
#include "anatomy/BodyRecords.h"
#include "anatomy/FeatureMappingManager.h"
#include "anatomy/GroupInfo.h"
#include "anatomy/PartStateData.h"
#include "engine/Result.h"
#include "engine/files/Xml.h"
#include "interaction/camera/LookOrder.h"
#include "interaction/camera/ModelHolderNonVRTransformValues.h"
#include "tools/DissolveSceneState.h"
#include "tools/LineData.h"
#include "tools/ScreenNoteData.h"
#include "tools/ToolArtifactGroup.h"
#include "tools/ToolsUISceneElement.h"

#include <optional>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

namespace Brantor::Anatomy {

/// Of the picture, as `Subject` counts.
struct SeenArea {
    Engine::Vector2 low{0}, high{0};
    RECORD(SeenArea, low, high)
};

/// Everything that a user has made of the anatomy module: what is shown and how, and what the tools have left
/// there. The model has a pose and a camera for each of its modes.
struct SceneXML {
    template <class T> using List = Engine::Flat<std::vector<T>>;

    List<Tools::ToolsUISceneElement> _ToolsUISceneElements;
    int _MuscleLevel = 0;
    Gender _Gender = Gender::MALE;
    DissolveSceneState _Dissolve;
    DissolveSceneStateVR _DissolveVR;
    float _ExplosionLevel = 0;
    bool _IsVR = false;
    ModelModes _ModelMode = ModelModes::Model;
    ModelHolderNonVRTransformValues _ModelHolderValues;
    Engine::Vector3 _ModelCameraPosition{0};
    List<PartStateData> _PartStateData;
    ModelHolderNonVRTransformValues _ActionHolderValues;
    Engine::Vector3 _ActionCameraPosition{0};
    std::string _ActionId;
    ModelHolderNonVRTransformValues _MicroHolderValues;
    Engine::Vector3 _MicroCameraPosition{0};
    std::string _MicroId;
    List<ToolArtifact> _ToolArtifacts;
    List<ToolArtifactGroup> _ToolArtifactGroups;
    List<Tools::LineData> _LineData;
    List<FeatureMapInfo> _FeatureMapInfos;
    List<Tools::ScreenNoteData> _ScreenNoteData;
    // While "Fade others" is on: what it has faded, and the parts that stand out among them.
    List<std::string> _FadedOthers, _StandingOut;
    // What the view of each mode is about. Older scenes don't tell.
    std::optional<LookedAt> _ModelLookedAt, _ActionLookedAt, _MicroLookedAt;
    // In a headset, body systems that stand apart from the body.
    List<GroupInfo> _SystemGroups;
    // There, what each line was drawn on. Older scenes don't tell.
    List<std::string> _LineViews;
    // Seconds from its beginning to where the action is paused. None for one that plays, and in older scenes.
    std::optional<float> _ActionPausedAt;
    // Those of which a view shows a piece alone, as `SavedPart` writes them; ";" ends each.
    std::string _CutParts;
    std::string _PulledParts; // what the user's cut has left of those that were pulled out, likewise
    // Of the flat camera's picture beside the windows. Older scenes don't tell.
    std::optional<float> _ViewSize;
    std::optional<float> _ScreenWidth; // in its heights
    /// From the screen's middle to that picture's, in halves of its height, where the user had moved the
    /// model in it or come nearer.
    std::optional<Engine::Vector2> _ViewPlace;
    bool _IsMicroDissected = false;    // half of the microscopic model is off
    std::optional<SeenArea> _SeenArea; // what that picture shows of what stands out
    RECORD(SceneXML, _ToolsUISceneElements, _MuscleLevel, _Gender, _Dissolve, _DissolveVR, _ExplosionLevel,
           _IsVR, _ModelMode, _ModelHolderValues, _ModelCameraPosition, _PartStateData, _ActionHolderValues,
           _ActionCameraPosition, _ActionId, _MicroHolderValues, _MicroCameraPosition, _MicroId,
           _ToolArtifacts, _ToolArtifactGroups, _LineData, _FeatureMapInfos, _ScreenNoteData, _FadedOthers,
           _StandingOut, _ModelLookedAt, _ActionLookedAt, _MicroLookedAt, _SystemGroups, _LineViews,
           _ActionPausedAt, _CutParts, _ViewSize, _ScreenWidth, _ViewPlace, _IsMicroDissected, _SeenArea,
           _PulledParts)
};

/// Of a mode: where the model and the camera stand, and what one looks at.
template <class Scene> auto ViewIn(Scene& scene, ModelModes mode) {
    switch (mode) {
    case ModelModes::Action:
        return std::tie(scene._ActionHolderValues, scene._ActionCameraPosition, scene._ActionLookedAt);
    case ModelModes::Micro:
        return std::tie(scene._MicroHolderValues, scene._MicroCameraPosition, scene._MicroLookedAt);
    default:
        return std::tie(scene._ModelHolderValues, scene._ModelCameraPosition, scene._ModelLookedAt);
    }
}

/// What lists show of a scene.
struct SceneMetadataXML {
    std::string _SceneName;
    ModelModes _ModelMode = ModelModes::Model;
    std::string _Thumbnail; // a picture as Base64
    Engine::Flat<std::vector<std::string>> _Categories;
    bool _IsVR = false;
    RECORD(SceneMetadataXML, _SceneName, _ModelMode, _Thumbnail, _Categories, _IsVR)
};

/// The pictures that belong to a scene's notes.
struct SceneImageData {
    std::string _SceneName;
    Engine::Flat<std::vector<Tools::ImageNoteData>> _SceneImageByteArray;
    RECORD(SceneImageData, _SceneName, _SceneImageByteArray)
};

/// The document of one of these records.
template <class Record> std::string ToSceneDocument(const Record& record) {
    return Engine::ToXml(record, Record::RecordName);
}
/// Leaves out what is more than the tools would leave in a scene, and says whether there was any.
bool Shorten(SceneXML& scene);
/// An error for what is no such document, and for more than can be shown: nobody would miss what isn't.
Engine::Result<SceneXML> ReadScene(std::string_view document);
Engine::Result<SceneImageData> ReadSceneImages(std::string_view document);
inline Engine::Result<SceneMetadataXML> ReadSceneMetadata(std::string_view document) {
    return Engine::FromXml<SceneMetadataXML>(document, SceneMetadataXML::RecordName);
}

} // namespace Brantor::Anatomy
