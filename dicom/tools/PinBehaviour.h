/*
 * Declares a pin that keeps its text in its input field and its colour in itself. Pointing at it
 * and selecting it only change or ask for state, from which the late update decides whether the
 * label shows.
 */
#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/ui/InputField.h"
#include "interaction/pointer/IHoverable.h"
#include "interaction/selection/ISelectable.h"

#include <string>

namespace Brantor::Tools {

/// A pin in the volume. Its text shows while somebody points at it, and selecting it lets the user type.
class PinBehaviour : public Engine::Component, public IHoverable, public ISelectable {
public:
    RECORD(PinBehaviour, _LabelText, _InputPlace)

    std::string Name; // for others in a room

    // Paints the shapes that OnCreated has made, so it can't come earlier.
    void Initialize(const Engine::Color& color);
    const Engine::Color& PinColor() const { return _color; }
    const std::string& PinText() const { return _Input->Text(); }
    void SetPinText(const std::string& text);
    // Raised with the shortened text when the user types, and not by SetPinText.
    Engine::Event<const std::string&> OnTyped;

    bool _IsHovered() const override { return _isHovered; }
    void OnHover(bool) override { _isHovered = true; }
    void OnHoverEnd() override { _isHovered = false; }
    // Being selected has no flag of its own: it lasts exactly as long as the field is edited.
    bool _IsSelected() const override { return _Input->IsEditing(); }
    void OnSelect() override;
    void OnDeselect(bool) override { _Input->FinishEditing(); }
    void NotifyPivot(bool) override {}

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    void FitText();
    void FollowRights();
    Engine::Routine FocusLater();

    Engine::Handle<Engine::SceneObject> _LabelText;
    Engine::Handle<Engine::AnchoredRect> _InputPlace;
    Engine::Handle<Engine::MeshRenderer> _PinMainRenderer, _PinSecondaryRenderer; // head and needle
    // Handed over by the callback in OnCreated; PinText and the selection rely on it.
    Engine::Handle<Engine::InputField> _Input;
    Engine::Color _color;
    bool _isHovered = false;
};

} // namespace Brantor::Tools
