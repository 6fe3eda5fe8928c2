#include "dicom/DICOMLoader.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/DICOMManipulation.h"
#include "engine/Runtime.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;
using Brantor::Scheduling::Coroutines::Feature;

namespace {

/// What follows the volume, in the order in which it is told.
using Manager = Handle<DICOMManager> (*)();
template <class T> Handle<DICOMManager> One() { return Handle<DICOMManager>(Runtime::Current().Single<T>()); }
constexpr Manager Managers[] = {One<DICOMManipulation>};

} // namespace

Handle<DICOMLoader> DICOMLoader::Instance() { return Runtime::Current().Single<DICOMLoader>(); }

void DICOMLoader::LoadSavedDICOM(VolumeDatasetRef dataset) { Show(std::move(dataset), nullptr); }

void DICOMLoader::LoadSavedScene(VolumeDatasetRef dataset, DICOMInformationRef information) {
    Show(std::move(dataset), std::move(information));
}

void DICOMLoader::LoadSavedPreset(DICOMInformationRef information) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (holder && holder->IsDICOM_Visible())
        UpdateManagers(std::move(information));
}

void DICOMLoader::Show(VolumeDatasetRef dataset, DICOMInformationRef information) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!holder)
        return; // the module was left meanwhile
    holder->_Volume->InitializeDataset(
        std::move(dataset), [self = Handle(this), information](const Result<>& shown) {
            if (!self)
                return;
            shown ? self->UpdateManagers(information) : self->ShowFailure(shown.Why());
        });
}

void DICOMLoader::UpdateManagers(DICOMInformationRef information) {
    const Handle<DICOMInfoHolder> holder = DICOMInfoHolder::instance();
    if (!information)
        ResetModule();
    holder->UpdateValues(information);
    const Handle<CoroutineInvoker> queue = CoroutineInvoker::Instance();
    for (const Manager manager : Managers)
        queue->EnlistSequenceFeature(manager()->UpdateValues(holder->_Volume, information));
    queue->EnlistSequenceFeature(Feature({}, [self = Handle(this), information] {
        if (self)
            self->OnShown(information);
        LoadingUIManager::Instance()->CloseLoadingScreen();
    }));
}

void DICOMLoader::ResetModule() { DICOMManipulation::Instance()->OnResetDICOM(); }

void DICOMLoader::ShowFailure(const std::string& text) {
    LoadingUIManager::Instance()->CloseLoadingScreen();
    DialogueUIManager::Instance()->OpenOkDialogue(text);
}
