/*
 * Builds the handle of a sliding window and moves such windows along one axis. SlideWithHandle
 * waits until Slide is done, and only then changes the handle's corners.
 */
#include "anatomy_ui/SlidingArrow.h"

#include "core/Platform.h"
#include "core/util/LerpFunctions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppUIManager;
using Brantor::Platform;

MenuToggleInfo& CreateSlidingArrow(AnchoredRect& place, Action<bool> slide, Action<Transform&, bool> point) {
    MenuToggleInfo& arrow = *AppUIManager::Instance()
                                 ->CreateIconToggle(UIData()._MenuToggleTemplate, *place.Parent(), "I0004",
                                                    "", ItemStatus::Active, std::move(slide), place)
                                 .Get<MenuToggleInfo>();
    arrow._Checkmark->SetEnabled(false); // an arrow isn't chosen
    arrow._ChangeMenuToggleColorOnSetInOnWithoutNotify = nullptr;
    // `point` is copied, because the listener outlives this call.
    arrow._Toggle->OnValueChanged.Add(arrow, [&arrow, point](bool on) { point(arrow.Transform(), on); });
    return arrow;
}

Routine Slide(Handle<AnchoredRect> window, int axis, float target, float seconds) {
    // The start is read once, at the call, so a window stopped halfway goes on from where it
    // stands.
    return LerpFunctions::LerpFloat(window->AnchoredPosition()[axis], target, seconds,
                                    [window, axis](float way) {
                                        if (!window)
                                            return;
                                        // Read anew at each step, so that a change along the other
                                        // axis survives.
                                        Vector2 place = window->AnchoredPosition();
                                        place[axis] = way;
                                        window->SetAnchoredPosition(place);
                                    });
}

Routine SlideWithHandle(Handle<AnchoredRect> window, int axis, float target, float seconds,
                        Handle<AnchoredRect> place) {
    // Fewer pieces per unit draw larger corners, so 2.5 is the rounder handle.
    constexpr float Hidden = 2.5f, Shown = 5, Duration = 1.2f;
    co_await Slide(window, axis, target, seconds);
    // Looked up after the slide, as the place may be gone by then.
    const Handle<Image> handle = place ? place->Parent()->Object().Get<Image>() : nullptr;
    if (!handle || Platform::Current()._IsPhone())
        co_return;
    // Only a target of exactly 0 counts as in sight.
    const bool isShown = target == 0;
    co_await LerpFunctions::LerpFloat(isShown ? Hidden : Shown, isShown ? Shown : Hidden, Duration,
                                      [handle](float pieces) {
                                          if (handle)
                                              handle->SetPiecesPerUnit(pieces);
                                      });
}
