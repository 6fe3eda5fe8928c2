#include "benchmarks/Measure.h"
#include "benchmarks/User.h"

#include "core/app/Components.h"
#include "engine/Log.h"
#include "engine/Process.h"

#include <memory>

using namespace Engine;

namespace {

const Measurements measurements([] {
    Log::SetSink([](Log::Level, const std::string&) {}); // a start writes about itself
    Brantor::RegisterAllComponents();
    std::unique_ptr<User> user; // only if something here is wanted
    constexpr double HundredthOfACore = 1000.0 / 60 / 100;
    Measure("application: a frame while nothing changes", HundredthOfACore, [&] {
        if (!user) {
            user = std::make_unique<User>(FolderOfProgram() / "content");
            user->Do("click \"Anatomy\""); // the lobby's pictures move; a module's menu stands still
            user->Do("wait \"Diagram\"");
            user->Do("gone LoadingScreen");
            user->Do("sleep 5");
        }
        user->Application().Step(1.0f / 60);
    });
    Log::SetSink({});
});

} // namespace
