#include "ultrasound_ui/UltrasoundUITools.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Texture.h"
#include "ui/services/Screenshot.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound_ui/LabelButton.h"
#include "ultrasound_ui/UltrasoundPaintPanel.h"

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

/// The probe's picture is clear beside what it scans.
Picture OnBlack(Picture picture) {
    for (std::size_t opacity = 3; opacity < picture.pixels.size(); opacity += 4)
        picture.pixels[opacity] = 255;
    return picture;
}

} // namespace

void UltrasoundUITools::Fill() {
    AddLabelButton(SaveScreenshotBtnRect, "Save Screenshot", [this] { SaveScreenshot(); });
    AddLabelButton(CloseScreenshotBtnRect, "Close", [this] { OpenToolsUI(false); });
    if (!paintTool)
        return;
    _GenericToolsPanel->Fill(paintTool);
    paintTool->OnLineBegun.Add(*this, [this] { // by somebody else in the room, on the same picture
        if (!IsPanelActive())
            OpenToolsUI(true);
    });
}

void UltrasoundUITools::OpenToolsUI(bool opens) {
    if (opens)
        Freeze();
    else if (paintTool && paintTool->HasLines())
        paintTool->ClearPaint();
    SetPanelActive(opens, false);
    if (_GenericToolsPanel)
        _GenericToolsPanel->SetPanelActive(opens, false);
}

void UltrasoundUITools::Freeze() {
    const UltrasoundVisualization& live = UltrasoundManager::Instance()->Probe->Visualization();
    _frozen = OnBlack(Runtime::Current().Drawing().Read(live.FinalTextureProj));
    ScreenshotView->SetTexture(std::make_shared<Texture>(_frozen));
}

void UltrasoundUITools::SaveScreenshot() {
    using Scheduling::Coroutines::CoroutineInvoker;
    Picture drawn = _frozen;
    if (paintTool)
        paintTool->DrawOnto(drawn);
    CoroutineInvoker::Instance()->Start(KeepScreenshot(std::move(drawn), "3DVITRANE_ULTRASOUND_"));
}

} // namespace Brantor::Ultrasound
