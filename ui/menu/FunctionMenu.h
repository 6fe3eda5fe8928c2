#pragma once

#include "core/AppModule.h"
#include "engine/AnchoredRect.h"
#include "engine/OrderedMap.h"
#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/FunctionData.h"

#include <functional>
#include <map>
#include <string>
#include <vector>

namespace Brantor {

/// The functions of a module as toggles and buttons. The module says what each of them does and then has the
/// menu built, in the order of the interface data.
class FunctionMenu {
public:
    struct Place {
        Engine::Transform& parent;
        Engine::Handle<Engine::AnchoredRect> rect; // whose place the element takes
        bool isTile = false;                       // an icon alone
    };
    using PlaceOf = std::function<Place(const FunctionData&)>;

    // By the names under which rooms lock the functions.
    Engine::OrderedMap<std::string, Engine::Handle<Engine::Toggle>> _LeftPanelToggles;
    Engine::OrderedMap<std::string, Engine::Handle<Engine::Button>> _LeftPanelButtons;

    /// Rooms lock a function by its id, if it has no other name for them.
    void AddToggle(const std::string& id, Engine::Action<bool> onSwitched,
                   Engine::Handle<Engine::ToggleGroup> group = {}, const std::string& roomName = {});
    void AddButton(const std::string& id, Engine::Action<> onClicked, const std::string& roomName = {});
    /// The toggle "Settings", which opens the settings window and follows it.
    void AddSettings(const std::string& roomName = {}, Engine::Action<bool> onSwitched = {});
    /// The button "Exit", which asks this (a text's id) and goes back to the lobby.
    void AddExit(AppModule module, const std::string& question = "Exit to Lobby?");

    /// Leaves out what the data calls missing and what hasn't been added. A divider follows each group, which
    /// ends with one of `lastOfGroups`.
    void CreateFunctionsMenu(const std::vector<FunctionData>& functions, const PlaceOf& placeOf,
                             const std::vector<std::string>& lastOfGroups = {});

    /// Between two groups of a menu.
    static void CreateDivider(Engine::Transform& parent);

    /// As a click does. False when there is no such toggle; `name` is the one for rooms.
    bool Switch(const std::string& name, bool status) const;
    /// What a toggle does, whether the menu has one for it or not. The toggle stays as it is.
    void TriggerMenuToggleListener(const std::string& key, bool status) const;

private:
    struct Function {
        Engine::Action<bool> onSwitched; // of a toggle
        Engine::Action<> onClicked;      // of a button
        std::string roomName;
        Engine::Handle<Engine::ToggleGroup> group;
        Engine::Action<Engine::Toggle&> onMade;
    };

    /// Null for one that the menu leaves out.
    const Function* Find(const FunctionData& data) const;
    void CreateToggle(const FunctionData& data, const Function& function, const Place& place);
    void CreateButton(const FunctionData& data, const Function& function, const Place& place);

    std::map<std::string, Function> _functions; // by id
};

} // namespace Brantor
