/*
 * Tests the search in the anatomy module by typing, clicking and touching as a user would. Typed
 * text becomes rows; choosing a row selects a part, spawns a group or opens a region, and in a
 * room this is also sent to the others. Further tests cover how the list of results turns pale or
 * disappears, and which clicks then belong to the list, to other windows or to the model behind
 * it. A second fixture repeats the setup for touch, where a chosen result hides the list.
 */
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/parts/SearchPanel.h"
#include "anatomy_ui/parts/SearchUIManager.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/ModelPointer.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"

#include <algorithm>

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

/// The search in the anatomy module, under mouse and keys.
class SearchWindowTest : public BodyInterfaceTest {
protected:
    void SetUp() override { OpenBody(); }

    SearchPanel& Window() {
        return *CanvasUIReferencesHolder::s_Instance()->_SearchPanel->Object().Get<SearchPanel>();
    }
    InputField& Field() { return *Window().Object().FindInChildren<InputField>(); }
    float HeightOfResults() { return Window()._ScrollViewOfButtonsRectTransform->Height(); }
    std::vector<Handle<SearchRow>> Rows() {
        std::vector<Handle<SearchRow>> rows = Window().Object().FindAllInChildren<SearchRow>();
        // Sorted by their place in the results, so that the tests don't depend on the order in
        // which the rows are found as children.
        std::ranges::sort(rows, {}, [](const Handle<SearchRow>& row) { return row->index; });
        return rows;
    }
    Texts Names() {
        Texts names;
        for (const Handle<SearchRow>& row : Rows())
            names.push_back(row->_Name->Text());
        return names;
    }
    std::string Message() {
        const Label& message = *Window()._Message;
        // Yields an empty text when the label can't be seen, even if it still holds an older
        // message.
        return SightOf(message.Object()) ? message.Text() : "";
    }
    void Type(const std::string& text) {
        ClickOn(Field().Transform());
        PressKeys({Key::End});
        // Empties the field by keys, one Backspace per byte from the end. The new text is then fed
        // one char at a time, so it has to be plain ASCII: a letter of several bytes would be torn
        // apart.
        for (int left = int(Field().Text().size()); left > 0; --left)
            PressKeys({Key::Backspace});
        for (const char letter : text)
            Feed({.kind = InputEvent::Kind::Text, .text = std::string(1, letter)});
        Frame();
    }
    void Choose(const std::string& name) {
        for (const Handle<SearchRow>& row : Rows()) {
            // Takes the first row with exactly this name. Reaching the end fails the test, but
            // FAIL returns just from this helper.
            if (row->_Name->Text() == name)
                return ClickOn(row->Transform());
        }
        FAIL() << name;
    }
    static std::string Selected() { return PartToolsManager::s_SelectionController()->_SelectedPartId(); }
    static Handle<SceneObject> Part(const std::string& id) {
        return AnatomyDataManager::Instance()->SpawnedObject(id);
    }

    static constexpr const char* RightFemur = "N01710190";
};

TEST_F(SearchWindowTest, ListsWhatIsTyped) {
    const Texts femur{"Skeletal system", "Bones of the lower limb",      "Bones of the right lower limb",
                      "Right femur",     "Bones of the left lower limb", "Left femur"};
    // Two letters are too few to search, so the list stays empty at its lowest height of 20.
    Type("fe");
    EXPECT_EQ(Names(), Texts());
    EXPECT_EQ(HeightOfResults(), 20);
    // Capitals make no difference to what is found, and the slash isn't accepted into the field.
    Type("FEMUR/");
    EXPECT_EQ(Field().Text(), "FEMUR");
    EXPECT_EQ(Names(), femur);
    // Six results of 37 each make 222, which is still below the greatest height seen further down.
    EXPECT_EQ(HeightOfResults(), 6 * 37);
    // Keeps the parts and drops the system and groups above them, so two of the six rows remain.
    ClickOn(Window()._PartOnly->Transform());
    EXPECT_EQ(Names(), (Texts{"Right femur", "Left femur"}));
    ClickOn(*Field().Transform().Find("I0044")); // the last one used counts
    ClickOn(*Field().Transform().Find("I0044"));
    EXPECT_EQ(Names(), femur);
    Type("fe");
    // Using the other search doesn't lift the limit for short texts.
    ClickOn(Window()._DeepSearch->Transform());
    EXPECT_EQ(Names(), Texts());

    Type("left");
    EXPECT_EQ(Message(), "");
    // The height stops at 370, which is ten rows of 37, however many results there are.
    EXPECT_EQ(HeightOfResults(), 370);
    // Rows exist just around the part of the list in view. After scrolling to the end the last row
    // therefore has an index above 100, though few rows exist.
    EXPECT_LT(Rows().size(), 15u) << "of some hundred";
    Window()._List->Object().Get<ScrollView>()->SetPosition({0, 0});
    Frame();
    EXPECT_GT(Rows().back()->index, 100);
    ClickOn(*Field().Transform().Find("I0116"));
    EXPECT_EQ(Field().Text(), "");
    EXPECT_EQ(Names(), Texts());
    EXPECT_EQ(Message(), "");
}

