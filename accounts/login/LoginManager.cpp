#include "accounts/login/LoginManager.h"

#include "accounts/files/UserAssetsManager.h"
#include "accounts/login/LoginUIManager.h"
#include "accounts/settings/PlayerRegistry.h"
#include "accounts/web/ServiceAddresses.h"
#include "accounts/web/WebUtilities.h"
#include "core/ModuleSwitch.h"
#include "core/Session.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/LetterCase.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"

namespace Brantor {

using namespace Engine;
using namespace Utilities::Web;
using Scheduling::Coroutines::CoroutineInvoker;

namespace {

bool IsSameAccount(const std::string& email, const std::string& other) {
    return WithoutCase(email) == WithoutCase(other);
}

} // namespace

Handle<LoginManager> LoginManager::Instance() { return Runtime::Current().Single<LoginManager>(); }

Routine LoginManager::Begin() {
    Email = PlayerRegistry::GetEmail();
    Password = PlayerRegistry::GetPassword();
    SelectedServerIndex = PlayerRegistry::GetDomainIndex();
    AutoLoginEnumarator = {};
    _isSigningIn = false;
    co_await NextFrame();
}

Routine LoginManager::End() {
    AutoLoginEnumarator = {};
    co_await NextFrame();
}

void LoginManager::Login() {
    if (std::exchange(_isSigningIn, true))
        return;
    StopAutoLogin();
    LoadingUIManager::Instance()->OpenLoadingScreen(false, "", "");
    if (!Session::Current().Internet)
        return LoginOffline();

    // What was sent counts, whatever has been typed meanwhile, and the account's own spelling of it.
    const auto accept = [this, email = Email, password = Password](const LoginResponse<AccountData>& reply) {
        if (reply.status != "success")
            return Refuse("LS09");
        Email = IsSameAccount(reply.data.email, email) ? reply.data.email : email;
        Password = password;
        PlayerRegistry::SetEmail(Email);
        PlayerRegistry::SetPassword(password);
        PlayerRegistry::SetAccountKey(reply.data.key);
        OpenLobby();
    };
    CoroutineInvoker::Instance()->Start(WebUtilities::MakeLoginRequest(
        Address(Email, Password), accept, [this](const std::string& message) { Refuse(message); },
        [this](const std::string& message) {
            Refuse(message.empty() ? "LS09" : message, [this] { LoginOffline(); });
        },
        [] { LoadingUIManager::Instance()->CloseLoadingScreen(); }));
}

std::string LoginManager::Address(const std::string& email, const std::string& password) const {
    const Handle<ServiceAddresses> services = Runtime::Current().Single<ServiceAddresses>();
    constexpr int China = 1;
    const std::string& server = SelectedServerIndex == China ? services->SignIn() : services->Account();
    return server + "/device/login?email=" + PercentEncoded(email) + "&password=" + PercentEncoded(password);
}

void LoginManager::Refuse(const std::string& message, Action<> then) {
    _isSigningIn = false;
    DialogueUIManager::Instance()->OpenOkDialogue(message, std::move(then));
}

void LoginManager::LoginOffline() {
    const std::string email = PlayerRegistry::GetEmail(), password = PlayerRegistry::GetPassword();
    const bool isRemembered =
        !email.empty() && !password.empty() && IsSameAccount(Email, email) && Password == password;
    if (isRemembered)
        return OpenLobby();
    const std::string& trouble = Runtime::Current().Single<ServiceAddresses>()->Trouble();
    Refuse(trouble.empty() ? "LS09" : trouble);
    LoadingUIManager::Instance()->CloseLoadingScreen();
}

void LoginManager::OpenLobby() {
    ModuleSwitch& modules = ModuleSwitch::Current();
    if (!modules.BeginLeaving())
        return;
    LoadingUIManager::Instance()->OpenLoadingScreen(false, "", "");
    Session::Current().InitializeUserPath(PlayerRegistry::GetEmail());
    UserAssetsManager::Instance()->Initialize([] {
        // It may take longer than the user takes to open a module, whose loading screen is its own business.
        const AppModule module = ModuleSwitch::Current()._AppModule;
        if (module == AppModule::Login || module == AppModule::Lobby)
            LoadingUIManager::Instance()->CloseLoadingScreen();
    });
    const Handle<CoroutineInvoker> queue = CoroutineInvoker::Instance();
    const Handle<ScreenTransitionUIManager> cover = ScreenTransitionUIManager::Instance();
    queue->EnlistSequenceFeature(cover->TurnScreenOffEnumerator(1));
    queue->EnlistSequenceFeature(LoginUIManager::Instance()->DestroyFeature());
    queue->EnlistSequenceFeature(modules.Enter(AppModule::Lobby));
    queue->EnlistSequenceFeature(cover->TurnScreenOnEnumerator(1));
}

void LoginManager::Logout() {
    Email.clear();
    Password.clear();
    PlayerRegistry::SetEmail("");
    PlayerRegistry::SetPassword("");
    PlayerRegistry::SetAccountKey("");
    Runtime::Current().Single<ServiceAddresses>()->SetAccount("", "");
    NotifyUICredentials(Email, Password);
}

void LoginManager::SelectServerByIndex(int index) {
    SelectedServerIndex = index;
    PlayerRegistry::SetDomainIndex(index);
}

void LoginManager::StartAutoLogin() {
    AutoLoginEnumarator = CoroutineInvoker::Instance()->Start(AutoLogin());
}

void LoginManager::StopAutoLogin() {
    std::exchange(AutoLoginEnumarator, {}).Stop();
    OpenAutoLogin(false);
}

Routine LoginManager::AutoLogin() {
    if (Email.empty() || Password.empty())
        co_return;
    co_await Seconds(0.1f);
    OpenAutoLogin(true);
    for (int left = 3; left > 0; --left) {
        NotifyTimer(left);
        co_await Seconds(1);
    }
    AutoLoginEnumarator = {}; // it isn't stopped by the sign-in that it begins
    OpenAutoLogin(false);
    Login();
}

} // namespace Brantor
