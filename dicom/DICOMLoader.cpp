#include "dicom/DICOMLoader.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMShaderManager.h"
#include "dicom/SeriesImport.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/UserFolders.h"

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;
using Brantor::Scheduling::Coroutines::Feature;

namespace {

/// What follows the volume, in the order in which it is told.
using Manager = Handle<DICOMManager> (*)();
template <class T> Handle<DICOMManager> One() { return Handle<DICOMManager>(Runtime::Current().Single<T>()); }
constexpr Manager Managers[] = {One<DICOMShaderManager>, One<DICOMManipulation>,
                                One<DICOMCullingToolsManager>, One<DICOMColorManager>,
                                One<DICOMLibraryManager>};

/// Unless the module has been left before its turn came.
Routine TakeOver(Manager manager, Handle<VolumeRenderedObject> volume, DICOMInformationRef information) {
    if (volume)
        co_await manager()->UpdateValues(volume, information);
}

} // namespace

Handle<DICOMLoader> DICOMLoader::Instance() { return Runtime::Current().Single<DICOMLoader>(); }

void DICOMLoader::LoadDICOMSlices(const std::filesystem::path& directory, Action<> onFailure) {
    const auto dataset = std::make_shared<Result<VolumeDatasetRef>>(Error("QX0492"));
    Runtime::Current().Tasks().Run(
        [=, &tasks = Runtime::Current().Tasks()] { *dataset = ImportSeries(directory, tasks); },
        [=, this](std::exception_ptr) {
            ForgetCopiedFolder();
            if (*dataset)
                return Show(**dataset, nullptr, onFailure);
            onFailure();
            OnFailure(dataset->Why());
        });
}

void DICOMLoader::LoadSavedDICOM(VolumeDatasetRef dataset) { Show(std::move(dataset), nullptr, {}); }

void DICOMLoader::LoadSavedScene(VolumeDatasetRef dataset, DICOMInformationRef information) {
    Show(std::move(dataset), std::move(information), {});
}

void DICOMLoader::LoadSavedPreset(DICOMInformationRef information) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!holder || !holder->IsDICOM_Visible())
        return OnFailure("QX0359");
    UpdateManagers(std::move(information));
}

void DICOMLoader::Show(VolumeDatasetRef dataset, DICOMInformationRef information, Action<> onFailure) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!holder || !holder->IsActive())
        return; // the module has been left meanwhile
    holder->_Volume->InitializeDataset(std::move(dataset), [=, this](const Result<>& shown) {
        if (!holder->IsActive())
            return;
        if (shown)
            return UpdateManagers(information);
        onFailure();
        OnFailure(shown.Why());
    });
}

void DICOMLoader::UpdateManagers(DICOMInformationRef information) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!information)
        ResetModule();
    holder->UpdateValues(information);
    const Handle<CoroutineInvoker> queue = CoroutineInvoker::Instance();
    for (const Manager manager : Managers)
        queue->EnlistSequenceFeature(TakeOver(manager, holder->_Volume, information));
    queue->EnlistSequenceFeature(Feature({}, [self = Handle(this), information] {
        if (self)
            self->OnShown(information);
    }));
}

void DICOMLoader::ResetModule() {
    DICOMManipulation::Instance()->OnResetDICOM();
    DICOMCullingToolsManager::Instance()->ResetSettings();
    DICOMShaderManager::Instance()->ResetSettings();
    DICOMColorManager::Instance()->ResetSettings();
}
