/*
 * Builds the window in which a share code is typed or pasted and handed to the caller's download
 * action. Submitting the field and pressing the button lead to the same action. Opening and
 * closing also tell the layout whether the window counts in its column. SetUp has to come before
 * ClearCode, which needs the input field.
 */
#include "tools_ui/ShareToolPanel.h"

#include "engine/HostPage.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Layout.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/WindowHeader.h"

using namespace Engine;
using Brantor::AppUIManager;

void ShareToolPanel::SetUp(Action<> onClose, Action<const std::string&> onDownload) {
    SetUpHeader(*this, {_HeaderTextRect, _ExitButtonRect}, "QX0476", std::move(onClose));
    AppUIManager::Instance()->CreateInputfieldItem(
        UIData()._InputfieldTemplate, *_InputFieldRect->Parent(), "Enter Hash ", {}, _InputFieldRect,
        [&](InputFieldInfo& info) {
            _inputField = info._InputField;
            _inputField->OnSubmitted.Add(*this, onDownload);
            KeepPainted(info);
        },
        "QX0477", false, true);
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *_DownloadButtonRect->Parent(), "I0096", "", ItemStatus::Active,
        [this, onDownload] { onDownload(_inputField->Text()); }, _DownloadButtonRect, KeepPainted);
    if (_PasteButtonRect)
        AppUIManager::Instance()->CreateMenuButton(
            UIData()._MenuButtonTemplate, *_PasteButtonRect->Parent(), "I0133", "", ItemStatus::Active,
            [this] {
                // The answer may come after the window is gone. So the callback holds the field's
                // handle instead of the panel, and tests it. An empty clipboard leaves the typed
                // text alone.
                FetchClipboard([field = _inputField] {
                    const std::string copied = Runtime::Current().Screen().Clipboard();
                    if (field && !copied.empty())
                        field->SetText(copied);
                });
            },
            _PasteButtonRect, KeepPainted);
}

void ShareToolPanel::OpenPanel(bool OpenObject) {
    JoinColumn(true);
    PanelBase::OpenPanel(OpenObject);
}

void ShareToolPanel::ClosePanel(bool CloseObject) {
    // The place is given up before the base class closes the window, so the column needn't wait
    // for that.
    JoinColumn(false);
    PanelBase::ClosePanel(CloseObject);
}

void ShareToolPanel::JoinColumn(bool isOpen) {
    if (const Handle<LayoutElement> element = Object().Get<LayoutElement>())
        element->SetIgnored(!isOpen);
}
