/*
 * Moves, scales and turns the model in a headset. Thumbsticks and hand gestures don't touch the
 * model themselves: they set bits in _moves and _turns, and OnUpdate carries out the lowest bit of
 * each, frame by frame. Scaling and turning by hand go through Around, so that the middle of the
 * start stays where it is. CountFrom sets the start from which the limits of size and height
 * count; an object that replaces the model has the start from Begin instead. The room hears of
 * changes to the whole model only, at intervals and when a movement stops.
 */
#include "interaction/camera/ModelTransformInteractionControllerVR.h"

#include "core/input/InputManager.h"
#include "core/settings/ZelqSettingsManager.h"
#include "core/util/LerpFunctions.h"
#include "engine/Scene.h"
#include "interaction/camera/ModelView.h"
#include "interaction/hands/VRControllerManager.h"
#include "interaction/pointer/ModelLock.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/headset/StandsBeforeUser.h"
#include "ui/services/LoadingUIManager.h"

#include <bit>
#include <utility>

using namespace Engine;
using Brantor::Anatomy::KeptView;
using Brantor::Anatomy::ModelView;
using Brantor::Input::ActionCallback;
using Brantor::Input::InputManager;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace {

Handle<ModelTransformInteractionControllerVR> s_instance;

template <class Way> constexpr unsigned Bit(Way way) { return 1u << int(way); }
// The lowest set bit wins: Up is 1 and Smaller is 2, so both together are 0b110 and give Up. Not
// for 0, where the count of zeros is 32 and names no way.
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
    _first = {Vector3(0), Transform().LocalPosition().y, Transform().LocalScale()};
    CountFrom(_first);
    FollowSticks();
    FollowGestures();
    FollowRoom();
    // A size from the room. It may be meant for a model that isn't shown now; then it changes that
    // model's kept view and leaves the present one alone.
    FollowAction(*this, RoomActions::BodyScale, [this](const Vector3& scale, const auto& model) {
        if (!IsFinite(scale))
            return;
        if (KeptView* away = ModelView::Away(model))
            return ModelView::Instance()->ResizeAway(*away, scale);
        // Clamped by the limits that hold here, whatever size the sender had.
        const Vector3 size = ScaleWithin(scale, _start);
        if (_SecondsToNewSize > 0)
            Scene().Routines().Start( // also while it is hidden
                LerpFunctions::LerpLocalScale(Transform(), size, _SecondsToNewSize));
        else
            Around(_start, Transform(), [&] { Transform().SetLocalScale(size); });
    });
    _isInitialized = true;
    co_await NextFrame();
}

void ModelTransformInteractionControllerVR::CountFrom(const Start& start) {
    _start = start;
    StandsBeforeUser::StandBeside(Transform(), start.middle);
}

