/*
 * Times a start of the program until the lobby can be used. MakeAccount signs in once with a
 * runtime of its own, and StartUntilLobby then builds a new runtime over the same folder for each
 * run. The folder is removed before and after, so nothing stays for the next start.
 */
#include "benchmarks/Measure.h"
#include "core/AppModule.h"
#include "core/ModuleSwitch.h"

#include "accounts/login/LoginManager.h"
#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/ServiceAddresses.h"
#include "accounts/web/WebUtilities.h"
#include "core/app/AppManager.h"
#include "core/app/Components.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Scheduler.h"
#include "ui/services/LoadingUIManager.h"

#include <filesystem>

namespace {

using namespace Brantor;
using namespace Engine;
using Utilities::Web::ServiceAddresses;
using Utilities::Web::WebUtilities;

template <class Condition> void RunUntil(Runtime& runtime, const Condition& condition) {
    while (!condition())
        runtime.RunFrame();
}

void MakeAccount(const std::filesystem::path& data) {
    Runtime runtime({.data = data, .headless = true, .drawing = false});
    PlayerRegistry::SetEmail("user@example.org");
    PlayerRegistry::SetPassword("secret");
    const auto services = runtime.Single<ServiceAddresses>();
    services->Find("", "");
    RunUntil(runtime, [&] { return services->Ready().HasHappened(); });
    // Each request ends before the next one starts. Only its end is awaited here, not a success.
    for (int attempt = 0; attempt < 2; ++attempt) { // the second one confirms that it is wanted
        const Running request = runtime.Scene().Routines().Start(WebUtilities::MakeLoginRequest(
            services->SignIn() + "/device/login?email=user%40example.org&password=secret"));
        RunUntil(runtime, [&] { return request.HasEnded(); });
    }
}

void StartUntilLobby(const std::filesystem::path& data) {
    Runtime runtime({.data = data, .headless = true});
    const Handle<AppManager> app = AppManager::Create(runtime.Scene(), {});
    // Begins with the module of now, since the event tells only of changes.
    AppModule reached = ModuleSwitch::Current()._AppModule;
    ModuleSwitch::Current().OnModuleChanged.Add(*app, [&](AppModule module) { reached = module; });
    const auto isUsable = [&] { return !LoadingUIManager::Instance()->Object().IsActive(); };
    // The instance is asked first, because isUsable goes through it.
    RunUntil(runtime, [&] { return LoadingUIManager::Instance() && isUsable(); });
    LoginManager::Instance()->Login(); // nobody waits for the countdown
    // The module alone isn't enough: the loading screen has to be gone as well.
    RunUntil(runtime, [&] { return reached == AppModule::Lobby && isUsable(); });
}

const Measurements measurements([] {
    const std::filesystem::path data = std::filesystem::temp_directory_path() / "vitrane-bench-lobby";
    std::filesystem::remove_all(data);
    Log::SetSink([](Log::Level, const std::string&) {}); // the program introduces itself at each start
    RegisterAllComponents();
    MeasurePart("start: to the lobby, besides a fade of a second", {1000, Yardstick::Driver}, 5, [&] {
        // True only in the first run, which MeasurePart doesn't count, so the account isn't part
        // of a result.
        if (!exists(data))
            MakeAccount(data);
        constexpr double Fade = 1000;
        const double begin = Milliseconds(Yardstick::Driver);
        StartUntilLobby(data);
        // A start of 1800 ms counts as 800. The end of the runtime is included, as it goes before
        // StartUntilLobby returns.
        return Milliseconds(Yardstick::Driver) - begin - Fade;
    });
    Log::SetSink({});
    std::filesystem::remove_all(data);
});

} // namespace
