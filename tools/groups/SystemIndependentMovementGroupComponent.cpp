/*
 * Builds and keeps the ring of places on which the handles of a group's systems stand, and the
 * plane that cuts these systems. Initialize makes the ring, orders its places from the front to
 * the back, and only then starts the group's own handle, which reads the ring's position. Later,
 * BringForward and Rearrange trade handles between places. They change which place a handle is
 * assigned to; moving it there is left to others. The group that holds the model takes its middle
 * and scale from the headset's control, if there is one.
 */
#include "tools/groups/SystemIndependentMovementGroupComponent.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "interaction/camera/ModelTransformInteractionControllerVR.h"
#include "tools/GenericToolsManager.h"
#include "tools/SliceDissolveVR.h"
#include "tools/groups/SystemIndependentMovementGroupUI.h"
#include "tools/groups/SystemIndependentMovementManager.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::Tools::GenericToolsManager;

namespace {

/// It starts there, and then stands in the model.
Handle<SliceDissolveVR> PlaneOfTheTools() {
    const auto plane = GenericToolsManager::s_Instance()->Find<SliceDissolveVR>();
    return plane
               ? plane
               : AnatomyModule::Instance()->_ModelHolder->FindInChildren<SliceDissolveVR>(Inactive::Include);
}

} // namespace

void SystemIndependentMovementGroupComponent::Initialize() {
    const SystemIndependentMovementManager& manager = *SystemIndependentMovementManager::s_Instance();
    // Parts may arrive after the group was made, so handles and cuts are brought up to date at
    // each spawn.
    RegionalManager::Instance()->OnPartBundleSpawn.Add(*this, [this] {
        CheckForActivePartsInSystemAndEnableSystemUI();
        SetDissolveMaterials();
    });
    _systemUiHolder = Scene().Create("SystemPointsHolder", &Transform()).Transform();
    if (!_SystemUiOnGroupInstance)
        _SystemUiOnGroupInstance = manager._SimUiOnGroupTemplate.Instantiate(Scene(), &Transform());
    // The group of the model takes over the plane of the tools; another group gets one of its own.
    _GroupDissolve = _IsModelHolder ? PlaneOfTheTools() : SliceDissolveVR::AddTo(Transform(), {});
    CreatePointsAroundCenter(manager._SystemsCount, _systemUiHolder->Position(), manager._radius);
    PopulateSystemUiPositionList();
    GroupHandle()->Initialize(*this);
}

// Spreads the points evenly: with 8 of them they are 45 degrees apart. They are hung below the
// holder before it is turned and lowered, so that both steps carry the whole ring along.
void SystemIndependentMovementGroupComponent::CreatePointsAroundCenter(int num, const Vector3& center,
                                                                       float radius) {
    constexpr float ToFloor = 0.9f;
    for (int i = 0; i < num; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> / float(num) * float(i);
        Engine::Transform& point = Scene().Create("PointOnCircle " + std::to_string(i + 1)).Transform();
        point.SetPosition(center + radius * Vector3(std::cos(angle), 0, std::sin(angle)));
        point.SetParent(_systemUiHolder.Get(), KeepPlace::World);
    }
    _systemUiHolder->SetLocalEuler({0, -90, 0}); // the first one lies in front
    _systemUiHolder->SetPosition(_systemUiHolder->Position() -
                                 ToFloor * (_systemUiHolder->Rotation() * Vector3(0, 1, 0)));
}

/// From the front one to both sides, in turn.
void SystemIndependentMovementGroupComponent::PopulateSystemUiPositionList() {
    const std::vector<Engine::Transform*>& points = _systemUiHolder->Children();
    for (std::size_t i = 0; i < points.size(); ++i) {
        // With six points the order is 0, 1, 5, 2, 4, 3. Odd slots thus run along one side and
        // even ones along the other, on which the steps of two in Rearrange rely.
        const std::size_t k = (i + 1) / 2;
        _SystemUiPositions.push_back({.UiPosition = *points[i % 2 == 1 || i == 0 ? k : points.size() - k]});
    }
}

Handle<SystemIndependentMovementGroupUI> SystemIndependentMovementGroupComponent::GroupHandle() const {
    // The search includes inactive objects, since the handle is switched off while none of its
    // systems is seen.
    return _SystemUiOnGroupInstance->FindInChildren<SystemIndependentMovementGroupUI>(Inactive::Include);
}

