#include "anatomy_ui/views/SystemsPanel.h"

#include "engine/ui/FingerRoom.h"
#include "engine/ui/Layout.h"

#include <algorithm>

using namespace Engine;

void SystemsPanel::OnLateUpdate(float) {
    if (Room() != _room)
        FitHeight();
}

/// Fingers need more room around it.
static float LogoMove() { return FingerRoom::Current().IsNeeded() ? 30.0f : 0.0f; }

float SystemsPanel::Room() const {
    constexpr float Top = 24;
    const float gap = 44 + LogoMove(); // the logo stands there
    float margins = _Margins + 2 * LogoMove();
    const AnchoredRect& canvas = *static_cast<AnchoredRect&>(Transform()).ParentRect();
    if (canvas.Height() > canvas.Width())
        margins = std::max(margins, _MarginsUpright);
    for (const Handle<PanelBase>& window : _Below) {
        if (!window->IsPanelActive())
            continue;
        const AnchoredRect& area = *AsRect(&window->Transform());
        const Vector2 upperRight = area.LocalRect().Position() + area.Size();
        const Vector2 corner = Vector2(canvas.PointToLocal(area.PointToWorld(Vector3(upperRight, 0)))) -
                               canvas.LocalRect().Position();
        if (corner.x >= canvas.Width() / 2) // else it is beside this
            margins = std::max(margins, Top + gap + corner.y);
    }
    constexpr float Least = 80; // the arrow has this height
    return std::max(canvas.Height() - margins, Least);
}

void SystemsPanel::FitHeight() {
    AnchoredRect& panel = *AsRect(&Transform());
    const float wished = PreferredSize(*_SystemButtonHolder).y + _Edges;
    _room = Room();
    panel.SetHeight(std::min(wished, _room));
}
