#include "accounts/web/ServiceAddresses.h"

#include "engine/Text.h"
#include "tests/AccountKey.h"

#include <csignal>

class ServiceAddressesTest : public WithAccounts<ServiceTest> {
protected:
    /// The one over this test's folder.
    void KillService() {
        for (const auto& process : std::filesystem::directory_iterator("/proc")) {
            const auto words = Engine::ReadFile(process.path() / "cmdline");
            const auto id = Engine::ParseInt(process.path().filename().string());
            if (id && words && words->find("vitrane-service") != std::string::npos &&
                words->find((Folder() / "service").string()) != std::string::npos)
                ASSERT_EQ(::kill(*id, SIGKILL), 0);
        }
        ASSERT_TRUE(WaitUntil([this] { return !ServiceRuns() || Services().Lives() > 1; }));
    }
    bool ServiceRuns() {
        return !Engine::FileLock::Try(Folder() / "service/service.lock", Engine::FileLock::Kind::Alone);
    }
};

TEST_F(ServiceAddressesTest, ProgramsShareTheServiceUntilTheLastHasGone) {
    StartService();
    const std::string address = Services().Account(), credential = Services().Credential();
    EXPECT_EQ(credential.size(), 32u);
    const auto file = Folder() / "service/address";
    EXPECT_EQ(std::filesystem::status(file).permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);

    std::optional<Engine::FileLock> otherProgram(std::in_place, Folder() / "service/programs.lock",
                                                 Engine::FileLock::Kind::Shared);
    Restart();
    EXPECT_TRUE(ServiceRuns());
    Services().Find("", "");
    ASSERT_TRUE(WaitUntil([&] { return Services().Ready().HasHappened(); }));
    EXPECT_EQ(Services().Account(), address);
    EXPECT_EQ(Services().Credential(), credential);

    otherProgram.reset();
    EXPECT_TRUE(ServiceRuns());
    Restart();
    ASSERT_TRUE(WaitUntil([&] { return !ServiceRuns(); }));
    EXPECT_FALSE(std::filesystem::exists(file));

    StartService();
    EXPECT_EQ(Services().Account(), address) << "content is known by its address";
}

TEST_F(ServiceAddressesTest, AServiceThatDiesIsStartedAgainAndNobodyHasToAskTwice) {
    for (const bool startedByAnother : {false, true}) {
        StartService();
        const std::string address = Services().Account();
        std::optional<Engine::FileLock> otherProgram;
        if (startedByAnother) {
            otherProgram.emplace(Folder() / "service/programs.lock", Engine::FileLock::Kind::Shared);
            Restart();
            Services().Find("", "");
            ASSERT_TRUE(WaitUntil([&] { return !Services().Account().empty(); }));
        }
        const std::string key = KeyTo("me");
        KillService();
        EXPECT_EQ(KeyTo("me"), key) << "it knows the accounts, and asks there by itself";
        EXPECT_EQ(Services().Account(), address);
        EXPECT_EQ(Services().Lives(), 2);
        otherProgram.reset();
        Restart();
        ASSERT_TRUE(WaitUntil([&] { return !ServiceRuns(); }));
    }
}

TEST_F(ServiceAddressesTest, AnotherServiceIsNamedWithItsCredential) {
    const struct {
        const char *option, *address, *credential, *fingerprint;
    } cases[] = {
        {"http://user:word@127.0.0.1:8080/", "http://127.0.0.1:8080", "dXNlcjp3b3Jk", ""},
        {"https://example.org", "https://example.org", "", ""},
        {"https://user:word@192.0.2.7:7443#a/b+c=", "https://192.0.2.7:7443", "dXNlcjp3b3Jk", "a/b+c="},
        {"none", "", "", ""},
    };
    for (const auto& [option, address, credential, fingerprint] : cases) {
        Restart();
        Services().Find(option, "");
        EXPECT_TRUE(Services().Ready().HasHappened()) << option;
        EXPECT_EQ(Services().Account(), address);
        EXPECT_EQ(Services().Content(), address);
        EXPECT_EQ(Services().Credential(), credential);
        EXPECT_EQ(Services().Fingerprint(), fingerprint);
    }
    EXPECT_FALSE(std::filesystem::exists(Folder() / "service"));
}

TEST_F(ServiceAddressesTest, WhatIsWrongWithABodyIsTold) {
    const auto body = Folder() / "own";
    ASSERT_TRUE(
        Engine::WriteFile(body / "items.tsv", "id\tname\tsex\tlayer\tmesh\n0110000x\tBone\tBoth\t\t\n"));
    Services().Find("", "", body.string());
    ASSERT_TRUE(WaitUntil([&] { return Services().Ready().HasHappened(); }));
    EXPECT_TRUE(Services().BodyTrouble().ends_with("items.tsv, line 2: \"0110000x\" is no item's id"))
        << Services().BodyTrouble();
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_NE(Services().Account(), "") << "there is still the body that comes along";
}

TEST_F(ServiceAddressesTest, WhyThereIsNoLocalServiceIsTold) {
    const auto folder = Folder() / "service";
    const struct {
        std::function<void()> spoil;
        const char* why;
    } cases[] = {
        {[&] { ASSERT_TRUE(Engine::WriteFile(folder, "")); }, "Not a directory"},
        {[&] { std::filesystem::create_directories(folder / "service.db"); },
         "service.db can\u2019t be used: unable to open database file"},
    };
    for (const auto& [spoil, why] : cases) {
        std::filesystem::remove_all(folder);
        spoil();
        testing::internal::CaptureStderr(); // of the service, which tells it there too
        Services().Find("", "");
        ASSERT_TRUE(WaitUntil([&] { return Services().Ready().HasHappened(); }));
        testing::internal::GetCapturedStderr();
        EXPECT_TRUE(Services().Trouble().ends_with(why)) << Services().Trouble();
        EXPECT_EQ(TakeErrors().size(), 1u);
        Restart();
    }
}
