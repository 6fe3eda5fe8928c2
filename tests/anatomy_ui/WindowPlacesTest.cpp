/*
 * Opens the anatomy interface at several screen sizes, drives it with switches, clicks, selections
 * and messages of a simulated room, and compares where its windows stand before and after. The
 * base fixture holds the shared helpers, and the derived ones mainly choose a screen. Tests on
 * tablets find the body already opened by SetUp, while those on the other screens call OpenBody
 * first and so choose its options. Windows settle over several frames, so most actions are
 * followed by RunFor before an area is read. Limits are in pixels of the screen, with y rising
 * from its lower edge.
 */
#include "anatomy/AnatomyModule.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/SearchPanel.h"
#include "anatomy_ui/views/RegionalPanel.h"
#include "core/Session.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Sight.h"
#include "engine/ui/Toggle.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/selection/FoundParts.h"
#include "interaction/selection/ISelectable.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "tools/ScreenNoteManager.h"
#include "tools/notes/ScreenNote.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/menu/MenuUIController.h"
#include "ui/widgets/SlidingArrow.h"

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

/// Windows of the anatomy module that are open together.
class WindowPlacesTest : public BodyInterfaceTest {
protected:
    // Derived fixtures hand over a size and mostly keep 96 dots per inch; the tablets pass 132
    // instead. Drawing is turned off, as these tests read rectangles and visibility rather than
    // pixels.
    explicit WindowPlacesTest(const Vector2& screen = {1280, 720}, float dotsPerInch = 96)
        : BodyInterfaceTest({.size = screen, .dotsPerInch = dotsPerInch, .drawing = false}) {}

    static const CanvasUIReferencesHolder& Windows() { return *CanvasUIReferencesHolder::s_Instance(); }
    static Rect AreaOf(const std::string& path) { return AreaOnScreen(Find<AnchoredRect>(path).Object()); }
    // Asks only whether SightOf has a value and drops what that value holds, so a true result
    // doesn't say how much of the window can be seen. AreaOf has to be compared for that.
    static bool IsSeen(const std::string& path) { return bool(SightOf(Find<AnchoredRect>(path).Object())); }
    // Windows may touch or overlap by a thin strip: the smaller side of the common area has to be
    // below 4 pixels. A strip of 200 by 3 passes, while a common corner of 4 by 4 fails. As it is
    // an EXPECT, the test goes on and can report further pairs.
    static void ExpectApart(const std::string& one, const std::string& other) {
        const Rect common = AreaOf(one).Intersection(AreaOf(other));
        EXPECT_LT(std::min(common.width, common.height), 4) << one << " and " << other;
    }
    /// With its members and the chat open.
    FakeRoom& JoinClass() {
        // The room must be on offer before it can be joined, and the service has to answer before
        // pupils can come into it. The result of the wait isn't looked at here, so tests that
        // depend on the workspace assert once more that it is no longer awaited.
        FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Hand")});
        NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
        room.Answer();
        for (const char* pupil : {"Ben", "Eva"})
            room.Come({pupil, pupil});
        WaitUntil([] { return !NetworkManager::Instance()->IsAwaitingWorkspace(); });
        // The toggle is on while its window is folded, so turning it off opens the window. The
        // same holds wherever Minimize is set or read in the tests below.
        for (const char* window : {"Members", "Chat"})
            Find<Toggle>(window + std::string("/Header/Minimize")).SetIsOn(false);
        return room;
    }
    UITool& Tool(ToolsIds id) { return *runtime->Single<ToolsUIManager>()->GetUITool(id); }
    /// By a tap.
    static void AskAgainFor(const std::string& part) {
        // In spite of its name, OnDeselect(false) is the call by which these tests ask for a
        // part's window again: it is expected to be seen afterwards even beside the tools. The
        // part has to be spawned already, since the result is used unchecked.
        AnatomyDataManager::Instance()->SpawnedObject(part)->Get<ISelectable>()->OnDeselect(false);
    }
    static void SelectFemur() { SelectionController::Select("N01710190"); }
    // Finds a switch by the words beside it, as these toggles are known to the tests by their
    // labels. Toggles without a label are passed over, and the first exact match wins. Without a
    // match the handle is null, and callers use it at once, so the part's window must be there and
    // the text must agree to the letter.
    static Handle<Toggle> InPart(const std::string& text) {
        for (const Handle<Toggle>& toggle :
             Find<AnchoredRect>("PartTools").Object().FindAllInChildren<Toggle>()) {
            const Handle<Label> label = toggle->Object().FindInChildren<Label>();
            if (label && label->Text() == text)
                return toggle;
        }
        return nullptr;
    }
    // Sets the state directly, without any click. Tests in which the user's tap matters call
    // ClickOn with the result of InPart instead.
    static void TurnOnInPart(const std::string& text, bool isOn = true) { InPart(text)->SetIsOn(isOn); }
    // Types a text into the search and clicks the row whose label equals the part's full name.
    // Several rows may match the text: "meniscus" is typed, yet only "Right medial meniscus" is
    // taken. The second of waiting lets the rows appear before they are read. FAIL leaves just
    // this helper, so the calling test runs on and is likely to report follow-up failures as well.
    void LookUp(const std::string& text, const std::string& part) {
        InputField& field = *Find<AnchoredRect>("Systems/Search").Object().FindInChildren<InputField>();
        ClickOn(field.Transform());
        field.SetText(text);
        RunFor(1);
        for (const Handle<Button>& row :
             Find<AnchoredRect>("Systems/Search/Found").Object().FindAllInChildren<Button>()) {
            const Handle<Label> label = row->Object().FindInChildren<Label>();
            if (label && label->Text() == part)
                return ClickOn(row->Transform());
        }
        FAIL() << part;
    }
    FakeRoom& CreateRoom() {
        // Nobody else is in this room at first. Tests that need a longer list of members call Come
        // on the service returned here. Both windows are opened and given two seconds to settle,
        // so a caller can measure them right away.
        FakeRoom& service = FakeRoom::Reach();
        NetworkManager::Instance()->CreateRoom({}, "");
        service.Answer();
        for (const char* window : {"Members", "Chat"})
            Find<Toggle>(window + std::string("/Header/Minimize")).SetIsOn(false);
        RunFor(2);
        return service;
    }
    /// Of a whole body, on the screen.
    static Rect Body(float halfWidth, float from, float to) {
        // The arguments are fractions of the screen's height, so the same numbers fit any screen.
        // The strip is centred on the projection of the world's origin. At a height of 768, a half
        // width of 0.2 gives 153.6 pixels to either side, and from 0 to 1 covers the full height.
        const Handle<Camera> camera = Session::Current().PlayerCamera();
        const float middle = camera->WorldToScreen(Vector3(0)).x;
        const float height = Runtime::Current().Screen().Size().y;
        return {middle - halfWidth * height, from * height, 2 * halfWidth * height, (to - from) * height};
    }
};

/// As its user holds it.
class TabletPlacesTest : public WindowPlacesTest {
protected:
    explicit TabletPlacesTest(const Vector2& screen = {1024, 768}) : WindowPlacesTest(screen, 132) {}
    // The body is opened here as the iOS product with no service, so tests of this fixture and of
    // those derived from it start with the interface in place and don't open it themselves.
    void SetUp() override { OpenBody({.product = ProductType::ios, .service = "none"}); }
};

