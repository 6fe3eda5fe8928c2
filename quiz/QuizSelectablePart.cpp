#include "quiz/QuizSelectablePart.h"

#include "core/Platform.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "interaction/pointer/MarkObject.h"
#include "multiuser/bus/RoomActions.h"
#include "quiz/QuizController.h"
#include "quiz/QuizSession.h"

using namespace Engine;
using Brantor::Anatomy::PartState;

namespace {

/// Where it is in the world, and whether it is still held.
constexpr RoomAction<std::string, Vector3, Quaternion, bool> Drag{
    AllStateactions::SetDrag, {"PartID", "PartPos", "PartRot", "isGrabbed"}};

struct Picked : Tracked {
    Handle<QuizSelectablePart> part;
};

Handle<QuizSelectablePart>& s_selectedPart() { return Runtime::Current().Single<Picked>()->part; }

bool IsExam() {
    const Handle<QuizSession> quiz = QuizSession::Instance();
    return quiz && quiz->QuizModule == QuizSession::QuizModules::Exam;
}

} // namespace

Handle<QuizSelectablePart> QuizSelectablePart::S_SelectedPart() { return s_selectedPart(); }

void QuizSelectablePart::DeselectSelectedPart() {
    if (const Handle<QuizSelectablePart> part = S_SelectedPart())
        part->OnDeselect(true);
}

void QuizSelectablePart::Initialize(const std::string& id, Handle<PartState> partState, bool isSubPart) {
    _id = id;
    _partState = partState;
    _IsSubPart = isSubPart;
    _parentTransform = Transform().Parent();
    _startingLocalPosition = Transform().LocalPosition();
    _startingLocalRotation = Transform().LocalRotation();
}

void QuizSelectablePart::LightUp(bool isOn) {
    MarkObject(Object(), "_EnableHighlight", isOn);
    if (_IsSubPart || !_partState)
        return;
    for (const Handle<SceneObject>& subpart : _partState->_SubPartsObjects) {
        if (subpart)
            MarkObject(*subpart, "_EnableHighlight", isOn);
    }
}

void QuizSelectablePart::OnSelect() {
    if (!IsExam() || _IsSelected())
        return;
    DeselectSelectedPart();
    s_selectedPart() = this;
    Highlight();
    QuizController::Instance()->OnSelectionChange();
}

void QuizSelectablePart::OnDeselect(bool forceDeselect) {
    if (!forceDeselect || !_IsSelected())
        return;
    s_selectedPart() = nullptr;
    RemoveHighlight();
    QuizController::Instance()->OnSelectionChange();
}

void QuizSelectablePart::NotifyPivot(bool selected) {
    (selected ? OnSelectNotifyPivot : OnDeSelectNotifyPivot)(Transform());
}

bool QuizSelectablePart::CanBeGrabbed() const { return IsExam() && !_IsSubPart; }

void QuizSelectablePart::OnGrab(Engine::Transform& controller) {
    if (!CanBeGrabbed())
        return;
    _return.Stop();
    _grabbingController = controller;
    Transform().SetParent(&controller, KeepPlace::World);
    if (_partState)
        _partState->_PartStateData()->_isAtStartingPosition = false;
    _sharing.Stop();
    _sharing = Start(ShareWhileGrabbed());
}

void QuizSelectablePart::OnGrabRelease() {
    if (!_IsGrabed()) // also when the exam has ended meanwhile, it goes back to the model
        return;
    LetGo();
    if (IsNearItsPlace())
        ResetPartTransfrom();
    else if (_partState)
        _partState->SetPartTransform(Transform());
    PartNetMoveSync();
}

void QuizSelectablePart::LetGo() {
    _grabbingController = nullptr;
    _sharing.Stop();
    Transform().SetParent(_parentTransform.Get(), KeepPlace::World);
}

bool QuizSelectablePart::IsNearItsPlace() const {
    constexpr float Near = 0.05f; // of its scale
    return glm::distance(_startingLocalPosition, Transform().LocalPosition()) <
           Near * glm::length(Transform().LocalScale());
}

void QuizSelectablePart::ResetPartTransfrom() {
    constexpr float Duration = 0.5f;
    if (!Brantor::Platform::Current()._IsVR() || _IsSubPart)
        return;
    if (_IsGrabed()) // the exam goes on without it
        LetGo();
    const auto glide = [this, place = Transform().LocalPosition(),
                        turn = Transform().LocalRotation()](float done) {
        const Quaternion nearer =
            glm::dot(turn, _startingLocalRotation) < 0 ? -_startingLocalRotation : _startingLocalRotation;
        Transform().SetLocalPosition(glm::mix(place, _startingLocalPosition, done));
        Transform().SetLocalRotation(glm::normalize(turn * (1 - done) + nearer * done));
    };
    _return.Stop();
    if (IsActive())
        _return = Start(LerpFunctions::LerpFloat(0, 1, Duration, glide));
    else
        glide(1);
    if (!_partState)
        return;
    _partState->ResetPartTransform();
    _partState->_PartStateData()->_isAtStartingPosition = true;
}

Routine QuizSelectablePart::ShareWhileGrabbed() {
    constexpr float Pause = 0.05f;
    for (;;) {
        co_await Seconds(Pause);
        PartNetMoveSync();
    }
}

void QuizSelectablePart::PartNetMoveSync() const {
    ShareAction(Drag, _id, Transform().Position(), Transform().Rotation(), _IsGrabed());
}
