/*
 * Slides a window along one axis between its place at 0 and a place beyond an edge, following a
 * toggle. Clicks, `BringBack`, `ShowWindow` and `MakeRoom` all set that toggle, whose callback in
 * `Create` starts the slide, turns the arrow and sends the events. `_isUsed` tells the callback
 * whether the user was behind it, and `_needed` holds those who want the window away. When the
 * component is enabled, the window is put straight to where the toggle says.
 */
#include "ui/widgets/SlidingArrow.h"

#include "core/Platform.h"
#include "core/util/LerpFunctions.h"
#include "engine/ui/FingerRoom.h"
#include "engine/ui/Image.h"
#include "engine/ui/Sight.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <cmath>
#include <utility>

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Platform;

SlidingArrow& SlidingArrow::Create(AnchoredRect& place, AnchoredRect& window, float seconds) {
    SlidingArrow& handle = place.Parent()->Object().Add<SlidingArrow>();
    const Vector2 side = AsRect(place.Parent())->AnchorMin();
    handle._window = window;
    // The height is asked first: an anchor at the top means a window that leaves at the bottom,
    // whatever its x is.
    handle._edge = side.y == 1 ? Edge::Bottom : side.x == 1 ? Edge::Left : Edge::Right;
    handle._seconds = seconds;
    const auto slide = [&handle](bool isShown) {
        // Two slides at once would both write the window's position.
        handle._slide.Stop();
        if (isShown) { // also when the user has brought it back
            handle._hasMadeRoom = false;
            handle._needed.clear();
        }
        if (handle.IsActive()) // else it takes its place when the window is opened
            handle._slide = handle.Start(handle.SlideWindow(isShown));
        handle.Point(isShown);
        handle.OnSwitched(isShown);
        // Any switch ends the last wish; only showing by the user sets a new number below.
        handle._wish = 0;
        if (!isShown || !handle._isUsed)
            return;
        handle.Wish();
        handle.OnBroughtBack();
    };
    AppUIManager::Instance()->CreateIconToggle(
        UIData()._MenuToggleTemplate, *place.Parent(), "I0004", "", ItemStatus::Active, slide, place,
        [&handle](MenuToggleInfo& arrow) {
            arrow._Checkmark->SetEnabled(false); // an arrow isn't chosen
            arrow._ChangeMenuToggleColorOnSetInOnWithoutNotify = nullptr;
            KeepPainted(arrow);
            handle._toggle = arrow._Toggle;
            handle._icon = arrow._Icon->Area();
            handle._icon->SetPivot(Vector2(0.5f)); // it turns in its place
            ElementParts::FillWith(*arrow._Icon, 0);
            handle.ReachOutwards(arrow);
        });
    handle.Point(false);
    return handle;
}

/// The window's own elements are close to the other side.
void SlidingArrow::ReachOutwards(MenuToggleInfo& arrow) {
    AnchoredRect& area = *AsRect(&arrow.Transform());
    const float missing = FingerRoom::Current().size - area.Size()[Axis()];
    if (missing <= 0)
        return;
    arrow._Toggle->SetTarget(nullptr); // what can be seen stays as small as it is
    arrow._Background->SetColor(Color::Clear());
    Vector2 further(0);
    further[Axis()] = missing;
    // The area grows on the side away from the window, and the icon's offset takes the same amount
    // back. If a finger needs 44 and the arrow has 30, both change by 14, and the icon stays where
    // it was.
    if (_edge == Edge::Right) {
        area.SetOffsetMin(area.OffsetMin() - further);
        _icon->SetOffsetMin(_icon->OffsetMin() + further);
    } else {
        area.SetOffsetMax(area.OffsetMax() + further);
        _icon->SetOffsetMax(_icon->OffsetMax() - further);
    }
}

bool SlidingArrow::IsLeaving() const { return !IsWindowShown() && std::abs(WayToGo()) > 1; }

float SlidingArrow::WayToGo() const {
    // The target less the present position: a window of 400 at the right edge that has gone 100 on
    // its way out has 300 to go.
    return (IsWindowShown() ? 0 : Beyond()) - _window->AnchoredPosition()[Axis()];
}

Vector2 SlidingArrow::WayBack() const {
    Vector2 way(0);
    way[Axis()] = -_window->AnchoredPosition()[Axis()];
    return way;
}

