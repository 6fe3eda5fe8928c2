/*
 * Checks how the lobby's buttons answer a pointer on a desktop, on the web and on a phone. Pointer
 * moves go in as input events, and the frame after each lets the buttons react; outline, animator
 * and picture then tell what happened. The phone fixture changes only the screen, while the
 * product is chosen when the lobby is opened.
 */
#include "core/AppModule.h"
#include "engine/input/Input.h"
#include "tests/ApplicationTest.h"
#include "ui/lobby/LobbyCanvasRefereces.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/lobby/LobbyUIManager.h"

using namespace Engine;
using namespace Brantor;

class LobbyTest : public ApplicationTest {
protected:
    explicit LobbyTest(StartOptions options = {.drawing = false}) : ApplicationTest(std::move(options)) {}
    LobbyCanvasRefereces& Canvas() { return *LobbyUIManager::Instance()->_lobbyCanvasRefereces; }
    void MoveTo(const Vector2& pixel) {
        // The event is only fed in here; the frame that follows lets the interface act on it.
        runtime->Input().Feed({.kind = InputEvent::Kind::PointerMoved, .position = pixel});
        Frame();
    }
};

class PhoneLobbyTest : public LobbyTest {
protected:
    PhoneLobbyTest() : LobbyTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}
};

TEST_F(LobbyTest, TheButtonUnderThePointerShinesUntilOneIsChosen) {
    OpenLobby();
    const LobbyButtonInfo &anatomy = *Canvas()._anatomyButtoninfo, &quiz = *Canvas()._quizButtoninfo;
    EXPECT_EQ(anatomy._ButtonImage->Sprite()->kind, Sprite::Kind::Picture);
    const auto isMarked = [](const LobbyButtonInfo& button) { return button._OutlineImage->IsActive(); };

    // This point and the next lie on the two buttons at the fixture's default window size, so they
    // depend on the layout.
    MoveTo({200, 300});
    EXPECT_TRUE(isMarked(anatomy));
    EXPECT_EQ(anatomy._AnimatorController->State(), "Passing");
    MoveTo({600, 200});
    EXPECT_FALSE(isMarked(anatomy));
    EXPECT_TRUE(isMarked(quiz));

    Click("DICOM"); // asks first
    // The click has only raised a question, so nothing is chosen yet; opening a module directly
    // does choose, and then the other buttons lock.
    EXPECT_TRUE(quiz._Button->IsUsable());
    LobbyManager::Instance()->OpenUltrasound();
    EXPECT_FALSE(quiz._Button->IsUsable());
}

TEST_F(LobbyTest, NobodySignsInOnTheWeb) {
    OpenLobby({.product = ProductType::webgl, .service = "none"});
    // The lobby is the first and only module loaded, with none for signing in before it.
    EXPECT_EQ(modules, std::vector{AppModule::Lobby});
    EXPECT_TRUE(Canvas()._anatomyButtoninfo->_AnimatorController);
}

TEST_F(PhoneLobbyTest, FingersMakeNothingShine) {
    OpenLobby({.product = ProductType::android, .service = "none"});
    EXPECT_EQ(Canvas()._anatomyButtoninfo->_ButtonImage->Sprite()->kind, Sprite::Kind::Picture);
    MoveTo({200, 600});
    // The same kind of event that marks a button on a desktop finds no animator here and leaves
    // the outline off.
    EXPECT_FALSE(Canvas()._anatomyButtoninfo->_AnimatorController);
    EXPECT_FALSE(Canvas()._anatomyButtoninfo->_OutlineImage->IsActive());
}
