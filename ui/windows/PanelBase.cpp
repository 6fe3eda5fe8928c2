/*
 * Opens and closes a window by fading the alpha of its GroupFade. `_isActive` and the input flags
 * change at once, while the alpha follows over 0.1 seconds. The Force methods stop a running fade
 * and set the final alpha directly.
 */
#include "ui/windows/PanelBase.h"

#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/LerpFunctions.h"
#include "ui/windows/UIInfoBase.h"

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

void PanelBase::OnCreated() {
    if (!_CanvasGroup)
        _CanvasGroup = Object().Get<GroupFade>();
    if (_IsOpenOnStart)
        ForceOpenPanel(false);
    else
        ForceClosePanel(false);
}

void PanelBase::SetUiTheme(const UITheme&) {
    // Elements that are switched off are included, or they would show the old theme when they
    // appear later.
    for (const Handle<UIInfoBase>& element : Object().FindAllInChildren<UIInfoBase>(Inactive::Include))
        element->_OnChangeTheme();
}

void PanelBase::ToggleLockBlocker() {
    const auto group = Object().Get<GroupFade>();
    if (group && !BlockException)
        group->SetInteractable(!group->IsInteractable());
}

void PanelBase::SetPanelActive(bool value, bool ChangeObject) {
    if (value)
        OpenPanel(ChangeObject);
    else
        ClosePanel(ChangeObject);
}

void PanelBase::OpenPanel(bool OpenObject) {
    if (!_CanvasGroup || _isActive || ActiveException)
        return;
    _isActive = true;
    _CanvasGroup->SetInteractable(!BlockException);
    _CanvasGroup->SetBlocksRays(true);
    if (OpenObject)
        _CanvasGroup->Object().SetActive(true);
    Fade(0, 1);
    OnOpened();
}

void PanelBase::ClosePanel(bool CloseObject) {
    if (!_CanvasGroup || !_isActive)
        return;
    // Input ends before the fade does, so a window that is fading out takes no more clicks.
    _isActive = false;
    _CanvasGroup->SetInteractable(false);
    _CanvasGroup->SetBlocksRays(false);
    // The object is switched off only at the end, because the fade couldn't be seen otherwise.
    Fade(1, 0, [group = _CanvasGroup, CloseObject] {
        if (group && CloseObject)
            group->Object().SetActive(false);
    });
}

void PanelBase::ForceOpenPanel(bool OpenObject) {
    if (!ActiveException)
        return;
    _fade.Stop();
    _isActive = true;
    if (!_CanvasGroup)
        return;
    if (OpenObject)
        _CanvasGroup->Object().SetActive(true);
    _CanvasGroup->SetInteractable(!BlockException);
    _CanvasGroup->SetBlocksRays(true);
    _CanvasGroup->SetAlpha(1);
}

void PanelBase::ForceClosePanel(bool CloseObject) {
    // A fade still running would overwrite the alpha set below.
    _fade.Stop();
    _isActive = false;
    if (!_CanvasGroup)
        return;
    _CanvasGroup->SetInteractable(false);
    _CanvasGroup->SetBlocksRays(false);
    _CanvasGroup->SetAlpha(0);
    if (CloseObject)
        _CanvasGroup->Object().SetActive(false);
}

// It runs on the scheduler, since the window's own object may be switched off meanwhile.
void PanelBase::Fade(float from, float to, Action<> onEnd) {
    // A fade that is interrupted goes on from the alpha reached: reopened at 0.4 while closing,
    // the window goes from 0.4 to 1 instead of jumping to 0 first.
    if (!_fade.HasEnded()) {
        _fade.Stop();
        from = _CanvasGroup->Alpha();
    }
    // The group is checked at each step, since it may be destroyed before the fade ends.
    const Action<float> show = [group = _CanvasGroup](float alpha) {
        if (group)
            group->SetAlpha(alpha);
    };
    _fade =
        CoroutineInvoker::Instance()->Start(LerpFunctions::LerpFloat(from, to, 0.1f, show, std::move(onEnd)));
}
