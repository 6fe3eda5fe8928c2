#include "dicom_ui/ShareHashUIManager.h"

#include "dicom_ui/DICOMShareUIManager.h"
#include "engine/HostPage.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using namespace Brantor;

Routine ShareHashUIManager::Begin() {
    if (_sharePanel)
        SetupUI();
    co_await NextFrame();
}

Routine ShareHashUIManager::End() {
    Runtime::Current().Drop<ShareHashUIManager>();
    co_await NextFrame();
}

void ShareHashUIManager::SetupUI() {
    AppUIManager& elements = *AppUIManager::Instance();
    const auto button = [&](const char* icon, const char* label, const SharePanel::Rect& place,
                            Action<> onClicked) {
        return elements
            .CreateMenuButton(UIData()._MenuButtonTemplate, *place->Parent(), icon, label, ItemStatus::Active,
                              std::move(onClicked), place, KeepPainted)
            .Get<Button>();
    };
    _downloadButton = button("I0132", "", _sharePanel->_DownloadButtonRect, [this] { Download(); });
    button("I0050", "Paste", _sharePanel->_PasteButtonRect, [this] {
        FetchClipboard([field = _UniqueHashInput] {
            if (field)
                field->SetText(Runtime::Current().Screen().Clipboard());
        });
    });
    elements.CreateTextLabel(UIData()._LabelTemplate, *_sharePanel->_WindowTitleRect->Parent(),
                             "Unique Hash ", UIData()._HeaderTextSettings, _sharePanel->_WindowTitleRect,
                             "Unique Hash ", KeepPainted, true);
    button("I0120", "", _sharePanel->_CloseShareButtonPosition,
           [this] { _sharePanelToggleToClose->SetIsOn(false); });
    const auto takeText = [this](const std::string& text) {
        _hashToDownload = text;
        _downloadButton->SetInteractable(!text.empty());
    };
    elements.CreateInputfieldItem(
        UIData()._InputfieldTemplate, *_sharePanel->_HashInputfieldRect->Parent(), "Enter Hash", takeText,
        _sharePanel->_HashInputfieldRect,
        [&](InputFieldInfo& info) {
            _UniqueHashInput = info._InputField;
            _UniqueHashInput->OnSubmitted.Add(*this,
                                              [this](const std::string&) { _downloadButton->Click(); });
            KeepPainted(info);
        },
        "", false, true);
    takeText("");
}

void ShareHashUIManager::Download() {
    DICOMShareUIManager::OpenShared(_hashToDownload, [toggle = _sharePanelToggleToClose] {
        if (toggle)
            toggle->SetIsOn(false);
    });
}
