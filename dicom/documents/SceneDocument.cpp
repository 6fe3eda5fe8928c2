/*
 * Turns a view into one JSON object and back. Writing puts the dataset first, then the preset,
 * then the scene's other members. Reading goes by the keys, so their order doesn't matter, and
 * gives a view only after the text, the volume and the scene have each passed their check.
 */
#include "dicom/documents/SceneDocument.h"

#include "dicom/documents/DatasetJson.h"
#include "engine/files/Json.h"

using namespace Engine;

namespace {

constexpr std::string_view DatasetKey = "_VolumeDataset", PresetKey = "_VolumePreset";

std::string KeyOf(std::string_view name) { return JsonQuoted(name) + ":"; }

} // namespace

Result<> SceneDocument::Write(const DICOMVolumeScene& scene,
                              const std::function<Result<>(std::string_view)>& take) {
    // The closing bracket stays and ends the whole document. As a comma is put before this text,
    // the scene must have at least one member of its own here.
    const std::string others = ToJson(scene).substr(1); // without its bracket
    return DatasetJson::Pack("{" + KeyOf(DatasetKey), *scene._VolumeDataset,
                             "," + KeyOf(PresetKey) + ToJson(*scene._VolumePreset) + "," + others, take);
}

Result<DICOMInformationRef> SceneDocument::Read(std::string_view packed) {
    const auto information = std::make_shared<DICOMInformation>();
    DICOMVolumeScene& scene = information->_VolumeScene;
    VolumeDataset dataset;
    PackedJson json(packed);
    json.EachMember([&](const std::string& key) {
        if (key == DatasetKey)
            DatasetJson::Read(json, packed.size(), dataset);
        else if (key == PresetKey)
            json.EachMember([&](const std::string& inner) { json.Member(inner, *scene._VolumePreset); });
        else
            json.Member(key, scene);
    });
    // This must come before the dataset is used: after a fault the reading calls just return,
    // which may leave it half filled.
    if (const Result<> read = json.Finish(); !read)
        return Error(read.Why());
    const Result<VolumeDatasetRef> volume = VolumeDataset::Checked(std::move(dataset));
    if (!volume)
        return Error(volume.Why());
    scene._VolumeDataset = *volume;
    if (!scene.IsSound())
        return Error("The view holds something that is no number.");
    return information;
}