TEST_F(SearchWindowTest, WhatWasFoundIsBackWithTheWindow) {
    Type("femur");
    const Texts found = Names();
    ASSERT_FALSE(found.empty());
    // Each of these modes takes the place of the systems and their search. Text and results both
    // have to be there on return.
    for (const char* function : {"Regional", "Topographic", "Microscopic", "Actions", "Diagram"}) {
        SwitchTo(function);
        SwitchTo("Systems");
        EXPECT_EQ(Names(), found) << function;
        EXPECT_EQ(Field().Text(), "femur");
    }
    ClickOn((*Menu()._LeftPanelButtons.Find("Reset"))->Transform());
    EXPECT_TRUE(WaitUntil([] { return !IsLoading(); }));
    EXPECT_EQ(Field().Text(), "") << "a reset empties it";
    // Leaving and returning once more shows that the reset has also emptied what would be
    // restored.
    SwitchTo("Regional");
    SwitchTo("Systems");
    EXPECT_EQ(Names(), Texts());
    EXPECT_EQ(Message(), "");
}

TEST_F(SearchWindowTest, SaysWhereElseAThingIsAndLeadsThere) {
    // The words may come in another order or be cut short: "greater troch" finds both sides, and
    // "left" narrows it to one. The advice to use one word is given for several words; for the
    // single word "arms" it would make no sense.
    const struct {
        const char* text;
        Texts places;
        const char* message;
    } cases[] = {
        {"greater troch",
         {"Greater trochanter: Right femur › Landmarks", "Greater trochanter: Left femur › Landmarks"},
         ""},
        {"left trochanter greater", {"Greater trochanter: Left femur › Landmarks"}, ""},
        {"right deep flexors", {"Deep flexors, right: Regional › Muscular"}, ""},
        {"forearm muscles",
         {"Forearm, front, left: Regional › Muscular", "Forearm, front, right: Regional › Muscular",
          "Forearm, back, left: Regional › Muscular", "Forearm, back, right: Regional › Muscular"},
         ""},
        {"deltoid arm", {}, "Nothing found. One word of the name is enough."},
        {"arms", {}, "Nothing found"},
    };
    for (const auto& [text, places, message] : cases) {
        Type(text);
        EXPECT_EQ(Names(), places) << text;
        EXPECT_EQ(Message(), message) << text;
    }
    Type("greater troch");
    Choose("Greater trochanter: Right femur › Landmarks");
    // A landmark has no model of its own here, so choosing it selects the bone it lies on.
    EXPECT_TRUE(WaitUntil([] { return Selected() == RightFemur; }));
    Type("right deep flexors");
    Choose("Deep flexors, right: Regional › Muscular");
    EXPECT_TRUE(
        WaitUntil([] { return RegionalManager::Instance()->_CurrentTextAssetName == "03FlexorsDeepRight"; }));
}

TEST_F(SearchWindowTest, ItsKeysStayWithIt) {
    // Selected beforehand, so that Delete would have a part to hide if the key reached the model.
    SelectionController::Select(RightFemur);
    Type("femur");
    for (const Key key : {Key::Home, Key::Delete, Key::Control})
        PressKeys({key});
    // Home goes to the start and Delete takes the "f" away. This shows that the keys really
    // arrived in the field.
    EXPECT_EQ(Field().Text(), "emur");
    EXPECT_TRUE(Part(RightFemur)->IsActive());
    EXPECT_FALSE(SelectionController::s_MultiSelectionEnabled());
}

