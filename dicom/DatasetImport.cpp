/*
 * Turns a folder of slices into a stored dataset in one routine that waits for three things: a
 * task that reads the series, a volume object that takes in the data, and the library that writes
 * it. Before the writing, a camera puts a thumbnail into the object's metadata, which is stored
 * along with the dataset. A failed picture only leaves the thumbnail unset, while a failure of
 * another step reaches onEnd as an error.
 */
#include "dicom/DatasetImport.h"

#include "dicom/DICOMLibraryManager.h"
#include "dicom/SeriesImport.h"
#include "dicom/VolumePicture.h"
#include "dicom/VolumeRenderedObject.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "ui/services/NotSaved.h"
#include "ui/themes/UIInitializationSettings.h"

#include <memory>

using namespace Engine;

namespace {

/// Both live only for this picture.
void TakePicture(VolumeRenderedObject& volume) {
    const Handle<Camera> camera =
        UIData()._DICOMScreenshotCamera.Instantiate<Camera>(Runtime::Current().Scene());
    const Transform& place = volume.Transform();
    if (const std::optional<Picture> picture = TakeVolumePicture(*camera, place, place.LocalScale()))
        volume._GlobalMetadata.SetThumbnail(*picture);
    camera->Object().Destroy();
}

} // namespace

Routine ImportDataset(std::filesystem::path folder, UserAssetsManager::Existing existing, Template volume,
                      Action<const Result<VolumeDatasetRef>&> onEnd) {
    Tasks& tasks = Runtime::Current().Tasks();
    // Shared, so that the task's copy of the pointer and the routine see the same result. It stays
    // an error unless ImportSeries replaces it.
    const auto dataset =
        std::make_shared<Result<VolumeDatasetRef>>(Error(std::string(SeriesImportTexts::NoSeries)));
    co_await tasks.Run([=, &tasks] { *dataset = ImportSeries(folder, tasks); });
    if (!*dataset)
        co_return onEnd(*dataset);

    const Handle<VolumeRenderedObject> drawn =
        volume.Instantiate<VolumeRenderedObject>(Runtime::Current().Scene());
    const Moment ready, written;
    const auto outcome = std::make_shared<Result<>>();
    drawn->InitializeDataset(**dataset, [=](const Result<>& shown) {
        *outcome = shown;
        ready.Happen();
    });
    co_await ready;
    if (*outcome)
        TakePicture(*drawn); // before the frame is drawn, so that the user never sees the volume
    // Copied before Destroy, as the thumbnail lies in the object's own metadata. The outcome is
    // examined only after Destroy, so a failed start leaves no object in the scene.
    const VolumeDatasetMetaData metaData = drawn->_GlobalMetadata;
    drawn->Object().Destroy();
    if (!*outcome)
        co_return onEnd(Error(outcome->Why()));

    DICOMLibraryManager::Write(**dataset, metaData, existing, [=](const AssetFileTaskData& data) {
        if (!data._AssetFile) {
            Log::Warning(data._Message);
            *outcome = Error(NotSaved::Text(data._Message));
        }
        written.Happen();
    });
    co_await written;
    onEnd(*outcome ? *dataset : Error(outcome->Why()));
}
