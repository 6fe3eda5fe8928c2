/*
 * Turns a typed share code into an opened file. The panel passes the code to DownloadFromHash,
 * OpenShared has it fetched, and Open offers the file to the library and then to the scenes and
 * presets. Afterwards the window closes and the code is cleared.
 */
#include "dicom_ui/DICOMShareUIManager.h"

#include "accounts/files/CloudTransfers.h"
#include "core/util/AnalyticsManager.h"
#include "dicom/DICOMLoader.h"
#include "dicom/DICOMModule.h"
#include "dicom_ui/DICOMLibraryUIManager.h"
#include "dicom_ui/DICOMScenesUIListeners.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "ui/services/DialogueUIManager.h"

using namespace Engine;
using namespace Brantor;

namespace {

constexpr const char* Function = "Share";

/// Lists it in the window for its type, too.
void Open(const AssetFile& file) {
    AnalyticsManager::RegisterEntry("Dicom/Tools/Share/" + file._FileType);
    Runtime& runtime = Runtime::Current();
    // The first manager to return true has already listed the file and begun to open it, so the
    // second is asked only after a false. If both refuse the type, the user is told.
    if (!runtime.Single<DICOMLibraryUIManager>()->TakeShared(file) &&
        !runtime.Single<DICOMScenesUIListeners>()->TakeShared(file))
        DialogueUIManager::Instance()->OpenOkDialogue("QX0469");
}

} // namespace

Routine DICOMShareUIManager::Begin() {
    const Handle<DICOMUIManager> shell = DICOMUIManager::instance();
    const auto panel = shell->Window<ShareToolPanel>(&DICOMUIManager::_ShareToolPanel);
    // Without the panel nothing is bound. DownloadFromHash is reached only through the panel's
    // callback, so _panel is set whenever it runs.
    if (!panel)
        co_return;
    _panel = panel;
    panel->SetUp([] { DICOMModule::Instance()->Switch(Function, false); },
                 [this](const std::string& hash) { DownloadFromHash(hash); });
    DICOMLoader::Instance()->OnShown.Add(*this, [](const DICOMInformationRef& information) {
        if (information) // a saved view has come
            DICOMModule::Instance()->Switch(Function, false);
    });
    co_await NextFrame();
}

Routine DICOMShareUIManager::End() {
    Runtime::Current().Drop<DICOMShareUIManager>(); // with what it has bound
    co_await NextFrame();
}

void DICOMShareUIManager::OpenShared(const std::string& hash, Action<> onOpened) {
    CloudTransfers::Import(hash, [onOpened](const AssetFile& file) {
        if (!DICOMUIManager::instance()) // the module has been left meanwhile
            return;
        Open(file);
        // Follows also when neither manager took the file.
        onOpened();
    });
}

void DICOMShareUIManager::DownloadFromHash(const std::string& hash) {
    // The fetch can outlast this manager, so the callback holds a handle and leaves the panel
    // alone once the manager is gone.
    OpenShared(hash, [self = Handle(this)] {
        if (!self)
            return;
        DICOMModule::Instance()->Switch(Function, false);
        self->_panel->ClearCode();
    });
}
