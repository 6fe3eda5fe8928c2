#pragma once

#include "accounts/web/ServiceAddresses.h"
#include "engine/files/Files.h"
#include "tests/SceneTest.h"

#include <chrono>
#include <string>
#include <thread>

/// A scene test with the real service beside it, in a process of its own over the test's folder.
class ServiceTest : public SceneTest {
protected:
    using SceneTest::SceneTest;

    /// The trouble as `--trial` takes it; it can be changed while the service runs.
    void StartService(const std::string& trial = "{}") {
        SetTrial(trial);
        Services().Find("", TrialFile().string());
        ASSERT_TRUE(WaitUntil([&] { // ready is also who began without one
            return Services().Ready().HasHappened() && !Services().Account().empty();
        }));
    }
    void SetTrial(const std::string& trial) { ASSERT_TRUE(Engine::WriteFile(TrialFile(), trial)); }
    /// What is there when the service starts is served in place of the built content.
    std::filesystem::path ContentToServe() const { return TrialFile().string() + ".content"; }
    Brantor::Utilities::Web::ServiceAddresses& Services() {
        return *runtime->Single<Brantor::Utilities::Web::ServiceAddresses>();
    }
    /// What the service was asked so far, as JSON, one request a line.
    std::string Recorded() {
        const auto lines = Engine::ReadFile(TrialFile().string() + ".requests");
        return lines ? *lines : "";
    }

    /// Frames in real time, as long as it takes; false after half a minute.
    template <class Condition> bool WaitUntil(Condition&& condition) {
        using Clock = std::chrono::steady_clock;
        const auto end = Clock::now() + std::chrono::seconds(30);
        while (!condition()) {
            if (Clock::now() > end)
                return false;
            Frame();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    std::filesystem::path TrialFile() const { return Folder() / "trial.json"; }
};
