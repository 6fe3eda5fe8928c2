/*
 * Holds what an end of a measurement needs to be seen, hovered and carried. Whether it is taken
 * follows from `_hand` alone, which a permitted grab sets and the release clears.
 */
#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/pointer/IGrabbable.h"
#include "interaction/pointer/IHoverable.h"

namespace Brantor::Tools {

/// An end of a measurement, which a hand can take elsewhere.
class DistancePoint : public Engine::Component, public IHoverable, public IGrabbable {
public:
    RECORD(DistancePoint)

    void SetColor(const Engine::Color& color) { _ball->SetColor("color", color); }
    // Raised when `_hand` is null again and the place is final, even if the point went back for
    // want of rights.
    Engine::Event<> OnLetGo;

    bool _IsHovered() const override { return _isHovered; }
    void OnHover(bool) override { _isHovered = true; }
    void OnHoverEnd() override { _isHovered = false; }
    bool _IsGrabed() const override { return bool(_hand); }
    void OnGrab(Engine::Transform& controller) override;
    void OnGrabRelease() override;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    // Made in `OnCreated`, so `SetColor` has to come after that.
    Engine::Handle<Engine::MeshRenderer> _ball;
    Engine::Handle<Engine::Transform> _hand;
    Engine::Vector3 _inHand{0}, _before{0}; // on the hand, and in the volume
    bool _isHovered = false;
};

} // namespace Brantor::Tools
