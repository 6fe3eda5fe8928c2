/*
 * Controls the playing of an action: stop, play or pause, loop, its title and its time. Presses go
 * to ActionsManager, and its events come back to set the toggles, so the panel also follows
 * changes made elsewhere. Where there is an arrow the panel slides; elsewhere OnLateUpdate() keeps
 * it below the model.
 */
#include "anatomy_ui/views/ActionControllsPanel.h"

#include "anatomy/ActionsManager.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ViewBesideWindows.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Anatomy::ActionsManager;

void ActionControllsPanel::OnCreated() {
    InactivableGOPanel::OnCreated();
    // OnLateUpdate() moves the panel, so the original height has to be noted before.
    _home = AsRect(&Transform())->AnchoredPosition().y;
}

void ActionControllsPanel::Fill() {
    const Handle<ActionsManager> actions = ActionsManager::Instance();
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *_actionStopToggle->Parent(), "I0072", "", ItemStatus::Active,
        [this] { Stop(); }, _actionStopToggle);
    _playPauseToggle = CreateToggle(_actionPlayToggle, "I0049", "I0048",
                                    [](bool isOn) { ActionsManager::Instance()->SwitchPlaying(isOn); });
    _playPauseToggle->_Checkmark->Object().SetActive(false); // its icon tells
    CreateToggle(_actionLoopToggle, "I0054", "", [](bool isOn) {
        // Shows the present state without switching the looping again.
        ActionsManager::Instance()->SwitchLooping(isOn);
    }).SetIsOnWithoutNotify(actions->IsLooping());
    if (_MinimizeActionsControlsRect) {
        _arrow = SlidingArrow::Create(*_MinimizeActionsControlsRect, *_Window, 0.4f);
        _arrow->ShowWindow();
    }
    // Set without notifying, or the manager's own news would be sent back to it as a command.
    actions->OnPlayingSwitched.Add(
        *this, [this](bool isPlaying) { _playPauseToggle->SetIsOnWithoutNotify(isPlaying); });
    actions->OnActionStopped.Add(*this, [this] { Stop(); });
}

MenuToggleInfo& ActionControllsPanel::CreateToggle(const Rect& place, const std::string& icon,
                                                   const std::string& iconWhileOn, Action<bool> onSwitch) {
    SceneObject& object = AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *place->Parent(), icon, "", ItemStatus::Active, std::move(onSwitch),
        place, {}, {}, iconWhileOn);
    return *object.Get<MenuToggleInfo>();
}

void ActionControllsPanel::Stop() {
    // The toggle is released first, so that it doesn't go on showing a playing action after the
    // stop.
    _playPauseToggle->_Toggle->SetIsOn(false);
    ActionsManager::Instance()->Stop();
}

void ActionControllsPanel::UpdateActionTitle(const std::string& newTitle) {
    // The label is created with the first title and reused afterwards. Its callback must have run
    // before CreateTextLabel() returns, as the next statement already uses the label.
    if (!_currentActionTitle) {
        AppUIManager::Instance()->CreateTextLabel(
            UIData()._LabelTemplate, *_ActionTitleTextPosition->Parent(), newTitle,
            UIData()._HeaderTextSettings, _ActionTitleTextPosition, newTitle,
            [this](ItemTextInfo& text) { _currentActionTitle = text._LabelText; });
        _currentActionTitle->SetAlignment(Alignment::MiddleCenter);
    }
    Languages::LanguagesController::Instance()->Translate(*_currentActionTitle, newTitle);
}

void ActionControllsPanel::OpenPanel(bool OpenObject) {
    InactivableGOPanel::OpenPanel(OpenObject);
    if (_arrow)
        _arrow->ShowWindow();
}

void ActionControllsPanel::OnUpdate(float) {
    // The slider only follows the time here, so its listeners aren't told.
    _actionTimeSlider->SetValueWithoutNotify(ActionsManager::Instance()->GetActionTime());
}

/// Below the model, which stands in the middle of what windows leave free. On phones that makes room for it.
void ActionControllsPanel::OnLateUpdate(float) {
    if (_arrow)
        return;
    constexpr float Margin = 24;
    AnchoredRect& own = *AsRect(&Transform());
    const AnchoredRect& canvas = *own.ParentRect();
    const Handle<ViewBesideWindows> view = canvas.Object().Get<ViewBesideWindows>();
    const std::vector<Engine::Rect> body = view ? view->Body() : std::vector<Engine::Rect>();
    if (body.empty() || !IsPanelActive())
        return;
    // From the body's middle on the screen to an offset on the canvas: 1248 of 1920 is 0.65, so
    // 0.15 of a canvas 1600 wide gives 240. A panel 600 wide may go (1600 - 600) / 2 - 24 = 476 to
    // either side. The lower bound of 0 keeps the clamp's range valid for a panel that is wider
    // than the canvas.
    const float x = (body[0].Center().x / Runtime::Current().Screen().Size().x - 0.5f) * canvas.Width(),
                furthest = std::max((canvas.Width() - own.Width()) / 2 - Margin, 0.0f);
    // Starts from _home each time, so that shifts by WindowOrder don't add up from frame to frame.
    Vector2 place(std::clamp(x, -furthest, furthest), _home);
    if (const Handle<WindowOrder> windows = canvas.Object().Get<WindowOrder>()) {
        const Engine::Rect area = canvas.LocalRect();
        // The same place as a rectangle in the canvas's space, counted from its middle and its
        // lower edge.
        const Engine::Rect wish{area.Center().x + place.x - own.Width() / 2, area.y + place.y, own.Width(),
                                own.Height()};
        // Only the difference between the place found and the wish is added; without a place found
        // it is zero.
        place += windows->PlaceFor(own, {wish}).value_or(wish).Position() - wish.Position();
    }
    own.SetAnchoredPosition(place);
}
