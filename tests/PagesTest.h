/*
 * Starts the service program with its option for browsers over a folder within the test's own, and
 * expects a web address in reply. Then it has the runtime look for a service and runs frames until
 * an account is there.
 */
#pragma once

#include "engine/Process.h"
#include "engine/files/FileLock.h"
#include "tests/ServiceTest.h"

/// A test with a service that lets browsers in.
class PagesTest : public ServiceTest {
protected:
    void SetUp() override {
        const std::filesystem::path folder = Folder() / "service";
        std::filesystem::create_directories(folder);
        // Held until SetUp returns, so it spans the start and the wait.
        const Engine::FileLock presence(folder / "programs.lock", Engine::FileLock::Kind::Shared);
        const auto said = Engine::StartProgram(Engine::FolderOfProgram() / "vitrane-service",
                                               {"--data", folder.string(), "--for-browsers"});
        ASSERT_TRUE(said && said->starts_with("http://"));
        Services().Find("", ""); // finds it there
        ASSERT_TRUE(WaitUntil([&] { return !Services().Account().empty(); }));
    }
};
