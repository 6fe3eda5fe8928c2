#pragma once

#include "engine/AnchoredRect.h"
#include "ui/windows/PanelBase.h"

/// A window that takes a share code, with a button that pastes it.
class SharePanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, SharePanel, _WindowTitleRect, _DownloadButtonRect, _PasteButtonRect,
              _CloseShareButtonPosition, _HashInputfieldRect)

    Rect _WindowTitleRect, _DownloadButtonRect, _PasteButtonRect, _CloseShareButtonPosition,
        _HashInputfieldRect;
};
