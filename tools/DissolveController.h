#pragma once

#include "anatomy/PartState.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "engine/drawing/Cut.h"
#include "tools/DissolveSceneState.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// Cuts the body open along a plane: parts of the chosen systems, with the marks on them, are seen on one
/// side of it alone. The tools have one for the whole body. Systems that stand apart from it may have their
/// own, which cuts them alone and moves with them. What is pulled out of the body stays as it was there.
class DissolveController : public Engine::Component {
public:
    RECORD(DissolveController)

    /// From now on it concerns these, and others keep or get what theirs make of them. Users still choose
    /// which of them are cut.
    void SetSystems(std::set<std::string> systems);
    /// Where the cut lies, and what it moves with; the model when null.
    void SetSpace(Engine::Handle<Engine::Transform> space) { _space = space; }

    /// What lies on the other side of `position` than `normal` leads to isn't seen any more.
    void Cut(const Engine::Vector3& position, const Engine::Vector3& normal);
    /// The same; its up axis is the normal.
    void Cut(const Engine::Vector3& position, const Engine::Quaternion& rotation);
    /// Where the plane is in the space that it moves with, and how it is turned there.
    struct Plane {
        Engine::Vector3 position{0}, degrees{0}; // its up axis leads to what stays
    };
    void Cut(const Plane& inSpace);
    const Plane& PresentPlane() const { return _plane; }
    /// Another one each time; null without.
    const Engine::CutRef& Present() const { return _cut; }
    void ResetTransform();
    bool _IsActive() const { return _cut != nullptr; }
    /// The body is whole while somebody draws another cut. Without that one, this comes back.
    void PutAside();
    void BringBack();
    /// Hidden, it leaves the body whole until it is shown again.
    void SetVisible(bool isVisible);
    bool _IsVisible() const { return _isVisible; }

    /// All of them, until a user chooses. They do so for the whole body.
    bool IsSystemSlicable(const std::string& system) const { return !Body()._wholeSystems.contains(system); }
    void SetSystemSlicable(const std::string& system, bool isSlicable);
    Engine::Event<> OnSystemsChosen;

    // For saved scenes.
    DissolveSceneState GetStateForScene() const;
    DissolveSceneStateVR GetStateForSceneVR() const;
    void LoadDissolveFromSave(const DissolveSceneState& state);
    void LoadDissolveFromSave(const DissolveSceneStateVR& state);
    /// What the cut has left of parts that were pulled out, each in its own space, as `SavedPart` writes it;
    /// ";" ends each.
    std::string PulledParts() const;
    void KeepPulled(const std::string& parts);

protected:
    void OnStarted() override;
    void OnDestroyed() override;

private:
    /// That for the whole body, where the user's choice is.
    const DissolveController& Body() const;
    Engine::Transform& Space() const;
    bool Concerns(const PartState& part) const {
        return !_systems || _systems->contains(part._PartInfo()._SystemId);
    }
    void CutAt(const Plane& inSpace);
    void ChooseSystems(const std::vector<FunctionDissolvedData>& filters);
    void FollowPulled(const PartState& part);
    void ShowAgain();
    void Apply();
    /// One that leaves less than this share of what is chosen ends, for all in the room: it was made for
    /// something else.
    void EndWithout(const std::vector<std::string>& chosen, float least);
    /// For what shows it.
    Engine::CutRef CutFor(const PartState& part, Engine::Transform& shown) const;

    mutable Engine::Handle<const DissolveController> _body;
    std::optional<std::set<std::string>> _systems; // nothing: all
    Engine::Handle<Engine::Transform> _space;
    Engine::CutRef _cut; // in that space, as is the plane
    Plane _plane;
    std::map<std::string, Engine::Vector4> _pulled; // by parts, in whose own space it is then
    bool _isVisible = true, _isAside = false;
    std::set<std::string> _wholeSystems;
};

} // namespace Brantor::Anatomy
