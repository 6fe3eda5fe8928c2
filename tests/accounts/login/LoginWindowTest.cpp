#include "accounts/login/LoginManager.h"
#include "accounts/login/LoginReferencies.h"
#include "accounts/login/LoginScreen_UI_RandomImageSeq.h"
#include "core/AppModule.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/InputField.h"
#include "tests/ApplicationTest.h"

using namespace Engine;

class LoginWindowTest : public ApplicationTest {
protected:
    LoginReferencies& Window() { return *Brantor::LoginManager::Instance()->_LoginReferencies; }
    InputField& Email() { return *Window()._UserNameInputField->Get<InputField>(); }
    InputField& Password() { return *Window()._PasswordInputField->Get<InputField>(); }
};

TEST_F(LoginWindowTest, ShowsWhatIsRememberedAndTakesWhatIsTyped) {
    PlayerRegistry::SetEmail("me@example.org");
    PlayerRegistry::SetDomainIndex(1);
    OpenAndWait();
    EXPECT_EQ(Email().Text(), "me@example.org");
    EXPECT_EQ(Runtime::Current().Pointing().Focused(), Window()._PasswordInputField);
    const Handle<Dropdown> servers = Window().Object().FindInChildren<Dropdown>();
    EXPECT_EQ(servers->Value(), 1);

    Email().SetText("  you@example.org ");
    Password().SetText(" secret ");
    servers->SetValue(0);
    EXPECT_EQ(Brantor::LoginManager::Instance()->Email, "you@example.org");
    EXPECT_EQ(Brantor::LoginManager::Instance()->Password, " secret ");
    EXPECT_EQ(PlayerRegistry::GetDomainIndex(), 0);
    EXPECT_EQ(PlayerRegistry::GetEmail(), "me@example.org"); // only a sign-in changes it
}

TEST_F(LoginWindowTest, AfterASignOutNothingIsLeft) {
    OpenLobby();
    app->LogoutFromModule();
    ASSERT_TRUE(WaitUntil([this] { return modules.back() == Brantor::AppModule::Login; }));
    RunFor(6);
    EXPECT_EQ(modules.back(), Brantor::AppModule::Login); // nobody counted down
    EXPECT_EQ(Email().Text() + Password().Text(), "");
    EXPECT_EQ(PlayerRegistry::GetEmail() + PlayerRegistry::GetPassword(), "");
}

TEST_F(SceneTest, PicturesFollowEachOtherAndTheLastOneStays) {
    const auto image = Add<Image>("Pictures");
    auto& sequence = image->Object().Add<LoginScreen_UI_RandomImageSeq>();
    sequence.Trg_Image = image;
    const SpriteRef first = std::make_shared<Sprite>(), second = std::make_shared<Sprite>();
    sequence.Images = {first, second};
    sequence.TransitionImage();
    const struct {
        float after;
        const SpriteRef& shown;
    } steps[] = {{2.9f, nullptr}, {0.2f, first}, {1.2f, second},
                 {8.5f, second},  {0.4f, first}, {1.2f, second}};
    for (const auto& [after, shown] : steps) {
        RunFor(after);
        EXPECT_EQ(image->Sprite(), shown);
    }
}
