#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/ui/InputField.h"
#include "ui/windows/PanelBase.h"

#include <string>

/// The window that takes a share code.
class ShareToolPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, ShareToolPanel, _InputFieldRect, _HeaderTextRect, _ExitButtonRect,
              _DownloadButtonRect, _PasteButtonRect)

    Rect _InputFieldRect, _HeaderTextRect, _ExitButtonRect, _DownloadButtonRect;
    Rect _PasteButtonRect; // where no keyboard has a key for it

    void SetUp(Engine::Action<> onClose, Engine::Action<const std::string&> onDownload);
    void ClearCode() { _inputField->SetText(""); }
    void OpenPanel(bool OpenObject) override;
    void ClosePanel(bool CloseObject) override;

private:
    /// Where it stands in one.
    void JoinColumn(bool isOpen);

    Engine::Handle<Engine::InputField> _inputField;
};