TEST_F(TabletPlacesTest, TheChatStaysWhileOneTypesWhateverOthersOpen) {
    CreateRoom();
    const auto open = [this](const char* function) {
        AnatomyModule::Instance()->FunctionsListener(function, true);
        RunFor(2);
    };
    const Rect before = AreaOf("Chat");
    open("Topographic");
    EXPECT_NE(AreaOf("Chat"), before) << "the regions need its place";
    // Going back to the systems has to restore the chat's rectangle exactly. This also proves that
    // "before" is the right measure for the second half, in which the same regions open again but
    // the chat has the focus.
    open("Systems");
    ASSERT_EQ(AreaOf("Chat"), before);
    // Focus in the message field is the one difference from the first attempt: now the regions may
    // not push the chat away, neither when they open nor after text has arrived.
    runtime->Pointing().Focus(Find<InputField>("Chat/Footer/Message").Object());
    open("Topographic");
    EXPECT_EQ(AreaOf("Chat"), before);
    Feed({.kind = InputEvent::Kind::Text, .text = "Yes"});
    RunFor(1);
    EXPECT_EQ(AreaOf("Chat"), before);
    // Enter sends the message, so the chat is no longer held in place and yields to the regions
    // that have been open all the while.
    Feed({.kind = InputEvent::Kind::KeyDown, .key = Key::Enter});
    RunFor(1);
    EXPECT_NE(AreaOf("Chat"), before) << "it is sent";
}

TEST_F(TabletPlacesTest, TheSearchComesToRestBesideToolsAndWindowsOfARoom) {
    CreateRoom();
    SwitchTo("Tools");
    // The rounds build on each other: Members stays folded when the chat is folded in the second
    // one.
    for (const char* folded : {"Members", "Chat"}) {
        SelectFemur();
        RunFor(2);
        Find<Toggle>(folded + std::string("/Header/Minimize")).SetIsOn(true);
        RunFor(2);
        Press("PartTools/Names/Buttons/I0120");
        RunFor(3);
        // Either answer is fine, seen or not. What counts is that it no longer changes in the next
        // 64 frames, which would show as flicker when search and windows keep making room for each
        // other in turn.
        const bool isSearchSeen = IsSeen("Systems/Search");
        for (int frame = 0; frame < 64; ++frame) {
            Frame();
            ASSERT_EQ(IsSeen("Systems/Search"), isSearchSeen) << folded;
        }
    }
}

TEST_F(TabletPlacesTest, TheChatStaysOpenWhenTheWindowOfAPartCloses) {
    SwitchTo("Regional");
    CreateRoom();
    Find<Toggle>("Members/Header/Minimize").SetIsOn(true);
    RunFor(2);
    // A region is opened before the chat is measured, so the rectangle to compare with is the one
    // beside that region and not the one beside the whole body.
    RegionalManager::Instance()->RegionalsListener("03Chest", false);
    RunFor(3);
    const Toggle& isFolded = Find<Toggle>("Chat/Header/Minimize");
    ASSERT_FALSE(isFolded.IsOn());
    const Rect before = AreaOf("Chat");
    // Two parts in a row, since a window that returns slightly displaced after the first closing
    // would drift further with the second. Both are compared with the rectangle from before the
    // loop.
    for (const char* part : {"N03320010", "N01610030"}) {
        SelectionController::Select(part);
        RunFor(3);
        ClickOn(Find<AnchoredRect>("PartTools/Names/Buttons/I0120"));
        RunFor(3);
        EXPECT_FALSE(isFolded.IsOn()) << part;
        EXPECT_EQ(AreaOf("Chat"), before) << part;
    }
}

TEST_F(TabletPlacesTest, TheWindowOfAPartFadesWhereItStands) {
    CreateRoom();
    SwitchTo("Tools");
    SelectFemur();
    RunFor(2);
    const Rect before = AreaOf("PartTools");
    Find<Button>("PartTools/Names/Buttons/I0120").Click();
    // One frame passes before the first look, so that the click can take effect. The window is
    // then measured in each frame in which it is still seen, and the loop ends once it has faded.
    // Its left and upper edges may not move by more than a pixel meanwhile.
    for (Frame(); IsSeen("PartTools"); Frame()) {
        const Rect now = AreaOf("PartTools");
        ASSERT_NEAR(now.x, before.x, 1);
        ASSERT_NEAR(now.Top(), before.Top(), 1);
    }
}

class PupilsTabletPlacesTest : public TabletPlacesTest {
protected:
    PupilsTabletPlacesTest() : TabletPlacesTest({1180, 820}) {}
};

TEST_F(PupilsTabletPlacesTest, AListThatTheTeacherOpensIsReadBesideMembersAndChat) {
    Find<AnchoredRect>("Systems").Object().FindInChildren<SlidingArrow>()->ShowWindow(false);
    FakeRoom& room = JoinClass();
    ASSERT_FALSE(NetworkManager::Instance()->IsAwaitingWorkspace());
    room.GiveRights();
    RunFor(2);
    const Rect members = AreaOf("Members"), chat = AreaOf("Chat");
    // Plays the part of the teacher's device: the values are packed under the names that the
    // action gives them and delivered with its key, as if they came from the room. Selection goes
    // first below, because the mode that follows refers to the same part.
    const auto hear = [&](const auto& action, const auto&... values) {
        room.OnReceived(action.Key(), action.Named(values...));
        RunFor(2);
    };
    const std::string femur = "N01710190";
    hear(RoomActions::Select, femur, std::nullopt);
    hear(RoomActions::FeatureMode, true, std::string("Attachments"), femur);
    ASSERT_TRUE(IsSeen("PartTools"));
    const auto panel = Find<AnchoredRect>("PartTools").Object().FindInChildren<PartToolsPanel>();
    // Keeping Members and Chat in place would be easy with a list squeezed to nothing, so the
    // visible part of the list has to be higher than 300 pixels as well.
    EXPECT_GT(panel->PartScrollViewHolder->Height(), 300);
    EXPECT_EQ(AreaOf("Members"), members);
    EXPECT_EQ(AreaOf("Chat"), chat);
}

TEST_F(PupilsTabletPlacesTest, AfterAViewTheBodyStandsBetweenToolsAndChatAsBefore) {
    Find<AnchoredRect>("Systems").Object().FindInChildren<SlidingArrow>()->ShowWindow(false);
    FakeRoom& room = JoinClass();
    ASSERT_FALSE(NetworkManager::Instance()->IsAwaitingWorkspace());
    room.GiveRights();
    Find<Toggle>("Members/Header/Minimize").SetIsOn(true);
    SwitchTo("Tools");
    const auto hear = [&](const auto& action, const auto&... values) {
        room.OnReceived(action.Key(), action.Named(values...));
        RunFor(3);
    };
    // The origin's place on the screen tells how far the view has moved the body sideways. It is
    // read before the region and again after the reset, and the two may differ by a pixel at most.
    const auto middle = [] { return Session::Current().PlayerCamera()->WorldToScreen(Vector3(0)).x; };
    const float before = middle();
    hear(RoomActions::Regional, std::string("01Jaw"), std::string(), false);
    hear(RoomActions::Reset, true);
    EXPECT_NEAR(middle(), before, 1);
    hear(RoomActions::Select, std::string("N01710190"), std::nullopt);
    EXPECT_TRUE(IsSeen("PartTools"));
}

// The default tablet turned on end: 768 by 1024 instead of 1024 by 768, so windows have far less
// width to share.
class UprightTabletPlacesTest : public TabletPlacesTest {
protected:
    UprightTabletPlacesTest() : TabletPlacesTest({768, 1024}) {}
};

TEST_F(UprightTabletPlacesTest, TheRegionsStayAwayUntilTheToolsAreClosed) {
    SwitchTo("Topographic");
    const PanelBase& regions = *Windows()._TopographicPanel;
    EXPECT_TRUE(regions.IsPanelActive());
    Switch("Tools", true);
    EXPECT_FALSE(regions.IsPanelActive());
    UITool& paint = Tool(ToolsIds::Paint);
    // A tool and its settings come and go while the tools stay open. That changes the space taken,
    // yet it must not be read as the tools having left, which alone brings the regions back.
    paint.ToggleTool(true);
    paint.ToggleSettings(true);
    RunFor(1);
    paint.ToggleSettings(false);
    paint.ToggleTool(false);
    RunFor(1);
    EXPECT_FALSE(regions.IsPanelActive()) << "the tools still stand there";
    Switch("Tools", false);
    EXPECT_TRUE(regions.IsPanelActive());
}

