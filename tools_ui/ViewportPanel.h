#pragma once

#include "engine/AnchoredRect.h"
#include "ui/windows/PanelBase.h"

/// The window with the sides from which the model or the volume can be seen.
class ViewportPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, ViewportPanel, FrontButton, BackButton, LeftButton, RightButton, TopButton,
              BottomButton, CenterButton)

    Rect FrontButton, BackButton, LeftButton, RightButton, TopButton, BottomButton, CenterButton;
};
