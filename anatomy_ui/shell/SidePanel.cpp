#include "anatomy_ui/shell/SidePanel.h"

#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/Platform.h"

using namespace Engine;
using Brantor::Anatomy::ModelUIManager;

void SidePanel::CreateArrow(AnchoredRect& place, AnchoredRect& window) {
    using Edge = SlidingArrow::Edge;
    _window = window;
    const bool isPhone = Brantor::Platform::Current()._IsPhone();
    _arrow = SlidingArrow::Create(place, window, isPhone ? Edge::Right : Edge::Left, 0.4f);
    _arrow->OnSwitched.Add(*this, [this](bool isShown) { _Shadow->SetActive(isShown); });
    ModelUIManager::s_Instance()->OnRoomNeeded.Add(*this, [this](unsigned sides, bool isNeeded) {
        if (sides & ModelUIManager::Left)
            _arrow->MakeRoom(isNeeded);
    });
    ShowWindow();
}

void SidePanel::ShowWindow(bool isShown) {
    if (_arrow)
        _arrow->ShowWindow(isShown);
}

void SidePanel::OpenPanel(bool OpenObject) {
    InactivableGOPanel::OpenPanel(OpenObject);
    ShowWindow();
}
