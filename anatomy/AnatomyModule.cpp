#include "anatomy/AnatomyModule.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/Runtime.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

struct Open : Tracked {
    Handle<AnatomyModule> module;
};

Handle<AnatomyModule>& TheOpenOne() { return Runtime::Current().Single<Open>()->module; }

} // namespace

Handle<AnatomyModule> AnatomyModule::Instance() { return TheOpenOne(); }

AnatomyModule::AnatomyModule(SceneObject& modelHolder, ModelModes mode)
    : _ModelHolder(modelHolder), _modelMode(mode) {
    TheOpenOne() = this;
}

void AnatomyModule::ChangeModelMode(ModelModes modelMode, Action<> onComplete) {
    if (modelMode == _modelMode)
        return onComplete();
    OnModeLeaves(_modelMode);
    if (_modelMode == ModelModes::Model)
        AnatomyDataManager::Instance()->DeleteAndCacheSpawnedParts();
    else if (_modelMode == ModelModes::Micro)
        MicroscopicManager::Instance()->DeleteAndCacheAllMicroscopic();
    else if (_modelMode == ModelModes::Action)
        ActionsManager::Instance()->DeleteAndCacheActions();
    if (modelMode == ModelModes::Model)
        AnatomyDataManager::Instance()->SelectModelMode(onComplete);
    else if (modelMode == ModelModes::Micro)
        MicroscopicManager::Instance()->SelectMicroscopicMode(onComplete);
    else if (modelMode == ModelModes::Action)
        ActionsManager::Instance()->SelectActionMode(onComplete);
    else
        onComplete();
    _modelMode = modelMode; // those above still see the old one
    _OnModeChange(modelMode);
}

void AnatomyModule::SetCheckMode(CheckModes checkMode) {
    _checkMode = checkMode;
    OnCheckModeSet(checkMode);
}

void AnatomyModule::ResetAnatomy() {
    RegionalManager::Instance()->ResetRegional();
    LoadingUIManager::Instance()->EnableLoadingScreen(true);
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    systems->_SystemLock = false; // else nothing would come back
    AnatomyDataManager::Instance()->DeleteAndClearCachedSpawnedParts();
    MicroscopicManager::Instance()->DeleteAndResetCache();
    ActionsManager::Instance()->DeleteAndResetCache();
    _ResetToolsUI();
    SetModelModeAndNotifyUI(ModelModes::Model);
    OnModelReset();
    systems->SetSubSystemsOutlineActive(systems->_SkinOutlineIsOn()); // it went with the parts
    LoadingUIManager::Instance()->EnableLoadingScreen(true);          // the mode may have taken it away
    systems->EnableSystem(true, "S01", [] { LoadingUIManager::Instance()->EnableLoadingScreen(false); });
    systems->ResetMuscleLevel();
}

} // namespace Brantor::Anatomy
