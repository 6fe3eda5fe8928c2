#pragma once

#include "core/input/InputManager.h"
#include "engine/SceneObject.h"
#include "engine/input/Aim.h"
#include "engine/picking/Picking.h"

#include <optional>

/// What a mouse, a finger or a hand points at in the scene. Whatever works on the model gets one, which is
/// made at the moment of the event: the pointer may have gone on by the end of the frame.
class ModelPointer {
public:
    explicit ModelPointer(const Engine::Aim& aim) : _aim(aim) {}

    /// Its direction has the length 1. Through the flat camera as that stands now.
    Engine::Ray Ray() const;
    /// How far beside the ray something may be meant, for each metre along it: fingers don't hit as well as
    /// mice, and hands tremble.
    float Spread() const;
    bool IsFinger() const;
    /// A window takes the pointer from what is behind it.
    bool IsOnWindow() const;
    /// The nearest thing that it meets.
    std::optional<Engine::PickHit> Hit(float furthest = 100) const;
    /// Where it meets something, up to so many pixels away, as near as possible.
    std::optional<ModelPointer> Beside(float reach) const;

private:
    Engine::Aim _aim;
};

/// Calls a member function with what mouse or finger point at, as long as its object lives.
template <class Owner>
Brantor::Input::ActionCallback CallOn(Owner& owner, void (Owner::*handler)(const ModelPointer&)) {
    return [owner = Engine::Handle<Owner>(owner), handler](const Engine::InputAction::Context& event) {
        if (owner)
            (owner.Get()->*handler)(ModelPointer(event.position));
    };
}
