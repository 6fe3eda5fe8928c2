/*
 * Lets a hand pull a body system out of its group and settles where it belongs afterwards. At rest
 * the parents run group, system, holder, handle; a grab turns this round so that the holder
 * carries the system, and LetGo turns it back. Join and LeaveGroup are the way in and out of a
 * group and keep the slot, the group and the manager's lists in step. Follow puts the holder back
 * to its remembered world pose each frame, so code that moves the holder on purpose has to call
 * Remember.
 */
#include "tools/groups/SystemIndependentMovementUIComponent.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "core/util/SmoothDamp.h"
#include "multiuser/bus/NetworkManager.h"
#include "tools/groups/LyingFlat.h"
#include "tools/groups/SystemIndependentMovementGroupUI.h"
#include "tools/groups/SystemIndependentMovementManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Anatomy;

namespace {

SystemIndependentMovementManager& Groups() { return *SystemIndependentMovementManager::s_Instance(); }

const ColorStates& Colors() { return ThemeManager::Instance()->_CurrentTheme._ButtonColors; }

} // namespace

void SystemIndependentMovementUIComponent::Initialize(const std::string& system) {
    // The search for spawned systems and the saved groups go by this name, so it must be the
    // system's id.
    Object().SetName(system);
    _parentTransform = Transform().Parent();
    _systemTransform = _parentTransform->Parent();
    AnatomyDataManager::Instance()->OnPartBundleDespawn.Add(*this,
                                                            [this] { CheckForEmptySystemAndDisableUI(); });
    const std::vector<FunctionData>& functions = UIData()._SystemFunctions;
    const auto function = std::ranges::find(functions, system, &FunctionData::_FunctionID);
    if (function != functions.end())
        SetSystemIcon(AppUIManager::Instance()->GetWhiteIcon(function->_IconID));
    ThemeManager::Instance()->AddPanelToThemeCategory("Anatomy", this);
    IntializeUITheme(ThemeManager::Instance()->_CurrentTheme);
    Join(Groups().Master());
    if (_AssignedUIPositionInGroup)
        Transform().SetPosition(_AssignedUIPositionInGroup->Position());
    Remember();
    Show();
}

bool SystemIndependentMovementUIComponent::IsSystemSpawned() const {
    return AnatomyDataManager::Instance()->_SpawnedSystems.contains(Object().Name());
}

void SystemIndependentMovementUIComponent::Show() {
    _parentTransform->Object().SetActive(IsSystemSpawned() && NetworkManager::Instance()->IsEntitled());
}

void SystemIndependentMovementUIComponent::IntializeUITheme(const UITheme& theme) {
    _backgroundImage->SetColor(theme._ButtonColors.normal);
    _systemIcon->SetColor(theme._FontColor);
}

void SystemIndependentMovementUIComponent::OnPointerEnter(const PointerEvent&) {
    _backgroundImage->SetColor(Colors().highlighted);
}

void SystemIndependentMovementUIComponent::OnPointerExit(const PointerEvent&) {
    _backgroundImage->SetColor(Colors().normal);
}

void SystemIndependentMovementUIComponent::OnGrab(Engine::Transform& controller) {
    if (_IsGrabed() || !_systemTransform)
        return;
    _grabbingController = controller;
    _yPos = _parentTransform->Position().y;
    // The holder must come away from the system first, or the system would be put below its own
    // child.
    _parentTransform->SetParent(&controller, KeepPlace::World);
    _systemTransform->SetParent(_parentTransform.Get(), KeepPlace::World);
}

void SystemIndependentMovementUIComponent::WhileGrabbed() {
    constexpr float Reach = 0.25f; // from its place, before the system leaves its group
    const Vector3 place = _parentTransform->Position();
    // The hand moves it along the floor alone: the height is the one at the grab, and tilt is
    // undone each frame.
    _parentTransform->SetPosition({place.x, _yPos, place.z});
    _parentTransform->SetRotation(LyingFlat(_yRot));
    if (!_assignedGroup || !_AssignedUIPositionInGroup ||
        glm::distance(Transform().Position(), _AssignedUIPositionInGroup->Position()) <= Reach)
        return;
    // Has to precede LeaveGroup, which forgets the group and destroys it if this was its last
    // system. Afterwards the test above returns early for the rest of the grab.
    _assignedGroup->SetSelected(false);
    LeaveGroup();
}

void SystemIndependentMovementUIComponent::OnGrabRelease() {
    if (!_IsGrabed())
        return;
    LetGo();
    // A near group comes first, then the one it hasn't left, being still within 0.25 of its slot,
    // and a new one last.
    Handle<Group> group = Groups().IsSystemInProximityToGroup(*_systemTransform)
                              ? Groups().GetClosestGroupToSystem(*_systemTransform)
                              : _assignedGroup; // which it has hardly left
    if (!group)
        group = FoundGroup();
    Join(*group);
    Groups().Choose(*group);
    Resset();
}

