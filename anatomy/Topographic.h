#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"

#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

/// What the model showed before a user put it together by regions.
struct PartsBeforeRegions {
    std::vector<std::string> parts, hidden; // the latter are among the former
    int muscleLevel = 0;
};

/// The topographic view: the user puts the body together region by region, each from its body systems. What a
/// region has of a system is a subsystem, whose id ends with the region's.
class Topographic : public Engine::Tracked, public Manager {
public:
    using Ids = std::vector<std::string>;

    /// Made on first use; each opening of a module has its own.
    static Engine::Handle<Topographic> Instance();

    /// What a model of the present sex has in place of this subsystem: up to two of them, the shared one
    /// first.
    static Ids PresentSubsystems(const std::string& id);
    /// Some of it is in the scene, or on its way.
    static bool IsShown(const std::string& subsystem);

    /// What is shown now is what `ResetTopographic` brings back.
    void CacheSpawnedParts();
    using Kept = PartsBeforeRegions;
    /// None before the view was first opened.
    const std::optional<Kept>& KeptParts() const { return _kept; }
    /// In place of what is shown, for somebody who opens the view where another one has come to.
    void KeepNext(Kept kept);
    /// Lines lead from the regions to their parts.
    bool _LinesIsOn() const { return _linesIsOn; }

    // What a user does. The others in the room see it too, and what they do comes the same way.
    void TopographicListener(const std::string& id, const std::string& panelid, bool value);
    void ResetTopographic();
    void TopographicLinesListener(bool value);

    Engine::Event<> OnSubsystemsSwitched, OnLinesSwitched;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void FollowRoom();
    void ShowLines(bool areShown);
    void ActivateSubsystem(const std::string& subsystemid);
    /// For when it is shown again.
    static void SwitchForBody(const std::string& id, bool value);
    void SetSubSystemInactive(const std::string& subsystemid);
    void BringBack();

    std::optional<Kept> _kept;
    bool _isNextKept = false;
    int _arriving = 0; // subsystems whose parts are on their way
    bool _linesIsOn = false;
};

} // namespace Brantor::Anatomy