TEST_F(UprightTabletPlacesTest, AListMakesRoomForTheWindowOfAPart) {
    SwitchTo("Regional");
    SelectFemur();
    RunFor(2);
    // The list gives way rather than the window of the part: it is out of sight while the part is
    // open, and has to return by itself once that window is closed with the button pressed below.
    ExpectApart("PartTools", "Regional/Window/Views");
    EXPECT_FALSE(IsSeen("Regional/Window"));
    Press("PartTools/Names/Buttons/I0120");
    RunFor(2);
    EXPECT_TRUE(IsSeen("Regional/Window"));
}

TEST_F(UprightTabletPlacesTest, TheWindowOfAPartStaysWhereItIsWhenItsListsOpen) {
    SelectFemur();
    RunFor(2);
    const Rect before = AreaOf("PartTools");
    Find<Toggle>("PartTools/Maps/MapMode").SetIsOn(true);
    RunFor(2);
    const Rect now = AreaOf("PartTools");
    // The window becomes more than half as high again, but its upper left corner has to be exactly
    // where it was, so all growth goes downwards. From 200 pixels, for instance, it must pass 300.
    EXPECT_GT(now.height, 1.5f * before.height);
    EXPECT_EQ(Vector2(now.x, now.Top()), Vector2(before.x, before.Top()));
}

TEST_F(UprightTabletPlacesTest, TheWindowOfAFoundPartLeavesTheSystemsFreeBelowTheFinger) {
    LookUp("meniscus", "Right medial meniscus");
    RunFor(3);
    ASSERT_TRUE(IsSeen("PartTools"));
    ASSERT_TRUE(IsSeen("Systems"));
    ExpectApart("PartTools", "Systems");
}

TEST_F(UprightTabletPlacesTest, TheWindowOfAPartStandsStillWhenOneLeavesTheSearch) {
    LookUp("supraspin", "Right supraspinatus muscle");
    RunFor(3);
    const Rect first = AreaOf("PartTools");
    ClickOn(Find<Button>("Systems/Search/InputField/I0116").Transform());
    LookUp("scaphoid", "Right scaphoid bone");
    RunFor(4);
    const Rect before = AreaOf("PartTools");
    // This makes sure that the case is the intended one: the second search must have pushed the
    // window over 100 pixels to the left. Only then does it mean anything that a click inside the
    // window, which takes the user out of the search, leaves it there.
    ASSERT_LT(before.Right(), first.Right() - 100) << "the systems needed its place";
    const Handle<Toggle> fade = InPart("Fade");
    ClickOn(fade->Transform());
    EXPECT_TRUE(fade->IsOn());
    RunFor(2);
    EXPECT_EQ(AreaOf("PartTools"), before);
    EXPECT_TRUE(IsSeen("Systems/Search"));
}

class LargeUprightTabletPlacesTest : public TabletPlacesTest {
protected:
    LargeUprightTabletPlacesTest() : TabletPlacesTest({820, 1180}) {}

    /// Of the selected part, on the screen, and how large a metre is there.
    static Vector3 Selected() {
        // x and y are the projected centre of the part's bounds. z is the difference in height on
        // the screen between that centre and a point one metre above it: with the two at 500 and
        // 900, a metre is 400 pixels. A part must be selected and spawned. Comparing two results
        // as whole vectors therefore checks place and scale together.
        const Camera& camera = *Session::Current().PlayerCamera();
        const std::string id = PartToolsManager::s_SelectionController()->_SelectedPartId();
        const Vector3 middle = BoundsOf(*AnatomyDataManager::Instance()->SpawnedObject(id)).Center();
        const Vector3 place = camera.WorldToScreen(middle);
        return {Vector2(place), camera.WorldToScreen(middle + Vector3(0, 1, 0)).y - place.y};
    }
};

TEST_F(LargeUprightTabletPlacesTest, AFoundMuscleStaysNearWhereItWasWhenOneReadsAboutIt) {
    const std::pair<const char*, const char*> muscles[] = {{"gluteus maximus", "Left gluteus maximus muscle"},
                                                           {"latissimus", "Left latissimus dorsi muscle"},
                                                           {"rectus femoris", "Left rectus femoris muscle"}};
    for (const auto& [text, muscle] : muscles) {
        LookUp(text, muscle);
        RunFor(3);
        const Vector3 before = Selected();
        ClickOn(InPart("Definition")->Transform());
        RunFor(3);
        const Vector3 now = Selected();
        // The view may adapt to the longer window, but within limits: the muscle's centre moves
        // less than 120 pixels, and a metre keeps more than 78 percent of its size, so 400 pixels
        // may shrink to no less than 312.
        EXPECT_LT(glm::distance(Vector2(now), Vector2(before)), 120) << muscle;
        EXPECT_GT(now.z, 0.78f * before.z) << muscle;
    }
}

TEST_F(LargeUprightTabletPlacesTest, TheWindowOfAPartLeavesBothArmsFree) {
    SelectFemur();
    RunFor(2);
    EXPECT_GT(ModelInSight::Measure()->free, 0.995f);
    const Vector3 before = Selected();
    ClickOn(InPart("Definition")->Transform());
    RunFor(2);
    EXPECT_LT(glm::distance(Vector2(Selected()), Vector2(before)), 2);
}

TEST_F(LargeUprightTabletPlacesTest, TheWindowOfAPartGivesItsPlaceToTheToolsAndComesBackWithThePicture) {
    SelectFemur();
    RunFor(2);
    // Nothing is switched off between the rounds, so they add up: the last one zooms with
    // landmarks and isolation still on. The empty step is the plain window, for which nothing is
    // clicked.
    for (const char* step : {"", "Landmarks", "Isolate", "near"}) {
        // The conversion to a string makes this compare characters; two plain literals would be
        // compared by address.
        if (step == std::string("near"))
            ZoomController::Current()->ZoomListener({0, 0, -10});
        else if (*step)
            ClickOn(InPart(step)->Transform());
        RunFor(3);
        const Rect window = AreaOf("PartTools");
        const Vector3 before = Selected();
        Switch("Tools", true);
        RunFor(3);
        EXPECT_FALSE(IsSeen("PartTools")) << step;
        EXPECT_GT(Selected().z, 0.85f * before.z) << step;
        Switch("Tools", false);
        RunFor(3);
        EXPECT_LT(glm::distance(AreaOf("PartTools").Center(), window.Center()), 1) << step;
        // The metre's size is the third coordinate here, so this demands that the picture returns
        // in scale as well as in place, after it was allowed to shrink by up to 15 percent beside
        // the tools.
        EXPECT_LT(glm::distance(Selected(), before), 3) << step;
    }
    Switch("Tools", true);
    RunFor(2);
    // With the tools open the window has given up its place, as the rounds above have shown. An
    // explicit request by the user outweighs that, so it has to appear beside them.
    AnatomyDataManager::Instance()
        ->SpawnedObject("N01710190")
        ->Get<ISelectable>()
        ->OnDeselect(false); // a tap
    RunFor(2);
    EXPECT_TRUE(IsSeen("PartTools")) << "asked for";
}

