#include "anatomy_ui/views/SystemsPanel.h"

#include "engine/ui/FingerRoom.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sight.h"

#include <algorithm>

using namespace Engine;

namespace {

constexpr float LeastHeight = 80; // the arrow has this height

/// Fingers need more room around it.
float LogoMove() { return FingerRoom::Current().IsNeeded() ? 30.0f : 0.0f; }

/// Below the list.
float LogoRoom() { return 32 + LogoMove(); }

bool IsUpright(const AnchoredRect& canvas) { return canvas.Height() > canvas.Width(); }

} // namespace

void SystemsPanel::OnLateUpdate(float) {
    if (_Within) {
        AnchoredRect& panel = *AsRect(&Transform());
        panel.SetAnchoredPosition({panel.AnchoredPosition().x, _Within->OffsetMax().y});
    }
    const float lowered = BelowResults();
    const bool isAnother = lowered == 0 ? _lowered > 0 : lowered > _lowered; // it doesn't jump at each letter
    if (isAnother)
        _lowered = lowered;
    if (isAnother || Room() != _room)
        FitHeight();
}

float SystemsPanel::Room() const {
    if (_Within)
        return std::max(_Within->Height() - LogoRoom(), LeastHeight);
    const AnchoredRect& canvas = *AsRect(&Transform())->ParentRect();
    float margins = _Margins + 2 * LogoMove();
    if (IsUpright(canvas))
        margins = std::max(margins, _MarginsUpright);
    return std::max(canvas.Height() - margins, LeastHeight);
}

float SystemsPanel::BelowResults() const {
    constexpr float Gap = 24;
    const AnchoredRect& canvas = *AsRect(&Transform())->ParentRect();
    // Also while these aren't seen for want of room, or both would come and go for ever.
    if (!_Results || !IsUpright(canvas) || !_Results->Object().IsSwitchedOn())
        return 0;
    const float end = canvas.PointToLocal({AreaOnScreen(_Results->Object()).Position(), 0}).y - Gap;
    return std::max(canvas.LocalRect().Center().y + Room() / 2 - end, 0.0f);
}

void SystemsPanel::FitHeight() {
    AnchoredRect& panel = *AsRect(&Transform());
    const float wished = PreferredSize(*_SystemButtonHolder).y + _Edges;
    _room = Room();
    // The search stands only above it, so it may reach further down.
    const AnchoredRect& canvas = *panel.ParentRect();
    const float further =
        _Results && IsUpright(canvas) ? std::max((canvas.Height() - _room) / 2 - LogoRoom(), 0.0f) : 0;
    const float room = std::max(_room - _lowered + further, LeastHeight);
    panel.SetHeight(std::min(wished, room));
    const bool isLow = _lowered > 0 || panel.Height() > _room;
    if (_Results)
        panel.SetAnchoredPosition(
            {panel.AnchoredPosition().x, isLow ? _room / 2 - _lowered - panel.Height() / 2 : 0});
}
