#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/drawing/Cut.h"
#include "tools/DissolveSceneState.h"

#include <set>
#include <string>

namespace Brantor::Anatomy {

/// Cuts the body open along a plane: parts of the chosen systems, with the marks on them, are seen on one
/// side of it alone.
class DissolveController : public Engine::Component, public Manager {
public:
    RECORD(DissolveController)

    /// What lies on the other side of `position` than `normal` leads to isn't seen any more.
    void Cut(const Engine::Vector3& position, const Engine::Vector3& normal);
    void ResetTransform();
    bool _IsActive() const { return _cut != nullptr; }
    /// Hidden, it leaves the body whole until it is shown again.
    void SetVisible(bool isVisible);
    bool _IsVisible() const { return _isVisible; }

    /// All of them, until a user chooses.
    bool IsSystemSlicable(const std::string& system) const { return !_wholeSystems.contains(system); }
    void SetSystemSlicable(const std::string& system, bool isSlicable);
    Engine::Event<> OnSystemsChosen;

    // For saved scenes.
    DissolveSceneState GetStateForScene() const;
    DissolveSceneStateVR GetStateForSceneVR() const;
    void LoadDissolveFromSave(const DissolveSceneState& state);
    void LoadDissolveFromSave(const DissolveSceneStateVR& state);

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct Plane {
        Engine::Vector3 position{0}, degrees{0}; // its up axis leads to what stays
    };
    void CutAt(const Plane& inModel);
    void ChooseSystems(const std::vector<FunctionDissolvedData>& filters);
    void ShowAgain();
    void Apply();
    Engine::CutRef CutFor(const std::string& system) const;

    Engine::CutRef _cut; // in the model's space, as is the plane
    Plane _plane;
    bool _isVisible = true;
    std::set<std::string> _wholeSystems;
};

} // namespace Brantor::Anatomy