TEST_F(LargeUprightTabletPlacesTest, TheBodyStaysAsLargeAsThereIsRoomWhenOneTapsABoneBesideTheTools) {
    // The tools open once beside a selected femur and once with nothing selected, as the view may
    // have been fitted differently in the two cases. The size to compare with is taken before they
    // open.
    for (const bool hasSelected : {true, false}) {
        SelectFemur();
        RunFor(3);
        const float alone = Selected().z;
        if (!hasSelected)
            PartToolsManager::s_SelectionController()->DeselectSelectedPart();
        Switch("Tools", true);
        RunFor(3);
        const Vector3 scapula =
            BoundsOf(*AnatomyDataManager::Instance()->SpawnedObject("N01610020")).Center();
        // Select carries no position, so the pointer is first brought over the scapula, where a
        // real tap would have left it.
        Feed({.kind = InputEvent::Kind::PointerMoved,
              .position = Vector2(Session::Current().PlayerCamera()->WorldToScreen(scapula))});
        SelectionController::Select("N01610020");
        RunFor(3);
        EXPECT_TRUE(IsSeen("PartTools")) << hasSelected;
        EXPECT_GT(Selected().z, 0.68f * alone) << hasSelected;
        Switch("Tools", false);
        RunFor(3);
        EXPECT_GT(Selected().z, 0.95f * alone) << hasSelected;
    }
}

TEST_F(UprightTabletPlacesTest, WhatGoesApartIsSeenBesideTheTools) {
    RegionalManager::Instance()->RegionalsListener("03Arm", false);
    RunFor(3);
    Switch("Tools", true);
    Tool(ToolsIds::Explode).ToggleTool(true);
    // The measure is limited to parts whose id begins with N03, gathered from what is spawned for
    // this region. With the bones included it could not come close to 1, even with no window in
    // the way.
    std::vector<std::string> muscles; // the forearm's bones go on beyond the picture
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        if (id.starts_with("N03"))
            muscles.push_back(id);
    }
    for (const float level : {0.5f, 1.0f}) {
        GenericToolsManager::s_Instance()->Find<Explode>()->UpdateExplosionLevelFromUI(level);
        RunFor(5);
        EXPECT_GT(ModelInSight::Measure(muscles)->free, 0.98f) << level;
    }
}

TEST_F(UprightTabletPlacesTest, AnActionIsPlayedOnTheScreen) {
    SwitchTo("Actions");
    Windows()._ActionControlsPanel->SetPanelActive(true, true);
    RunFor(2);
    const Rect controls = AreaOf("ActionControls"), screen{0, 0, 768, 1024};
    // A rectangle equals its intersection with the screen only when it lies wholly inside. The
    // size written out here has to agree with that of the fixture.
    EXPECT_EQ(controls.Intersection(screen), controls);
    ExpectApart("ActionControls", "Actions/Window");
}

TEST_F(UprightTabletPlacesTest, WindowsOfARoomLeaveOthersFree) {
    CreateRoom();
    Switch("Views", true);
    RunFor(1);
    for (const char* window : {"Members", "Chat"})
        ExpectApart(window, "Viewport");
    SwitchTo("Regional");
    for (const char* window : {"Members", "Chat"})
        ExpectApart(window, "Regional/Window");
    // CreateRoom has opened the chat, so a toggle that is on here was folded by the layout itself.
    // Once the user unfolds it, that choice has to last, even though there is still no more room
    // than before.
    const Toggle& header = Find<Toggle>("Chat/Header/Minimize");
    EXPECT_TRUE(header.IsOn()) << "there is room only for the headers";
    Find<Toggle>("Chat/Header/Minimize").SetIsOn(false);
    RunFor(2);
    EXPECT_FALSE(header.IsOn()) << "the user wants to see it";
}

TEST_F(UprightTabletPlacesTest, TheArrowOfAHiddenListGoesAlongWithTheMenusEdge) {
    SwitchTo("Regional");
    Find<RegionalPanel>("Regional").ShowWindow(false);
    RunFor(1);
    // The distance between the two arrows, not their places, must stay the same. It is checked in
    // six combinations: the menu hidden and shown, each with the tools closed, open and closed
    // again.
    const auto beside = [this] {
        RunFor(1);
        return AreaOf("Regional/Window/Arrow").x - AreaOf("MainMenu/Menu/Arrow").x;
    };
    const float before = beside();
    for (const bool hasTools : {false, true, false}) {
        Switch("Tools", hasTools);
        for (const bool isMenuShown : {false, true}) {
            Find<SlidingArrow>("MainMenu/Menu/Arrow").ShowWindow(isMenuShown);
            EXPECT_NEAR(beside(), before, 1) << hasTools << isMenuShown;
            EXPECT_TRUE(IsSeen("Regional/Window/Arrow"));
        }
    }
}

TEST_F(TabletPlacesTest, AHiddenListComesBackByItsArrowAndByTheMenu) {
    for (const char* function : {"Regional", "Microscopic", "Actions"}) {
        SwitchTo(function);
        const std::string window = std::string(function) + "/Window";
        const Transform& arrow = Find<AnchoredRect>(window + "/Arrow");
        ClickOn(arrow);
        EXPECT_FALSE(IsSeen(window)) << function;
        ClickOn(arrow);
        EXPECT_TRUE(IsSeen(window)) << function;
        EXPECT_TRUE(IsSeen("MainMenu/Menu")) << function;

        // The scenes push the list out of its place. Its arrow must then bring the list back in
        // one click and close the scenes, not merely change a state that was left from before.
        Switch("Scenes", true);
        RunFor(1);
        EXPECT_FALSE(IsSeen(window)) << function;
        ClickOn(arrow);
        EXPECT_TRUE(IsSeen(window)) << function;
        EXPECT_FALSE(Windows()._ScenesPanel->IsPanelActive()) << function << " has the same place";

        Switch("Scenes", true);
        RunFor(1);
        // Find gives a pointer to a handle, hence the two stars. With the list pushed aside, the
        // first click on its entry shows it again; only the second, with the list in sight, closes
        // it.
        const Toggle& entry = **Menu()._LeftPanelToggles.Find(function);
        ClickOn(entry.Transform());
        EXPECT_TRUE(IsSeen(window) && entry.IsOn()) << function;
        EXPECT_FALSE(Windows()._ScenesPanel->IsPanelActive()) << function;
        ClickOn(entry.Transform());
        EXPECT_FALSE(IsSeen(window) || entry.IsOn()) << function << " is in sight, so it leaves";
    }
}

TEST_F(TabletPlacesTest, TheSearchCoversNothing) {
    // Half widths as fractions of the screen's height, as Body takes them. On this screen they
    // come to about 27 and 154 pixels to either side of the middle. At first just the head's strip
    // has to be free, and the wider one for the arms once results are listed.
    constexpr float Head = 0.035f, Arms = 0.2f;
    ASSERT_TRUE(Windows()._SearchPanel->IsPanelActive());
    const auto expectFree = [&](const Rect& body, const char* what) {
        const Rect search = AreaOf("Systems/Search");
        EXPECT_EQ(search.Intersection(body).width, 0) << what;
        EXPECT_LE(search.Right(), AreaOf("Systems/Arrow").x) << what;
        EXPECT_GE(body.x, AreaOf("MainMenu/Menu").Right()) << what;
    };
    expectFree(Body(Head, 0, 1), "beside the head");
    InputField& field = *Find<AnchoredRect>("Systems/Search").Object().FindInChildren<InputField>();
    ClickOn(field.Transform());
    field.SetText("femur");
    RunFor(2);
    expectFree(Body(Arms, 0, 1), "what has been found");
    SelectFemur();
    RunFor(2);
    EXPECT_TRUE(Windows()._SearchPanel->IsPanelActive());
    ExpectApart("PartTools", "Systems/Search");
}

TEST_F(TabletPlacesTest, ALongListStaysLongWhenTheToolsBesideItClose) {
    SwitchTo("Regional");
    RegionalManager::Instance()->RegionalsListener("01ShoulderRight", false);
    RunFor(2);
    SelectionController::Select("N01610020"); // the scapula
    RunFor(2);
    const Transform& tools = (*Menu()._LeftPanelToggles.Find("Tools"))->Transform();
    ClickOn(tools);
    RunFor(2);
    TurnOnInPart("Landmarks");
    RunFor(2);
    const float height = AreaOf("PartTools").height;
    // The list must really be long, more than 600 of the 768 pixels, or keeping nine tenths of its
    // height after the tools have closed would prove nothing.
    ASSERT_GT(height, 600);
    ClickOn(tools);
    RunFor(3);
    EXPECT_GT(AreaOf("PartTools").height, 0.9f * height);
}

