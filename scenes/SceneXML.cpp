#include "scenes/SceneXML.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// Far beyond what anybody would make, and little enough to be read within seconds.
constexpr std::size_t MostBytes = 100'000'000, MostItems = 100'000;

/// One that turns nothing, for what is no rotation.
void Straighten(Quaternion& rotation) {
    const float length = glm::length(rotation);
    if (!(length > 0.5f && length < 2))
        rotation = Quaternion(1, 0, 0, 0);
}

} // namespace

Result<SceneXML> ReadScene(std::string_view document) {
    if (document.size() > MostBytes)
        return Error("The scene is too large");
    Result<SceneXML> scene = FromXml<SceneXML>(document, SceneXML::RecordName);
    if (!scene)
        return scene;
    for (const std::size_t items :
         {scene->_PartStateData.size(), scene->_ToolArtifacts.size(), scene->_ToolArtifactGroups.size(),
          scene->_LineData.size(), scene->_FeatureMapInfos.size(), scene->_ScreenNoteData.size()}) {
        if (items > MostItems)
            return Error("The scene holds more than any body could have");
    }
    for (ModelHolderNonVRTransformValues* pose :
         {&scene->_ModelHolderValues, &scene->_ActionHolderValues, &scene->_MicroHolderValues})
        Straighten(pose->_Rotation);
    return scene;
}

} // namespace Brantor::Anatomy
