/*
 * Brings packed volumes from local files or remote assets to the loader, and stores new ones as
 * local files. Both sources meet in Load, which reads and unpacks in a task and then hands the
 * dataset, or a failure, to DICOMLoader. UpdateValues decides whether a volume is written, by the
 * choice that Import left in _existing and by whether its name is already stored. Load,
 * LoadDefault and WriteDICOMToDisk may outlast the manager, so they test a handle to it before
 * going on.
 */
#include "dicom/DICOMLibraryManager.h"

#include "core/Platform.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/Consts.h"
#include "dicom/DICOMLoader.h"
#include "dicom/documents/DatasetDocument.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/Text.h"
#include "engine/files/Files.h"
#include "engine/files/Json.h"
#include "ui/services/NotSaved.h"

#include <memory>
#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

const std::string FileType(Consts::DICOM_FILE_TYPE);

Result<VolumeDatasetRef> Read(const std::string& name, const Result<std::string>& packed) {
    Result<VolumeDataset> dataset = packed ? DatasetDocument::Read(*packed) : Error(packed.Why());
    if (!dataset)
        return Error(dataset.Why());
    // UpdateValues looks for a stored file by this name. With the old one, a renamed file could
    // seem new and be written a second time.
    dataset->DatasetName = name; // the user may have given the file another one
    return VolumeDataset::Checked(std::move(*dataset));
}

} // namespace

Handle<DICOMLibraryManager> DICOMLibraryManager::Instance() {
    return Runtime::Current().Single<DICOMLibraryManager>();
}

Routine DICOMLibraryManager::Begin() {
    if (Brantor::Platform::Current()._IsVRStandAlone())
        co_return;
    co_await RemoteContentLoader::LoadAssetsByLabels<TextAsset>(
        {"DefaultDICOMThumbnails"}, [self = Handle(this)](const std::vector<std::vector<TextAsset>>& lists) {
            for (const TextAsset& asset : lists.front()) {
                // An asset called Head.json is listed as Head. Unreadable JSON still leaves an
                // entry, with blank metadata.
                const auto metaData = FromJson<VolumeDatasetMetaData>(asset.text);
                const std::string name(SplitOnce(asset.name, '.').first);
                self->_defaultFiles.push_back({name, metaData ? *metaData : VolumeDatasetMetaData()});
            }
        });
}

bool DICOMLibraryManager::HasLocalFile(const std::string& name) const {
    return UserAssetsManager::Instance()->LocalAssetFileExists(name, FileType);
}

void DICOMLibraryManager::Import(const std::filesystem::path& folder, Existing existing) {
    // Waits here until UpdateValues takes it. The callback puts Keep back, so that a wish to
    // replace isn't left over for a later volume.
    _existing = existing;
    DICOMLoader::Instance()->LoadDICOMSlices(folder, [self = Handle(this)] {
        if (self)
            self->_existing = Existing::Keep;
    });
}

void DICOMLibraryManager::LoadDICOMFile(const std::string& name) {
    const AssetFile file = UserAssetsManager::Instance()->GetLocalAssetFile(name, FileType);
    // Only the path is captured: the file is read when the task runs, and a failure travels on in
    // the Result.
    Load(name, [path = file._FilePath] { return ReadFile(path); });
}

void DICOMLibraryManager::LoadDefaultDICOMFile(const std::string& name) {
    CoroutineInvoker::Instance()->Start(LoadDefault(name));
}

// Takes the name by value, because a reference could dangle once the coroutine is suspended.
Routine DICOMLibraryManager::LoadDefault(std::string name) {
    const Handle<DICOMLibraryManager> self = this;
    const AssetLoad load =
        Runtime::Current().RemoteAssets().Load<std::string>("Assets/DICOM/" + name + ".bytes");
    co_await load.Ended();
    if (!self)
        co_return;
    if (!load.HasSucceeded())
        co_return DICOMLoader::Instance()->OnFailure(load.CantBeKept() ? NotSaved::Text(load.Why())
                                                                       : "QX0346");
    // The lambda owns a copy of the packed bytes, so the asset can be released right after, even
    // if the task hasn't read them yet.
    self->Load(name, [packed = load.Asset<std::string>()] { return Result(packed); });
    Runtime::Current().RemoteAssets().Release(load);
}