TEST_F(TabletPlacesTest, ThePathToAFoundPartAndThePaleListTakeNoPlace) {
    constexpr const char* Gallbladder = "11430060";
    const float metre = ModelInSight::Measure()->metre;
    Find<AnchoredRect>("Systems/Search").Object().FindInChildren<InputField>()->SetText("gallbladder");
    // Goes straight to the part by its id, with no row clicked, while the text in the field keeps
    // the search in use.
    FoundParts::Instance()->SearchListener(Gallbladder, true);
    RunFor(6);
    // The number of lines is checked first, since an empty path would be apart from any window.
    EXPECT_EQ(Find<AnchoredRect>("MainMenu/Path").Children().size(), 3u) << "lines";
    ExpectApart("PartTools", "MainMenu/Path");
    EXPECT_GT(ModelInSight::Measure()->metre, 0.75f * metre);
}

TEST_F(WindowPlacesTest, TheSystemsComeBackBesideTheWindowOfAPartFromARegion) {
    OpenBody();
    SwitchTo("Regional");
    SelectFemur();
    RunFor(2);
    SwitchTo("Systems");
    EXPECT_TRUE(IsSeen("Systems"));
    ExpectApart("PartTools", "Systems");
}

// The same final state as in the test above, reached in another order: here the part is selected
// before the regions open, there afterwards.
TEST_F(WindowPlacesTest, TheSystemsComeBackFromTheRegionsBesideTheWindowOfAPart) {
    OpenBody();
    SelectFemur();
    RunFor(2);
    SwitchTo("Regional");
    RunFor(2);
    SwitchTo("Systems");
    RunFor(2);
    EXPECT_TRUE(IsSeen("Systems"));
    ExpectApart("PartTools", "Systems");
}

/// Its long list doesn't fit where it stands, and in the small window nowhere.
TEST_F(WindowPlacesTest, TheWindowOfAPartComesToRestWithALongList) {
    OpenBody();
    for (const Vector2& size : {Vector2(1280, 720), Vector2(900, 650)}) {
        runtime->Screen().SetResolution(size, false);
        // The tools are open only at the width of 1280. At 900 the list alone is already too long,
        // so closing them offers no way out.
        Switch("Tools", size.x > 1000);
        SelectFemur();
        RunFor(2);
        TurnOnInPart("Clinical");
        RunFor(2);
        const Rect before = AreaOf("PartTools");
        TurnOnInPart("Cadaver");
        RunFor(3);
        // Three frames in a row are compared, so a window that jumps between two places is caught
        // even if one of them is right. It must have grown and still end above the screen's lower
        // edge.
        for (int i = 0; i < 3; ++i) {
            Frame();
            const Rect now = AreaOf("PartTools");
            EXPECT_NEAR(now.x, before.x, 1) << size.x;
            EXPECT_NEAR(now.Top(), before.Top(), 1) << size.x;
            EXPECT_GT(now.height, before.height) << size.x;
            EXPECT_GT(now.y, 0) << size.x;
        }
        Press("PartTools/Names/Buttons/I0120");
        RunFor(1);
    }
}

TEST_F(WindowPlacesTest, TheSystemsStayAwayFromSettingsWhenTheWindowIsResized) {
    OpenBody();
    const Handle<Toggle> settings = *Menu()._LeftPanelToggles.Find("Menu");
    SelectFemur();
    settings->SetIsOn(true);
    RunFor(2);
    // The first size comes back twice, once after a narrow window and once after a tall one. Each
    // change lays out everything anew, and none of them may bring the systems back while the
    // settings are open.
    for (const Vector2& size :
         {Vector2(700, 500), Vector2(1280, 720), Vector2(800, 900), Vector2(1280, 720)}) {
        runtime->Screen().SetResolution(size, false);
        RunFor(2);
        EXPECT_FALSE(IsSeen("Systems")) << size.x;
    }
    settings->SetIsOn(false);
    RunFor(2);
    EXPECT_TRUE(IsSeen("Systems"));
}

TEST_F(WindowPlacesTest, ThePathToAPartEndsBeforeTheSearch) {
    OpenBody();
    // The longest line decides: the result is the right edge that reaches furthest, or 0 when the
    // path has no lines.
    const auto end = [] {
        float end = 0;
        for (const Engine::Transform* line : Find<AnchoredRect>("MainMenu/Path").Children())
            end = std::max(end, AreaOnScreen(line->Object()).Right());
        return end;
    };
    SystemsManager::Instance()->EnableSystem(true, "S09");
    RunFor(1);
    SelectionController::Select("N09310040"); // in groups with long names
    RunFor(1);
    const float before = end();
    for (const bool areToolsOpen : {true, false}) { // which move it aside
        Switch("Tools", areToolsOpen);
        RunFor(2);
        ASSERT_TRUE(IsSeen("Systems/Search"));
        EXPECT_LT(end(), AreaOf("Systems/Search").x);
    }
    // The tools were closed in the last round, so the path has to be back exactly where it was
    // before they moved it.
    EXPECT_EQ(end(), before);
}

TEST_F(WindowPlacesTest, TheSearchAndThePathToAPartStayWhileOneLooksUpSeveralNerves) {
    const auto isPathSeen = [] {
        const auto& lines = Find<AnchoredRect>("MainMenu/Path").Children();
        // The test for emptiness is needed because all_of is true for an empty range, which would
        // let a vanished path count as seen.
        return !lines.empty() && std::ranges::all_of(lines, [](const Engine::Transform* line) {
            return SightOf(line->Object()).has_value();
        });
    };
    OpenBody();
    // The empty name stands for the whole body, and the second round repeats the searches after a
    // region was opened. Each nerve's name serves both as the text typed and as the row to click.
    for (const char* view : {"", "03Cuff"}) {
        if (*view) {
            SwitchTo("Regional");
            RegionalManager::Instance()->RegionalsListener(view, false);
            RunFor(3);
            SwitchTo("Systems");
        }
        for (const char* nerve : {"Left axillary nerve", "Left median nerve"}) {
            LookUp(nerve, nerve);
            RunFor(4);
            EXPECT_TRUE(IsSeen("Systems/Search/Found")) << nerve << view;
            EXPECT_TRUE(isPathSeen()) << nerve << view;
        }
    }
}

TEST_F(WindowPlacesTest, TheWindowOfAPartThatOthersSelectLeavesFreeTheNoteInWhichOneWrites) {
    OpenBody();
    FakeRoom& room = JoinClass();
    room.GiveRights();
    Find<Toggle>("Members/Header/Minimize").SetIsOn(true);
    SwitchTo("Tools");
    Find<AnchoredRect>("Systems").Object().FindInChildren<SlidingArrow>()->BringBack();
    RunFor(2);
    const auto select = [&](const std::string& part) {
        room.OnReceived(RoomActions::Select.Key(), RoomActions::Select.Named(part, std::nullopt));
        RunFor(2);
    };
    // A first selection only finds out where the window would stand. It is closed again so that a
    // note can be put on that very spot before the part is selected a second time.
    select("N01710190");
    const Rect place = AreaOf("PartTools");
    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
    RunFor(2);
    ASSERT_FALSE(IsSeen("PartTools"));

    const Handle<ScreenNote> note = ScreenNoteManager::Instance()->CreateNewNote();
    // A corner 60 pixels to the left of that place and 10 above it makes the note lie over the
    // window's beginning. It is turned into the parent's coordinates, as a local position is what
    // gets set. The assertion below confirms the overlap; without it the window would have no
    // reason to go elsewhere.
    const Vector3 corner(place.x - 60, place.Top() + 10, 0);
    note->Transform().SetLocalPosition(note->Transform().Parent()->PointToLocal(corner));
    Feed({.kind = InputEvent::Kind::Text, .text = "see"});
    const Rect written = AreaOnScreen(note->Window().Object());
    ASSERT_TRUE(WindowOrder::Covers(written, place));
    select("N01710190");
    EXPECT_TRUE(note->IsTyping());
    EXPECT_EQ(AreaOnScreen(note->Window().Object()), written);
    EXPECT_TRUE(IsSeen("PartTools"));
    EXPECT_FALSE(WindowOrder::Covers(written, AreaOf("PartTools")));
}

