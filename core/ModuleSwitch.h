#pragma once

#include "core/AppModule.h"
#include "engine/Event.h"
#include "engine/Routine.h"

#include <functional>

namespace Brantor {

/// Which module is open, and the way to others, for whoever wants to leave the present one. `AppManager`
/// leads there. One for the whole run.
class ModuleSwitch : public Engine::Tracked {
public:
    static ModuleSwitch& Current();

    AppModule _AppModule = AppModule::Login;
    Engine::Event<AppModule> OnModuleChanged;

    /// True for the first who wants to leave the present module; all others must let it be.
    bool BeginLeaving();
    /// Somebody has: what still starts may as well stop.
    bool IsLeaving() const { return _isLeaving; }

    std::function<Engine::Routine(AppModule)> Enter; // to be enlisted on the global queue
    /// Back to the lobby. Ignored unless that module is the current one and nobody has asked before.
    Engine::Action<AppModule> Close;
    Engine::Action<> LogoutFromModule;

private:
    friend class AppManager;
    bool _isLeaving = false; // the module's end has been enlisted
};

} // namespace Brantor
