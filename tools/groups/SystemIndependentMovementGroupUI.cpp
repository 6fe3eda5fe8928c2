/*
 * Lets a user grab a group by its handle, slide it over the floor, and merge it with another group
 * by letting go close to it. While held, the hierarchy is reversed: the handle hangs on the
 * controller and the group on the handle; LetGo turns this back. Follow is the step for each
 * frame: it shows or hides the handle, corrects where it stands, and ends with Remember, whose
 * poses the next step starts from. Initialize has to run before it.
 */
#include "tools/groups/SystemIndependentMovementGroupUI.h"

#include "multiuser/bus/RoomActions.h"
#include "tools/groups/LyingFlat.h"
#include "tools/groups/SystemIndependentMovementManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using namespace Brantor;

namespace {

SystemIndependentMovementManager& Groups() { return *SystemIndependentMovementManager::s_Instance(); }

const ColorStates& Colors() { return ThemeManager::Instance()->_CurrentTheme._ButtonColors; }

Vector2 OnFloor(const Vector3& place) { return {place.x, place.z}; }

/// In degrees, of what lies flat or nearly so.
float YawOf(const Quaternion& rotation) {
    // Inverts LyingFlat, which lays the upper edge along (-sin yaw, 0, -cos yaw). At 90 degrees
    // that is (-1, 0, 0), and atan2(1, 0) gives 90 again. The result lies between -180 and 180.
    const Vector3 top = rotation * Vector3(0, 1, 0);
    return glm::degrees(std::atan2(-top.x, -top.z));
}

} // namespace

void SystemIndependentMovementGroupUI::Initialize(Group& group) {
    _ResponsibleGroup = group;
    _parent = Transform().Parent();
    _dragImage->SetSprite(AppUIManager::Instance()->GetWhiteIcon("I0016"));
    _dragImage->Object().SetActive(!_DisableIcons);
    if (!_DisableIcons && !group._IsModelHolder) // whose systems are at home
        CreateResetButton();
    ThemeManager::Instance()->AddPanelToThemeCategory("Anatomy", this);
    IntializeUITheme(ThemeManager::Instance()->_CurrentTheme);
    // Taken in the group's space before anything has moved the handle; StayBeforeRing multiplies
    // it by the scales of the moment.
    _fromMiddle = glm::length(OnFloor(_parent->LocalPosition()));
    // Gives the first Follow a pose to start from.
    Remember();
}

void SystemIndependentMovementGroupUI::CreateResetButton() {
    AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *_resetButtonPosition->Parent(), "I0005", "", ItemStatus::Active,
        [this] { MoveSystemsToMasterGroup(); }, _resetButtonPosition,
        [this](MenuButtonInfo& button) {
            button.Object().SetName("ResetGroup");
            AppUIManager::ShowAsTile(button);
            _resetButtonUIInfoBase = button;
        });
}

void SystemIndependentMovementGroupUI::IntializeUITheme(const UITheme& theme) {
    // Exists only if icons are enabled and the group isn't that of the model.
    if (_resetButtonUIInfoBase)
        _resetButtonUIInfoBase->_OnChangeTheme();
    Object().Get<Image>()->SetColor(theme._ButtonColors.normal);
    _dragImage->SetColor(theme._FontColor);
    _OutlineImg->Get<Image>()->SetColor(theme._SelectionColor);
}

void SystemIndependentMovementGroupUI::OnPointerEnter(const PointerEvent&) {
    Object().Get<Image>()->SetColor(Colors().highlighted);
}

void SystemIndependentMovementGroupUI::OnPointerExit(const PointerEvent&) {
    Object().Get<Image>()->SetColor(Colors().normal);
}

void SystemIndependentMovementGroupUI::OnGrab(Engine::Transform& controller) {
    // A second hand can't take over a handle that is already held.
    if (_isGrabed || !_ResponsibleGroup)
        return;
    _isGrabed = true;
    _yPos = _parent->Position().y;
    yRot = YawOf(_parent->Rotation());
    Groups().Choose(*_ResponsibleGroup);
    // The handle has to leave the group before the group is hung below it, or each would be the
    // other's parent. Both keep their place in the world, so nothing jumps.
    _parent->SetParent(&controller, KeepPlace::World);
    _ResponsibleGroup->Transform().SetParent(_parent.Get(), KeepPlace::World);
}

void SystemIndependentMovementGroupUI::WhileGrabbed() {
    const Vector3 place = _parent->Position();
    // Undoes the height and the turn that the controller has given the handle since the last
    // frame. The group hangs below it and so slides over the floor too.
    _parent->SetPosition({place.x, _yPos, place.z});
    _parent->SetRotation(LyingFlat(yRot));
    constexpr int FramesBetweenShares = 10;
    // After a share, ten calls pass and the eleventh shares again. The count also runs on without
    // a connection, so the first frame with one may share at once.
    if (_framesUnseen++ >= FramesBetweenShares && NetworkManager::Instance()->CheckNet())
        SharePlace();
}

/// Only the body itself is what the others in a room see.
void SystemIndependentMovementGroupUI::SharePlace() {
    // Reset for other groups too, though they have nothing to share.
    _framesUnseen = 0;
    if (!_ResponsibleGroup->_IsModelHolder)
        return;
    ShareAction(RoomActions::BodyPosition, _ResponsibleGroup->Transform().Position(), {}, {});
    // Products of many rotations drift from unit length, so it is normalized before it is sent.
    ShareAction(RoomActions::BodyRotation, glm::normalize(_ResponsibleGroup->Transform().Rotation()), {});
}