class SmallDesktopPlacesTest : public WindowPlacesTest {
protected:
    SmallDesktopPlacesTest() : WindowPlacesTest({1024, 768}) {}
};

TEST_F(SmallDesktopPlacesTest, TheWindowForSharedCodesLeavesThatOfAPartFree) {
    OpenBody();
    SelectFemur();
    Switch("Tools", true);
    Windows()._ShareToolPanel->SetPanelActive(true, false);
    RunFor(2);
    for (const char* window : {"PartTools", "MainMenu/Path", "MainMenu/Menu/Tools"})
        ExpectApart("Share", window);
}

TEST_F(WindowPlacesTest, ThoseOfARoomGoBackToTheEdgeWithTheNextChoice) {
    OpenBody({.service = "none"});
    CreateRoom();
    const float besideSystems = AreaOf("Chat").x;
    SwitchTo("Regional");
    RegionalManager::Instance()->RegionalsListener("01SkullFront", false);
    RunFor(2);
    EXPECT_GT(AreaOf("Chat").x, besideSystems + 100);
}

TEST_F(WindowPlacesTest, ThoseOfARoomGoBackToTheEdgeAfterAPartWasIsolatedBesideThem) {
    OpenBody({.service = "none"});
    CreateRoom();
    Find<Toggle>("Members/Header/Minimize").SetIsOn(true);
    SwitchTo("Regional");
    RegionalManager::Instance()->RegionalsListener("01ShoulderRight", false);
    RunFor(2);
    const Rect before = AreaOf("Chat");
    SelectionController::Select("N01610030"); // the humerus
    RunFor(2);
    // The switches are undone in reverse order, so the part ends as it began. Closing its window
    // must then leave the chat exactly where it was, however often it had to move in between. Only
    // the first element names its type; the others follow it.
    for (const auto& [button, isOn] :
         {std::pair("Attachments", true), {"Isolate", true}, {"Isolate", false}, {"Attachments", false}}) {
        TurnOnInPart(button, isOn);
        RunFor(2);
    }
    Press("PartTools/Names/Buttons/I0120");
    RunFor(2);
    EXPECT_EQ(AreaOf("Chat"), before);
}

TEST_F(WindowPlacesTest, TheChatFoldsWhereItWouldLeaveARegionNoRoomBesideALongList) {
    OpenBody({.service = "none"});
    CreateRoom();
    const Toggle& isFolded = Find<Toggle>("Chat/Header/Minimize");
    Find<Toggle>("Members/Header/Minimize").SetIsOn(true);
    SwitchTo("Regional");
    RegionalManager::Instance()->RegionalsListener("02ElbowRight", false);
    RunFor(2);
    SelectionController::Select("N01610030"); // the humerus
    RunFor(2);
    // Beside the short window there is still room for the chat. The list of attachments then makes
    // it fold by itself, and a click that opens it again has to hold.
    EXPECT_FALSE(isFolded.IsOn());
    TurnOnInPart("Attachments");
    RunFor(2);
    EXPECT_TRUE(isFolded.IsOn());
    ClickOn(isFolded.Transform());
    RunFor(2);
    EXPECT_FALSE(isFolded.IsOn()) << "the user wants to see it";
}

TEST_F(WindowPlacesTest, ThoseOfARoomStayOpenWhenTheRegionsHaveMadeRoom) {
    OpenBody({.service = "none"});
    CreateRoom();
    SwitchTo("Regional");
    RegionalManager::Instance()->RegionalsListener("01Neck", false);
    RunFor(2);
    SwitchTo("Systems");
    for (const char* window : {"Members", "Chat"})
        EXPECT_FALSE(Find<Toggle>(window + std::string("/Header/Minimize")).IsOn()) << window;
}

TEST_F(WindowPlacesTest, ARegionComesBackFromTheUpperEdgeBesideThoseOfARoom) {
    OpenBody({.service = "none"});
    CreateRoom();
    Find<Toggle>("Members/Header/Minimize").SetIsOn(true);
    const auto height = [] { return Session::Current().PlayerCamera()->Place().axis.y; };
    const auto turn = [this](const char* mode, bool isOn) {
        Switch(mode, isOn);
        RunFor(2);
    };
    turn("Regional", true);
    RegionalManager::Instance()->RegionalsListener("01SkullRight", false);
    RunFor(2);
    // Several windows come and go after the region was chosen, each one a chance for the view to
    // lose its place. With the topographic regions open at the end the view is raised, and once
    // they close it has to return to the middle.
    for (const auto& [mode, isOn] :
         {std::pair("Regional", false), {"Systems", true}, {"Systems", false}, {"Topographic", true}})
        turn(mode, isOn);
    EXPECT_GT(height(), 0.2f); // above the chat
    turn("Topographic", false);
    EXPECT_NEAR(height(), 0, 0.01f);
}

TEST_F(WindowPlacesTest, ThoseOfARoomComeBackOnceTheListOfItsMembersIsFolded) {
    OpenBody({.service = "none"});
    FakeRoom& room = CreateRoom();
    for (const char* pupil : {"Ben", "Eva"})
        room.Come({pupil, pupil});
    Find<Toggle>("Members/Header/Minimize").SetIsOn(true);
    RunFor(2);
    SwitchTo("Tools");
    SelectionController::Select("N01510010"); // a hip bone
    RunFor(3);
    for (const bool areSystemsOpen : {true, false}) {
        Switch("Systems", areSystemsOpen);
        RunFor(3);
        const Rect members = AreaOf("Members"), chat = AreaOf("Chat");
        // Two clicks open the list of members and fold it again. The windows may make room while
        // it is open, but in the end both have to be within a pixel of where they started, with
        // the systems open and without them.
        for (int i = 0; i < 2; ++i) {
            ClickOn(Find<Toggle>("Members/Header/Minimize").Transform());
            RunFor(3);
        }
        EXPECT_LT(glm::distance(AreaOf("Members").Position(), members.Position()), 1) << areSystemsOpen;
        EXPECT_LT(glm::distance(AreaOf("Chat").Position(), chat.Position()), 1) << areSystemsOpen;
    }
}

TEST_F(WindowPlacesTest, ThoseOfARoomStayBesideASearchThatHasEnded) {
    OpenBody({.service = "none"});
    FakeRoom& room = CreateRoom();
    for (const char* pupil : {"Ben", "Eva", "Tom"})
        room.Come({pupil, pupil});
    Toggle& header = Find<Toggle>("Members/Header/Minimize");
    header.SetIsOn(true);
    Switch("Systems", false);
    RunFor(2);
    for (const char* mode : {"Actions", "Systems"})
        SwitchTo(mode);
    const float before = AreaOf("Chat").x;
    // The text is typed and no result is chosen. The click on the header of Members then leaves
    // the field, which ends the search, and unfolds the list at the same time. The chat may end no
    // more than 16 pixels from where it stood before.
    ClickOn(Find<AnchoredRect>("Systems/Search").Object().FindInChildren<InputField>()->Transform());
    Feed({.kind = InputEvent::Kind::Text, .text = "deltoid"});
    RunFor(1);
    ASSERT_TRUE(IsSeen("Systems/Search/Found"));
    ClickOn(header.Transform());
    RunFor(2);
    EXPECT_NEAR(AreaOf("Chat").x, before, 16);
}

