/*
 * Reads scene documents and refuses or mends what they hold before it is handed on. Scenes and
 * questions go through one template, which limits the bytes, parses the record, and has the scene
 * inside it checked in place. Too many items make the whole document an error, while a bad
 * rotation, group or view is replaced or dropped alone, so that the rest still opens.
 */
#include "scenes/SceneXML.h"

#include "scenes/AnatomyQuestionData.h"
#include "tools/Limits.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

// Far beyond what anybody would make, and little enough to be read within seconds.
constexpr std::size_t MostBytes = 100'000'000, MostItems = 100'000;

/// One that turns nothing, for what is no rotation.
void Straighten(Quaternion& rotation) {
    const float length = glm::length(rotation);
    // Negated so that a length of NaN, for which both comparisons are false, ends in the identity
    // too. A rotation of length 0.9 stays as it is; one of zeros doesn't.
    if (!(length > 0.5f && length < 2))
        rotation = Quaternion(1, 0, 0, 0);
}

/// Where a user could have brought it.
bool IsSound(const GroupInfo& group) {
    constexpr float Room = 10, Smallest = 0.1f, Largest = 10; // metres, and of its size
    const auto [least, most] = std::minmax({group._Scale.x, group._Scale.y, group._Scale.z});
    // `std::minmax` can't be relied on with NaN, hence the finite check of the scale; a NaN
    // position fails its comparison by itself.
    return glm::length(group._Position) < Room && IsFinite(group._Scale) && least > Smallest &&
           most < Largest;
}

Result<> MakeSound(SceneXML& scene) {
    for (const std::size_t items :
         {scene._PartStateData.size(), scene._ToolArtifacts.size(), scene._ToolArtifactGroups.size(),
          scene._LineData.size(), scene._FeatureMapInfos.size(), scene._ScreenNoteData.size(),
          scene._FadedOthers.size(), scene._StandingOut.size(), scene._LineViews.size()}) {
        if (items > MostItems)
            return Error("The scene holds more than any body could have");
    }
    // The lists have been cut by the time this is known, which does no harm: on an error the
    // caller drops the record.
    if (Shorten(scene))
        return Error("The scene holds more notes, marks or lines than can be shown");
    for (ModelHolderNonVRTransformValues* pose :
         {&scene._ModelHolderValues, &scene._ActionHolderValues, &scene._MicroHolderValues})
        Straighten(pose->_Rotation);
    std::erase_if(scene._SystemGroups, [](const GroupInfo& group) { return !IsSound(group); });
    for (GroupInfo& group : scene._SystemGroups)
        Straighten(group._Rotation);
    for (std::optional<LookedAt>* view :
         {&scene._ModelLookedAt, &scene._ActionLookedAt, &scene._MicroLookedAt}) {
        if (*view && !(*view)->IsSound())
            view->reset();
    }
    return {};
}

template <class Record>
Result<Record> ReadWithScene(std::string_view document, SceneXML& (*sceneOf)(Record&)) {
    // Checked before parsing, so that a huge document costs no more than its text.
    if (document.size() > MostBytes)
        return Error("The scene is too large");
    Result<Record> record = FromXml<Record>(document, Record::RecordName);
    if (record) {
        if (const Result<> sound = MakeSound(sceneOf(*record)); !sound)
            return Error(sound.Why());
    }
    return record;
}

} // namespace

bool Shorten(SceneXML& scene) {
    using Tools::Limits::Shorten;
    // Each call has to run, since it also cuts its list. Joined directly by `||`, the first that
    // found too much would keep the others from cutting.
    const bool wereMoreNotes = Shorten(scene._ScreenNoteData);
    const bool wereMoreMarks = Shorten(scene._ToolArtifacts, scene._ToolArtifactGroups);
    return Shorten(scene._LineData) || wereMoreMarks || wereMoreNotes;
}

Result<SceneXML> ReadScene(std::string_view document) {
    return ReadWithScene<SceneXML>(document, [](SceneXML& scene) -> SceneXML& { return scene; });
}

Result<SceneImageData> ReadSceneImages(std::string_view document) {
    Result<SceneImageData> images = FromXml<SceneImageData>(document, SceneImageData::RecordName);
    if (images && images->_SceneImageByteArray.size() > Tools::Limits::Notes)
        return Error("The scene has more pictures than notes can show");
    return images;
}

Result<AnatomyQuestionData> ReadQuestion(std::string_view document) {
    return ReadWithScene<AnatomyQuestionData>(
        document, [](AnatomyQuestionData& question) -> SceneXML& { return question._SceneXml; });
}

} // namespace Brantor::Anatomy
