/*
 * Offers events for four thumb directions of each hand, and one per hand for the end of a gesture.
 * Subscribers add and remove their actions through the paired methods, and OnUpdate raises the
 * events from what Recognize finds among the recorded poses. The direction found last is kept for
 * each hand, both to notice the end and to answer Shown. RemoveAllActions clears the events but
 * leaves the poses and the kept directions as they are.
 */
#pragma once

#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/xr/HeadsetReport.h"

#include <array>
#include <optional>
#include <vector>

/// Tells where the thumbs of bare fists point: so users without controllers move, scale and turn the model.
class GesturesController : public Engine::Component {
public:
    // The values serve as indexes into the lists of poses and into the table of events in
    // OnUpdate, so their order must not change alone.
    enum class GestureDirection { DOWN, LEFT, RIGHT, UP };
    /// A fist whose thumb points there, as seen by the user.
    struct HandPose {
        // Should have length 1, because a longer one would widen the angle that is accepted. Left
        // at zero it matches nothing, and so can fill the place of a direction that isn't wanted
        // while the later ones keep theirs.
        Engine::Vector3 thumb{0};
        RECORD(HandPose, thumb)
    };
    RECORD(GesturesController, _leftHandPoses, _rightHandPoses)

    // In each frame as long as it is shown.
    Engine::Event<> RightHandDownAction, RightHandLeftAction, RightHandRightAction, RightHandUpAction;
    Engine::Event<> LeftHandDownAction, LeftHandLeftAction, LeftHandRightAction, LeftHandUpAction;
    // Once, when it ends.
    Engine::Event<> RightHandNoAction, LeftHandNoAction;

    using Callback = Engine::Action<>;
    // Raised in each frame, so an action that moves something should do a small step, not the
    // whole way.
    void AddActionToRightHandUpGesture(Callback action) { RightHandUpAction.Add(std::move(action)); }
    // Takes the action itself, not a token, so a subscriber has to keep what it added.
    void RemoveActionToRightHandUpGesture(const Callback& action) { RightHandUpAction.Remove(action); }
    void AddActionToRightHandDownGesture(Callback action) { RightHandDownAction.Add(std::move(action)); }
    void RemoveActionToRightHandDownGesture(const Callback& action) { RightHandDownAction.Remove(action); }
    void AddActionToRightHandLeftGesture(Callback action) { RightHandLeftAction.Add(std::move(action)); }
    void RemoveActionToRightHandLeftGesture(const Callback& action) { RightHandLeftAction.Remove(action); }
    void AddActionToRightHandRightGesture(Callback action) { RightHandRightAction.Add(std::move(action)); }
    void RemoveActionToRightHandRightGesture(const Callback& action) { RightHandRightAction.Remove(action); }
    // Doesn't tell which direction has ended, and isn't raised when one direction passes directly
    // into another.
    void AddActionToRightNoAction(Callback action) { RightHandNoAction.Add(std::move(action)); }
    void RemoveActionToRightNoAction(const Callback& action) { RightHandNoAction.Remove(action); }
    void AddActionToLeftHandUpGesture(Callback action) { LeftHandUpAction.Add(std::move(action)); }
    void RemoveActionToLeftHandUpGesture(const Callback& action) { LeftHandUpAction.Remove(action); }
    void AddActionToLeftHandDownGesture(Callback action) { LeftHandDownAction.Add(std::move(action)); }
    void RemoveActionToLeftHandDownGesture(const Callback& action) { LeftHandDownAction.Remove(action); }
    void AddActionToLeftHandLeftGesture(Callback action) { LeftHandLeftAction.Add(std::move(action)); }
    void RemoveActionToLeftHandLeftGesture(const Callback& action) { LeftHandLeftAction.Remove(action); }
    void AddActionToLeftHandRightGesture(Callback action) { LeftHandRightAction.Add(std::move(action)); }
    void RemoveActionToLeftHandRightGesture(const Callback& action) { LeftHandRightAction.Remove(action); }
    void AddActionToLeftNoAction(Callback action) { LeftHandNoAction.Add(std::move(action)); }
    void RemoveActionToLeftNoAction(const Callback& action) { LeftHandNoAction.Remove(action); }
    /// Happens also whenever the user returns to the sign-in or the lobby.
    void RemoveAllActions();

    // As of the last update, and empty before the first. It is set before the events of that hand,
    // so their listeners already get the new direction.
    std::optional<GestureDirection> Shown(Engine::HandSide side) const { return _shown[std::size_t(side)]; }

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    std::optional<GestureDirection> Recognize(Engine::HandSide side) const;

    // A shorter list is allowed: the directions missing at its end are then never recognized.
    std::vector<HandPose> _leftHandPoses, _rightHandPoses; // in the order of `GestureDirection`
    std::array<std::optional<GestureDirection>, 2> _shown;
};
