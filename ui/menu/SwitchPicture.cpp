/*
 * Hides a toggle's checkmark and lets a knob follow its state instead, whether that state changes
 * by a click or silently.
 */
#include "ui/menu/SwitchPicture.h"

#include "ui/widgets/ScrollingText_Legacy.h"

#include <cmath>

using namespace Engine;

void SwitchPicture::LieOver(ItemToggleInfo& toggle) {
    toggle._Checkmark->Object().SetActive(false);
    toggle._Label->Get<AnchoredRect>()->PlaceLike(*_text);
    toggle._LabelText->SetAlignment(Alignment::MiddleLeft);
    if (const auto scrolling = toggle._LabelText->Object().Get<ScrollingText_Legacy>())
        scrolling->ConfigureTextRectTransform();
    toggle._Toggle->OnValueChanged.Add(*this, [this](bool on) { Show(on); });
    // Silent changes don't reach OnValueChanged, so they need this second way. The toggle may
    // outlive the picture, hence the handle.
    toggle._ChangeItemToggleColorOnSetInOnWithoutNotify = [self = Handle(this)](bool on) {
        if (self)
            self->Show(on);
    };
    Show(toggle._Toggle->IsOn());
}

void SwitchPicture::Show(bool on) {
    const Vector2 end(on ? 1 : 0, 0.5f);
    // The offset changes sign with the side: an authored 3 becomes -3 when on and 3 again when
    // off.
    const float margin = std::abs(_knob->AnchoredPosition().x);
    _knob->SetAnchors(end, end);
    _knob->SetPivot(end);
    _knob->SetAnchoredPosition({on ? -margin : margin, 0});
    _on->SetActive(on);
}
