#pragma once

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "core/Platform.h"
#include "tests/ApplicationTest.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/LoadingUIManager.h"

/// The anatomy module, with the skeleton, worked with mouse or finger.
class BodyInterfaceTest : public ApplicationTest {
protected:
    using ApplicationTest::ApplicationTest;

    void OpenBody(Brantor::AppOptions options = {.service = "none"}) {
        OpenLobby(std::move(options));
        EnterBody();
    }
    /// From the lobby.
    void EnterBody() {
        using Brantor::Anatomy::AnatomyDataManager;
        LobbyManager::Instance()->OpenAnatomy();
        ASSERT_TRUE(WaitUntil([] { return !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty(); }));
        RunFor(3);
    }
    /// Without waiting for a body, which headsets don't show at first.
    void EnterAnatomy() {
        LobbyManager::Instance()->OpenAnatomy();
        ASSERT_TRUE(WaitUntil([] {
            const Handle<Brantor::Anatomy::AnatomyModule> module =
                Brantor::Anatomy::AnatomyModule::Instance();
            return module && module->_InitializationFinished;
        }));
    }
    static Brantor::Anatomy::ModelUIManager& Menu() {
        return *Brantor::Anatomy::ModelUIManager::s_Instance();
    }
    static void Switch(const std::string& function, bool isOn) {
        EXPECT_TRUE(Menu().Switch(function, isOn)) << function;
    }
    void SwitchTo(const std::string& mode) {
        Switch(mode, true);
        RunFor(2);
    }
    /// In one of the windows.
    template <class T> static T& Find(const std::string& path) {
        return FindBelow<T>(Menu()._Canvas->Transform(), path);
    }
    void Press(const std::string& path) {
        Find<Engine::Button>(path).Click();
        RunFor(0.5f);
    }
    static void ClickReset() { (*Menu()._LeftPanelButtons.Find("Reset"))->Click(); }
    static bool IsLoading() { return LoadingUIManager::Instance()->Object().IsActive(); }
    void ClickAt(const Engine::Vector2& pixel) {
        Tap(pixel);
        RunFor(1);
    }
    /// With the button held, at each place for so long.
    void Drag(const std::vector<Engine::Vector2>& way, float seconds = 1.0f / 64) {
        using Kind = Engine::InputEvent::Kind;
        Feed({.kind = Kind::PointerMoved, .position = way.front()});
        Feed({.kind = Kind::ButtonDown, .position = way.front()});
        for (const Engine::Vector2& place : way) {
            runtime->Input().Feed({.kind = Kind::PointerMoved, .position = place});
            RunFor(seconds);
        }
        Feed({.kind = Kind::ButtonUp, .position = way.back()});
    }
    static Engine::Vector2 MiddleOf(const Engine::Transform& element) {
        const Engine::AnchoredRect& place = static_cast<const Engine::AnchoredRect&>(element);
        return Engine::Vector2(place.PointToWorld(Engine::Vector3(place.LocalRect().Center(), 0)));
    }
    void ClickOn(const Engine::Transform& element) { ClickAt(MiddleOf(element)); }
};
