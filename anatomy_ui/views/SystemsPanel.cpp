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
    if (canvas.Height() > canvas.Width())
        margins = std::max(margins, _MarginsUpright);
    return std::max(canvas.Height() - margins, LeastHeight);
}

float SystemsPanel::BelowResults() const {
    constexpr float Gap = 24;
    const AnchoredRect& canvas = *AsRect(&Transform())->ParentRect();
    // Also while these aren't seen for want of room, or both would come and go for ever.
    if (!_Results || canvas.Height() <= canvas.Width() || !_Results->Object().IsSwitchedOn())
        return 0;
    const float end = canvas.PointToLocal({AreaOnScreen(_Results->Object()).Position(), 0}).y - Gap;
    return std::max(canvas.LocalRect().Center().y + Room() / 2 - end, 0.0f);
}

void SystemsPanel::FitHeight() {
    AnchoredRect& panel = *AsRect(&Transform());
    const float wished = PreferredSize(*_SystemButtonHolder).y + _Edges;
    _room = Room();
    // Lower, it may also reach further down.
    const float further =
        _lowered > 0 ? std::max((panel.ParentRect()->Height() - _room) / 2 - LogoRoom(), 0.0f) : 0;
    const float room = std::max(_room - _lowered + further, LeastHeight);
    panel.SetHeight(std::min(wished, room));
    if (_Results)
        panel.SetAnchoredPosition(
            {panel.AnchoredPosition().x, _lowered > 0 ? _room / 2 - _lowered - panel.Height() / 2 : 0});
}