void SlidingArrow::ShowWindow(bool isShown) { Switch(isShown); }

void SlidingArrow::Switch(bool isShown) {
    // The toggle's callback reads `_isUsed` while `SetIsOn` runs, so it must be false just for
    // that call.
    const bool wasUsed = std::exchange(_isUsed, false);
    _toggle->SetIsOn(isShown);
    _isUsed = wasUsed;
}

void SlidingArrow::OnEnabled() {
    // `Create` adds the component before it makes the toggle, so there may be none yet.
    if (!_toggle)
        return;
    Vector2 place = _window->AnchoredPosition();
    // This catches up on a slide that was broken off, and on a switch made while the component was
    // inactive, for which no slide was started.
    place[Axis()] = _toggle->IsOn() ? 0 : Beyond();
    _window->SetAnchoredPosition(place);
    _toggle->IsOn() ? ShowRest() : HideRest();
}

void SlidingArrow::MakeRoom(const Tracked& forWhom, bool isNeeded) {
    // Removing first keeps each asker in the list once, however often it asks.
    std::erase(_needed, &forWhom);
    if (isNeeded)
        _needed.push_back(&forWhom);
    // If two need the place, the window comes back only when the second has given it up too. If it
    // was hidden already when they asked, `_hasMadeRoom` stays false and nothing brings it back.
    const bool hasToChange = isNeeded ? _toggle->IsOn() : _needed.empty() && _hasMadeRoom;
    if (!hasToChange)
        return;
    _hasMadeRoom = isNeeded;
    Switch(!isNeeded);
}

void SlidingArrow::Point(bool isShown) {
    // At the bottom the icon is turned by a quarter, at the sides it is mirrored: the scale is -1
    // for a shown window on the left or a hidden one on the right, else 1.
    if (_edge == Edge::Bottom)
        _icon->SetLocalEuler({0, 0, isShown ? -90 : 90});
    else
        _icon->SetLocalScale({isShown == (_edge == Edge::Left) ? -1 : 1, 1, 1});
}

float SlidingArrow::Beyond() const { return _window->Size()[Axis()] * (_edge == Edge::Right ? 1.0f : -1.0f); }

Routine SlidingArrow::SlideWindow(bool isShown) {
    constexpr float Hidden = 2.5f, Shown = 5, Duration = 1.2f; // rounder while its window is out of sight
    // Parts hidden earlier have to be back before the window moves, and they go only after it has
    // arrived. The background's corners follow after the slide.
    ShowRest();
    co_await Slide(_window, Axis(), isShown ? 0 : Beyond(), _seconds);
    if (!isShown)
        HideRest();
    const Handle<Image> background = Object().Get<Image>();
    if (!background || Platform::Current()._IsPhone())
        co_return;
    co_await LerpFunctions::LerpFloat(isShown ? Hidden : Shown, isShown ? Shown : Hidden, Duration,
                                      [background](float pieces) { background->SetPiecesPerUnit(pieces); });
}

void SlidingArrow::HideRest() {
    if (_edge != Edge::Bottom || AreaOnScreen(_window->Object()).Top() < 1)
        return;
    for (const Engine::Transform* part : _window->Children()) {
        // Only parts that are on are remembered, so `ShowRest` won't switch on what was off
        // before. The part that contains this handle is left out, or nothing could be clicked to
        // bring the window back.
        if (!Transform().IsWithin(*part) && part->Object().IsSwitchedOn())
            _rest.push_back(&part->Object());
    }
    for (const Handle<SceneObject>& part : _rest)
        part->SetActive(false);
}

void SlidingArrow::ShowRest() {
    // The list is emptied as it is read, so a second call does nothing. Parts may have been
    // destroyed in the meantime.
    for (const Handle<SceneObject>& part : std::exchange(_rest, {})) {
        if (part)
            part->SetActive(true);
    }
}

Routine Slide(Handle<AnchoredRect> window, int axis, float target, float seconds) {
    return LerpFunctions::LerpFloat(window->AnchoredPosition()[axis], target, seconds,
                                    [window, axis](float way) {
                                        // The window may go while the slide is running. Its
                                        // position is read anew each time, so that a change along
                                        // the other axis isn't undone.
                                        if (!window)
                                            return;
                                        Vector2 place = window->AnchoredPosition();
                                        place[axis] = way;
                                        window->SetAnchoredPosition(place);
                                    });
}
