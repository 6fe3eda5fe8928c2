#include "ui/windows/ToolToggleWithOptions.h"

using namespace Engine;

void ToolToggleWithOptions::AssignToggle(Handle<Toggle> toggle, Handle<MenuToggleInfo> menuToggleInfo) {
    _Toggle = toggle;
    _MenuToggleInfo = menuToggleInfo;
}

void ToolToggleWithOptions::SetChildTogglesToChangeStatusInsteadOfPanel(
    std::vector<Handle<SceneObject>> toggles, std::function<bool()> condition) {
    _childTogglesToSetStatus = std::move(toggles);
    _conditionToChangeListener = std::move(condition);
}

void ToolToggleWithOptions::AddListenerToToggle(Action<bool> listener) {
    if (_Toggle)
        _Toggle->OnValueChanged.Add(std::move(listener));
}

void ToolToggleWithOptions::AddListenerToToggleSetOptionsPanelStatus(Action<> onPanelClosed) {
    if (_Toggle)
        _Toggle->OnValueChanged.Add(
            *this, [this, onPanelClosed](bool status) { SetOptionsPanelStatus(status, onPanelClosed); });
}

void ToolToggleWithOptions::SetOnAndNotify(bool status, const Action<>& onPanelClosed) {
    _Toggle->SetIsOn(status);
    SetOptionsPanelStatus(status, onPanelClosed);
}

void ToolToggleWithOptions::SetOnWithoutNotify(bool status, const Action<>& onPanelClosed) {
    _Toggle->SetIsOnWithoutNotify(status);
    SetOptionsPanelStatus(status, onPanelClosed);
}

void ToolToggleWithOptions::SetOptionsPanelStatus(bool status, const Action<>& onPanelClosed) {
    const bool changesToggles = _conditionToChangeListener && _conditionToChangeListener();
    if (changesToggles) {
        for (const Handle<SceneObject>& toggle : _childTogglesToSetStatus) {
            if (toggle)
                toggle->SetActive(status);
        }
    }
    _OptionsHolder->Object().SetActive(status || changesToggles);
    if (!status)
        onPanelClosed();
}

void ToolToggleWithOptions::ResetToolStatus() {
    for (const Handle<SceneObject>& toggle : _childTogglesToSetStatus) {
        if (toggle)
            toggle->SetActive(true);
    }
    _OptionsHolder->Object().SetActive(false);
}

void ToolToggleWithOptions::TurnSettingsOff() {
    if (_settingsToggle)
        _settingsToggle->SetIsOn(false);
}

void ToolToggleWithOptions::Initialize(const Color& annotationColor, bool annotationShown) {
    if (!_anotationImage)
        return;
    _anotationImage->SetColor(annotationColor);
    _anotationImage->Object().SetActive(annotationShown);
}