Routine ModelTransformInteractionControllerVR::End() {
    if (const Handle<VRControllerManager> hands = VRControllerManager::Instance()) {
        GesturesController& gestures = *hands->Gestures();
        // These handlers hold a bare this, so they have to go before the controller does.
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
    // The input manager keeps these callbacks, so they hold a handle and test it at each call
    // instead of relying on End.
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
        // A gesture replaces what was asked before, while a push of the stick adds its bit to it.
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

// Sideways is tested first, so a slanting push of (-0.7, 0.9) scales. Within 0.5 of the centre
// nothing is added, and nothing is taken away either: bits stay until OnStopMoveScale.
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

// Here y is tested first: (0.8, 0.6) turns north, not east.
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

// The bits are cleared, but Share still gets the old ones, as they decide what has to be sent.
void ModelTransformInteractionControllerVR::OnStopMoveScale() { Share(std::exchange(_moves, 0), 0); }

void ModelTransformInteractionControllerVR::OnStopRotate() { Share(0, std::exchange(_turns, 0)); }

void ModelTransformInteractionControllerVR::Share(unsigned moves, unsigned turns) const {
    if (!MovesAll())
        return;
    if ((moves & (Bit(Move::Smaller) | Bit(Move::Larger))) != 0)
        ShareAction(RoomActions::BodyScale, Movable().LocalScale(), ModelView::ShownModel());
    if (turns != 0)
        ShareAction(RoomActions::BodyRotation, Movable().Rotation(), ModelView::ShownModel());
    // Scaling or turning around a middle away from the origin shifts the origin too, so the
    // position has to go along. With the middle at the origin only Up and Down change it.
    const bool movesOrigin = _start.middle != Vector3(0) && (moves != 0 || turns != 0);
    if (movesOrigin || (moves & (Bit(Move::Down) | Bit(Move::Up))) != 0)
        ShareAction(RoomActions::BodyPosition, Movable().Position(), ModelView::ShownModel(), {});
}

void ModelTransformInteractionControllerVR::TellPose(const Wire::Player& to) const {
    ModelTransformInteractionController::TellPose(to);
    SendActionTo(&to, RoomActions::BodyScale, Transform().LocalScale(), ModelView::ShownModel());
}

void ModelTransformInteractionControllerVR::OnUpdate(float seconds) {
    constexpr int FramesBetweenShares = 10;
    if (!_isInitialized || !_TransformIsChanging() || LoadingUIManager::IsShown() ||
        (_IsInteractionBlocked && _IsInteractionBlocked()) || !NetworkManager::Instance()->CheckNet())
        return;
    if (_moves != 0)
        DoMove(FirstOf<Move>(_moves), seconds);
    if (_turns != 0 && !ModelLock::IsLocked(ModelControl::Turn))
        DoTurn(FirstOf<Turn>(_turns), Strengths()._RotationStrenght * seconds);
    // From 0, ten frames return here and the eleventh shares. Frames without a change don't count,
    // as they have returned above.
    if (NetCounter++ < FramesBetweenShares)
        return;
    NetCounter = 0;
    Share(_moves, _turns);
}

void ModelTransformInteractionControllerVR::DoMove(Move move, float seconds) {
    const bool isScaling = move == Move::Smaller || move == Move::Larger;
    // The lock depends on the kind of movement, so it is tested here and not in OnUpdate as for
    // turns.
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
    const Start& start = PresentStart();
    Vector3 place = model.LocalPosition();
    // How far the middle stands above the model's origin. The limits hold for the middle: with a
    // highest place of 1.5, an origin at 0.8 and the middle 0.9 above it, 1.7 becomes 1.5 and the
    // origin goes to 0.6.
    const float above = (model.LocalRotation() * (model.LocalScale() * start.middle)).y;
    place.y = glm::clamp(place.y + above, start.height + Strengths()._MinModelY,
                         start.height + Strengths()._MaxModelY) -
              above;
    model.SetLocalPosition(place);
}

float ModelTransformInteractionControllerVR::Growth() const {
    constexpr float Least = 0.5f, Most = 3; // while it is on its way
    // Only x is compared, which is enough while the three scales change alike. Four times the
    // start's size counts as 3.
    return glm::clamp(Transform().LocalScale().x / _start.scale.x, Least, Most);
}

Vector3 ModelTransformInteractionControllerVR::ScaleWithin(const Vector3& scale, const Start& start) {
    return glm::clamp(scale, start.scale * Strengths()._MinModelScale,
                      start.scale * Strengths()._MaxModelScale);
}

void ModelTransformInteractionControllerVR::Around(const Start& start, Engine::Transform& model,
                                                   const Action<>& change) const {
    // Where the middle was before the change; afterwards the model is shifted by what it has
    // strayed. With the middle 1 above an origin at 0, doubling the size would lift it to 2, so
    // the model goes down by 1.
    const Vector3 middle = model.PointToWorld(start.middle);
    change();
    if (start.middle != Vector3(0)) // else it may go on gliding
        model.SetPosition(model.Position() + middle - model.PointToWorld(start.middle));
}

void ModelTransformInteractionControllerVR::ScaleBy(float change) {
    for (const HandSide side : HandSides) { // what they hold has another size then
        if (const Handle<Vit_VRInteractorController> hand = Vit_VRInteractorController::Of(side))
            hand->ForceGrabEnd();
    }
    const Start& start = PresentStart();
    Engine::Transform& model = Movable();
    // The step is a share of the start's size, not of the present one, so growth is even: from
    // 0.5, a change of 0.1 adds 0.05 at whatever size.
    const Vector3 scale = ScaleWithin(model.LocalScale() + start.scale * change, start);
    Around(start, model, [&] { model.SetLocalScale(scale); });
}

void ModelTransformInteractionControllerVR::DoTurn(Turn turn, float degrees) {
    const Quaternion present = Movable().Rotation();
    const auto by = [degrees](const Vector3& axis) { return glm::angleAxis(glm::radians(degrees), axis); };
    Quaternion turned = present;
    const auto aside = [&](float sign) {
        // Multiplying from the left turns around the world's upright, from the right around the
        // model's own axis. _OwnUpright has to have length 1, as angleAxis takes its axis for a
        // unit vector.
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
    // Normalized, since many small products would slowly drift from unit length. A replacing
    // object turns around its own origin, because the start from Begin has its middle at 0.
    Around(PresentStart(), Movable(), [&] { Movable().SetRotation(glm::normalize(turned)); });
}
