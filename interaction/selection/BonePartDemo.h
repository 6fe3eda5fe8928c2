#pragma once

#include "anatomy/PartState.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "interaction/hands/PulledPart.h"
#include "interaction/pointer/IGrabbable.h"
#include "interaction/pointer/IHoverable.h"
#include "interaction/selection/SelectablePart.h"

/// Lets hands point at a part, select it, and pull it out of the body. Its name hangs beside it while it is
/// pointed at, selected, or away from its place.
class BonePartDemo : public Engine::Component,
                     public Brantor::Anatomy::SelectablePart,
                     public IHoverable,
                     public IGrabbable {
public:
    RECORD(BonePartDemo)

    /// `_IsSubPart` is set. A piece of a microscopic model has no state.
    void Initialize(const std::string& id, Engine::Handle<Brantor::Anatomy::PartState> partState);

    void NotifyPivot(bool selected) override;

    bool _IsHovered() const override { return _isHovered; }
    void OnHover(bool isRPC) override;
    void OnHoverEnd() override;

    /// By a hand here, or by somebody else's.
    bool _IsGrabed() const override { return _pulled.IsHeld() || !_othersMove.HasEnded(); }
    void OnGrab(Engine::Transform& controller) override;
    void OnGrabRelease() override;

    /// Out of the model, in a hand or where one has left it.
    bool IsPulledOut() const { return _HasGrabLabel || _IsGrabed(); }
    /// It glides back to its place.
    void ResetPartTransfrom();
    /// The same by the user's own hand, which the others in the room follow.
    void SendHome();
    /// All that hands have pulled out of the model.
    static void ResetAllParts();
    /// Those of a microscopic model.
    static void ResetPieces();
    /// Brings back what hands here, or those of somebody else in the room, hold and can't put down for all
    /// any more.
    static void TakeFromHands();
    static void TakeFromHandsOf(const std::string& userId);
    /// Somebody else in the room moves it to this place in the world.
    void PartMoveListener(const Engine::Vector3& targetPos, const Engine::Quaternion& targetRot,
                          float overtime, bool isGrabbed);

protected:
    void OnDestroyed() override { LeaveSelection(); }

private:
    void LightUp(bool isOn) override;
    void Mark(const char* mark, bool isOn);
    void Settle();
    void DropGrabLabel();
    /// If it is one that was pulled out.
    void ResetIfPulled();

    Engine::Handle<Brantor::Anatomy::PartState> _partState;
    PulledPart _pulled;
    Engine::Running _othersMove;
    std::string _heldBy; // somebody else, by his id
    bool _isHovered = false;
    bool _HasGrabLabel = false; // it lies where a hand has left it
};
