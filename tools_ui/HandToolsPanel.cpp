/*
 * Hides the tool list while one of the tools' windows is open, and colours the rays of the hands
 * during a recording.
 */
#include "tools_ui/HandToolsPanel.h"

#include "core/Session.h"

#include <algorithm>

using namespace Engine;

void HandToolsPanel::OnLateUpdate(float) {
    const auto isOpen = [](const Handle<PanelBase>& window) { return window->IsPanelActive(); };
    _List->SetActive(std::ranges::none_of(_Windows, isOpen));
}

void HandToolsPanel::TintRays(bool isRecording) {
    // The list is emptied as the colours are given back, so a second call with true never stores
    // the recording colour as a ray's own.
    for (const auto& [look, color] : std::exchange(_tinted, {})) {
        if (look)
            look->SetRayColor(color);
    }
    const Handle<SceneObject> player = Brantor::Session::Current()._PlayerController;
    if (!isRecording || !player)
        return;
    for (const Handle<HandLook>& look : player->FindAllInChildren<HandLook>(Inactive::Include)) {
        _tinted.emplace_back(look, look->RayColor());
        look->SetRayColor(_RayInteractorRecordColor);
    }
}
