/*
 * Brings volumes in and shows them. A folder is read on a task, and its dataset goes through Show
 * into the volume object; from there, as with a preset for the present volume, UpdateManagers
 * queues one turn for each manager and, last, an entry that tells of the end. A null
 * DICOMInformationRef on this path stands for the usual view and leads to ResetModule first.
 * Failures end in Fail, and no manager is queued then.
 */
#include "dicom/DICOMLoader.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom/DICOMShaderManager.h"
#include "dicom/DICOMToolsManager.h"
#include "dicom/SeriesImport.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/UserFolders.h"
#include "multiuser/bus/Arriving.h"

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;
using Brantor::Scheduling::Coroutines::Feature;

namespace {

/// What follows the volume, in the order in which it is told.
using Manager = Handle<DICOMManager> (*)();
// Gives a plain function for each type, so that the table can be constexpr; the manager itself is
// looked up when its turn comes.
template <class T> Handle<DICOMManager> One() { return Handle<DICOMManager>(Runtime::Current().Single<T>()); }
// The order counts: DICOMManipulation puts the thumbnail into the volume's metadata in its turn,
// after the shaders have had theirs and before DICOMLibraryManager, which comes last.
constexpr Manager Managers[] = {One<DICOMShaderManager>, One<DICOMManipulation>,
                                One<DICOMToolsManager>,  One<DICOMCullingToolsManager>,
                                One<DICOMColorManager>,  One<DICOMLibraryManager>};

/// Unless the module has been left before its turn came.
Routine TakeOver(Manager manager, Handle<VolumeRenderedObject> volume, DICOMInformationRef information) {
    if (volume)
        co_await manager()->UpdateValues(volume, information);
}

} // namespace

Handle<DICOMLoader> DICOMLoader::Instance() { return Runtime::Current().Single<DICOMLoader>(); }

void DICOMLoader::ImportDICOMSlices(const std::filesystem::path& directory,
                                    Action<const VolumeDatasetRef&> OnComplete, Action<> OnError) {
    // Begins as an error and is shared by both lambdas: if the task ends in an exception before
    // assigning it, the second one still finds a failure to report and needn't look at the
    // exception.
    const auto dataset = std::make_shared<Result<VolumeDatasetRef>>(Error("QX0492"));
    Runtime::Current().Tasks().Run(
        [=, &tasks = Runtime::Current().Tasks()] { *dataset = ImportSeries(directory, tasks); },
        [=, this](std::exception_ptr) {
            ForgetCopiedFolder();
            if (*dataset)
                OnComplete(**dataset);
            else
                Fail(dataset->Why(), [OnError](const Result<>&) { OnError(); });
        });
}

void DICOMLoader::LoadDICOMSlices(const std::filesystem::path& directory, Action<> onFailure) {
    // onFailure can come from either stage, but not from both: when the import fails, this lambda
    // isn't called.
    const auto show = [=, this](const VolumeDatasetRef& dataset) {
        Show(dataset, nullptr, [onFailure](const Result<>& shown) {
            if (!shown)
                onFailure();
        });
    };
    ImportDICOMSlices(directory, show, onFailure);
}

void DICOMLoader::Fail(const std::string& why, const OnEnd& onEnd) const {
    onEnd(Error(why));
    OnFailure(why);
}

void DICOMLoader::LoadSavedDICOM(VolumeDatasetRef dataset, OnEnd onEnd) {
    Show(std::move(dataset), nullptr, std::move(onEnd));
}

void DICOMLoader::LoadSavedScene(VolumeDatasetRef dataset, DICOMInformationRef information, OnEnd onEnd) {
    Show(std::move(dataset), std::move(information), std::move(onEnd));
}

void DICOMLoader::LoadSavedPreset(DICOMInformationRef information, OnEnd onEnd) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    // A preset brings no dataset, so it needs a volume that is already visible.
    if (!holder || !holder->IsDICOM_Visible())
        return Fail("QX0359", onEnd);
    if (information && information->_VolumeScene.IsEmpty()) {   // what cuts the volume and lies in it stays
        const auto view = std::make_shared<DICOMInformation>(); // others are told the look as it was saved
        *view->_VolumePreset = DICOMManipulation::FitToPresent(*information->_VolumePreset);
        // CaptureView brings a preset of its own; the next line replaces that one, so that both
        // places share the fitted look.
        view->_VolumeScene = DICOMScenesManager::CaptureView();
        view->_VolumeScene._VolumePreset = view->_VolumePreset;
        information = view;
    }
    UpdateManagers(std::move(information), std::move(onEnd));
}

void DICOMLoader::Show(VolumeDatasetRef dataset, DICOMInformationRef information, OnEnd onEnd) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!holder || !holder->IsActive())
        return; // the module has been left meanwhile
    holder->_Volume->InitializeDataset(std::move(dataset), [=, this](const Result<>& shown) {
        // Asked again, since the module may have been left by the time the dataset is ready.
        if (!holder->IsActive())
            return;
        if (shown)
            UpdateManagers(information, onEnd);
        else
            Fail(shown.Why(), onEnd);
    });
}

void DICOMLoader::UpdateManagers(DICOMInformationRef information, OnEnd onEnd) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    // DICOMManipulation fires its reset once more in its own turn, as it gets the null information
    // too.
    if (!information)
        ResetModule();
    holder->UpdateValues(information);
    const Handle<CoroutineInvoker> queue = CoroutineInvoker::Instance();
    for (const Manager manager : Managers)
        queue->EnlistSequenceFeature(TakeOver(manager, holder->_Volume, information));
    // Others' actions come on top of it.
    queue->EnlistSequenceFeature(Feature({}, [self = Handle(this), information, onEnd, view = Arriving()] {
        if (!self)
            return;
        // Listeners hear of it before the one who asked, so OnSceneShown of DICOMScenesManager,
        // for one, follows OnShown.
        self->OnShown(information);
        onEnd({});
    }));
}

void DICOMLoader::ResetModule() {
    // This one is an event: pose and camera go back through what DICOMManipulation::Begin has
    // added to it.
    DICOMManipulation::Instance()->OnResetDICOM();
    DICOMCullingToolsManager::Instance()->ResetSettings();
    DICOMShaderManager::Instance()->ResetSettings();
    DICOMColorManager::Instance()->ResetSettings();
    DICOMToolsManager::Instance()->ResetTools();
}