class HalfScreenPlacesTest : public WindowPlacesTest {
protected:
    HalfScreenPlacesTest() : WindowPlacesTest({960, 1040}) {}
};

TEST_F(HalfScreenPlacesTest, AllSystemsAreSeenBelowTheSearch) {
    OpenBody();
    // The content is no higher than the area that shows it, so nothing has to be scrolled. Half a
    // pixel is allowed for rounding.
    EXPECT_LE(AreaOf("Systems/Scroll/Content").height, AreaOf("Systems/Scroll").height + 0.5f);
    EXPECT_GE(AreaOf("Systems/Logo").y, 0);
    ExpectApart("Systems/Surface", "Systems/Search");
}

TEST_F(HalfScreenPlacesTest, ThePathToAPartEndsBeforeItsWindow) {
    OpenBody();
    SwitchTo("Regional");
    RegionalManager::Instance()->RegionalsListener("02ShoulderLeft", false);
    RunFor(3);
    SelectionController::Select("N02620220"); // the capsule, with a long name
    RunFor(2);
    // The path's own area is checked first, then its lines one by one, as a long name can reach
    // beyond the rectangle of its parent.
    ASSERT_GT(AreaOf("PartTools").x, AreaOf("MainMenu/Path").Right());
    for (const Engine::Transform* line : Find<AnchoredRect>("MainMenu/Path").Children())
        EXPECT_LT(AreaOnScreen(line->Object()).Right(), AreaOf("PartTools").x);
}

TEST_F(HalfScreenPlacesTest, TheWindowOfAPartIsLowerWhileThoseOfToolsLeaveNoPlaceForAllOfIt) {
    OpenBody();
    SelectionController::Select("N01610020"); // the scapula
    RunFor(2);
    for (const char* button : {"Attachments", "Definition"}) {
        TurnOnInPart(button);
        RunFor(1);
    }
    const float height = AreaOf("PartTools").height;
    Switch("Tools", true);
    AskAgainFor("N01610020"); // which has made room for them
    Tool(ToolsIds::Explode).ToggleTool(true);
    Tool(ToolsIds::Paint).ToggleTool(true);
    Tool(ToolsIds::Paint).ToggleSettings(true);
    RunFor(2);
    AnchoredRect& column = Find<AnchoredRect>("ToolWindows");
    // The column is shifted from wherever the layout has put it, so the offset counts from that
    // place. In the middle of the height it leaves too little above or below for the full window
    // of the part.
    column.SetAnchoredPosition(column.AnchoredPosition() + Vector2(26, 407)); // to the middle of the height
    RunFor(3);
    for (const char* window : {"ToolWindows/Settings", "ToolWindows/Explode", "MainMenu/Menu/Tools"})
        ExpectApart("PartTools", window);
    // The window must give up at least ten pixels of its height rather than overlap the others,
    // and regain them when the settings close, though the other tool's window is still open.
    EXPECT_LT(AreaOf("PartTools").height, height - 10);
    Tool(ToolsIds::Paint).ToggleSettings(false);
    RunFor(3);
    EXPECT_NEAR(AreaOf("PartTools").height, height, 1);
}

TEST_F(HalfScreenPlacesTest, ThoseOfARoomThatCameBelowThePointerLeaveAListFree) {
    OpenBody({.service = "none"});
    // The pointer is put in place before the room exists, so that its windows open with the
    // pointer already there.
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = {576, 180}});
    CreateRoom();
    Find<Toggle>("Members/Header/Minimize").SetIsOn(true);
    RunFor(2);
    Switch("Systems", false);
    RunFor(2);
    SwitchTo("Actions");
    for (const char* window : {"Members", "Chat"})
        ExpectApart(window, "Actions/Window");
}

TEST_F(HalfScreenPlacesTest, AShoulderWithItsLongNervesIsSeenWholeAboveTheRegions) {
    OpenBody();
    SwitchTo("Regional");
    RegionalManager::Instance()->RegionalsListener("03CuffRight", false);
    RunFor(3);
    SwitchTo("Systems");
    for (const char* nerve : {"07610020", "07610030"}) {
        FoundParts::Instance()->SearchListener(nerve, true);
        RunFor(4);
    }
    SwitchTo("Topographic");
    RunFor(2);
    EXPECT_GT(ModelInSight::Measure()->free, 0.98f);
}

TEST_F(HalfScreenPlacesTest, TheWindowOfAPartOpensBesideOrBeforeADraggedChat) {
    OpenBody({.service = "none"});
    CreateRoom();
    SelectFemur();
    RunFor(2);
    const Rect usual = AreaOf("PartTools");
    Press("PartTools/Names/Buttons/I0120");
    RunFor(2);
    // The chat is gripped 20 pixels below its upper edge. A first move of 10 pixels starts the
    // drag, and the second takes it over the place where the part's window has just been, which
    // the assertion on the common height confirms.
    const Vector2 grip(AreaOf("Chat").Center().x, AreaOf("Chat").Top() - 20);
    const Vector2 over(usual.Center().x, usual.Top() - 60);
    Drag({grip, grip + Vector2(0, 10), over});
    RunFor(1);
    ASSERT_GT(AreaOf("Chat").Intersection(usual).height, 50);
    SelectFemur();
    RunFor(2);
    const Rect common = AreaOf("Chat").Intersection(AreaOf("PartTools"));
    const Transform &part = Find<AnchoredRect>("PartTools"), &chat = Find<AnchoredRect>("Chat");
    // Two outcomes are accepted: the windows are apart, or that of the part has the higher sibling
    // index and so lies in front of the chat.
    EXPECT_TRUE(std::min(common.width, common.height) < 4 || part.SiblingIndex() > chat.SiblingIndex());
}

/// It goes back to where the window of another tool has stood before.
TEST_F(HalfScreenPlacesTest, AToolsWindowLeavesTheFeetFreeOnceAnotherHasClosed) {
    OpenBody();
    // The tool is turned on before its settings open, and on the way back the settings close
    // before the tool is turned off.
    const auto draw = [&](bool isOn) {
        if (isOn)
            Tool(ToolsIds::Paint).ToggleTool(true);
        Tool(ToolsIds::Paint).ToggleSettings(isOn);
        if (!isOn)
            Tool(ToolsIds::Paint).ToggleTool(false);
        RunFor(3);
    };
    const auto spread = [&](bool isOn) {
        Tool(ToolsIds::Explode).ToggleTool(isOn);
        RunFor(3);
    };
    Switch("Tools", true);
    RunFor(3);
    draw(true);
    spread(true);
    for (const bool isOpen : {false, true}) {
        Switch("Tools", isOpen);
        RunFor(3);
    }
    SelectionController::Select("N01610020"); // the scapula
    RunFor(3);
    spread(true);
    spread(false);
    draw(true);
    spread(true);
    draw(false);
    ASSERT_TRUE(IsSeen("ToolWindows/Explode"));
    // A point 0.87 below the world's origin stands for the feet. With y rising upwards, it has to
    // be higher on the screen than the upper edge of the tool's window.
    const float feet = Session::Current().PlayerCamera()->WorldToScreen(Vector3(0, -0.87f, 0)).y;
    EXPECT_GT(feet, AreaOf("ToolWindows/Explode").Top());
    EXPECT_GT(ModelInSight::Measure()->free, 0.98f);
}

TEST_F(HalfScreenPlacesTest, TheSearchStaysWhenItsFieldIsEmptiedForTheNextWord) {
    OpenBody();
    LookUp("parietal", "Right parietal bone");
    RunFor(3);
    ClickOn(Find<Button>("Systems/Search/InputField/I0116").Transform());
    RunFor(2);
    EXPECT_TRUE(IsSeen("Systems/Search/InputField"));
    ExpectApart("PartTools", "Systems");
}