void DICOMLibraryManager::Load(const std::string& name, std::function<Result<std::string>()> readPacked) {
    // Task and completion share this result. It starts as an error because a task that throws
    // never assigns it; the completion ignores the exception and reports this text instead.
    const auto dataset = std::make_shared<Result<VolumeDatasetRef>>(Error("There is no memory for it"));
    Runtime::Current().Tasks().Run([=] { *dataset = Read(name, readPacked()); },
                                   [dataset, name, self = Handle(this)](std::exception_ptr) {
                                       if (!self)
                                           return;
                                       if (*dataset)
                                           return DICOMLoader::Instance()->LoadSavedDICOM(**dataset);
                                       Log::Warning(name + ": " + dataset->Why());
                                       DICOMLoader::Instance()->OnFailure("QX0346");
                                   });
}

Routine DICOMLibraryManager::UpdateValues(Handle<VolumeRenderedObject> volume,
                                          DICOMInformationRef information) {
    // Taken and reset even if nothing gets written, so one choice serves one volume at most.
    const Existing existing = std::exchange(_existing, Existing::Keep);
    const bool isNew = !information && volume && volume->_GlobalDataset;
    // A volume just read from a local file is found by its name and not written again. Replace
    // skips that test and writes over the stored one.
    if (isNew && (existing == Existing::Replace || !HasLocalFile(volume->_GlobalDataset->DatasetName)))
        co_await WriteDICOMToDisk(volume, existing);
}

void DICOMLibraryManager::Write(VolumeDatasetRef dataset, const VolumeDatasetMetaData& metaData,
                                Existing existing, UserAssetsManager::OnWritten onComplete) {
    // The document is made only when this is called, so it holds the dataset by a shared reference
    // until then.
    const auto writeDocument = [dataset](const AssetFileContent::Take& take) {
        return DatasetDocument::Write(*dataset, take);
    };
    UserAssetsManager::Instance()->AddLocalAssetFile(
        dataset->DatasetName, FileType, {writeDocument, ToJson(metaData)}, std::move(onComplete), existing);
}

void DICOMLibraryManager::Keep(const std::string& name, const CloudFileContentRef& document,
                               Action<> onComplete) {
    // A stored file is left as it is. The caller hears of the end here as well as after writing,
    // whether that succeeded or not, and isn't told which it was.
    if (HasLocalFile(name))
        return onComplete();
    const auto write = [document](const AssetFileContent::Take& take) { return take(document->file); };
    UserAssetsManager::Instance()->AddLocalAssetFile(
        name, FileType, {write, document->thumbnail},
        [self = Handle(this), onComplete](const AssetFileTaskData& outcome) {
            if (self && outcome._AssetFile)
                self->OnStored(*outcome._AssetFile);
            onComplete();
        });
}

Routine DICOMLibraryManager::WriteDICOMToDisk(Handle<VolumeRenderedObject> volume, Existing existing) {
    const Handle<DICOMLibraryManager> self = this;
    const Moment ended;
    // Shared with the callback, which must fill it before it lets the moment happen, since the
    // coroutine reads it as soon as it goes on.
    const auto outcome = std::make_shared<AssetFileTaskData>();
    Write(volume->_GlobalDataset, volume->_GlobalMetadata, existing,
          [ended, outcome](const AssetFileTaskData& data) {
              *outcome = data;
              ended.Happen();
          });
    co_await ended;
    if (!self)
        co_return;
    // A file in the outcome means success; without one, its message goes to the log and, put into
    // words by NotSaved, to the loader.
    if (outcome->_AssetFile)
        co_return self->OnStored(*outcome->_AssetFile);
    Log::Warning(outcome->_Message);
    DICOMLoader::Instance()->OnFailure(NotSaved::Text(outcome->_Message));
}
