/*
 * Opens the microscopic mode, chooses models by their thumbnails and checks what ends up below the
 * model holder, in the camera and in the tools panel. The fixture's accessors look objects up
 * through the singletons at each call, so they follow models that are spawned and removed between
 * two steps. A choice takes time to load, which is why tests let the application run before they
 * look. Messages to and from other users go through a fake room, and two derived fixtures replace
 * the start-up for a phone and a headset.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/PartToolsUIManager.h"
#include "anatomy_ui/views/MicroscopicPanel.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/parts/PartToolsManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/windows/ItemButtonInfo.h"

using namespace Engine;
using namespace Brantor::Anatomy;
using Texts = std::vector<std::string>;

namespace {

// Pieces share the beginning of their model's id: the halves MI07001001 and MI07001002 belong to
// the brainstem MI07001000, and a piece of the corpuscle starts with MI12001.
constexpr const char *Osteon = "MI01001000", *Brainstem = "MI07001000", *Corpuscle = "MI12001000";
constexpr const char *RightHalf = "MI07001001", *LeftHalf = "MI07001002";

/// The window of the microscopic models, open.
class MicroscopicWindowTest : public BodyInterfaceTest {
protected:
    using BodyInterfaceTest::BodyInterfaceTest;

    void SetUp() override { OpenWindow(); }
    void OpenWindow(Brantor::AppOptions options = {.service = "none"}) {
        OpenBody(std::move(options));
        SwitchTo("Microscopic");
    }
    static MicroscopicPanel& Window() {
        return *CanvasUIReferencesHolder::s_Instance()->_MicroPanel->Object().Get<MicroscopicPanel>();
    }
    // Needs a button object that is named after the model's id. The result of the lookup is used
    // unchecked, so pass only ids that have a thumbnail.
    static ItemButtonInfo& Thumbnail(const char* model) {
        return *Window()._MicroButtonHolder->Find(model)->Object().Get<ItemButtonInfo>();
    }
    // Runs on after the click so that the model is there on return. Tests about unfinished loading
    // click the button themselves instead.
    void Choose(const char* model) {
        Thumbnail(model)._Button->Click();
        RunFor(2);
    }
    static MicroscopicManager& Models() { return *MicroscopicManager::Instance(); }
    // Only for a piece that is spawned at the moment: the first dereference takes the entry that
    // was found, the second the handle in it.
    static const SceneObject& Piece(const char* id) {
        return **Models()._SpawnedMicroscopicPartsObjects.Find(id);
    }
    static Transform& Holder() { return AnatomyModule::Instance()->_ModelHolder->Transform(); }
    /// Of the models below the holder, by their ids. The body stands there, too.
    static Texts Shown() {
        Texts ids;
        for (const Transform* child : Holder().Children()) {
            // The position found is that of the underscore, so one more skips it: a name that ends
            // in "_MI12001000" gives "MI12001000". Names without "_MI" are passed over, which
            // leaves out the body.
            if (const auto id = child->Object().Name().find("_MI"); id != std::string::npos)
                ids.push_back(child->Object().Name().substr(id + 1));
        }
        return ids;
    }
    static bool IsBodyShown() { return !AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty(); }
    static ::PartToolsPanel& Tools() { return *PartToolsUIManager::s_Instance()->PartToolsPanel(); }
    /// None where the model can't be taken apart.
    static Handle<Toggle> DissectToggle() {
        return Tools()._DissectRect->Parent()->Object().FindInChildren<Toggle>();
    }
};

class MicroscopicWindowOnPhone : public MicroscopicWindowTest {
protected:
    // The width of 390 returns in the test for the phone as the right edge that no piece may pass.
    MicroscopicWindowOnPhone()
        : MicroscopicWindowTest({.size = {390, 844}, .dotsPerInch = 160, .drawing = false}) {}
    void SetUp() override { OpenWindow({.product = Brantor::ProductType::android, .service = "none"}); }
};

class MicroscopicWindowInVr : public MicroscopicWindowTest {
protected:
    // Unlike the other fixtures, this one does not switch the mode, so its test has to open the
    // panel itself.
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        EnterAnatomy();
    }
};

} // namespace

TEST_F(MicroscopicWindowTest, PiecesOfAModelAreSelectedLikeParts) {
    EXPECT_FALSE(IsBodyShown());
    EXPECT_EQ(Shown(), Texts());
    Choose(Corpuscle);
    EXPECT_EQ(Shown(), Texts{Corpuscle});
    EXPECT_TRUE(Thumbnail(Corpuscle)._HoverBorder->Object().IsActive());

    const Rect window = AreaOnScreen(Window()._Window->Object());
    // Aims halfway between the window's right edge and the screen's at 1280, where the model is
    // free of the window. With an edge at 400, x would be 840.
    ClickAt({(window.Right() + 1280) / 2, 360});
    const std::string selected = PartToolsManager::s_SelectionController()->_SelectedPartId();
    // Which piece lies under the pointer is left open; only the part of the id that names the
    // model is compared.
    EXPECT_TRUE(selected.starts_with("MI12001")) << selected;
    EXPECT_TRUE(Tools().IsPanelActive());
    EXPECT_FALSE(Tools().PartTogglesHolder->IsActive());
    EXPECT_FALSE(DissectToggle());

    SwitchTo("Systems");
    EXPECT_TRUE(IsBodyShown());
    EXPECT_EQ(Shown(), Texts());
    EXPECT_FALSE(PartToolsManager::s_SelectionController()->AreAnyPartsSelected());
    EXPECT_FALSE(Tools().IsPanelActive());
}

TEST_F(MicroscopicWindowTest, AModelIsFoundAgainAsItWasLeft) {
    Choose(Brainstem);
    SelectionController::Select(LeftHalf);
    // The toggle acts on the selection: with the left half selected, it is the right one that
    // disappears. The selection therefore has to come first.
    DissectToggle()->SetIsOn(true);
    EXPECT_FALSE(Piece(RightHalf).IsActive());
    EXPECT_TRUE(Piece(LeftHalf).IsActive());
    const Quaternion turned = FromEuler({0, 40, 0});
    Holder().SetRotation(turned);
    CameraController::s_Instance()->SetCameraPosition({0.1f, 0, 2});
    RunFor(2);

    SwitchTo("Systems");
    Switch("Microscopic", true); // and away before it is there
    // Leaves while the model is still on its way. What was stored on the first departure has to
    // survive this interrupted return.
    Switch("Systems", true);
    SwitchTo("Microscopic");
    EXPECT_EQ(Shown(), Texts{Brainstem});
    EXPECT_TRUE(AlmostEqual(CameraController::s_Instance()->GetCurrentCameraPosition(), Vector3(0.1f, 0, 2)));
    // A quaternion and its negative are the same turn, hence the absolute value. The product is
    // the cosine of half the angle between the two, so 0.9999 allows a difference of about 1.6
    // degrees.
    EXPECT_GT(std::abs(glm::dot(Holder().Rotation(), turned)), 0.9999f);
    EXPECT_FALSE(Piece(RightHalf).IsActive());
    EXPECT_TRUE(DissectToggle()->IsOn());

    // Choosing another model, unlike leaving the mode, discards the state: the brainstem comes
    // back whole.
    Choose(Osteon);
    EXPECT_FALSE(DissectToggle());
    Choose(Brainstem);
    EXPECT_TRUE(Piece(RightHalf).IsActive());
    EXPECT_FALSE(DissectToggle()->IsOn());

    // A reset goes further and forgets the choice itself, so the mode starts without a model and
    // without a marked thumbnail.
    ClickReset();
    RunFor(2);
    EXPECT_TRUE(IsBodyShown());
    SwitchTo("Microscopic");
    EXPECT_EQ(Shown(), Texts());
    EXPECT_FALSE(Thumbnail(Brainstem)._HoverBorder->Object().IsActive());
}

TEST_F(MicroscopicWindowTest, OfQuickChoicesTheLastOneStands) {
    Thumbnail(Corpuscle)._Button->Click();
    // No frame runs between the two clicks, so the second choice comes while the first is still
    // pending.
    Thumbnail(Osteon)._Button->Click();
    RunFor(2);
    EXPECT_EQ(Shown(), Texts{Osteon});
    EXPECT_FALSE(IsLoading());

    Thumbnail(Brainstem)._Button->Click();
    // The choice is kept although its model must not appear among the systems; it is spawned on
    // the return to the mode.
    Switch("Systems", true);
    RunFor(2);
    EXPECT_EQ(Shown(), Texts());
    EXPECT_TRUE(IsBodyShown());
    EXPECT_FALSE(IsLoading());
    SwitchTo("Microscopic");
    EXPECT_EQ(Shown(), Texts{Brainstem});

    *Models()._RemoteAssetMicroscopic.Find(Corpuscle) = "nowhere";
    // The model's address was just replaced by one that leads nowhere. The failed load still
    // removes the brainstem and must end the loading display, now and when the mode is entered
    // again.
    Choose(Corpuscle);
    EXPECT_EQ(Shown(), Texts());
    EXPECT_FALSE(IsLoading());
    TakeErrors();
    SwitchTo("Systems");
    SwitchTo("Microscopic");
    EXPECT_FALSE(IsLoading());
}

TEST_F(MicroscopicWindowTest, OthersInTheRoomSeeTheSame) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Choose(Brainstem);
    SelectionController::Select(LeftHalf);
    DissectToggle()->SetIsOn(true);
    std::vector<int> keys;
    // The exchange empties the room's list while the loop walks over its old contents, so messages
    // sent later would start a new list.
    for (const auto& [key, values] : std::exchange(room.sent, {}))
        keys.push_back(key);
    // One message for each step above, in the same order: 400 carries the model, 900 the selection
    // and 7200 the dissection.
    EXPECT_EQ(keys, (std::vector{400, 900, 7200}));

    const auto receive = [&](int key, const NetValues& values) {
        room.OnReceived(key, values);
        RunFor(2);
    };
    receive(7200, {{"Status", false}});
    EXPECT_TRUE(Piece(RightHalf).IsActive());
    EXPECT_FALSE(DissectToggle()->IsOn());
    receive(900, {{"SelectItem", std::string(RightHalf)}});
    EXPECT_EQ(PartToolsManager::s_SelectionController()->_SelectedPartId(), RightHalf);
    receive(400, {{"MicroName", std::string(Osteon)}});
    EXPECT_EQ(Shown(), Texts{Osteon});
    // An id that no model has clears the holder instead of leaving the osteon there.
    receive(400, {{"MicroName", std::string("MI99")}});
    EXPECT_EQ(Shown(), Texts());
    EXPECT_FALSE(IsLoading());

    // Somebody who joins learns about the model before its mode.
    SwitchTo("Systems");
    receive(400, {{"MicroName", std::string(Brainstem)}});
    receive(7200, {{"Status", true}});
    // Outside the mode, the model and its dissection are only remembered. The message with the
    // mode, 41, makes both take effect.
    EXPECT_EQ(Shown(), Texts());
    receive(41, {{"Mode", std::string("Microscopic")}, {"Value", true}});
    EXPECT_EQ(Shown(), Texts{Brainstem});
    EXPECT_FALSE(Piece(RightHalf).IsActive());
}

TEST_F(MicroscopicWindowOnPhone, AModelFillsTheScreenAndIsNotCoveredByTheWindow) {
    const auto isSeen = [] {
        // No sight at all and a remaining sliver of at most 1 both count as unseen.
        const std::optional<Sight> sight = SightOf(Window()._Window->Object());
        return sight && sight->area.width > 1;
    };
    EXPECT_TRUE(isSeen());
    Choose(Corpuscle);
    EXPECT_FALSE(isSeen());
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    for (const auto& [id, piece] : Models()._SpawnedMicroscopicPartsObjects) {
        // Checks where each piece's origin falls on the screen, not its full extent.
        const float place = camera.WorldToScreen(piece->Transform().Position()).x;
        EXPECT_GT(place, 0) << id;
        EXPECT_LT(place, 390) << id;
    }
}

TEST_F(MicroscopicWindowInVr, ModelsAreOfferedUnderATitle) {
    Window().SetPanelActive(true, false);
    RunFor(1);
    EXPECT_TRUE(Thumbnail(Corpuscle).Object().IsActive());
    EXPECT_TRUE(Window()._TitlePosition->Parent()->Object().FindInChildren<Label>());
}