TEST_F(HalfScreenPlacesTest, AShortDefinitionLeavesTheSystemsAndTheSearchWhereTheyAre) {
    OpenBody();
    Find<SearchPanel>("Systems/Search")._CameraFocus->SetIsOn(true);
    LookUp("femoral nerve", "Right femoral nerve");
    RunFor(2);
    // The pointer leaves the results for the middle of the screen and rests for six seconds. The
    // search must have lasted through that, or the definition opened next would have nothing to
    // push away.
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = {480, 340}});
    RunFor(6);
    ASSERT_TRUE(IsSeen("Systems/Search/Head"));
    ClickOn(InPart("Definition")->Transform());
    RunFor(2);
    EXPECT_TRUE(IsSeen("Systems/Search/Head"));
    EXPECT_TRUE(IsSeen("Systems"));
}

TEST_F(HalfScreenPlacesTest, TheWindowOfAPartStaysAtTheSideWithItsDefinitionWhenTheToolsOpen) {
    OpenBody();
    SystemsManager::Instance()->EnableSystem(true, "S03");
    RunFor(2);
    SelectionController::Select("N03720010"); // the rectus femoris
    RunFor(2);
    TurnOnInPart("Definition");
    RunFor(2);
    ZoomController::Current()->ZoomListener({0, 0, -1});
    RunFor(2);
    // Read after the zoom, so that only the opening of the tools lies between the two
    // measurements.
    const float before = AreaOf("PartTools").x;
    Switch("Tools", true);
    RunFor(3);
    EXPECT_NEAR(AreaOf("PartTools").x, before, 1);
}

TEST_F(HalfScreenPlacesTest, TheBodyKeepsItsSizeBesideThoseOfARoomWhenTheHostSelectsAPart) {
    OpenBody({.service = "none"});
    FakeRoom& room = JoinClass();
    ASSERT_FALSE(NetworkManager::Instance()->IsAwaitingWorkspace());
    Feed({.kind = InputEvent::Kind::PointerMoved, .position = {780, 840}}); // where the part's window opens
    RunFor(2);
    const float before = Session::Current().PlayerCamera()->Place().size;
    room.OnReceived(RoomActions::Select.Key(), RoomActions::Select.Named("N01710190", {}));
    RunFor(2);
    ASSERT_TRUE(IsSeen("PartTools"));
    for (const char* window : {"Members", "Chat"})
        ExpectApart("PartTools", window);
    EXPECT_NEAR(Session::Current().PlayerCamera()->Place().size, before, 0.05f);
}

TEST_F(HalfScreenPlacesTest, ThoseOfARoomMakeRoomForTheSearchAndOpenOnTheScreen) {
    OpenBody({.service = "none"});
    CreateRoom();
    Toggle &members = Find<Toggle>("Members/Header/Minimize"), &chat = Find<Toggle>("Chat/Header/Minimize");
    const auto fold = [&](bool isFolded) {
        chat.SetIsOn(isFolded);
        RunFor(2);
    };
    // Cutting a window to the screen may cost it less than a pixel in size, so nothing of it hangs
    // over an edge. The two windows must not cover each other either.
    const auto expectOnScreen = [&](const std::string& when) {
        for (const char* window : {"Members", "Chat"}) {
            const Rect area = AreaOf(window), seen = area.Intersection({0, 0, 960, 1040});
            EXPECT_LT(glm::distance(seen.Size(), area.Size()), 1) << window << ' ' << when;
        }
        ExpectApart("Members", "Chat");
    };
    members.SetIsOn(true);
    // The first round has the search make room, so its head is hidden when the systems return; in
    // the second it stays. Both begin with the chat folded and standing as high as the search
    // will, and unfolding it afterwards must not push anything off the screen.
    for (const bool hasSearch : {false, true}) {
        fold(true);
        SwitchTo("Regional");
        RegionalManager::Instance()->RegionalsListener("03Arm", false);
        RunFor(3);
        ASSERT_GT(AreaOf("Members").y, AreaOf("Systems/Search/Head").y) << "in the place of the search";
        Find<SearchPanel>("Systems/Search").MakeRoom(!hasSearch);
        SwitchTo("Systems");
        EXPECT_EQ(IsSeen("Systems/Search/Head"), hasSearch);
        for (const char* window : {"Members", "Chat"}) {
            if (hasSearch)
                ExpectApart(window, "Systems/Search/Head");
        }
        fold(false);
        expectOnScreen(hasSearch ? "beside the search" : "without the search");
    }

    // Near the upper and the lower edge of a screen 1040 high, a folded header fits but an opened
    // chat does not without moving. The windows therefore have to shift when it unfolds.
    for (const float height : {1000.0f, 30.0f}) {
        fold(true);
        const Vector2 header = AreaOf("Members").Center() - Vector2(40, 0);
        Drag({header, header + Vector2(0, 9), {header.x, height}});
        ASSERT_NEAR(AreaOf("Members").Center().y, height, 30);
        fold(false);
        expectOnScreen("dragged to " + std::to_string(height));
    }
}

class SquareScreenPlacesTest : public WindowPlacesTest {
protected:
    SquareScreenPlacesTest() : WindowPlacesTest({1280, 1024}) {}
};

TEST_F(SquareScreenPlacesTest, ThePathToAPartMovesNoWindows) {
    OpenBody();
    SelectionController::Select("N01610020"); // the scapula
    RunFor(2);
    TurnOnInPart("Landmarks");
    Switch("Tools", true);
    RunFor(1);
    Tool(ToolsIds::Explode).ToggleTool(true);
    RunFor(1);
    Tool(ToolsIds::Paint).ToggleTool(true);
    Tool(ToolsIds::Paint).ToggleSettings(true);
    RunFor(2);
    TurnOnInPart("Clinical");
    RunFor(3);
    // Everything is open at once here, which is when windows are most likely to keep displacing
    // one another. Each is followed for six frames and may not move by a whole pixel from where it
    // stood at first.
    for (const char* window : {"PartTools", "ToolWindows/Settings", "ToolWindows/Explode"}) {
        const Rect before = AreaOf(window);
        for (int frame = 0; frame < 6; ++frame) {
            Frame();
            EXPECT_LT(glm::distance(AreaOf(window).Position(), before.Position()), 1) << window;
        }
    }
}

TEST_F(SquareScreenPlacesTest, ALongListGrowsOverFadedResultsOfTheSearch) {
    OpenBody();
    LookUp("humerus", "Right humerus");
    RunFor(6);
    const float before = AreaOf("PartTools").x;
    TurnOnInPart("Landmarks");
    RunFor(3);
    EXPECT_NEAR(AreaOf("PartTools").x, before, 30) << "it leaves the pointer";
    // Only the head of the search has to stay uncovered. The results below it may be covered by
    // the longer list, so the window needs to move less than 30 pixels sideways.
    ExpectApart("PartTools", "Systems/Search/Head");
}

class LargeDesktopPlacesTest : public WindowPlacesTest {
protected:
    LargeDesktopPlacesTest() : WindowPlacesTest({1920, 1080}) {}
};

TEST_F(LargeDesktopPlacesTest, TheWindowOfAPartLeavesTheBodyOnceTheToolsBesideItHaveClosed) {
    OpenBody();
    SwitchTo("Tools");
    SelectFemur();
    RunFor(2);
    const float besideTools = AreaOf("PartTools").x;
    Switch("Tools", false);
    RunFor(3);
    // The wide screen leaves the window room to move. Once the tools are gone it must go at least
    // 100 pixels to the left instead of staying where they had forced it.
    EXPECT_LT(AreaOf("PartTools").x, besideTools - 100);
}
