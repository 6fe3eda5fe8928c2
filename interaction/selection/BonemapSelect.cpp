#include "interaction/selection/BonemapSelect.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/util/LerpFunctions.h"
#include "engine/Runtime.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerPC.h"
#include "interaction/pointer/MarkObject.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "interaction/selection/SelectionController.h"
#include "multiuser/bus/RoomActions.h"

#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;

void BonemapSelect::Initialize() {
    _parentTransform = Map().Parent();
    const PartInfo* part = AnatomyDataManager::Instance()->_partInfos.Find(_PartID);
    _startingLocalPosition = part ? part->_LocalPosition : Map().LocalPosition();
    _startingLocalRotation = part ? FromEuler(part->_LocalRotation) : Map().LocalRotation();
}

void BonemapSelect::EnableHighlight() {
    _isSelected = true;
    MarkObject(Object(), "_EnableHighlight", true);
}

void BonemapSelect::DisableHighlight() {
    if (std::exchange(_isSelected, false) && !_Id.empty())
        destroyLabel(_Id);
    MarkObject(Object(), "_EnableHighlight", false);
}

void BonemapSelect::OnSelect() { FeatureMapSelection::Instance()->Select(*this); }

void BonemapSelect::OnDeselect(bool forceDeselect) {
    if (SelectionController::s_MultiSelectionEnabled())
        ShareAction(RoomActions::MapDeselect, _SubfeatureId);
    else if (forceDeselect)
        DisableHighlight();
}

void BonemapSelect::NotifyPivot(bool selected) {
    selected ? OnSelectNotifyPivot(Transform()) : OnDeSelectNotifyPivot(Transform());
}

void BonemapSelect::OnHover(bool) {
    if (!CameraController::s_Instance()) { // a hand points
        _isHovered = true;
        if (IsNamed() && !_isSelected)
            onHoverEnter(_Id, Transform());
        return;
    }
    const auto model = ModelTransformInteractionControllerPC::s_Instance();
    if (!model || model->_IsRotating() || ModelTransformInteractionControllerPC::s_HasFocusedPart())
        return;
    _isHovered = true;
    model->SetTransformToRotateAround(Transform());
    MarkObject(Object(), "_EnableHover", IsNamed());
}

void BonemapSelect::OnHoverEnd() {
    _isHovered = false;
    MarkObject(Object(), "_EnableHover", false);
    onHoverExit();
}

void BonemapSelect::OnGrab(Engine::Transform& controller) {
    _moving.Stop();
    _turning.Stop();
    _isGrabbed = true;
    Map().SetParent(&controller, KeepPlace::World);
}

void BonemapSelect::OnGrabRelease() {
    constexpr float NearHome = 0.05f;
    _isGrabbed = false;
    Map().SetParent(_parentTransform.Get(), KeepPlace::World);
    if (glm::distance(_startingLocalPosition, Map().LocalPosition()) <
        NearHome * glm::length(Map().LocalScale()))
        ResetPartTransfrom();
}

void BonemapSelect::ResetPartTransfrom() {
    constexpr float Duration = 0.5f;
    _moving = Start(LerpFunctions::LerpLocalPosition(Map(), _startingLocalPosition, Duration));
    _turning = Start(LerpFunctions::LerpLocalRotation(Map(), _startingLocalRotation, Duration));
}
