/*
 * Checks what the service's database keeps through bad entries, a full disk and damaged files. The
 * tests either open the file themselves or write it as bytes, and then start the service on it and
 * sign in to see what it makes of it. Both use the same file, so the service has to have ended
 * before a test touches it.
 */
#include "tests/ServiceTest.h"

#include "engine/files/FileLock.h"
#include "engine/network/Requests.h"
#include "service/Database.h"

using namespace Engine;

namespace {

constexpr int Page = 4096;

class DatabaseTest : public ServiceTest {
protected:
    std::filesystem::path File() const {
        std::filesystem::create_directories(Folder() / "service");
        return Folder() / "service" / "service.db";
    }

    std::string SignIn() {
        Request request{.address =
                            Services().SignIn() + "/device/login?email=a%40example.org&password=secret"};
        request.headers.emplace_back("Authorization", "Basic " + Services().Credential());
        const auto pending = runtime->Requests().Send(request);
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply.body;
    }
    // The lock can be held alone only when the service no longer holds it. It is given back at the
    // end of the statement, so the next start finds it free.
    void EndService() {
        Restart();
        FileLock(Folder() / "service" / "service.lock", FileLock::Kind::Alone);
    }
};

} // namespace

TEST_F(DatabaseTest, ACredentialThatNobodyCouldShowIsMadeAnew) {
    for (const char* changed :
         {"", "vitrane:0123@56789abcdef", "vitrane:short", "somebody:0123456789abcdef"}) {
        {
            // The block closes the database before the service opens the same file.
            Service::Database database(File());
            database.SetFact("credential", changed);
            database.SetFact("port", "a harbour");
        }
        StartService();
        EXPECT_NE(SignIn().find("status"), std::string::npos) << changed;
        EndService();
    }
    const std::string made = *Service::Database(File()).Fact("credential");
    StartService();
    EndService();
    EXPECT_EQ(Service::Database(File()).Fact("credential"), made) << "a sound one stays";
}

TEST_F(DatabaseTest, WhatEndsATransactionIsTold) {
    Service::Database database(File());
    // A hundred facts of 4096 bytes each can't fit into 50 pages of that size, so the transaction
    // fails on the way.
    database.Run("PRAGMA max_page_count = 50");
    try {
        database.Together([&] {
            for (int i = 0; i < 100; ++i)
                database.SetFact(std::to_string(i), std::string(Page, 'x'));
        });
        FAIL() << "There is no room for so much";
    } catch (const std::exception& error) {
        EXPECT_STREQ(error.what(), "database or disk is full");
    }
    // Even the first fact, which had still found room, is gone: all are kept or none. The next
    // transaction shows that the failed one isn't left open.
    EXPECT_FALSE(database.Fact("0"));
    database.Together([&] { database.SetFact("after it", "all is well"); });
    EXPECT_TRUE(database.Fact("after it"));
}

TEST_F(DatabaseTest, ADamagedOneIsPutAsideWithWhatItStillTold) {
    StartService();
    SignIn(); // the second time makes the account
    ASSERT_NE(SignIn().find("success"), std::string::npos);
    EndService();
    const std::string whole = *ReadFile(File());
    // The cases below cut off one page and change the first byte of the second, so there must be
    // enough pages.
    ASSERT_GT(whole.size(), 4u * Page);

    const auto changed = [&](std::size_t at, char to) {
        std::string damaged = whole;
        damaged[at] = to;
        return damaged;
    };
    // In the renamed column the first letter becomes F. A capital E would change nothing, as
    // SQLite doesn't tell upper from lower case in column names.
    const struct {
        const char* name;
        std::string content;
        bool isPutAside, knowsAccount;
    } cases[] = {
        {"whole", whole, false, true},
        {"cut", whole.substr(0, whole.size() - Page), true, true}, // an index
        {"other table", changed(Page, '\xff'), true, true},
        {"renamed column", changed(whole.find("exists_for_good"), 'E' + 1), true, false},
        {"zeroed", std::string(whole.size(), '\0'), true, false},
        {"other file", "These are notes.", true, false},
    };
    for (const auto& [name, content, isPutAside, knowsAccount] : cases) {
        ASSERT_TRUE(WriteFile(File(), content));
        // Has to begin before the service starts, or its early messages would be missed.
        testing::internal::CaptureStderr(); // of the service too
        StartService();
        const std::string answer = SignIn();
        EXPECT_EQ(testing::internal::GetCapturedStderr().find("damaged") != std::string::npos, isPutAside);
        EXPECT_NE(answer.find(knowsAccount ? "success" : "No account yet."), std::string::npos)
            << name << answer;
        EndService();
        const std::filesystem::path aside = File().string() + ".damaged";
        // Removing tells whether the file was there, and also clears it away for the next case.
        EXPECT_EQ(std::filesystem::remove(aside), isPutAside) << name;
    }
}
