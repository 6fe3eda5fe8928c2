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
    bool _isRotating() const { return _turns != 0; }

    /// What hands move instead of the whole model, until that is gone. The others in a room don't see it.
    void ReplaceMovableObject(Engine::Handle<Engine::Transform> movable) { s_MovableObject = movable; }
    const Engine::Handle<Engine::Transform>& MovableObject() const { return s_MovableObject; }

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
    void DoMove(Move move, float seconds);
    void MoveUp(float way);
    void ScaleBy(float change);
    void DoTurn(Turn turn, float degrees);
    void Share(unsigned moves, unsigned turns) const;

    Engine::Handle<Engine::Transform> s_MovableObject; // null: its own
    unsigned _moves = 0, _turns = 0;                   // a bit each
    Engine::Vector3 _startScale{1};
    float _startHeight = 0;
    int NetCounter = 0; // frames that the others in the room haven't seen
    bool _isInitialized = false;
};
