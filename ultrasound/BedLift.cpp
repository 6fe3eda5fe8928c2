#include "ultrasound/BedLift.h"

#include "core/Platform.h"
#include "core/input/InputManager.h"
#include "core/settings/ZelqSettingsManager.h"
#include "interaction/hands/VRControllerManager.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/services/LoadingUIManager.h"
#include "ultrasound/ProbeGrip.h"
#include "ultrasound/UltrasoundManager.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Brantor::Input::InputManager;
using Brantor::Zelq::Settings::ZelqSettingsManager;

namespace Brantor::Ultrasound {

void BedLift::OnStarted() {
    FollowAction(*this, RoomActions::BodyPosition, [this](const Vector3& position) {
        if (IsFinite(position))
            _guided = std::clamp(position.y, BodyMinHeight, BodyMaxHeight);
    });
    if (Platform::Current()._IsVR())
        FollowHands();
}

void BedLift::FollowHands() {
    constexpr float Pushed = 0.5f;
    InputManager::SetThumbStickLeftStartedAction([self = Handle(this)](const InputAction::Context& event) {
        if (self)
            self->_direction = std::abs(event.vector.y) > Pushed ? std::copysign(1.0f, event.vector.y) : 0;
    });
    const auto stop = [self = Handle(this)] {
        if (self)
            self->_direction = 0;
    };
    InputManager::SetThumbStickLeftStopedAction([stop](const InputAction::Context&) { stop(); });
    const Handle<VRControllerManager> hands = VRControllerManager::Instance();
    if (!hands)
        return;
    GesturesController& gestures = *hands->Gestures();
    gestures.LeftHandUpAction.Add(*this, [this] { _direction = 1; });
    gestures.LeftHandDownAction.Add(*this, [this] { _direction = -1; });
    gestures.LeftHandNoAction.Add(*this, stop);
}

float BedLift::Height() const { return _carried.front()->LocalPosition().y; }

void BedLift::OnUpdate(float seconds) {
    constexpr float ShareOfSpeed = 0.25f, SecondsOfGlide = 0.1f;
    constexpr int FramesBetween = 10;
    const float speed =
        ZelqSettingsManager::s_PlayerControllerSettings()._VRPlayerControllerSettings._MovementStrenght;
    if (_direction != 0 && UltraProbeController::CanMove() && !LoadingUIManager::IsShown()) {
        _guided.reset();
        const float before = Height();
        MoveTo(std::clamp(before + _direction * speed * ShareOfSpeed * seconds, BodyMinHeight, BodyMaxHeight));
        MoveProbe(Height() - before);
        if (++_framesUnsent > FramesBetween)
            Share();
    } else if (_framesUnsent > 0) {
        Share();
    }
    if (!_guided)
        return;
    const float way = *_guided - Height();
    MoveTo(std::abs(way) < 0.0005f ? *_guided : Height() + way * std::min(seconds / SecondsOfGlide, 1.0f));
    if (Height() == *_guided)
        _guided.reset();
}

void BedLift::Share() {
    ShareAction(RoomActions::BodyPosition, BodyPosition());
    _framesUnsent = 0;
}

void BedLift::MoveTo(float height) {
    const float way = height - Height();
    for (const Handle<Engine::Transform>& object : _carried)
        object->SetLocalPosition(object->LocalPosition() + Vector3(0, way, 0));
}

/// Which lies on the body, unless somebody has it in the hand. Its own way to the room tells where it is.
void BedLift::MoveProbe(float way) {
    const Handle<UltraProbeController> probe = UltrasoundManager::Instance()->Probe;
    if (way == 0 || !probe || probe->Object().Get<ProbeGrip>()->IsHeld())
        return;
    probe->OnTakenAway();
    probe->Transform().SetPosition(probe->Transform().Position() + Vector3(0, way, 0));
}

} // namespace Brantor::Ultrasound
