#include "interaction/camera/ModelTransformInteractionControllerVR.h"

#include "core/input/InputManager.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/LerpFunctions.h"
#include "engine/Scene.h"
#include "interaction/hands/VRControllerManager.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/LoadingUIManager.h"

#include <bit>
#include <utility>

using namespace Engine;
using Brantor::Input::ActionCallback;
using Brantor::Input::InputManager;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

Handle<ModelTransformInteractionControllerVR> s_instance;

template <class Way> constexpr unsigned Bit(Way way) { return 1u << int(way); }
template <class Way> Way FirstOf(unsigned ways) { return Way(std::countr_zero(ways)); }

const auto& Strengths() {
    return ZelqSettingsManager::s_PlayerControllerSettings()._VRPlayerControllerSettings;
}

} // namespace

Handle<ModelTransformInteractionControllerVR> ModelTransformInteractionControllerVR::s_Instance() {
    return s_instance;
}

void ModelTransformInteractionControllerVR::OnCreated() {
    if (s_instance)
        return Destroy();
    s_instance = this;
}

Routine ModelTransformInteractionControllerVR::Begin() {
    _startScale = Transform().LocalScale();
    _startHeight = Transform().LocalPosition().y;
    FollowSticks();
    FollowGestures();
    FollowRoom();
    FollowAction(*this, RoomActions::BodyScale, [this](const Vector3& scale) {
        if (IsFinite(scale))
            Scene().Routines().Start( // also while it is hidden
                LerpFunctions::LerpLocalScale(Transform(),
                                              glm::clamp(scale, _startScale * Strengths()._MinModelScale,
                                                         _startScale * Strengths()._MaxModelScale),
                                              _SecondsToNewSize));
    });
    _isInitialized = true;
    co_await NextFrame();
}

Routine ModelTransformInteractionControllerVR::End() {
    if (const Handle<VRControllerManager> hands = VRControllerManager::Instance()) {
        GesturesController& gestures = *hands->Gestures();
        for (Event<>* action :
             {&gestures.LeftHandDownAction, &gestures.LeftHandUpAction, &gestures.LeftHandLeftAction,
              &gestures.LeftHandRightAction, &gestures.LeftHandNoAction, &gestures.RightHandDownAction,
              &gestures.RightHandUpAction, &gestures.RightHandLeftAction, &gestures.RightHandRightAction,
              &gestures.RightHandNoAction})
            action->RemoveOwner(*this);
    }
    _IsInteractionBlocked = nullptr;
    s_MovableObject = nullptr;
    _isInitialized = false;
    s_instance = nullptr;
    co_await NextFrame();
}

void ModelTransformInteractionControllerVR::FollowSticks() {
    using Self = ModelTransformInteractionControllerVR;
    const auto callWithStick = [self = Handle(this)](void (Self::*handler)(const Vector2&)) {
        return [self, handler](const InputAction::Context& event) {
            if (self)
                (self.Get()->*handler)(event.vector);
        };
    };
    InputManager::SetThumbStickLeftStartedAction(callWithStick(&Self::OnMoveScale));
    InputManager::SetThumbStickLeftStopedAction(Brantor::Input::CallOn(*this, &Self::OnStopMoveScale));
    InputManager::SetThumbStickRightStartedAction(callWithStick(&Self::OnRotate));
    InputManager::SetThumbStickRightStopedAction(Brantor::Input::CallOn(*this, &Self::OnStopRotate));
}

void ModelTransformInteractionControllerVR::FollowGestures() {
    const Handle<VRControllerManager> hands = VRControllerManager::Instance();
    if (!hands)
        return;
    GesturesController& gestures = *hands->Gestures();
    const auto moveBy = [this](Event<>& gesture, Move move) {
        gesture.Add(*this, [this, move] { _moves = Bit(move); });
    };
    const auto turnBy = [this](Event<>& gesture, Turn turn) {
        gesture.Add(*this, [this, turn] { _turns = Bit(turn); });
    };
    moveBy(gestures.LeftHandDownAction, Move::Down);
    moveBy(gestures.LeftHandUpAction, Move::Up);
    moveBy(gestures.LeftHandLeftAction, Move::Smaller);
    moveBy(gestures.LeftHandRightAction, Move::Larger);
    gestures.LeftHandNoAction.Add(*this, [this] { OnStopMoveScale(); });
    turnBy(gestures.RightHandDownAction, Turn::South);
    turnBy(gestures.RightHandUpAction, Turn::North);
    turnBy(gestures.RightHandLeftAction, Turn::West);
    turnBy(gestures.RightHandRightAction, Turn::East);
    gestures.RightHandNoAction.Add(*this, [this] { OnStopRotate(); });
}

namespace {

constexpr float Pushed = 0.5f;

} // namespace