TEST_F(SearchWindowTest, APartComesFromTheEyesToItsPlace) {
    const Handle<SystemsManager> systems = SystemsManager::Instance();
    // Looks the part up on each call, since it is despawned and spawned again during the test. Its
    // home has to be read before the system is switched off.
    const auto place = [] { return Part(RightFemur)->Transform().LocalPosition(); };
    const Vector3 home = place();
    systems->EnableSystem(false, "S01");
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Type("fem");
    Choose("Right femur");
    ASSERT_TRUE(Part(RightFemur));
    EXPECT_EQ(Selected(), RightFemur);
    const Vector3 camera = CameraController::s_Instance()->GetCurrentCameraPosition();
    // The part starts half a unit from the camera and then moves to its place. Its state already
    // holds the final position, so a scene saved on the way wouldn't keep it in mid-air.
    EXPECT_NEAR(glm::distance(Part(RightFemur)->Transform().Position(), camera), 0.5f, 0.001f);
    EXPECT_EQ(AnatomyDataManager::Instance()->GetPartState(RightFemur)->_PartStateData()->_LocalPositon, home)
        << "as a saved scene would have it";
    // Keeps the last message with this key. The pointer stays null if none was sent, which the
    // ASSERT catches before it is used.
    const NetValues* sent = nullptr;
    for (const auto& [key, values] : room.sent) {
        if (key == 1300)
            sent = &values;
    }
    ASSERT_TRUE(sent);
    // The id is sent without its leading "N", and the receiving side in the next test takes it in
    // the same form.
    EXPECT_EQ(*AllStateactions::Find<std::string>(*sent, "SearchPartID"), "01710190");
    EXPECT_TRUE(*AllStateactions::Find<bool>(*sent, "IsPart"));
    RunFor(2);
    EXPECT_EQ(place(), home);

    const auto isMarked = [] { return Part(RightFemur)->Get<MeshRenderer>()->Float("_EnableHover") == 1; };
    // The rows of "fem" are still listed. The femur is already in place, so it is marked for a
    // while instead of moving in again like a new part.
    Choose("Bones of the right lower limb");
    RunFor(0.5f);
    EXPECT_EQ(place(), home);
    EXPECT_GT(AnatomyDataManager::Instance()->_SpawnedParts.Size(), 20u);
    EXPECT_TRUE(isMarked()) << "it was there before";
    RunFor(2);
    EXPECT_FALSE(isMarked());
}

TEST_F(SearchWindowTest, OthersInTheRoomFollow) {
    SystemsManager::Instance()->EnableSystem(false, "S01");
    FakeRoom& room = FakeRoom::EnterAsMaster();
    // Delivers a choice as if another member had made it, and checks that the loading display has
    // gone again even when the id leads nowhere.
    const auto receive = [&](const std::string& id, bool isPart) {
        room.OnReceived(1300, {{"SearchPartID", id}, {"IsPart", isPart}});
        RunFor(0.5f);
        EXPECT_FALSE(LoadingUIManager::Instance()->Object().IsActive()) << id;
    };
    receive("99999999", true);
    receive("99999999", false);
    EXPECT_TRUE(AnatomyDataManager::Instance()->_SpawnedParts.IsEmpty());
    receive("01710190", true);
    EXPECT_EQ(Selected(), RightFemur);
    // Following a choice must not send it on, or members would keep answering each other.
    EXPECT_TRUE(room.sent.empty());
}

TEST_F(SearchWindowTest, WhatIsPaleLeavesOtherWindowsAlone) {
    runtime->Screen().SetResolution({960, 1040}, false); // half a screen
    RunFor(1);
    Switch("Tools", true);
    RunFor(1);
    Type("femur");
    runtime->Single<Tools::ToolsUIManager>()->GetUITool(ToolsIds::Share)->ToggleTool(true);
    const PanelBase& share = *CanvasUIReferencesHolder::s_Instance()->_ShareToolPanel;
    // The list turns pale once neither the keyboard nor the pointer is with it, so the focus is
    // taken away and the pointer moved into a corner.
    runtime->Pointing().Focus(nullptr);
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = {10, 10}});
    RunFor(2);
    const Engine::Transform& close = *share.Transform().Find("Header/I0120");
    const Rect found = AreaOnScreen(Window()._Found->Object());
    AnchoredRect& place = *AsRect(&share.Transform()); // its user has dragged it there
    // Moves the window so that its close button lies 100 pixels left of the middle of the list.
    // The distance is measured on the screen, while the anchored position is in canvas units,
    // hence the division: at a scale of 2, 100 pixels are 50 units.
    place.SetAnchoredPosition(place.AnchoredPosition() +
                              (found.Center() - Vector2(100, 0) - AreaOnScreen(close.Object()).Center()) /
                                  Canvas::Of(place)->Scale());
    RunFor(1);
    ASSERT_TRUE(found.Contains(AreaOnScreen(close.Object()).Center()));
    // A pale list gives way to a window lying over it, so the click below reaches the close
    // button. Once the window is closed the list is seen again.
    EXPECT_FALSE(SightOf(Window()._Found->Object()));
    ClickOn(close);
    EXPECT_FALSE(share.IsPanelActive());
    RunFor(1);
    EXPECT_TRUE(SightOf(Window()._Found->Object()));
}

