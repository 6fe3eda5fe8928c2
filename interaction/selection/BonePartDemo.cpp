/*
 * Turns hovering, selecting and pulling of a part into marks, labels and movement. A grab hands
 * the part to _pulled; the release settles it, either at home or where it was left, which
 * _HasGrabLabel records. Moves by somebody else arrive in PartMoveListener and end in the same
 * Settle. Selection and being pulled out share one persistent label, so either takes it away only
 * when the other doesn't need it.
 */
#include "interaction/selection/BonePartDemo.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/MicroscopicManager.h"
#include "core/util/LerpFunctions.h"
#include "interaction/parts/VRLabelManager.h"
#include "interaction/selection/MarkPart.h"
#include "multiuser/bus/NetworkManager.h"

using namespace Engine;
using namespace Brantor::Anatomy;

void BonePartDemo::Initialize(const std::string& id, Handle<PartState> partState) {
    _id = id;
    _partState = partState;
    // A subpart gets no home in _pulled, which is why grabbing, resetting and moves from the room
    // all turn subparts away.
    if (_IsSubPart)
        return;
    const PartInfo* info = partState ? &partState->_PartInfo() : nullptr;
    // Home comes from the part's data, not from where it is now, since it may already be away. A
    // piece without a state has its present place as home.
    _pulled.Initialize(Transform(), info ? info->_LocalPosition : Transform().LocalPosition(),
                       info ? FromEuler(info->_LocalRotation) : Transform().LocalRotation());
    _pulled.Share(id, partState);
    _HasGrabLabel = partState && !partState->IsAtHome();
    if (_HasGrabLabel)
        VRLabelManager::CreatePersistentLabel(_id, Transform());
}

void BonePartDemo::Mark(const char* mark, bool isOn) {
    MarkPart(Object(), _IsSubPart ? nullptr : _partState, mark, isOn);
}

void BonePartDemo::LightUp(bool isOn) {
    Mark("_EnableHighlight", isOn);
    if (_IsSubPart)
        return;
    if (isOn)
        VRLabelManager::CreatePersistentLabel(_id, Transform());
    else if (!_HasGrabLabel)
        VRLabelManager::DeletePersistentLabel(_id);
}

void BonePartDemo::NotifyPivot(bool selected) {
    (selected ? OnSelectNotifyPivot : OnDeSelectNotifyPivot)(Transform());
}

void BonePartDemo::OnHover(bool) {
    _isHovered = true;
    Mark("_EnableHover", true);
    if (!_IsSelected() && !_HasGrabLabel) // else it has a label of its own
        VRLabelManager::OpenHoverLabel(_id, Transform());
}

void BonePartDemo::OnHoverEnd() {
    _isHovered = false;
    Mark("_EnableHover", false);
    VRLabelManager::CloseHoverLabel();
}

void BonePartDemo::OnGrab(Engine::Transform& controller) {
    if (!_IsSubPart && NetworkManager::Instance()->CheckNet())
        _pulled.Take(controller);
}

void BonePartDemo::OnGrabRelease() {
    // A grab that was refused leaves nothing held, and its release must not settle the part.
    if (!_pulled.IsHeld())
        return;
    _pulled.LetGo();
    Settle();
}

void BonePartDemo::Settle() {
    if (_pulled.Settle())
        return DropGrabLabel();
    _HasGrabLabel = true;
    VRLabelManager::CreatePersistentLabel(_id, Transform());
}

void BonePartDemo::ResetPartTransfrom() {
    if (_IsSubPart)
        return;
    _pulled.GoHome();
    DropGrabLabel();
}

void BonePartDemo::SendHome() {
    if (_IsSubPart)
        return;
    _pulled.SendHome();
    DropGrabLabel();
}

void BonePartDemo::DropGrabLabel() {
    _HasGrabLabel = false;
    if (!_IsSelected())
        VRLabelManager::DeletePersistentLabel(_id);
}

void BonePartDemo::ResetIfPulled() {
    // A part in a hand may not have settled yet, so the label flag alone would miss it.
    if (_HasGrabLabel || _IsGrabed())
        ResetPartTransfrom();
}

namespace {

using Use = std::function<void(BonePartDemo&)>;

void UseOn(const Handle<SceneObject>& object, const Use& use) {
    if (const Handle<BonePartDemo> part = GetFrom<BonePartDemo>(object))
        use(*part);
}

/// Of a microscopic model.
void ForEachPiece(const Use& use) {
    for (const auto& [id, piece] : MicroscopicManager::Instance()->_SpawnedMicroscopicPartsObjects)
        UseOn(piece, use);
}

/// Also these pieces.
void ForEachPart(const Use& use) {
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts)
        UseOn(part->_PartObject, use);
    ForEachPiece(use);
}

} // namespace

void BonePartDemo::ResetPieces() { ForEachPiece(&BonePartDemo::ResetIfPulled); }

void BonePartDemo::ResetAllParts() { ForEachPart(&BonePartDemo::ResetIfPulled); }

void BonePartDemo::TakeFromHands() {
    ForEachPart([](BonePartDemo& part) {
        // Parts that lie outside but in no hand stay where they are.
        if (part._pulled.IsHeld())
            part.ResetPartTransfrom();
    });
}

void BonePartDemo::TakeFromHandsOf(const std::string& userId) {
    ForEachPart([&userId](BonePartDemo& part) {
        // An empty _heldBy means that nobody else holds the part, so userId has to be a real id.
        if (part._heldBy != userId)
            return;
        part._heldBy.clear();
        part.SendHome();
    });
}

void BonePartDemo::PartMoveListener(const Vector3& targetPos, const Quaternion& targetRot, float overtime,
                                    bool isGrabbed) {
    // A position or rotation that isn't usable is dropped whole, and a hand here goes before one
    // elsewhere.
    const std::optional<Quaternion> turn = Normalized(targetRot);
    if (_IsSubPart || _pulled.IsHeld() || !IsFinite(targetPos) || !turn)
        return;
    // The move that lets go has isGrabbed false: it clears the holder and, once it has arrived,
    // settles the part.
    _heldBy = isGrabbed ? NetworkManager::Instance()->Actor() : std::string();
    if (_partState)
        _partState->SetAtHome(false); // until it settles
    const auto settle = [self = Handle(this), isGrabbed] {
        if (self && !isGrabbed)
            self->Settle();
    };
    // The target is given in the world but followed in the parent's space, so the part keeps its
    // place in the model if that turns. With the parent and the target both turned by 90 degrees
    // about the same axis, the local rotation is none.
    const Engine::Transform& home = *Transform().Parent(); // which may move meanwhile
    Scheduler& routines = Scene().Routines();              // also while it is hidden
    routines.Start(
        LerpFunctions::LerpLocalRotation(Transform(), glm::conjugate(home.Rotation()) * *turn, overtime));
    // This one of the two routines carries settle, and _IsGrabed asks it whether the move is still
    // going on.
    _othersMove = routines.Start(
        LerpFunctions::LerpLocalPosition(Transform(), home.PointToLocal(targetPos), overtime, settle));
}
