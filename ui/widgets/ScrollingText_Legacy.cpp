/*
 * Measures a label against its mask, makes its letters smaller and, if it is still too wide, lets
 * it scroll. `Initialize` remembers the authored place and size, lays the text out and then either
 * plays at once on a phone or waits for the hover events. Measuring has to come first, because
 * `IsTooLong` compares the widths that `ConfigureTextRectTransform` has stored. Routines move the
 * label from `_initialPos`, and `Rest` brings it back there.
 */
#include "ui/widgets/ScrollingText_Legacy.h"

#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/ui/Layout.h"
#include "ui/widgets/HoverScrollingHandler.h"

#include <algorithm>

using namespace Engine;

namespace {

bool IsPhone() { return Brantor::Platform::Current()._IsPhone(); }

} // namespace

void ScrollingText_Legacy::Initialize() {
    if (_breaks)
        return;
    if (!_playing.HasEnded())
        StopAnimation();
    const AnchoredRect& label = Object().Get<Label>()->Area();
    // A label that still stands where the last layout put it keeps its remembered authored place.
    // Otherwise a second call would take the shifted position for the authored one, and with
    // `changepos` the shift would add up.
    const bool isWhereItWasPut = textComponent && label.AnchoredPosition() == _initialPos &&
                                 label.SizeDelta().x == _Textwidthsizedelta;
    if (!isWhereItWasPut) {
        _authoredPosition = label.AnchoredPosition();
        _authoredSize = label.SizeDelta();
    }
    textComponent = Object().Get<Label>();
    maskRectTransform = _MaskObject->Get<AnchoredRect>();
    ConfigureTextRectTransform();
    if (!IsPhone())
        SetupEventTrigger();
    else if (IsTooLong() && Object().IsActive())
        PlayAnimation();
}

void ScrollingText_Legacy::ConfigureTextRectTransform() {
    if (!textComponent)
        return;
    AnchoredRect& label = textComponent->Area();
    // The authored size comes back first, since an earlier long text may have widened the label.
    // The mask is laid out before its width is read, which `FitLetters` and `IsTooLong` depend on.
    label.SetSizeDelta(_authoredSize);
    LayOutNow(label);
    LayOutNow(*maskRectTransform);
    maskWidth = maskRectTransform->Width();
    FitLetters();
    _Textwidth = textComponent->PreferredWidth();
    const Vector2 base = changepos ? _authoredPosition : Vector2(0);
    _initialPos = base;
    if (IsTooLong()) {
        label.SetWidth(_Textwidth);
        // With a pivot of 0.5 and a size delta of 300, x grows by 150.
        _initialPos.x += label.Pivot().x * label.SizeDelta().x; // the left edge stays where it was
    }
    _Textwidthsizedelta = label.SizeDelta().x;
    Rest();
}

/// A little smaller is better than cut off.
void ScrollingText_Legacy::FitLetters() {
    if (textComponent->FontSize() != _fittedSize)
        _authoredLetters = textComponent->FontSize(); // set since the last time
    // Each fitting starts from the authored size again, so a shorter text gets its larger letters
    // back.
    _fittedSize = _authoredLetters;
    textComponent->SetFontSize(_fittedSize);
    // From 17.5 with a smallest size of 15 it tries 16.5, 15.5 and 15. Letters authored smaller
    // than `_smallest` are left alone.
    while (_fittedSize > _smallest && textComponent->PreferredWidth() > maskWidth)
        textComponent->SetFontSize(_fittedSize = std::max(_fittedSize - 1, _smallest));
}

void ScrollingText_Legacy::Rest() {
    textComponent->Area().SetAnchoredPosition(_initialPos);
    textComponent->Abridge(IsTooLong() ? maskWidth : 0);
}

void ScrollingText_Legacy::PlayAnimation() {
    StopAnimation();
    _playing = Start(IsPhone() ? ScrollTextLoop() : ScrollText());
}

void ScrollingText_Legacy::StopAnimation() {
    // A routine that is stopped on its way leaves the label shifted and unabridged, so it is put
    // to rest here.
    StopRoutines();
    if (textComponent)
        Rest();
}

void ScrollingText_Legacy::OnEnabled() {
    if (IsTooLong() && IsPhone())
        PlayAnimation();
}

void ScrollingText_Legacy::SetupEventTrigger() {
    const auto hover = _TargetEventTrigger->Get<HoverScrollingHandler>();
    // `Initialize` may run again, and without this each hover would be answered once more for
    // every run.
    hover->HoverEnter.RemoveOwner(*this);
    hover->HoverExit.RemoveOwner(*this);
    hover->HoverEnter.Add(*this, [this] {
        if (IsTooLong() && IsActive())
            PlayAnimation();
    });
    hover->HoverExit.Add(*this, [this] { StopAnimation(); });
}

float ScrollingText_Legacy::EndOfPass() const {
    // The pass ends at the lower of two places. For a text of 300 in a mask of 200, resting at 150
    // without `changepos`, these are -300 and 50, so it runs to -300. With `changepos`, resting at
    // 0, they are -60 and -100, and it stops at -100, where the last letter is in view.
    const float target = -_Textwidthsizedelta * (changepos ? 0.1f : 0.5f);
    const float lastLetterInView = _initialPos.x - (_Textwidth - maskWidth);
    return std::min(2 * target, lastLetterInView);
}

Routine ScrollingText_Legacy::ScrollText() {
    const float end = EndOfPass();
    if (textComponent)
        textComponent->Abridge(0);
    // The label is checked again after each frame, as it may be gone by then. Steps follow the
    // frame time: at 50 units a second, the way from 150 to -300 takes 9 seconds at any frame
    // rate.
    while (textComponent && textComponent->Area().AnchoredPosition().x > end) {
        const float step = scrollSpeed * Runtime::Current().FrameSeconds();
        textComponent->Area().SetAnchoredPosition(textComponent->Area().AnchoredPosition() -
                                                  Vector2(step, 0));
        co_await NextFrame();
    }
    co_await Seconds(pauseDuration);
    if (textComponent)
        Rest();
}

Routine ScrollingText_Legacy::ScrollTextLoop() {
    // Each round is two seconds at rest, a pass, the pause at its end and the return to the
    // beginning.
    while (textComponent) {
        co_await Seconds(2);
        co_await ScrollText();
    }
}
