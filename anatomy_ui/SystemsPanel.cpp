#include "anatomy_ui/SystemsPanel.h"

#include "anatomy_ui/SystemsUIManager.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Layout.h"

#include <algorithm>

using namespace Engine;

void SystemsPanel::OnCreated() {
    PanelBase::OnCreated();
    Runtime::Current().Screen().OnResized.Add(*this, [this] { FitHeight(); });
}

void SystemsPanel::SetUiTheme(const UITheme&) { Brantor::Anatomy::SystemsUIManager::Instance()->Paint(); }

void SystemsPanel::FitHeight() {
    constexpr float Edges = 24;
    const float margins = Brantor::Platform::Current()._IsPhone() ? 160 : 72; // for menu or logo too
    AnchoredRect& panel = *AsRect(&Transform());
    const float wished = PreferredSize(*_SystemButtonHolder).y + Edges;
    panel.SetHeight(std::min(wished, panel.ParentRect()->Height() - margins));
}
