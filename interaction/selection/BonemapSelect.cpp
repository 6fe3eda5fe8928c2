/*
 * Passes the selecting of a map's region on to FeatureMapSelection, and its deselecting to the
 * part while multi-selection is on. Highlight and _isSelected change together, in EnableHighlight
 * and DisableHighlight. Hovering differs for a hand and a mouse, told apart by whether there is a
 * CameraController. Grabbing moves the whole map, not the region.
 */
#include "interaction/selection/BonemapSelect.h"

#include "anatomy/AnatomyDataManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerPC.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/parts/VRLabelManager.h"
#include "interaction/pointer/MarkObject.h"
#include "interaction/selection/FeatureMapSelection.h"
#include "multiuser/bus/RoomActions.h"

#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;

void BonemapSelect::Initialize() {
    // The map's home is the place of its part, so that it glides back there. For an unknown
    // _PartID it is where the map is now.
    const PartInfo* part = AnatomyDataManager::Instance()->_partInfos.Find(_PartID);
    _pulled.Initialize(Map(), part ? part->_LocalPosition : Map().LocalPosition(),
                       part ? FromEuler(part->_LocalRotation) : Map().LocalRotation());
}

void BonemapSelect::EnableHighlight() {
    _isSelected = true;
    MarkObject(Object(), "_EnableHighlight", true);
}

void BonemapSelect::DisableHighlight() {
    // The label goes only if the region was selected; a repeated call just clears the mark again.
    if (std::exchange(_isSelected, false) && !_Id.empty())
        VRLabelManager::DeletePersistentLabel(_Id);
    MarkObject(Object(), "_EnableHighlight", false);
}

bool BonemapSelect::_IsSelected() const {
    return SelectionController::s_MultiSelectionEnabled()
               ? PartToolsManager::s_SelectionController()->IsSelected(_PartID)
               : _isSelected;
}

void BonemapSelect::OnSelect() { FeatureMapSelection::Instance()->Select(*this); }

void BonemapSelect::OnDeselect(bool forceDeselect) {
    // Outside a multi-selection an unforced deselect changes nothing and isn't shared.
    if (SelectionController::s_MultiSelectionEnabled()) {
        if (const auto part = GetFrom<ISelectable>(AnatomyDataManager::Instance()->SpawnedObject(_PartID)))
            part->OnDeselect(forceDeselect);
        ShareAction(RoomActions::MapDeselect, _SubfeatureId);
    } else if (forceDeselect) {
        DisableHighlight();
    }
}

void BonemapSelect::NotifyPivot(bool selected) {
    selected ? OnSelectNotifyPivot(Transform()) : OnDeSelectNotifyPivot(Transform());
}

void BonemapSelect::OnHover(bool) {
    if (!CameraController::s_Instance()) { // a hand points
        _isHovered = true;
        if (IsNamed() && !_isSelected)
            VRLabelManager::OpenHoverLabel(_Id, Transform());
        return;
    }
    const auto model = ModelTransformInteractionControllerPC::s_Instance();
    // The turning point must not jump to a region that the mouse passes while the model turns, nor
    // be taken from a focused part.
    if (!model || model->_IsRotating() || ModelTransformInteractionControllerPC::s_HasFocusedPart())
        return;
    _isHovered = true;
    model->SetTransformToRotateAround(Transform());
    // A region without a name still becomes the turning point, but isn't marked.
    MarkObject(Object(), "_EnableHover", IsNamed());
}

void BonemapSelect::OnHoverEnd() {
    _isHovered = false;
    MarkObject(Object(), "_EnableHover", false);
    VRLabelManager::CloseHoverLabel();
}

void BonemapSelect::OnGrab(Engine::Transform& controller) {
    if (NetworkManager::Instance()->CheckNet())
        _pulled.Take(controller);
}

void BonemapSelect::OnGrabRelease() {
    if (!_IsGrabed())
        return;
    _pulled.LetGo();
    _pulled.Settle();
}
