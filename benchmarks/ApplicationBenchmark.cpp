#include "accounts/login/LoginManager.h"
#include "benchmarks/Measure.h"
#include "core/Session.h"

#include "accounts/login/LoginUIManager.h"
#include "core/app/AppManager.h"
#include "core/app/Components.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "engine/Runtime.h"

#include <chrono>
#include <filesystem>
#include <thread>

using namespace Engine;

namespace {

const Measurements measurements([] {
    Log::SetSink([](Log::Level, const std::string&) {}); // a start writes about itself
    Brantor::RegisterAllComponents();
    {
        Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench", .headless = true}};
        Brantor::AppManager& app = Brantor::AppManager::Create(runtime.Scene(), {});
        const auto frame = [&] { runtime.Step(1.0f / 60); };
        while (!Brantor::LoginManager::Instance()->_LoginReferencies) { // its content comes in its own time
            frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        Brantor::Session::Current().InitializeUserPath("user");
        // Its pictures move; a module's menu stands still.
        using namespace Brantor::Scheduling::Coroutines;
        CoroutineInvoker::Instance()->EnlistSequenceFeature(LoginUIManager::Instance()->DestroyFeature());
        CoroutineInvoker::Instance()->EnlistSequenceFeature(app.InstatiateAnatomyModule());
        for (int i = 0; i < 600; ++i)
            frame();
        constexpr double HundredthOfACore = 1000.0 / 60 / 100;
        Measure("application: a frame while nothing changes", HundredthOfACore, frame);
    }
    Log::SetSink({});
});

} // namespace