void ModelTransformInteractionControllerVR::OnMoveScale(const Vector2& stick) {
    if (stick.x < -Pushed)
        _moves |= Bit(Move::Smaller);
    else if (stick.x > Pushed)
        _moves |= Bit(Move::Larger);
    else if (stick.y < -Pushed)
        _moves |= Bit(Move::Down);
    else if (stick.y > Pushed)
        _moves |= Bit(Move::Up);
}

void ModelTransformInteractionControllerVR::OnRotate(const Vector2& stick) {
    if (stick.y < -Pushed)
        _turns |= Bit(Turn::South);
    else if (stick.y > Pushed)
        _turns |= Bit(Turn::North);
    else if (stick.x < -Pushed)
        _turns |= Bit(Turn::West);
    else if (stick.x > Pushed)
        _turns |= Bit(Turn::East);
}

void ModelTransformInteractionControllerVR::OnStopMoveScale() { Share(std::exchange(_moves, 0), 0); }

void ModelTransformInteractionControllerVR::OnStopRotate() { Share(0, std::exchange(_turns, 0)); }

void ModelTransformInteractionControllerVR::Share(unsigned moves, unsigned turns) const {
    if (&Movable() != &Transform())
        return;
    if ((moves & (Bit(Move::Down) | Bit(Move::Up))) != 0)
        ShareAction(RoomActions::BodyPosition, Movable().Position());
    if ((moves & (Bit(Move::Smaller) | Bit(Move::Larger))) != 0)
        ShareAction(RoomActions::BodyScale, Movable().LocalScale());
    if (turns != 0)
        ShareAction(RoomActions::BodyRotation, Movable().Rotation());
}

void ModelTransformInteractionControllerVR::OnUpdate(float seconds) {
    constexpr int FramesBetweenShares = 10;
    if (!_isInitialized || !_TransformIsChanging() || LoadingUIManager::IsShown() ||
        (_IsInteractionBlocked && _IsInteractionBlocked()) || !NetworkManager::Instance()->CheckNet(true))
        return;
    if (_moves != 0)
        DoMove(FirstOf<Move>(_moves), seconds);
    if (_turns != 0 && !ModelLock::IsLocked(ModelControl::Turn))
        DoTurn(FirstOf<Turn>(_turns), Strengths()._RotationStrenght * seconds);
    if (NetCounter++ < FramesBetweenShares)
        return;
    NetCounter = 0;
    Share(_moves, _turns);
}

void ModelTransformInteractionControllerVR::DoMove(Move move, float seconds) {
    const bool isScaling = move == Move::Smaller || move == Move::Larger;
    if (ModelLock::IsLocked(isScaling ? ModelControl::Zoom : ModelControl::Move))
        return;
    const float direction = move == Move::Up || move == Move::Larger ? 1.0f : -1.0f;
    if (isScaling)
        ScaleBy(direction * Strengths()._ScaleStrenght * seconds);
    else
        MoveUp(direction * Strengths()._MovementStrenght * seconds);
}

void ModelTransformInteractionControllerVR::MoveUp(float way) {
    Engine::Transform& model = Movable();
    model.SetPosition(model.Position() + Vector3(0, way, 0));
    Vector3 place = model.LocalPosition();
    place.y =
        glm::clamp(place.y, _startHeight + Strengths()._MinModelY, _startHeight + Strengths()._MaxModelY);
    model.SetLocalPosition(place);
}

void ModelTransformInteractionControllerVR::ScaleBy(float change) {
    for (const HandSide side : HandSides) { // what they hold has another size then
        if (const Handle<Vit_VRInteractorController> hand = Vit_VRInteractorController::Of(side))
            hand->ForceGrabEnd();
    }
    Movable().SetLocalScale(glm::clamp(Movable().LocalScale() + _startScale * change,
                                       _startScale * Strengths()._MinModelScale,
                                       _startScale * Strengths()._MaxModelScale));
}

void ModelTransformInteractionControllerVR::DoTurn(Turn turn, float degrees) {
    const Quaternion present = Movable().Rotation();
    const auto by = [degrees](const Vector3& axis) { return glm::angleAxis(glm::radians(degrees), axis); };
    Quaternion turned = present;
    const auto aside = [&](float sign) {
        return _OwnUpright ? present * by(*_OwnUpright * sign) : by({0, sign, 0}) * present;
    };
    switch (turn) {
    case Turn::East:
        turned = aside(-1);
        break;
    case Turn::West:
        turned = aside(1);
        break;
    case Turn::North:
        turned = present * by({-1, 0, 0});
        break;
    case Turn::South:
        turned = present * by({1, 0, 0});
        break;
    }
    Movable().SetRotation(glm::normalize(turned));
}
