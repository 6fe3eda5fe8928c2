/*
 * Opens the body and handles it with a mouse: dragging turns it, the wheel brings the camera
 * nearer, a resting pointer shows a name and a click selects. Pointer events are fed one by one
 * with a frame after each, so a test decides both the way of the pointer and the time it takes.
 * Pixels that lie on a bone are asked for at run time, while one fixed place serves as the spot
 * beside the model. Some tests do without the mouse and check resets, leaving during loading and
 * the view of isolated parts.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "core/AppModule.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PartOnScreen.h"
#include "interaction/parts/LabelPanel.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/ISelectable.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "ui/languages/LanguagesController.h"

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;

/// The anatomy module with the skeleton, under a mouse.
class HandsOnModelTest : public BodyInterfaceTest {
protected:
    using Kind = InputEvent::Kind;

    void SetUp() override { OpenBody(); }
    // The frame lets the event take effect before the next one comes, and its length can be set to
    // imitate a slow or fast machine.
    void Feed(Kind kind, const Vector2& position, float seconds = 1.0f / 64) {
        runtime->Input().Feed({.kind = kind, .position = position});
        Frame(seconds);
    }
    static std::string Selected() { return PartToolsManager::s_SelectionController()->_SelectedPartId(); }
    static Engine::Transform& Model() { return AnatomyModule::Instance()->_ModelHolder->Transform(); }
    // Takes the camera's z for its distance, so a shift to the side or upwards does not count.
    static float CameraDistance() { return CameraController::s_Instance()->GetCurrentCameraPosition().z; }

    static constexpr Vector2 Empty{900, 200};
    static constexpr const char *RightFemur = "N01710190", *LeftFemur = "N01720190";
};

TEST_F(HandsOnModelTest, TurnsAsFarAsItIsDraggedAtAnyFrameRate) {
    // Both rounds drag 128 pixels within one second, in 16 steps of 8 pixels or in 64 steps of 2,
    // and must turn the model equally far.
    for (const int frames : {16, 64}) {
        Feed(Kind::PointerMoved, Empty);
        Feed(Kind::ButtonDown, Empty);
        Feed(Kind::PointerMoved, Empty + Vector2(10, 0)); // from here on it is no click
        // Read after the first 10 pixels, so the start of the drag is left out and 128 pixels
        // remain to be measured.
        const float before = ToEuler(Model().Rotation()).y;
        for (int frame = 1; frame <= frames; ++frame)
            Feed(Kind::PointerMoved, Empty + Vector2(10 + 128.0f * frame / frames, 0), 1.0f / frames);
        // Brings the difference between -180 and 180. If the angle went from -170 to 156.7, the
        // plain difference of 326.7 would become -33.3.
        const float turned = std::remainder(ToEuler(Model().Rotation()).y - before, 360.0f);
        EXPECT_NEAR(turned, -33.3f, 0.1f) << frames;
        Feed(Kind::ButtonUp, Empty + Vector2(138, 0));
    }
    const Vector3 nose = Model().Rotation() * Vector3(0, 0, 1);
    EXPECT_LT(nose.x, 0) << "the face follows the pointer to the right";
    EXPECT_EQ(Selected(), "");
}

// The handle of the window is dragged quickly upwards, so the pointer leaves it behind. The drag
// still belongs to the window and must not turn the model or change the selection.
TEST_F(HandsOnModelTest, StaysWhenAWindowIsPulledLonger) {
    ClickAt(*PartOnScreen(RightFemur));
    const AnchoredRect& handle = *PartToolsUIManager::s_Instance()->PartToolsPanel()->_PartToolsScrollScale;
    // The handle's world position is used as a pointer position as it is, since this canvas is
    // laid out in pixels.
    const Vector2 place = Vector2(handle.PointToWorld(Vector3(handle.LocalRect().Center(), 0)));
    const Quaternion before = Model().Rotation();
    Feed(Kind::PointerMoved, place);
    Feed(Kind::ButtonDown, place);
    for (const float way : {100, 200, 300}) // faster than the window
        Feed(Kind::PointerMoved, place - Vector2(0, way));
    Feed(Kind::ButtonUp, place - Vector2(0, 300));
    EXPECT_EQ(Model().Rotation(), before);
    EXPECT_EQ(Selected(), RightFemur);
}

TEST_F(HandsOnModelTest, TheWheelBringsItNearerUntilTheReset) {
    Feed(Kind::Wheel, {0, 1});
    RunFor(2);
    // One notch takes off a tenth of the distance: 5.5 becomes 4.95.
    EXPECT_NEAR(CameraDistance(), 4.95f, 0.01f);
    AnatomyModule::Instance()->ResetAnatomy();
    RunFor(3);
    EXPECT_FLOAT_EQ(CameraDistance(), 5.5f);
}

TEST_F(HandsOnModelTest, AResetEndsAtTheSamePointWhateverItsFramesTake) {
    const Vector3 start = CameraController::s_Instance()->Transform().Position();
    for (const float frame : {1.0f / 300, 1.0f / 64, 0.013f, 0.13f}) {
        // Pushes the model aside in each round, so that the reset has something to put back.
        Model().SetPosition({0.1f, -0.3f, 0});
        AnatomyModule::Instance()->ResetAnatomy();
        for (float time = 0; time < 4; time += frame)
            Frame(frame);
        // Compared exactly: the movement has to finish on its end point, even with frames of 0.13
        // seconds that do not divide its duration evenly.
        EXPECT_EQ(CameraController::s_Instance()->Transform().Position(), start) << frame;
    }
}

TEST_F(HandsOnModelTest, ThePointerReadsNames) {
    Handle<LabelPanel> label;
    // The panel may be inactive until it has a name to show, so inactive objects are searched too.
    // The first one found is kept.
    for (const Engine::Transform* root : Scene().Roots()) {
        if (!label)
            label = root->Object().FindInChildren<LabelPanel>(Inactive::Include);
    }
    ASSERT_TRUE(label);
    const Vector2 femur = *PartOnScreen(RightFemur);
    Feed(Kind::PointerMoved, femur);
    EXPECT_TRUE(label->IsPanelActive());
    EXPECT_EQ(label->_LabelText->Text(), "Right femur");
    // The name stands 60 pixels beneath the pointer, so that it does not cover the spot.
    EXPECT_EQ(Vector2(label->Transform().Position()), femur - Vector2(0, 60));
    // The pointer is not moved until the bones are back, so the name has to follow the model's
    // going and coming by itself.
    SystemsManager::Instance()->EnableSystem(false, "S01"); // under the resting pointer
    RunFor(1);
    EXPECT_FALSE(label->IsPanelActive());
    SystemsManager::Instance()->EnableSystem(true, "S01");
    RunFor(1);
    EXPECT_TRUE(label->IsPanelActive());
    Feed(Kind::PointerMoved, Empty);
    EXPECT_FALSE(label->IsPanelActive());
    constexpr int Latin = 1;
    Languages::LanguagesController::Instance()->SetPrimaryLanguageByIndex(Latin);
    Feed(Kind::PointerMoved, femur);
    EXPECT_EQ(label->_LabelText->Text(), "Femur dextrum");
}

TEST_F(HandsOnModelTest, AClickTakesOnePartAndOneBesideTheModelNone) {
    const Vector2 right = *PartOnScreen(RightFemur), left = *PartOnScreen(LeftFemur);
    // The right femur is clicked twice in a row, which must not deselect it; the place beside the
    // model gives an empty id.
    const std::pair<Vector2, const char*> clicks[] = {
        {right, RightFemur}, {left, LeftFemur}, {right, RightFemur}, {right, RightFemur}, {Empty, ""}};
    for (const auto& [place, selected] : clicks) {
        ClickAt(place);
        EXPECT_EQ(Selected(), selected);
    }
}

TEST_F(HandsOnModelTest, MayBeLeftWhileItStillLoads) {
    const auto leave = [this] {
        app->Close(AppModule::Anatomy);
        WaitForLobby();
    };
    SystemsManager::Instance()->EnableSystem(true, "S03");
    leave();
    LobbyManager::Instance()->OpenAnatomy();
    // Goes on as soon as the module is entered in the list, without waiting for its content.
    ASSERT_TRUE(WaitUntil([this] { return modules.back() == AppModule::Anatomy; }));
    leave(); // before its windows are there
    EXPECT_TRUE(ButtonWith("Anatomy"));
}

TEST_F(HandsOnModelTest, APartLightsUpWithItsPieces) {
    constexpr const char *Mandible = "N01130010", *Chin = "N01130011";
    // Gives one digit for each object, the mandible first: "11" means that both are lit, "01" the
    // chin alone.
    const auto marks = [](const char* mark) {
        std::string marked;
        for (const char* id : {Mandible, Chin}) {
            const auto renderer = AnatomyDataManager::Instance()->SpawnedObject(id)->Get<MeshRenderer>();
            marked += renderer->Float(mark) > 0 ? '1' : '0';
        }
        return marked;
    };
    const Vector2 mandible = *PartOnScreen(Mandible), chin = *PartOnScreen(Chin);
    // Clicking the whole lights its piece as well, but clicking the piece leaves the whole dark.
    // Highlight and hover agree because the pointer rests where it clicked.
    const std::pair<Vector2, const char*> clicks[] = {{mandible, "11"}, {chin, "01"}, {mandible, "11"}};
    for (const auto& [place, marked] : clicks) {
        ClickAt(place);
        EXPECT_EQ(marks("_EnableHighlight"), marked);
        EXPECT_EQ(marks("_EnableHover"), marked);
    }
    // Over the interface the pointer no longer counts as being on the model, so the hover goes
    // while the selection is left alone.
    Feed(Kind::PointerMoved, {1200, 720 - 160}); // over the systems
    EXPECT_EQ(marks("_EnableHover"), "00");
}

TEST_F(HandsOnModelTest, IsolatedPartsFillTheScreenTogether) {
    const Handle<PartToolsManager> tools = PartToolsManager::s_Instance();
    // Has to come first, because otherwise each further part would replace the one before it.
    tools->ToggleMultiSelection(true);
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        if (id.starts_with("N0113"))
            part->_PartObject->Get<ISelectable>()->OnSelect();
    }
    const float before = CameraDistance();
    tools->Isolate(true);
    RunFor(2);
    // The parts whose ids begin alike are small together, so the camera must come to less than
    // half its distance to fill the screen with them.
    EXPECT_LT(CameraDistance(), before / 2);
}
