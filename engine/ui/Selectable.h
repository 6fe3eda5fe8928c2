#pragma once

#include "engine/Record.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"

namespace Engine {

/// The colours of an element's five states. They multiply with the colour of its target graphic.
struct ColorStates {
    Color normal, highlighted{0.96f, 0.96f, 0.96f, 1}, pressed{0.78f, 0.78f, 0.78f, 1},
        selected{0.96f, 0.96f, 0.96f, 1}, disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float multiplier = 1;
    float fade = 0.12f; // seconds
    RECORD(ColorStates, normal, highlighted, pressed, selected, disabled, multiplier, fade)
    friend bool operator==(const ColorStates&, const ColorStates&) = default;
};

enum class Navigation { none, automatic, horizontal, vertical };
ENUMERATION(Navigation, none, automatic, horizontal, vertical)

/// Everything that can be pointed at, pressed and reached by keys. A flat one has nothing behind it until the
/// pointer or the keys come to it.
class Selectable : public Component,
                   public PointerEnterHandler,
                   public PointerExitHandler,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public FocusHandler {
public:
    RECORD(Selectable, _colors, _target, _interactable, _navigation, _flat, _content, _ring)

    const ColorStates& Colors() const { return _colors; }
    void SetColors(const ColorStates& colors);
    Handle<Graphic> Target() const { return _target; }
    void SetTarget(Handle<Graphic> target);
    void SetFlat(bool flat);
    /// Its own flag.
    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool interactable);
    /// Its own flag and those of the groups above it.
    bool IsUsable() const;
    Engine::Navigation Navigation() const { return _navigation; }
    void SetNavigation(Engine::Navigation navigation) { _navigation = navigation; }

    enum class State { Normal, Highlighted, Pressed, Selected, Disabled };
    State CurrentState() const;
    /// For groups above that have changed.
    void Refresh() { ShowState(); }

    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnFocused(bool byKeys) override;
    void OnFocusLost() override;

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnUpdate(float seconds) override;
    /// The colour fades to that of the present state, or is there at once.
    void ShowState(bool atOnce = false);

private:
    Color ColorIn(State state) const;

    ColorStates _colors;
    Handle<Graphic> _target; // found on its own object when left out
    bool _flat = false;
    Handle<GroupFade> _content; // faint while it can't be used
    Handle<SceneObject> _ring;  // there while the keys are on it
    bool _interactable = true;
    Engine::Navigation _navigation = Engine::Navigation::automatic;
    bool _hovered = false, _pressed = false, _focusedByKeys = false;
    Color _from, _to;
    float _fadeTime = 0, _fadeLength = 0; // no fade runs when the time has reached the length
};

} // namespace Engine
