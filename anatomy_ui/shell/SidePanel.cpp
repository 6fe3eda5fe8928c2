/*
 * Ties a window to the arrow that slides it, and through ModelUIManager to others that need the
 * left side. Before CreateArrow() has been called there is no arrow, and the methods that slide do
 * nothing.
 */
#include "anatomy_ui/shell/SidePanel.h"

#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Sight.h"

using namespace Engine;
using Brantor::Platform;
using Brantor::Anatomy::ModelUIManager;

void SidePanel::CreateArrow(AnchoredRect& place, AnchoredRect& window) {
    _window = window;
    _arrow = SlidingArrow::Create(place, window, 0.4f);
    _arrow->OnSwitched.Add(*this, [this](bool isShown) { _Shadow->SetActive(isShown); });
    _arrow->OnBroughtBack.Add(*this, [] { ModelUIManager::s_Instance()->OnListBroughtBack(); });
    // Only requests that include the left side concern it.
    ModelUIManager::s_Instance()->OnRoomNeeded.Add(*this, [this](unsigned sides, bool isNeeded) {
        if (sides & ModelUIManager::Left)
            _arrow->MakeRoom(*this, isNeeded);
    });
    ShowWindow();
}

void SidePanel::ShowWindow(bool isShown) {
    if (_arrow)
        _arrow->ShowWindow(isShown);
}

void SidePanel::GiveWay() {
    constexpr float Enough = 0.4f; // of the screen's height, for a view that is about as wide as high
    const Vector2 screen = Runtime::Current().Screen().Size();
    if (!_arrow || !_window)
        return;
    if (Platform::Current().WindowsCoverModel() ||
        screen.x - AreaOnScreen(_window->Object()).Right() < Enough * screen.y)
        _arrow->ShowWindow(false);
}

void SidePanel::OpenBeyondEdge() {
    ShowWindow(false);
    // The base's method is called by name, as the own override would slide the window back in.
    InactivableGOPanel::OpenPanel(true);
}

void SidePanel::OpenPanel(bool OpenObject) {
    InactivableGOPanel::OpenPanel(OpenObject);
    ShowWindow();
}
