/*
 * Runs the controls of the video window and its change to full screen and back. CreateControls
 * binds the toggles, the stop button and the slider to the capture controller, and OnUpdate copies
 * the player's state back into them with setters that don't notify, so the copy doesn't return as
 * a command. While the slider is held, _isHeld stops that copying. FullScreenMode moves the
 * picture and the controls to other parents and fades the window.
 */
#include "tools_ui/VideoPlayerPanel.h"

#include "core/util/LerpFunctions.h"
#include "tools/Video360CaptureController.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <limits>

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Anatomy::Video360CaptureController;

namespace {

// Needs an existing controller; OnUpdate checks for one before it calls this.
Video360CaptureController& Videos() { return *Video360CaptureController::s_Instance(); }

/// From where it is now over all of another place.
Routine MoveTo(Handle<AnchoredRect> element, Handle<AnchoredRect> place, float seconds) {
    // The element's rectangle in the coordinates of the place, by way of world space. It is
    // measured before SetParent and Fill, which change the element's own rectangle.
    const Rect from =
        BoundsOf(element->LocalRect(), glm::inverse(place->WorldMatrix()) * element->WorldMatrix());
    const Rect whole = place->LocalRect();
    // Distances of the element's corners from those of the place. With a place from (0, 0) to
    // (100, 50) and an element from (10, 5) to (60, 45), min is (10, 5) and max is (-40, -5).
    const Vector2 min = from.Position() - whole.Position(),
                  max = Vector2(from.Right(), from.Top()) - Vector2(whole.Right(), whole.Top());
    element->SetParent(place.Get());
    element->Fill();
    // The x runs from 1, where the offsets put the element back where it was, to 0, where it fills
    // the place. Halfway, the offsets above are (5, 2.5) and (-20, -2.5). This is no coroutine, so
    // the measuring and the change of parent have already happened when the caller gets the
    // routine.
    return LerpFunctions::LerpVector3({1, 0, 0}, {0, 0, 0}, seconds, [element, min, max](const Vector3& way) {
        element->SetOffsetMin(min * way.x);
        element->SetOffsetMax(max * way.x);
    });
}

} // namespace

void VideoPlayerPanel::CreateControls() {
    _playPauseToggle = CreateToggle(_Video360PlayTogglePosition, "I0049", "I0048",
                                    [](bool isOn) { Videos().ToggleVideoPlay(isOn); });
    _playPauseToggle->_Checkmark->Object().SetActive(false); // its icon tells
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *_Video360StopTogglePosition->Parent(), "I0072", "", ItemStatus::Active,
        [] { Videos().StopVideo(); }, _Video360StopTogglePosition,
        [this](MenuButtonInfo& button) {
            _stopButton = button;
            KeepPainted(button);
        });
    CreateToggle(_Video360LoopTogglePosition, "I0054", "",
                 [](bool isOn) { Videos()._VideoPlayer->SetLooping(isOn); });
    // The arrow is made only along with this toggle, and FullScreenMode needs the arrow, so it can
    // be used only where this place exists.
    if (_Video360FullscreenTogglePosition) {
        CreateToggle(_Video360FullscreenTogglePosition, "I0024", "",
                     [this](bool isOn) { FullScreenMode(isOn); });
        _arrow = SlidingArrow::Create(*_MinimizeButtonRect, *_FullScreenControls, 0.5f);
    }

    _Video360Slider->OnValueChanged.Add(*this, [](float time) { Videos().SetVideoTime(time); });
    PointerHooks& slider = _Video360Slider->Object().Add<PointerHooks>();
    slider.OnPressed.Add(*this, [this](const PointerEvent&) {
        _isHeld = true;
        Videos().SliderPressDown();
    });
    slider.OnReleased.Add(*this, [this](const PointerEvent&) {
        _isHeld = false;
        Videos().SliderPressUp();
    });
    Videos()._VideoPlayer->OnPictureChanged.Add(
        *this, [this](const TextureRef& picture) { _VideoPlayerScreen->SetTexture(picture); });
}

MenuToggleInfo& VideoPlayerPanel::CreateToggle(const Rect& place, const char* icon, const char* iconWhileOn,
                                               Action<bool> onSwitch) {
    SceneObject& object = AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active, std::move(onSwitch),
        place, KeepPainted, {}, iconWhileOn);
    return *object.Get<MenuToggleInfo>();
}

void VideoPlayerPanel::OnUpdate(float) {
    // Updates can come before CreateControls has run or while there is no controller.
    if (!_playPauseToggle || !Video360CaptureController::s_Instance())
        return;
    const VideoPlayer& player = *Videos()._VideoPlayer;
    const bool hasVideo = !player.Source().empty();
    _VideoPlayerScreen->Object().SetActive(hasVideo && player.IsPrepared());
    _Video360Slider->SetInteractable(hasVideo);
    _playPauseToggle->_Toggle->SetInteractable(hasVideo);
    _stopButton->_Button->SetInteractable(hasVideo);
    if (_isHeld) // then the video waits for the slider
        return;
    // With a notifying setter, each frame would send the video to the time it has just reported.
    _Video360Slider->SetValueWithoutNotify(Videos().VideoTime());
    // Brings the toggle into line when playing starts or stops by another way than this toggle,
    // such as the stop button.
    if (_playPauseToggle->_Toggle->IsOn() != player.IsPlaying())
        _playPauseToggle->SetIsOnWithoutNotify(player.IsPlaying());
}

void VideoPlayerPanel::FullScreenMode(bool status) {
    constexpr float Seconds = 0.25f;
    // The old movement has to end first, or it would go on writing offsets meant for the former
    // parent. MoveTo then measures from wherever the picture was halted.
    _movement.Stop();
    _movement = Start(
        MoveTo(_VideoPlayerScreenBackground, status ? AsRect(&Transform()) : _ScreenPlace.Get(), Seconds));
    _PlayerControlsPanelRect->SetParent(status ? _FullScreenControlsPlace.Get() : _PlayerControlsPlace.Get());
    _FullScreenControls->Object().SetActive(status);
    _FullScreenControls->SetSiblingIndex(std::numeric_limits<int>::max()); // over the picture
    _arrow->ShowWindow(false);                                             // until the user wants them

    // The window stops taking input at once, while its fade is still running.
    _VideoPlayerWindow->SetInteractable(!status);
    _VideoPlayerWindow->SetBlocksRays(!status);
    _fade.Stop();
    // Starts from the present alpha, so switching back in mid-fade, say at 0.4, goes on from 0.4
    // without a jump.
    _fade = Start(
        LerpFunctions::LerpFloat(_VideoPlayerWindow->Alpha(), status ? 0 : 1, Seconds,
                                 [window = _VideoPlayerWindow](float alpha) { window->SetAlpha(alpha); }));
}
