#include "dicom_ui/DICOMShareUIManager.h"

#include "accounts/files/CloudTransfers.h"
#include "core/util/AnalyticsManager.h"
#include "dicom_ui/DICOMLibraryUIManager.h"
#include "dicom_ui/DICOMScenesUIListeners.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Runtime.h"
#include "tools_ui/ShareToolPanel.h"
#include "ui/factory/AppUIManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using namespace Brantor;

namespace {

constexpr const char* Function = "Share";

void KeepPainted(UIInfoBase& element) { ThemeManager::Instance()->KeepPainted(element); }

/// Lists it in the window for its type, too.
void Open(const AssetFile& file) {
    AnalyticsManager::RegisterEntry("Dicom/Tools/Share/" + file._FileType);
    Runtime& runtime = Runtime::Current();
    if (!runtime.Single<DICOMLibraryUIManager>()->TakeShared(file) &&
        !runtime.Single<DICOMScenesUIListeners>()->TakeShared(file))
        DialogueUIManager::Instance()->OpenOkDialogue("QX0469");
}

} // namespace

Routine DICOMShareUIManager::Begin() {
    const Handle<DICOMUIManager> shell = DICOMUIManager::instance();
    const auto panel = shell->Window<ShareToolPanel>(&DICOMUIManager::_ShareToolPanel);
    if (!panel)
        co_return;
    shell->SetUpWindow(*panel, Function, {panel->_HeaderTextRect, panel->_ExitButtonRect, nullptr}, "QX0476");
    AppUIManager& elements = *AppUIManager::Instance();
    elements.CreateInputfieldItem(
        UIData()._InputfieldTemplate, *panel->_InputFieldRect->Parent(), "Enter Hash ", {},
        panel->_InputFieldRect,
        [this](InputFieldInfo& info) {
            _hash = info._InputField;
            KeepPainted(info);
        },
        "QX0477", false, true);
    elements.CreateMenuButton(
        UIData()._MenuButtonTemplate, *panel->_DownloadButtonRect->Parent(), "I0096", "", ItemStatus::Active,
        [this] { DownloadFromHash(); }, panel->_DownloadButtonRect, KeepPainted);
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
        onOpened();
    });
}

void DICOMShareUIManager::DownloadFromHash() {
    OpenShared(_hash->Text(), [self = Handle(this)] {
        if (!self)
            return;
        DICOMUIManager::instance()->Switch(Function, false);
        self->_hash->SetText("");
    });
}
