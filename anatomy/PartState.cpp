/*
 * Changes a body part in two places: the shared PartStateData, which holds what is remembered, and
 * the scene objects, which may not exist. Setting or resetting the pose touches the record alone.
 * Hiding and swapping in a feature map both end in UpdateShown, while cuts go from ShowBeside
 * through OwnCut to CutObject.
 */
#include "anatomy/PartState.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/CutObject.h"

#include <utility>

namespace Brantor::Anatomy {

using namespace Engine;

PartState::PartState(const PartInfo& partInfo)
    : _partStateData(std::make_shared<PartStateData>(partInfo)), _partInfo(partInfo) {}

void PartState::SetAtHome(bool isAtHome) {
    // The new value is stored before the manager hears of it, and setting the same value twice
    // raises nothing.
    if (std::exchange(_partStateData->_isAtStartingPosition, isAtHome) != isAtHome)
        AnatomyDataManager::Instance()->OnPartPulled(*this);
}

void PartState::SetPartTransform(const Transform& transform) {
    // The spread is only for display, so it is taken off: an object at (1, 0, 5) spread by (0, 0,
    // 2) is remembered at (1, 0, 3).
    _partStateData->_LocalPositon = transform.LocalPosition() - _spread;
    _partStateData->_LocalRotation = transform.LocalEuler();
    _partStateData->_LocalScale = transform.LocalScale();
}

void PartState::ResetPartTransform() {
    _partStateData->_LocalPositon = _partInfo._LocalPosition;
    _partStateData->_LocalRotation = _partInfo._LocalRotation;
    _partStateData->_LocalScale = Vector3(1);
}

void PartState::ResetPartState() {
    _partStateData->ResetPartStateData(_partInfo);
    ShowBeside(std::nullopt);
}

void PartState::Reinitialize() { SetHidden(false); }

void PartState::ShowWhole() {
    Reinitialize();
    ShowBeside(std::nullopt);
    for (const Handle<SceneObject>& subpart : _SubPartsObjects) {
        if (subpart)
            subpart->SetActive(true);
    }
}

void PartState::HidePart() { SetHidden(true); }

void PartState::ShowBeside(const std::optional<Vector4>& cut) {
    if (!cut && !_cut)
        return; // a cut of the user's stays
    _cut = cut;
    if (_PartObject)
        CutObject(*_PartObject, OwnCut());
}

CutRef PartState::OwnCut() const {
    if (!_cut || !_PartObject)
        return nullptr;
    const Vector3 across(*_cut);
    // Turns the body's plane into the part's own axes, using the home pose so that the cut travels
    // with a part that was moved. For plane (0, 1, 0, -2) and an unrotated part at height 5, w
    // becomes 5 - 2 = 3: what lies below -3 in the part is below 2 in the body.
    const Vector4 plane(glm::inverse(FromEuler(_partInfo._LocalRotation)) * across,
                        glm::dot(across, _partInfo._LocalPosition) + _cut->w);
    return std::make_shared<const Cut>(Cut{_PartObject->Transform(), plane});
}

void PartState::SetHidden(bool isHidden) {
    _partStateData->_IsHidden = isHidden;
    UpdateShown();
}

void PartState::ShowThrough(Handle<SceneObject> featureMap) {
    _featureMap = featureMap;
    _partStateData->_IsFeatureMap = bool(featureMap);
    UpdateShown();
}

Handle<SceneObject> PartState::ShownObject() const {
    return _PartObject && _featureMap ? _featureMap : _PartObject;
}

void PartState::UpdateShown() {
    // At most one of the two ends up active. Without a part object ShownObject is null, so a lone
    // feature map is switched off.
    for (const Handle<SceneObject>& object : {_PartObject, _featureMap}) {
        if (object)
            object->SetActive(object == ShownObject() && !_partStateData->_IsHidden);
    }
}

Handle<SceneObject> PartState::GetSubSystemObject() const {
    const SubSystemState* subsystem =
        AnatomyDataManager::Instance()->_subSystemStates.Find(_partInfo._SubSystemId);
    return subsystem ? subsystem->_Object : nullptr;
}

} // namespace Brantor::Anatomy