void SystemIndependentMovementGroupUI::LetGo() {
    // Does nothing unless held, so Follow may call it in each frame in which the handle is of no
    // use.
    if (!std::exchange(_isGrabed, false))
        return;
    // The reverse order of OnGrab: the group is freed first, and only then can the handle hang
    // below it again.
    _ResponsibleGroup->Transform().SetParent(nullptr, KeepPlace::World);
    _parent->SetParent(&_ResponsibleGroup->Transform(), KeepPlace::World);
}

void SystemIndependentMovementGroupUI::OnGrabRelease() {
    if (!_isGrabed)
        return;
    LetGo();
    // The last place is sent at once, without waiting for the count of frames.
    SharePlace();
    Handle<Group> closest;
    if (!Groups().IsGroupInProximityToOtherGroup(*_ResponsibleGroup, closest))
        return;
    // Chosen before the systems move, because this group and its handle may be gone afterwards.
    // For the same reason nothing may follow the move.
    Groups().Choose(*closest);
    MoveSystemsToGroup(*closest);
}

void SystemIndependentMovementGroupUI::MoveSystemsToGroup(Group& target) {
    // A copy, since the group and this handle go with the last one.
    for (const SystemUiPosition& slot : std::vector(_ResponsibleGroup->_SystemUiPositions)) {
        // Free places, systems that aren't seen and those held in a hand of their own are passed
        // over.
        const auto system = GetFrom<SystemIndependentMovementUIComponent>(slot.SystemUI);
        if (!system || !system->IsSystemSpawned() || system->_IsGrabed())
            continue;
        system->Join(target);
        system->Resset();
    }
}

void SystemIndependentMovementGroupUI::MoveSystemsToMasterGroup() {
    Group& master = Groups().Master();
    Groups().Choose(master);
    MoveSystemsToGroup(master);
}

bool SystemIndependentMovementGroupUI::HasSpawnedSystems() const {
    return std::ranges::any_of(_ResponsibleGroup->_SystemsInGroup,
                               [](const auto& system) { return system->IsSystemSpawned(); });
}

SystemIndependentMovementGroupUI::Pose
SystemIndependentMovementGroupUI::PoseOf(const Engine::Transform& transform) {
    return {transform.Position(), transform.Rotation()};
}

void SystemIndependentMovementGroupUI::PutBack(Engine::Transform& transform, const Pose& pose) {
    transform.SetPosition(pose.position);
    transform.SetRotation(pose.rotation);
}

void SystemIndependentMovementGroupUI::StayBeforeRing() {
    const Vector3 place = _parent->Position(), middle = _ResponsibleGroup->_systemUiHolder->Position();
    const Vector2 way = OnFloor(place - middle);
    // Straight above or below the middle there is no direction, and normalizing would divide by
    // zero.
    if (way == Vector2(0))
        return;
    // With 0.5 from the middle, a group scale of 2 and a handle scale of 1, the distance is 1: a
    // handle 3 away is drawn in to 1 in the same direction, at its old height. For the model, the
    // group's scale cancels out and its growth remains.
    const float distance =
        _fromMiddle * _ResponsibleGroup->Transform().LocalScale().x * _ResponsibleGroup->HandleScale();
    const Vector2 moved = OnFloor(middle) + distance * glm::normalize(way);
    _parent->SetPosition({moved.x, place.y, moved.y});
}

void SystemIndependentMovementGroupUI::Follow() {
    const bool isUseful = HasSpawnedSystems() && NetworkManager::Instance()->IsEntitled();
    // Let go before the handle is switched off, since a held group hangs below it and would go
    // with it.
    if (!isUseful)
        LetGo();
    _parent->Object().SetActive(isUseful);
    if (_isGrabed)
        WhileGrabbed();
    else
        StayOnFloor();
    // Comes last, so that the corrected poses are the ones kept.
    Remember();
}

void SystemIndependentMovementGroupUI::StayOnFloor() {
    Engine::Transform& points = *_ResponsibleGroup->_systemUiHolder;
    // The group's movement since the last frame. Only its x and z are used: if the middle goes
    // from (0, 1, 0) to (0.2, 1.5, 0.1), handle and ring shift by 0.2 and 0.1 and keep their
    // height.
    const Vector3 way = _ResponsibleGroup->Middle() - _lastFrameResponsibleGroup.position;
    for (const auto& [thing, before] :
         {std::pair(&*_parent, _lastFrameParent), std::pair(&points, _lastFrameResponsibleGroup)}) {
        // Starts from the remembered pose, not the present one, because as children both have
        // already been lifted, tilted and turned with the group.
        PutBack(*thing, {before.position + Vector3(way.x, 0, way.z), before.rotation});
        thing->SetLocalScale(Vector3(_ResponsibleGroup->HandleScale()));
    }
    // After the shift, as it measures from where the ring now stands.
    StayBeforeRing();
    _parent->SetRotation(LyingFlat(YawOf(_parent->Rotation())));
}

void SystemIndependentMovementGroupUI::Remember() {
    _lastFrameParent = PoseOf(*_parent);
    _lastFrameResponsibleGroup = PoseOf(*_ResponsibleGroup->_systemUiHolder);
}
