#pragma once

#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/Scheduler.h"

#include <filesystem>
#include <string>

namespace Engine {
class ScriptSteps;
}

/// Somebody who works with the application, without a network. Begins in the lobby.
class User {
public:
    /// With this content, and with the files that `prepare` leaves in the user's own folder.
    using Prepare = void (*)(const std::filesystem::path& folder);
    explicit User(const std::filesystem::path& content, Prepare prepare = nullptr,
                  Brantor::ProductType product = Brantor::ProductType::windows);
    ~User();

    /// A step as scripts have them, in frames at their usual pace.
    void Do(const std::string& step);
    /// Waits for what still goes on, such as fades.
    void Settle() { Do("sleep 1"); }
    void Frame();
    /// What `action` has kept the frame loop busy with in a single frame, besides drawing.
    template <class Action> double MostWorkIn(const Action& action) {
        _mostWork = 0;
        action();
        return _mostWork;
    }
    Engine::Runtime& Application() { return _runtime; }

private:
    std::filesystem::path _data;
    Engine::Runtime _runtime;
    Engine::ScriptSteps* _hands;
    Engine::Scheduler _routines;
    double _mostWork = 0;
};
