#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Event.h"
#include "multiuser/bus/WorkspaceActions.h"

#include <set>
#include <string>

/// The viewer as a whole, for everybody in the room: which functions of its menu are on, and the way back to
/// how it began. Those that have a tool take it along; windows follow.
class DICOMModule : public Engine::Tracked, public Brantor::Manager {
public:
    static Engine::Handle<DICOMModule> Instance();

    /// Most of them are never on together: the new one ends the others. An unknown one changes nothing.
    void Switch(const std::string& function, bool isOn);
    /// In headsets: this user's hands work with something that the others don't share.
    bool HasOwnTool() const;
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

    enum class For { All, User };
    void Switch(const std::string& function, bool isOn, For whom);

    std::set<std::string> _functions; // that are on
};
