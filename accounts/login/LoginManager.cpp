#include "accounts/login/LoginManager.h"

#include "accounts/login/LoginUIManager.h"
#include "accounts/settings/PlayerRegistry.h"
#include "core/app/AppManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "ui/services/ScreenTransitionUIManager.h"

namespace Brantor {

using namespace Engine;
using Scheduling::Coroutines::CoroutineInvoker;

Routine LoginManager::InitializeFeature() {
    Email = PlayerRegistry::GetEmail();
    Password = PlayerRegistry::GetPassword();
    co_await NextFrame();
}

void LoginManager::OpenLobby() {
    const Handle<AppManager> app = AppManager::Instance();
    if (!app->BeginLeaving())
        return;
    app->InitializeUserPath(PlayerRegistry::GetEmail());
    const Handle<CoroutineInvoker> queue = CoroutineInvoker::Instance();
    const Handle<ScreenTransitionUIManager> cover = ScreenTransitionUIManager::Instance();
    queue->EnlistSequenceFeature(cover->TurnScreenOffEnumerator(1));
    queue->EnlistSequenceFeature(LoginUIManager::Instance()->DestroyFeature());
    queue->EnlistSequenceFeature(app->InstantiateLobbyModule());
    queue->EnlistSequenceFeature(cover->TurnScreenOnEnumerator(1));
}

void LoginManager::Logout() {
    Email.clear();
    Password.clear();
    PlayerRegistry::SetEmail("");
    PlayerRegistry::SetPassword("");
}

} // namespace Brantor
