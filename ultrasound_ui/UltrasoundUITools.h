#pragma once

#include "engine/AnchoredRect.h"
#include "engine/drawing/Picture.h"
#include "engine/ui/Image.h"
#include "ui/windows/PanelBase.h"
#include "ultrasound/PicturePaint.h"

namespace Brantor::Ultrasound {

class UltrasoundPaintPanel;

/// Holds the probe's picture still, over the live one, until it is closed or saved among the user's pictures.
/// With a headset the user draws on it, and sees what others in the room draw on theirs.
class UltrasoundUITools : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, UltrasoundUITools, ScreenshotView, SaveScreenshotBtnRect, CloseScreenshotBtnRect,
              paintTool, _GenericToolsPanel)

    void Fill();
    void OpenToolsUI(bool opens);
    void SaveScreenshot();

    Engine::Handle<Engine::Image> ScreenshotView;
    Engine::Handle<PicturePaint> paintTool; // with its settings; null where nobody draws
    Engine::Handle<UltrasoundPaintPanel> _GenericToolsPanel;

private:
    void Freeze();
    void FollowOthers();
    void Show(PicturePaint::PictureRef picture);
    void SwitchPanels(bool areOpen);

    Rect SaveScreenshotBtnRect, CloseScreenshotBtnRect;
    PicturePaint::PictureRef _frozen;
};

} // namespace Brantor::Ultrasound
