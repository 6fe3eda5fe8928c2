/*
 * Keeps the pointer, key and usability flags of an element and shows the state that follows from
 * them. The handlers and setters change a flag and call ShowState, which picks the colour and
 * either sets it at once or starts a fade that OnUpdate carries on. The target's tint is
 * overwritten here, so other code can't keep a tint of its own on it.
 */
#include "engine/ui/Selectable.h"

#include "engine/ui/Parts.h"

#include <algorithm>

namespace Engine {

void Selectable::SetColors(const ColorStates& colors) {
    if (colors == _colors)
        return;
    _colors = colors;
    ShowState(true);
}

void Selectable::SetTarget(Handle<Graphic> target) {
    if (target == _target)
        return;
    // The old target would otherwise keep the tint of the last state shown.
    if (_target)
        _target->SetTint(Color::White());
    _target = std::move(target);
    _flat = false; // that held for the old one
    ShowState(true);
}

void Selectable::SetFlat(bool flat) {
    _flat = flat;
    ShowState(true);
}

void Selectable::SetInteractable(bool interactable) {
    if (interactable == _interactable)
        return;
    _interactable = interactable;
    ShowState();
}

bool Selectable::IsUsable() const {
    if (!_interactable)
        return false;
    // The walk begins at the element's own object, so a group there counts too.
    for (const Engine::Transform* at = &Transform(); at; at = at->Parent()) {
        const GroupFade* group = FindPart<GroupFade>(at->Object(), Part::Fade);
        if (group && !group->IsInteractable())
            return false;
    }
    return true;
}

Selectable::State Selectable::CurrentState() const {
    // The order is the precedence: a pressed element under the pointer shows as pressed, and one
    // that can't be used shows as disabled whatever else holds.
    if (!IsUsable())
        return State::Disabled;
    if (_pressed)
        return State::Pressed;
    if (_focusedByKeys)
        return State::Selected;
    return _hovered ? State::Highlighted : State::Normal;
}

Color Selectable::ColorIn(State state) const {
    Color color = _colors.normal;
    switch (state) {
    case State::Normal:
        break;
    case State::Highlighted:
        color = _colors.highlighted;
        break;
    case State::Pressed:
        color = _colors.pressed;
        break;
    case State::Selected:
        color = _colors.selected;
        break;
    case State::Disabled:
        color = _colors.disabled;
        break;
    }
    if (_flat && (state == State::Normal || state == State::Disabled))
        color.a = 0;
    const float by = _colors.multiplier;
    // The multiplier scales the opacity along with the colour.
    return color * Color{by, by, by, by};
}

void Selectable::ShowState(bool atOnce) {
    constexpr float Faint = 0.38f;
    const State state = CurrentState();
    if (_content)
        _content->SetAlpha(state == State::Disabled ? Faint : 1);
    if (_ring)
        _ring->SetActive(state == State::Selected);
    if (!_target)
        return;
    const Color wanted = ColorIn(state);
    const bool isFading = _fadeTime < _fadeLength;
    // During a fade the tint lies somewhere in between, so the comparison is with the fade's goal.
    // Otherwise a repeated call for the same state would start the fade anew.
    if (!atOnce && wanted == (isFading ? _to : _target->Tint()))
        return;
    if (atOnce || _pressed || _colors.fade <= 0 || !IsActive()) {
        // A length of 0 also ends a fade that is still running, which would paint over the new
        // tint.
        _fadeLength = 0;
        return _target->SetTint(wanted);
    }
    // Starting from the present tint lets a fade turn round midway without a jump.
    _from = _target->Tint();
    _to = wanted;
    _fadeTime = 0;
    _fadeLength = _colors.fade;
    ResumeUpdates();
}

void Selectable::OnUpdate(float seconds) {
    if (_fadeTime >= _fadeLength || !_target)
        return Component::OnUpdate(seconds);
    _fadeTime += seconds;
    // With a fade of 0.12 seconds, 0.03 gives a quarter of the way. The limit of 1 catches the
    // last frame, which may overshoot.
    _target->SetTint(Mix(_from, _to, std::min(_fadeTime / _fadeLength, 1.0f)));
}

void Selectable::OnCreated() {
    if (!_target)
        _target = Object().Get<Graphic>();
    ShowState(true);
}

void Selectable::OnEnabled() { ShowState(true); }

void Selectable::OnDisabled() {
    // Flags left set would show the element as hovered or pressed when it is enabled again, though
    // the pointer may be long gone.
    _hovered = _pressed = _focusedByKeys = false;
    ShowState(true);
}

void Selectable::OnPointerEnter(const PointerEvent&) {
    _hovered = true;
    ShowState();
}

void Selectable::OnPointerExit(const PointerEvent&) {
    _hovered = false;
    ShowState();
}

void Selectable::OnPointerDown(const PointerEvent& event) {
    if (event.button != MouseButton::Left)
        return;
    _pressed = true;
    ShowState();
}

void Selectable::OnPointerUp(const PointerEvent&) {
    _pressed = false;
    ShowState();
}

void Selectable::OnFocused(bool byKeys) {
    _focusedByKeys = byKeys; // a click must not leave it tinted
    ShowState();
}

void Selectable::OnFocusLost() {
    _focusedByKeys = false;
    ShowState();
}

} // namespace Engine