void SystemIndependentMovementUIComponent::LetGo() {
    if (!std::exchange(_grabbingController, nullptr))
        return;
    // The reverse of OnGrab, again freeing one before it takes the other. The system has no parent
    // until Join gives it one.
    _systemTransform->SetParent(nullptr, KeepPlace::World);
    _parentTransform->SetParent(_systemTransform.Get(), KeepPlace::World);
}

SystemIndependentMovementGroupComponent& SystemIndependentMovementUIComponent::FoundGroup() {
    // The origin lies one model offset below where the system will rest, with the handle's height
    // in place of the system's. With an offset of (0, 1, 0), a system at (2, 1.4, 3) and its
    // handle at height 1 give (2, 0, 3).
    Vector3 place = _systemTransform->Position() - AnatomyModule::_ModelOffset;
    place.y = Transform().Position().y - AnatomyModule::_ModelOffset.y;
    Group& group = Groups().CreateGroup(place, FromEuler({0, _yRot, 0}));
    _parentTransform->SetLocalPosition(Vector3(0));
    _parentTransform->SetLocalRotation(LyingFlat(0));
    Remember();
    return group;
}

void SystemIndependentMovementUIComponent::Join(Group& group) {
    _systemTransform->SetParent(&group.Transform(), KeepPlace::World); // before its old group may go
    // Let go in its old group, it needs its parent back but keeps its slot.
    if (_assignedGroup == &group)
        return;
    LeaveGroup();
    _assignedGroup = group;
    _AssignedUIPositionInGroup = Groups().AddSystemToGroup(Object(), group);
}

void SystemIndependentMovementUIComponent::LeaveGroup() {
    _AssignedUIPositionInGroup = nullptr;
    if (const Handle<Group> group = std::exchange(_assignedGroup, nullptr))
        Groups().RemoveSystemFromGroup(Object(), *group, true);
}

void SystemIndependentMovementUIComponent::Resset() { Groups().EnlistReturn(*this); }

void SystemIndependentMovementUIComponent::AlignWithGroup() {
    if (_IsGrabed() || !_parentTransform)
        return;
    Vector3 place(0);
    Quaternion rotation = LyingFlat(0);
    if (_assignedGroup) {
        const auto isFree = [](const auto& system) { return !system->_IsGrabed(); };
        // The first member that isn't held sets the pose; if that is this handle itself, it keeps
        // its own.
        const auto first = std::ranges::find_if(_assignedGroup->_SystemsInGroup, isFree);
        if (first != _assignedGroup->_SystemsInGroup.end()) {
            place = (*first)->_parentTransform->LocalPosition();
            rotation = (*first)->_parentTransform->LocalRotation();
        }
    }
    _parentTransform->SetLocalPosition(place);
    _parentTransform->SetLocalRotation(rotation);
    Remember();
}

void SystemIndependentMovementUIComponent::Remember() {
    _lastFramePos = _parentTransform->Position();
    _lastFrameRot = _parentTransform->Rotation();
}

void SystemIndependentMovementUIComponent::StandIn(Group& group) {
    LetGo();
    Join(group);
    // Turning the system takes the holder along, so the holder's world rotation is saved and put
    // back. This counts when the handle is the first free one of its group, as AlignWithGroup then
    // keeps it.
    const Quaternion lying = _parentTransform->Rotation();
    _systemTransform->SetLocalPosition(AnatomyModule::_ModelOffset);
    _systemTransform->SetLocalRotation({1, 0, 0, 0});
    _systemTransform->SetLocalScale(Vector3(1));
    _parentTransform->SetRotation(lying);
    AlignWithGroup();
}

void SystemIndependentMovementUIComponent::ReturnToMaster() { StandIn(Groups().Master()); }

void SystemIndependentMovementUIComponent::CheckForEmptySystemAndDisableUI() {
    if (IsSystemSpawned())
        return;
    // A held or moved system goes back to the body before its handle is hidden, since a hidden one
    // can't be taken.
    if (_IsGrabed() || _assignedGroup != &Groups().Master()) {
        ReturnToMaster();
        Groups().Choose(Groups().Master());
    }
    _parentTransform->Object().SetActive(false);
}

void SystemIndependentMovementUIComponent::Follow(float seconds) {
    constexpr float Near = 0.01f, SmoothTime = 0.5f;
    if (_IsGrabed()) {
        WhileGrabbed();
        return Remember();
    }
    if (_assignedGroup && !_assignedGroup->GroupHandle()->_IsGrabed()) { // it doesn't swing with the model
        // Undoes what the parents' movement did to the holder since the last frame. While the
        // group's own handle is held this is skipped, and the holder goes along.
        _parentTransform->SetPosition(_lastFramePos);
        _parentTransform->SetRotation(_lastFrameRot);
        _parentTransform->SetLocalScale(Vector3(_assignedGroup->HandleScale()));
    }
    Remember();
    if (!_AssignedUIPositionInGroup)
        return;
    const Vector3 place = Transform().Position(), target = _AssignedUIPositionInGroup->Position();
    // The handle glides inside its holder, with vel carrying the speed from frame to frame, and
    // rests within 0.01 of its slot.
    if (glm::distance(place, target) > Near)
        Transform().SetPosition(SmoothDamp(place, target, vel, SmoothTime, seconds));
}
