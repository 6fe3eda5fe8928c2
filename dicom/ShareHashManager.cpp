/*
 * Fetches the managers of volumes and of scenes when it begins, but only in the Dicom module; in
 * others both handles stay as they were, so test them before use.
 */
#include "dicom/ShareHashManager.h"

#include "core/ModuleSwitch.h"
#include "dicom/DICOMLibraryManager.h"
#include "dicom/DICOMScenesManager.h"
#include "engine/Runtime.h"

using namespace Engine;
using namespace Brantor;

Handle<ShareHashManager> ShareHashManager::Instance() {
    return Runtime::Current().Single<ShareHashManager>();
}

Routine ShareHashManager::Begin() {
    if (ModuleSwitch::Current()._AppModule == AppModule::Dicom) {
        _DICOMLibraryManager = DICOMLibraryManager::Instance();
        _DICOMScenesManager = DICOMScenesManager::Instance();
    }
    co_await NextFrame();
}
