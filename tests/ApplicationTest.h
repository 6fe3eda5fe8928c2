#pragma once

#include "accounts/files/UserAssetsManager.h"
#include "accounts/login/LoginManager.h"
#include "accounts/settings/PlayerRegistry.h"
#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "core/app/AppManager.h"
#include "core/app/Components.h"
#include "core/settings/Cryptor.h"
#include "tests/AccountKey.h"
#include "tests/Devices.h"
#include "tests/KeptContent.h"
#include "tests/ServiceTest.h"

#include "engine/files/FileLock.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

#include <string>
#include <vector>

/// The whole application on a screen without pictures. It starts with `Open`.
class ApplicationTest : public WithAccounts<ServiceTest> {
protected:
    explicit ApplicationTest(Engine::StartOptions options = {.drawing = false})
        : WithAccounts(std::move(options)) {
        Brantor::RegisterAllComponents();
        tasksTakeNoTime = true;
    }

    /// Without a service nothing waits for anything but frames. Then the content is there, as after an
    /// earlier start, unless there is a folder for it.
    void Open(Brantor::AppOptions options = {.service = "none"}) {
        if (options.service == "none" && !std::filesystem::exists(runtime->RemoteAssets().CatalogueFolder()))
            KeepBuiltContent();
        if (!options.trial.empty()) // a service that is about to leave would take none
            const Engine::FileLock noServiceLeft(Folder() / "service/service.lock",
                                                 Engine::FileLock::Kind::Alone);
        app = Brantor::AppManager::Create(Scene(), options);
        Brantor::ModuleSwitch::Current().OnModuleChanged.Add(
            *app, [this](Brantor::AppModule module) { modules.push_back(module); });
    }
    void OpenAndWait(Brantor::AppOptions options = {.service = "none"}) {
        Open(std::move(options));
        ASSERT_TRUE(WaitUntil([this] { return !modules.empty(); }));
        RunFor(6); // the screen fades in, and news of a missing network go
    }
    /// As somebody whom the device remembers; works without a service too.
    void OpenLobby(Brantor::AppOptions options = {.service = "none"}) {
        Brantor::Platform::Current().product = options.product;
        Cryptor::SetIsVR(Brantor::Platform::Current()._IsVR()); // headsets have a key of their own
        PlayerRegistry::SetEmail("user@example.org");
        PlayerRegistry::SetPassword("secret");
        OpenAndWait(std::move(options));
        if (modules.back() == Brantor::AppModule::Login)
            Brantor::LoginManager::Instance()->Login();
        WaitForLobby();
    }
    void WaitForLobby() {
        ASSERT_TRUE(WaitUntil([this] { return modules.back() == Brantor::AppModule::Lobby; }));
        RunFor(2); // the screen fades in
    }
    /// On another screen than the present one.
    void OpenLobbyOn(const Devices::Device& device) {
        Engine::StartOptions options = runtime->Options();
        options.size = device.size;
        options.dotsPerInch = device.dotsPerInch;
        Restart(options);
        modules.clear();
        OpenLobby({.product = device.product, .service = "none"});
    }
    /// From a module, by its menu.
    void ExitToLobby() {
        Answer("Exit");
        Answer("Yes");
        WaitForLobby();
    }
    /// To somebody with files of their own.
    void ChangeUser(const std::string& email) {
        bool isIn = false;
        PlayerRegistry::SetEmail(email);
        PlayerRegistry::SetAccountKey(Services().Account().empty() ? "" : KeyTo(email));
        Brantor::Session::Current().InitializeUserPath(email);
        UserAssetsManager::Instance()->Initialize([&] { isIn = true; });
        ASSERT_TRUE(WaitUntil([&] { return isIn; }));
    }
    /// The button that shows this text; null when none is on the screen.
    Handle<Engine::Button> ButtonWith(const std::string& text) {
        for (const Engine::Transform* root : Scene().Roots()) {
            for (const Handle<Engine::Button>& button : root->Object().FindAllInChildren<Engine::Button>()) {
                const Handle<Engine::Label> label = button->Object().FindInChildren<Engine::Label>();
                if (label && label->Text() == text)
                    return button;
            }
        }
        return nullptr;
    }
    void Click(const std::string& text) {
        const Handle<Engine::Button> button = ButtonWith(text);
        ASSERT_TRUE(button) << text;
        button->Click();
    }
    /// And lets what follows come.
    void Answer(const std::string& text) {
        Click(text);
        RunFor(0.5f);
    }
    /// With mouse or finger, as this device has it.
    void Tap(const Engine::Vector2& pixel) {
        using Kind = Engine::InputEvent::Kind;
        const std::initializer_list<Kind> finger = {Kind::TouchDown, Kind::TouchUp},
                                          mouse = {Kind::PointerMoved, Kind::ButtonDown, Kind::ButtonUp};
        for (const Kind kind : Brantor::Platform::Current()._IsMobile() ? finger : mouse)
            Feed({.kind = kind, .position = pixel});
    }
    /// With the right button, or with two fingers.
    void MoveModel(const Engine::Vector2& from, const Engine::Vector2& to) {
        using Kind = Engine::InputEvent::Kind;
        constexpr int Steps = 10;
        constexpr Engine::Vector2 Beside(40, 0);
        const bool hasFingers = Brantor::Platform::Current()._IsMobile();
        const auto feed = [&](Kind mouse, Kind finger, const Engine::Vector2& place) {
            using Engine::MouseButton::Right;
            if (!hasFingers)
                return Feed({.kind = mouse, .position = place, .button = Right});
            runtime->Input().Feed({.kind = finger, .position = place - Beside, .finger = 0});
            Feed({.kind = finger, .position = place + Beside, .finger = 1});
        };
        if (!hasFingers)
            Feed({.kind = Kind::PointerMoved, .position = from});
        feed(Kind::ButtonDown, Kind::TouchDown, from);
        for (int step = 1; step <= Steps; ++step)
            feed(Kind::PointerMoved, Kind::TouchMoved, glm::mix(from, to, float(step) / Steps));
        feed(Kind::ButtonUp, Kind::TouchUp, to);
    }
    /// The component of an element that has to be there.
    template <class T> static T& FindBelow(const Engine::Transform& place, const std::string& path) {
        const auto found = place.Find(path);
        if (!found)
            throw std::runtime_error("Nothing is at " + path);
        return *found->Object().Get<T>();
    }

    Handle<Brantor::AppManager> app;
    std::vector<Brantor::AppModule> modules; // in the order in which they were announced
};
