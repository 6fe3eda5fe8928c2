#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/ui/InputField.h"
#include "tools_ui/ToolWindow.h"

#include <string>

/// The window that takes a share code.
class ShareToolPanel : public ToolWindow {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(ToolWindow, ShareToolPanel, _InputFieldRect, _HeaderTextRect, _ExitButtonRect,
              _DownloadButtonRect, _PasteButtonRect)

    Rect _InputFieldRect, _HeaderTextRect, _ExitButtonRect, _DownloadButtonRect;
    Rect _PasteButtonRect; // where no keyboard has a key for it

    void SetUp(Engine::Action<> onClose, Engine::Action<const std::string&> onDownload);
    void ClearCode() { _inputField->SetText(""); }

private:
    Engine::Handle<Engine::InputField> _inputField;
};
