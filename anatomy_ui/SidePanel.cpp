/*
 * Connects a panel with the arrow that slides it: requests to show the panel or make room pass to
 * the arrow.
 */
#include "anatomy_ui/SidePanel.h"

#include "core/Platform.h"

using namespace Engine;

void SidePanel::CreateArrow(AnchoredRect& place, AnchoredRect& window) {
    using Edge = SlidingArrow::Edge;
    _window = window;
    const bool isPhone = Brantor::Platform::Current()._IsPhone();
    _arrow = SlidingArrow::Create(place, window, isPhone ? Edge::Right : Edge::Left, 0.4f);
    _arrow->OnSwitched.Add(*this, [this](bool isShown) { _Shadow->SetActive(isShown); });
    ShowWindow();
}

void SidePanel::ShowWindow(bool isShown) {
    // There may be no arrow yet, or none at all, when OpenPanel comes here.
    if (_arrow)
        _arrow->ShowWindow(isShown);
}

void SidePanel::MakeRoom(bool isNeeded) {
    if (_arrow)
        _arrow->MakeRoom(isNeeded);
}

void SidePanel::OpenPanel(bool OpenObject) {
    InactivableGOPanel::OpenPanel(OpenObject);
    ShowWindow();
}
