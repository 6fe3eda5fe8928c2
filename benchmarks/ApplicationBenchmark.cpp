#include "benchmarks/Measure.h"

#include "core/app/AppManager.h"
#include "core/app/Components.h"
#include "engine/Log.h"
#include "engine/Runtime.h"

#include <filesystem>

using namespace Engine;

namespace {

const Measurements measurements([] {
    Log::SetSink([](Log::Level, const std::string&) {}); // a start writes about itself
    Brantor::RegisterAllComponents();
    {
        Runtime runtime{{.data = std::filesystem::temp_directory_path() / "vitrane-bench", .headless = true}};
        const Brantor::AppManager& app = Brantor::AppManager::Create(runtime.Scene(), {.service = "none"});
        const auto frame = [&] { runtime.Step(1.0f / 60); };
        for (int i = 0; i < 600; ++i)
            frame();
        Require(bool(app._LoginReferencies), "The sign-in stands there");
        constexpr double HundredthOfACore = 1000.0 / 60 / 100;
        Measure("application: a frame while nothing changes", HundredthOfACore, frame);
    }
    Log::SetSink({});
});

} // namespace
