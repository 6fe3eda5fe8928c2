#pragma once

#include "engine/AnchoredRect.h"
#include "ui/windows/PanelBase.h"

/// The window that takes a share code.
class ShareToolPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, ShareToolPanel, _InputFieldRect, _HeaderTextRect, _ExitButtonRect,
              _DownloadButtonRect)

    Rect _InputFieldRect, _HeaderTextRect, _ExitButtonRect, _DownloadButtonRect;
};
