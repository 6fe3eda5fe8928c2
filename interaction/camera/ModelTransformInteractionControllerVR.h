#pragma once

#include "core/scheduling/Manager.h"
#include "interaction/camera/ModelTransformInteractionController.h"

#include <functional>
#include <optional>

/// Moves and scales the model with the left thumbstick and turns it with the right one, or by the same hand's
/// gestures.
class ModelTransformInteractionControllerVR : public ModelTransformInteractionController,
                                              public Brantor::Manager {
public:
    RECORD(ModelTransformInteractionControllerVR)

    /// Null outside VR and while no module is open.
    static Engine::Handle<ModelTransformInteractionControllerVR> s_Instance();

    // From the module.
    std::function<bool()> _IsInteractionBlocked;
    std::optional<Engine::Vector3> _OwnUpright; // to the sides it turns around this; else around the world's
    float _SecondsToNewSize = 0;                // that the others in a room have given it
    bool _TransformIsChanging() const { return _moves != 0 || _turns != 0; }

    /// What hands move instead of the whole model, until that is gone. The others in a room don't see it.
    void ReplaceMovableObject(Engine::Handle<Engine::Transform> movable) { s_MovableObject = movable; }
    const Engine::Handle<Engine::Transform>& MovableObject() const { return s_MovableObject; }

    /// How the whole model came before the user: its size and height have limits that count from here, and it
    /// turns and grows around what one looks at.
    struct Start {
        Engine::Vector3 middle{0}; // of that, in the model's space
        float height = 0;          // where the middle stands
        Engine::Vector3 scale{1};
    };
    void CountFrom(const Start& start);
    /// In the world.
    Engine::Vector3 Middle() const { return Transform().PointToWorld(_start.middle); }
    /// As large as hands may make it.
    static Engine::Vector3 ScaleWithin(const Engine::Vector3& scale, const Start& start);
    /// How much larger hands have made it since.
    float Growth() const;

protected:
    void OnCreated() override;
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    // A push may ask for several; the first of them here is done until it ends.
    enum class Move { Down, Up, Smaller, Larger };
    enum class Turn { East, North, South, West };

    void FollowSticks();
    void FollowGestures();
    void OnMoveScale(const Engine::Vector2& stick);
    void OnRotate(const Engine::Vector2& stick);
    void OnStopMoveScale();
    void OnStopRotate();

    Engine::Transform& Movable() const { return s_MovableObject ? *s_MovableObject : Transform(); }
    bool MovesAll() const { return &Movable() == &Transform(); }
    const Start& PresentStart() const { return MovesAll() ? _start : _first; }
    /// Changes how it stands, but not where the middle of its start is.
    void Around(const Start& start, Engine::Transform& model, const Engine::Action<>& change) const;
    void DoMove(Move move, float seconds);
    void MoveUp(float way);
    void ScaleBy(float change);
    void DoTurn(Turn turn, float degrees);
    void Share(unsigned moves, unsigned turns) const;
    void ShareRest() override { Share(_moves, _turns); }
    void TellPose(const Wire::Player& to) const override;

    Engine::Handle<Engine::Transform> s_MovableObject; // null: its own
    unsigned _moves = 0, _turns = 0;                   // a bit each
    Start _first, _start;                              // when the module opened, and now
    int NetCounter = 0;                                // frames that the others in the room haven't seen
    bool _isInitialized = false;
};
