/*
 * Handles picking and pulling of one part of the model. The picked part is a single handle shared
 * by all parts through the Runtime, so picking one first releases the other, and the
 * QuizController hears of each change. Picking and grabbing start only in an exam, while
 * deselecting and letting go work at any time.
 */
#include "quiz/QuizSelectablePart.h"

#include "core/Platform.h"
#include "engine/Runtime.h"
#include "interaction/selection/MarkPart.h"
#include "quiz/QuizController.h"
#include "quiz/QuizSession.h"

using namespace Engine;
using Brantor::Anatomy::PartState;

namespace {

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
    _pulled.Initialize(Transform(), Transform().LocalPosition(), Transform().LocalRotation());
    _pulled.Share(id, partState);
}

void QuizSelectablePart::LightUp(bool isOn) {
    // A subpart passes no state, as the state it holds belongs to the whole part.
    MarkPart(Object(), _IsSubPart ? nullptr : _partState, "_EnableHighlight", isOn);
}

void QuizSelectablePart::OnSelect() {
    if (!IsExam() || _IsSelected())
        return;
    // Has to run before the handle is set, or this part would deselect itself. Going from part A
    // to part B therefore reports two changes: first none picked, then B.
    DeselectSelectedPart();
    s_selectedPart() = this;
    Highlight();
    QuizController::Instance()->OnSelectionChange();
}

void QuizSelectablePart::OnDeselect(bool forceDeselect) {
    if (!forceDeselect || !_IsSelected())
        return;
    // Cleared before the report, so that the QuizController already finds nothing picked.
    s_selectedPart() = nullptr;
    RemoveHighlight();
    QuizController::Instance()->OnSelectionChange();
}

void QuizSelectablePart::NotifyPivot(bool selected) {
    (selected ? OnSelectNotifyPivot : OnDeSelectNotifyPivot)(Transform());
}

void QuizSelectablePart::OnGrab(Engine::Transform& controller) {
    if (IsExam() && !_IsSubPart)
        _pulled.Take(controller);
}

void QuizSelectablePart::OnGrabRelease() {
    if (!_IsGrabed()) // also when the exam has ended meanwhile, it goes back to the model
        return;
    _pulled.LetGo();
    const Handle<QuizSession> quiz = QuizSession::Instance();
    // The part settles at the model holder's present scale, or at 1 when the quiz is closed.
    _pulled.Settle(quiz ? quiz->_ModelHolder->Transform().LocalScale().x : 1);
}

void QuizSelectablePart::ResetPartTransfrom() {
    if (Brantor::Platform::Current()._IsVR() && !_IsSubPart)
        _pulled.GoHome();
}
