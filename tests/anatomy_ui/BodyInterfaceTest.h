#pragma once

#include "anatomy/AnatomyDataManager.h"
#include "core/Platform.h"
#include "engine/Input.h"
#include "tests/ApplicationTest.h"
#include "ui/lobby/LobbyManager.h"

/// The anatomy module, with the skeleton, worked with mouse or finger.
class BodyInterfaceTest : public ApplicationTest {
protected:
    using ApplicationTest::ApplicationTest;

    void OpenBody(Brantor::AppOptions options = {.service = "none"}) {
        using Brantor::Anatomy::AnatomyDataManager;
        OpenLobby(std::move(options));
        LobbyManager::Instance()->OpenAnatomy();
        ASSERT_TRUE(WaitUntil([] { return !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty(); }));
        RunFor(3);
    }
    void ClickAt(const Engine::Vector2& pixel) {
        using Kind = Engine::InputEvent::Kind;
        const std::initializer_list<Kind> finger = {Kind::TouchDown, Kind::TouchUp},
                                          mouse = {Kind::PointerMoved, Kind::ButtonDown, Kind::ButtonUp};
        for (const Kind kind : Brantor::Platform::Current()._IsMobile() ? finger : mouse) {
            runtime->Input().Feed({.kind = kind, .position = pixel});
            Frame();
        }
        RunFor(1);
    }
    static Engine::Vector2 MiddleOf(const Engine::Transform& element) {
        const Engine::AnchoredRect& place = static_cast<const Engine::AnchoredRect&>(element);
        return Engine::Vector2(place.PointToWorld(Engine::Vector3(place.LocalRect().Center(), 0)));
    }
    void ClickOn(const Engine::Transform& element) { ClickAt(MiddleOf(element)); }
};
