/*
 * Freezes the probe's rendered picture into a still, shows it over the live one and hands it to
 * the paint tool where there is one. The user's buttons and the paint tool's events both end in
 * SwitchPanels, which decides what is visible. Show replaces the shared _frozen, and
 * SaveScreenshot dereferences it, so a still must have been shown before saving.
 */
#include "ultrasound_ui/UltrasoundUITools.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Texture.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/services/Screenshot.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound_ui/LabelButton.h"
#include "ultrasound_ui/UltrasoundPaintPanel.h"

using namespace Engine;

namespace Brantor::Ultrasound {

namespace {

/// The probe's picture is clear beside what it scans.
Picture OnBlack(Picture picture) {
    // Opacity is the last of four bytes per pixel, so this sets bytes 3, 7, 11 and so on.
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
    paintTool->OnFollowed.Add(*this, [this] { FollowOthers(); });
    NetworkManager::Instance()->OnRoleChanged.Add(*this, [this] { SwitchPanels(IsPanelActive()); });
}

void UltrasoundUITools::OpenToolsUI(bool opens) {
    const bool isOpen = opens && IsPanelActive(); // what has been drawn there stays
    // Opening twice returns before Freeze, which would replace the still. While watching, only
    // FollowOthers opens or closes the panel.
    if (isOpen || (paintTool && paintTool->IsWatched()))
        return;
    // Must precede SetPicture, which is given the new _frozen.
    if (opens)
        Freeze();
    if (paintTool)
        paintTool->SetPicture(opens ? _frozen : nullptr);
    SwitchPanels(opens);
}

/// Until his picture has come, the own one is seen, which hardly differs.
void UltrasoundUITools::FollowOthers() {
    if (paintTool->Frozen())
        Show(paintTool->Frozen());
    else if (paintTool->IsShared())
        Freeze();
    // Also closes the panel once nothing is shared any more.
    SwitchPanels(paintTool->IsShared());
}

void UltrasoundUITools::SwitchPanels(bool areOpen) {
    const bool isWatched = paintTool && paintTool->IsWatched();
    SetPanelActive(areOpen, false);
    CloseScreenshotBtnRect->Parent()->Object().SetActive(!isWatched);
    if (_GenericToolsPanel)
        _GenericToolsPanel->SetPanelActive(areOpen && !isWatched, false);
}

void UltrasoundUITools::Freeze() {
    const UltrasoundVisualization& live = UltrasoundManager::Instance()->Probe->Visualization();
    Show(std::make_shared<const Picture>(OnBlack(Runtime::Current().Drawing().Read(live.FinalTextureProj))));
}

void UltrasoundUITools::Show(PicturePaint::PictureRef picture) {
    _frozen = std::move(picture);
    // Reads _frozen because picture has been moved from.
    ScreenshotView->SetTexture(std::make_shared<Texture>(*_frozen));
}

void UltrasoundUITools::SaveScreenshot() {
    using Scheduling::Coroutines::CoroutineInvoker;
    // Strokes go onto a copy, so the still shared with the paint tool stays unmarked and can be
    // saved again.
    Picture drawn = *_frozen;
    if (paintTool)
        paintTool->DrawOnto(drawn);
    CoroutineInvoker::Instance()->Start(KeepScreenshot(std::move(drawn), "3DVITRANE_ULTRASOUND_"));
}

} // namespace Brantor::Ultrasound
