#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "multiuser/bus/WorkspaceActions.h"

#include <set>
#include <string>

/// The viewer as a whole: which functions of its menu are on, and the way back to how it began. Those that
/// have a tool take it along; windows follow. In a room, they are each user's own for those who may act.
class DICOMModule : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<DICOMModule> Instance();

    /// Most of them are never on together: the new one ends the others. An unknown one changes nothing.
    void Switch(const std::string& function, bool isOn);
    /// Somebody else has done so. Who only watches has the same on; the others keep their own and see what is
    /// cut now.
    void Follow(const std::string& function, bool isOn);
    bool IsOn(const std::string& function) const { return _functions.contains(function); }
    Engine::Event<const std::string&, bool> OnSwitched;
    /// For somebody who doesn't know which ones are on.
    void AddFunctions(WorkspaceActions& actions) const;

    /// All functions off, and the usual look of everything, from the usual side.
    void Reset();
    Engine::Event<> OnReset;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override { co_return; }

    std::set<std::string> _functions; // that are on
};
