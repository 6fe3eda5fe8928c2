#pragma once

#include "core/AppModule.h"
#include "core/scheduling/Manager.h"
#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "ui/menu/FunctionMenu.h"

namespace Brantor {

/// The places of the menu on a canvas.
class MenuCanvas : public Engine::Component {
public:
    RECORD(MenuCanvas, settingsPlace, exitPlace)
    Engine::Handle<Engine::AnchoredRect> settingsPlace, exitPlace;
};

/// A module that has nothing but a menu: the settings and the way back to the lobby.
class MenuModule : public Engine::Component, public Manager, public FunctionMenu {
public:
    RECORD(MenuModule, module, enlistsItself)

protected:
    void OnStarted() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateMenu(const MenuCanvas& canvas);

    AppModule module = AppModule::Anatomy;
    bool enlistsItself = false; // its start, as soon as the engine starts it
};

} // namespace Brantor