void SystemIndependentMovementGroupComponent::SetSelected(bool isSelected) {
    _IsSelected = isSelected;
    GroupHandle()->_OutlineImg->SetActive(isSelected);
}

Vector3 SystemIndependentMovementGroupComponent::Middle() const {
    const auto control = ModelTransformInteractionControllerVR::s_Instance();
    return _IsModelHolder && control ? control->Middle() : Transform().Position();
}

float SystemIndependentMovementGroupComponent::HandleScale() const {
    const auto control = ModelTransformInteractionControllerVR::s_Instance();
    // Divides by the group's own scale, which its children inherit. With a growth of 2 and a scale
    // of 4 this gives 0.5, and 0.5 * 4 shows the handles at twice their size.
    return _IsModelHolder && control ? control->Growth() / Transform().LocalScale().x : 1;
}

// Compares names, not objects, so names have to be unique within a group. Gives end() if there is
// no such handle.
SystemIndependentMovementGroupComponent::Slots::iterator
SystemIndependentMovementGroupComponent::SlotOf(const SceneObject& handle) {
    return std::ranges::find_if(_SystemUiPositions, [&](const SystemUiPosition& slot) {
        return slot.SystemUI && slot.SystemUI->Name() == handle.Name();
    });
}

bool SystemIndependentMovementGroupComponent::CheckIfSystemUiPositionListIsEmpty() const {
    return std::ranges::none_of(_SystemUiPositions, &SystemUiPosition::IsOccupied);
}

// Returns the place for the handle in `slot`, which the caller has to assign; only the handle that
// makes way is assigned here. With A seen, B unseen and C seen, a call for C puts C second and B
// third, and returns the second place. Expects a handle in `slot` and in the places searched
// before it.
Handle<Engine::Transform> SystemIndependentMovementGroupComponent::BringForward(Slots::iterator slot) {
    const auto handleAt = [](const SystemUiPosition& place) {
        return place.SystemUI->Get<SystemIndependentMovementUIComponent>();
    };
    const auto isUnseen = [&](const SystemUiPosition& place) { return !handleAt(place)->IsSystemSpawned(); };
    const auto unseen = std::find_if(_SystemUiPositions.begin(), slot, isUnseen);
    // No unseen handle stands further in front, or this one is itself unseen: it keeps its place.
    if (unseen == slot || isUnseen(*slot))
        return slot->UiPosition;
    std::swap(unseen->SystemUI, slot->SystemUI);
    handleAt(*slot)->_AssignedUIPositionInGroup = slot->UiPosition;
    return unseen->UiPosition;
}

void SystemIndependentMovementGroupComponent::Rearrange() {
    // Goes upwards, so that a place freed by one step can be filled by the next. If slot 0 of five
    // becomes free, 1 moves to 0 and 3 to 1, while 2 and 4 stay. Slot 1 steps back by one, as slot
    // 0 is the front of both sides.
    for (int i = 1; i < int(_SystemUiPositions.size()); ++i)
        RearrangeFunc(i, i == 1 ? 1 : 2);
}

void SystemIndependentMovementGroupComponent::RearrangeFunc(int i, int x) {
    SystemUiPosition& slot = _SystemUiPositions[std::size_t(i)];
    SystemUiPosition& before = _SystemUiPositions[std::size_t(i - x)];
    if (before.IsOccupied || !slot.IsOccupied)
        return;
    // One is free and the other taken at this point, so swapping moves the mark along with the
    // handle.
    std::swap(before.IsOccupied, slot.IsOccupied);
    std::swap(before.SystemUI, slot.SystemUI);
    before.SystemUI->Get<SystemIndependentMovementUIComponent>()->_AssignedUIPositionInGroup =
        before.UiPosition;
}

void SystemIndependentMovementGroupComponent::CheckForActivePartsInSystemAndEnableSystemUI() {
    for (const Handle<SystemIndependentMovementUIComponent>& system : _SystemsInGroup) {
        if (system->IsSystemSpawned())
            system->Show();
    }
}

void SystemIndependentMovementGroupComponent::SetDissolveMaterials() {
    std::set<std::string> systems;
    for (const Handle<SystemIndependentMovementUIComponent>& system : _SystemsInGroup)
        systems.insert(system->Object().Name());
    _GroupDissolve->Cuts()->SetSystems(std::move(systems));
}

void SystemIndependentMovementGroupComponent::ResetDissolve() {
    _GroupDissolve->OnGrabRelease();
    _GroupDissolve->Cuts()->ResetTransform();
}
