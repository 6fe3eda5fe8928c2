#pragma once

#include "engine/AnchoredRect.h"
#include "engine/drawing/Picture.h"
#include "engine/ui/Image.h"
#include "ui/windows/PanelBase.h"

namespace Brantor::Ultrasound {

/// Holds the probe's picture still, over the live one, until it is closed or saved among the user's pictures.
class UltrasoundUITools : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, UltrasoundUITools, ScreenshotView, SaveScreenshotBtnRect, CloseScreenshotBtnRect)

    void Fill();
    void OpenToolsUI(bool opens);
    void SaveScreenshot();

private:
    Engine::Handle<Engine::Image> ScreenshotView;
    Rect SaveScreenshotBtnRect, CloseScreenshotBtnRect;
    Engine::Picture _frozen;
};

} // namespace Brantor::Ultrasound
