#include "anatomy_ui/views/SystemsPanel.h"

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

void SystemsPanel::OnLateUpdate(float) {
    if (!_Below.empty() && Margins() != _margins)
        FitHeight();
}

float SystemsPanel::Margins() const {
    constexpr float Gap = 44, Top = 24;                                 // the logo stands between them
    float margins = Brantor::Platform::Current()._IsPhone() ? 160 : 72; // menu or logo
    const AnchoredRect& canvas = *static_cast<AnchoredRect&>(Transform()).ParentRect();
    for (const Handle<PanelBase>& window : _Below) {
        if (!window->IsPanelActive())
            continue;
        const AnchoredRect& area = *AsRect(&window->Transform());
        const Vector2 upperRight = area.LocalRect().Position() + area.Size();
        const Vector2 corner = Vector2(canvas.PointToLocal(area.PointToWorld(Vector3(upperRight, 0)))) -
                               canvas.LocalRect().Position();
        if (corner.x >= canvas.Width() / 2) // else it is beside this
            margins = std::max(margins, Top + Gap + corner.y);
    }
    return margins;
}

void SystemsPanel::FitHeight() {
    constexpr float Edges = 24;
    AnchoredRect& panel = *AsRect(&Transform());
    const float wished = PreferredSize(*_SystemButtonHolder).y + Edges;
    _margins = Margins();
    panel.SetHeight(std::min(wished, panel.ParentRect()->Height() - _margins));
}
