#include "anatomy_ui/views/SystemsPanel.h"

#include "engine/ui/FingerRoom.h"
#include "engine/ui/Layout.h"

#include <algorithm>

using namespace Engine;

static constexpr float LogoHeight = 32; // it stands below the list

void SystemsPanel::OnLateUpdate(float) {
    if (_Within) {
        AnchoredRect& panel = *AsRect(&Transform());
        panel.SetAnchoredPosition({panel.AnchoredPosition().x, _Within->OffsetMax().y});
    }
    if (Room() != _room)
        FitHeight();
}

/// Fingers need more room around it.
static float LogoMove() { return FingerRoom::Current().IsNeeded() ? 30.0f : 0.0f; }

float SystemsPanel::Room() const {
    constexpr float Least = 80; // the arrow has this height
    if (_Within)
        return std::max(_Within->Height() - LogoHeight - LogoMove(), Least);
    const AnchoredRect& canvas = *AsRect(&Transform())->ParentRect();
    float margins = _Margins + 2 * LogoMove();
    if (canvas.Height() > canvas.Width())
        margins = std::max(margins, _MarginsUpright);
    return std::max(canvas.Height() - margins, Least);
}

void SystemsPanel::FitHeight() {
    AnchoredRect& panel = *AsRect(&Transform());
    const float wished = PreferredSize(*_SystemButtonHolder).y + _Edges;
    _room = Room();
    panel.SetHeight(std::min(wished, _room));
}
