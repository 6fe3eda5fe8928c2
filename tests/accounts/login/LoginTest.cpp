/*
 * Signs in through the login manager as a user would and checks which module opens, which message
 * is shown and what the registry remembers. Begin opens the application with an empty trial,
 * SignIn presses the button and waits for the lobby or a dialogue, and Answer reads and closes
 * that dialogue. After a refusal Answer has to come before the next SignIn, because an open
 * dialogue would end its wait at once.
 */
#include "accounts/login/LoginManager.h"
#include "core/AppModule.h"
#include "core/Session.h"
#include "engine/ui/InputField.h"
#include "tests/ApplicationTest.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;
using namespace Brantor;

class LoginTest : public ApplicationTest {
protected:
    void Begin() {
        SetTrial("{}");
        OpenAndWait({.trial = (Folder() / "trial.json").string()});
        ASSERT_TRUE(Session::Current().Internet);
    }
    LoginManager& Login() { return *LoginManager::Instance(); }
    /// True when the lobby opens, false when a dialogue says why not.
    bool SignIn(const std::string& email, const std::string& password) {
        // Forgets the modules of earlier tries, so that only what this one opens counts.
        modules.clear();
        Login().Email = email;
        Login().Password = password;
        Login().Login();
        Login().Login(); // pressed twice
        EXPECT_TRUE(
            WaitUntil([this] { return !modules.empty() || DialogueUIManager::Instance()->IsPanelActive(); }));
        // Gives the second press time to do something wrong, such as opening the lobby twice.
        RunFor(2);
        return !modules.empty();
    }
    std::string Answer(const std::string& button = "Ok") {
        std::string message;
        // The dialogue's labels include those of its buttons, so the longest text is taken for the
        // message.
        for (const Handle<Label>& label : DialogueUIManager::Instance()->Object().FindAllInChildren<Label>())
            message = std::max(message, label->Text(),
                               [](const auto& a, const auto& b) { return a.size() < b.size(); });
        Click(button);
        RunFor(0.5f);
        return message;
    }
    std::size_t Requests() {
        std::size_t count = 0;
        const std::string recorded = Recorded();
        // Moves on by one after each hit, or the search would find the same place for ever.
        for (std::size_t at = 0; (at = recorded.find("/device/login", at)) != std::string::npos; ++at)
            ++count;
        return count;
    }
};

TEST_F(LoginTest, AnAccountIsMadeOnTheSecondTryAndThenHasItsPassword) {
    Begin();
    // The password has characters that need escaping in a form or an address, and a letter beyond
    // ASCII. If one were changed on the way, the later sign-in with the same password would fail.
    EXPECT_FALSE(SignIn("a+b/c@example.org", "a&b+c #d% ä"));
    EXPECT_EQ(Answer(), "No account yet. Sign in again to create it.");
    EXPECT_EQ(PlayerRegistry::GetEmail(), "");
    EXPECT_TRUE(SignIn("a+b/c@example.org", "a&b+c #d% ä"));
    EXPECT_EQ(modules, std::vector{AppModule::Lobby});
    EXPECT_EQ(PlayerRegistry::GetPassword(), "a&b+c #d% ä");
    // Two tries with two presses each make only two requests.
    EXPECT_EQ(Requests(), 2u);

    app->LogoutFromModule();
    RunFor(3);
    // A different password is put in place to show that a failed sign-in doesn't overwrite what is
    // remembered.
    PlayerRegistry::SetPassword("an earlier one");
    EXPECT_FALSE(SignIn("a+b/c@example.org", "wrong"));
    EXPECT_EQ(Answer(), "Sign-in failed. Check your email and password.");
    EXPECT_EQ(PlayerRegistry::GetPassword(), "an earlier one");
    EXPECT_TRUE(SignIn("a+b/c@example.org", "a&b+c #d% ä"));
}

TEST_F(LoginTest, OnlyTheRememberedUserGetsInWithoutTheService) {
    Begin();
    // The service answers with an error, so only what the registry remembers can let anyone in.
    SetTrial(R"({"/device/": {"status": 500}})");
    const struct {
        const char* remembered;
        const char* password;
        const char* email;
        bool enters;
    } cases[] = {{"", "", "", false},
                 {"me@example.org", "secret", "you@example.org", false},
                 {"me@example.org", "secret", "Me@Example.org", true}};
    for (const auto& [remembered, password, email, enters] : cases) {
        PlayerRegistry::SetEmail(remembered);
        PlayerRegistry::SetPassword(password);
        EXPECT_FALSE(SignIn(email, password)) << email;
        Answer(); // leads to the try without the service
        if (enters) {
            EXPECT_TRUE(WaitUntil([this] { return !modules.empty(); }));
        } else {
            RunFor(3);
            EXPECT_TRUE(modules.empty()) << email;
            Answer();
        }
    }
}

TEST_F(LoginTest, ABrokenConnectionIsToldInTheUsersWords) {
    Begin();
    SetTrial(R"({"/device/": {"reply": "x*100", "cut": 13}})");
    EXPECT_FALSE(SignIn("me@example.org", "secret"));
    EXPECT_EQ(Answer(), "No internet connection");
}

TEST_F(LoginTest, AnAccountKeepsItsSpelling) {
    const struct {
        // The spelling that the service tells wins over the typed one. If it tells none, the typed
        // one is kept.
        const char *made, *typed, *kept;
    } cases[] = {{"Ada@example.org", "ada@example.ORG", "Ada@example.org"},
                 {"", "ada@example.org", "ada@example.org"}}; // a service that doesn't tell
    Begin();
    for (const auto& [made, typed, kept] : cases) {
        SetTrial(R"({"/device/": {"reply": "{\"status\":\"success\",\"data\":{\"email\":\")" +
                 std::string(made) + R"(\"}}"}})");
        EXPECT_TRUE(SignIn(typed, "secret"));
        EXPECT_EQ(PlayerRegistry::GetEmail(), kept);
        app->LogoutFromModule();
        RunFor(3);
    }
}

TEST_F(LoginTest, ARefusalIsNoMissingService) {
    Begin();
    // The email and password are the remembered ones, which would do if the service were failing.
    // A 401 is an answer, though, so the way in without the service has to stay shut.
    SetTrial(R"({"/device/": {"status": 401}})");
    PlayerRegistry::SetEmail("me@example.org");
    PlayerRegistry::SetPassword("secret");
    EXPECT_FALSE(SignIn("me@example.org", "secret"));
    Answer();
    RunFor(3);
    EXPECT_TRUE(modules.empty());
    EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive());
}

TEST_F(LoginTest, CountsDownForARememberedUserUnlessItIsCancelled) {
    PlayerRegistry::SetEmail("user@example.org");
    PlayerRegistry::SetPassword("secret");
    Open();
    ASSERT_TRUE(WaitUntil([this] { return bool(ButtonWith("Cancel")); }));
    Click("Cancel");
    // Longer than the countdown, so a sign-in that wasn't really cancelled would have opened the
    // lobby by now.
    RunFor(6);
    EXPECT_EQ(modules, std::vector{AppModule::Login});
    Login().StartAutoLogin();
    RunFor(2);
    Login().Login(); // by hand, while it counts
    ASSERT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Lobby; }));
    // Waits past the end of the countdown. If the sign-in by hand hadn't stopped it, the lobby
    // would open a second time.
    RunFor(4);
    EXPECT_EQ(modules, (std::vector{AppModule::Login, AppModule::Lobby}));
}