TEST_F(SearchWindowTest, WhatIsSeenThroughThePaleListCanBeClicked) {
    const GroupFade& list = *Window()._Found->Object().Get<GroupFade>();
    const auto hover = [this](const Vector2& place) {
        Feed({.kind = InputEvent::Kind::PointerMoved, .position = place});
        RunFor(1);
    };
    const auto findInList = [this](bool isBeforeModel) {
        constexpr float Step = 8;
        const Rect area = AreaOnScreen(Window()._Found->Object());
        // Walks over the list in steps of 8, from a margin inside its edges, and returns the first
        // point where the model is behind it or isn't, as asked. Vector2(0) means that there was
        // none.
        for (float y = area.y + Step; y < area.Top() - Step; y += Step) {
            for (float x = area.x + Step; x < area.Right() - Step; x += Step) {
                if (ModelPointer(Vector2(x, y)).Hit().has_value() == isBeforeModel)
                    return Vector2(x, y);
            }
        }
        return Vector2(0);
    };
    SystemsManager::Instance()->EnableSystem(true, "S02");
    RunFor(1);
    ClickOn(Window()._CameraFocus->Transform());
    Type("cruciate");
    Choose("Right posterior cruciate ligament");
    RunFor(5);
    const std::string chosen = Selected();
    const Vector2 beside(600, 10);
    hover(beside);
    ASSERT_NEAR(list.Alpha(), 0.2f, 0.01f) << "it is pale";

    // Where nothing lies behind the list, the pointer brings it back to full strength.
    hover(findInList(false));
    EXPECT_EQ(list.Alpha(), 1);
    hover(beside);
    const Vector2 onModel = findInList(true);
    ASSERT_NE(onModel, Vector2(0));
    hover(onModel);
    EXPECT_LT(list.Alpha(), 0.5f);
    // Read before the click, as the click may change what is there.
    const std::string seen = ModelPointer(onModel).Hit()->collider->Object().Name();
    ClickAt(onModel);
    EXPECT_NE(Selected(), chosen);
    // The name of a collider begins with the id of its part and an underscore, so "N01710190"
    // would fit "N01710190_" and what follows. The click has to select the part that was seen at
    // this point.
    EXPECT_TRUE(seen.starts_with(Selected() + "_")) << Selected() << " instead of " << seen;
}

/// On a tablet.
class SearchByFingerTest : public SearchWindowTest {
protected:
    // Takes the place of the other SetUp and doesn't call it, so the body is opened once, with the
    // options for touch.
    void SetUp() override { OpenBody({.product = ProductType::ios, .service = "none"}); }
};

TEST_F(SearchByFingerTest, ResultsGoWhenOneIsChosenAndComeBackWithTheField) {
    constexpr const char* LeftFemur = "N01720190";
    const auto areSeen = [this] { return SightOf(Window()._Found->Object()).has_value(); };
    Type("femur");
    ASSERT_TRUE(areSeen());
    Choose("Right femur");
    RunFor(5);
    ASSERT_EQ(Selected(), RightFemur);
    EXPECT_FALSE(areSeen()) << "a finger can't hover to read what is pale";
    // The row still exists, so Choose finds it and taps its place, but the tap must not count
    // while the list can't be seen.
    Choose("Left femur");
    RunFor(3);
    EXPECT_NE(Selected(), LeftFemur) << "it isn't there to be tapped";

    // Tapping the field is the way to bring the results back, with the text still in it.
    ClickOn(Field().Transform());
    RunFor(1);
    ASSERT_TRUE(areSeen());
    Choose("Left femur");
    RunFor(3);
    EXPECT_EQ(Selected(), LeftFemur);
}

TEST_F(SearchByFingerTest, WhoTurnsTheModelDoesNotBringThemBack) {
    Type("femur");
    Choose("Right femur");
    RunFor(5);
    const GroupFade& found = *Window()._Found->Object().Get<GroupFade>();
    ASSERT_EQ(found.Alpha(), 0);
    const Vector2 row = AreaOnScreen(Rows().front()->Object()).Center();
    // The finger goes down 300 to the left of the row, moves onto it and is lifted there. Passing
    // over the hidden list, or ending on it, must not make it appear.
    const std::pair<InputEvent::Kind, Vector2> steps[] = {
        {InputEvent::Kind::TouchDown, row - Vector2(300, 0)},
        {InputEvent::Kind::TouchMoved, row - Vector2(250, 0)},
        {InputEvent::Kind::TouchMoved, row},
        {InputEvent::Kind::TouchUp, row}};
    for (const auto& [kind, place] : steps) {
        Feed({.kind = kind, .position = place});
        Frame();
    }
    RunFor(1);
    EXPECT_EQ(found.Alpha(), 0);
}
