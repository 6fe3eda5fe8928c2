#include "accounts/login/LoginUIManager.h"

#include "accounts/login/LoginManager.h"
#include "accounts/login/LoginReferencies.h"
#include "core/app/AppManager.h"
#include "engine/Runtime.h"
#include "ui/languages/LanguagesController.h"
#include "ui/menu/MenuUIController.h"
#include "ui/themes/ThemeManager.h"

using namespace Engine;
using Brantor::AppManager;
using Languages::LanguagesController;

Handle<LoginUIManager> LoginUIManager::Instance() { return Runtime::Current().Single<LoginUIManager>(); }

Routine LoginUIManager::InitializeFeature(Action<>, Action<>, Action<>) {
    const Handle<LoginReferencies> window = AppManager::Instance()->_LoginReferencies;
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    languages->Translate(*window->signInText, "LS04");
    languages->Translate(*window->languagesText, "QX0396");
    languages->Translate(*window->copyrightText, "QX0080");
    languages->Translate(*window->warningText, "QX0081");
    window->versionText->SetText("Version " VITRANE_VERSION);
    window->signInButton->OnClicked.Add(*window, [] { AppManager::Instance()->_LoginManager->OpenLobby(); });

    const Handle<MenuUIController> settings = MenuUIController::Instance();
    co_await settings->InitializeFeature({}, {}, {}, {}, {std::string("Login"), window->canvas});
    window->languagesButton->OnClicked.Add(
        *window, [settings] { settings->SetPanelActive(!settings->IsPanelActive(), true); });
    settings->OnCloseButtonClicked = [settings] { settings->ClosePanel(true); };
    ThemeManager::Instance()->InitializeTheme();
    co_await NextFrame();
}

Routine LoginUIManager::DestroyFeature(Action<>, Action<>, Action<>) {
    co_await MenuUIController::Instance()->DestroyFeature();
    AppManager::Instance()->_LoginReferencies->Object().Destroy();
    co_await NextFrame();
}
