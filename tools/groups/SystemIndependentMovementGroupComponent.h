#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/SceneObject.h"

#include <vector>

namespace Brantor::Anatomy {
class SliceDissolveVR;
} // namespace Brantor::Anatomy
class SystemIndependentMovementGroupUI;
class SystemIndependentMovementUIComponent;

/// A place on the ring of a group, for the handle of one of its systems.
struct SystemUiPosition {
    bool IsOccupied = false;
    Engine::Handle<Engine::Transform> UiPosition;
    Engine::Handle<Engine::SceneObject> SystemUI; // the handle that is there
};

/// Body systems that are moved, turned, scaled and cut together. They stand below its object.
class SystemIndependentMovementGroupComponent : public Engine::Component {
public:
    RECORD(SystemIndependentMovementGroupComponent, _IsModelHolder, _SystemUiOnGroupInstance)
    using Slots = std::vector<SystemUiPosition>;

    Engine::Handle<Engine::Transform> _systemUiHolder;
    Slots _SystemUiPositions; // in the order in which they are filled
    bool _IsModelHolder = false;
    Engine::Handle<Engine::SceneObject> _SystemUiOnGroupInstance; // the group's own handle
    std::vector<Engine::Handle<SystemIndependentMovementUIComponent>> _SystemsInGroup;
    Engine::Handle<Brantor::Anatomy::SliceDissolveVR> _GroupDissolve;
    bool _IsSelected = false; // this is what the user moves

    void Initialize();
    void SetSelected(bool isSelected);
    Engine::Handle<SystemIndependentMovementGroupUI> GroupHandle() const;

    /// Around which its handles stand.
    Engine::Vector3 Middle() const;
    /// How large they are in its space: as hands have scaled it, whatever part of the body fills the view.
    float HandleScale() const;

    Slots::iterator SlotOf(const Engine::SceneObject& handle);
    bool ContainsSystem(const Engine::SceneObject& handle) {
        return SlotOf(handle) != _SystemUiPositions.end();
    }
    bool CheckIfSystemUiPositionListIsEmpty() const;
    /// Its handle changes places with the foremost of those that aren't seen, so that the body doesn't cover
    /// it.
    Engine::Handle<Engine::Transform> BringForward(Slots::iterator slot);
    /// Each handle moves one place towards the front, if that is free.
    void Rearrange();

    /// The group's plane cuts its systems alone.
    void SetDissolveMaterials();
    void ResetDissolve();
    void CheckForActivePartsInSystemAndEnableSystemUI();

private:
    void CreatePointsAroundCenter(int num, const Engine::Vector3& center, float radius);
    void PopulateSystemUiPositionList();
    void RearrangeFunc(int i, int x);
};
