#include "anatomy_ui/shell/SidePanel.h"

#include "anatomy_ui/shell/ModelUIManager.h"

using namespace Engine;
using Brantor::Anatomy::ModelUIManager;

void SidePanel::CreateArrow(AnchoredRect& place, AnchoredRect& window) {
    _window = window;
    _arrow = SlidingArrow::Create(place, window, 0.4f);
    _arrow->OnSwitched.Add(*this, [this](bool isShown) { _Shadow->SetActive(isShown); });
    _arrow->OnBroughtBack.Add(*this, [] { ModelUIManager::s_Instance()->OnListBroughtBack(); });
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

void SidePanel::OpenPanel(bool OpenObject) {
    InactivableGOPanel::OpenPanel(OpenObject);
    ShowWindow();
}
