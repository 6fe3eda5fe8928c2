/*
 * Checks on desktop, tablets and phone that what a user looks at lies on the screen, free of
 * windows and large enough, and stays so while parts, windows and messages come and go.
 * ModelInSight::Measure is the judge: for some ids, or for what is shown as a whole, it yields the
 * shares on the screen and free, a size, a metre in pixels and the place of the eye. The tests
 * make a choice, run for some seconds so that the camera arrives, and then measure. Those about a
 * room also record what the host sends and replay it as received.
 */
#include "interaction/camera/ModelInSight.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy/Topographic.h"
#include "engine/ui/Image.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ViewportManager.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/selection/FoundParts.h"
#include "interaction/selection/GroupSelection.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/Subject.h"

#include <functional>
#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;
using namespace Devices;

namespace {

using Ids = std::vector<std::string>;
using Sent = std::vector<std::pair<int, NetValues>>;

void Select(const Ids& ids) {
    // Set before the first selection, and also for a single id, so that multiple selection from an
    // earlier look does not linger.
    PartToolsManager::s_Instance()->SwitchMultiSelection(ids.size() > 1);
    for (const std::string& id : ids)
        SelectionController::Select(id);
}
void Isolate(const Ids& ids) {
    // The isolation works on the selection, so this has to come first.
    Select(ids);
    PartToolsManager::s_Instance()->Isolate(true);
}
void FlyTo(const std::string& id) {
    Select({id});
    GetFrom<IFocusable>(AnatomyDataManager::Instance()->SpawnedObject(id))->ToggleFocus(true);
}
void SearchGroup(const std::string& name) {
    const auto& groups = AnatomyDataManager::Instance()->DataIdChildrenDict;
    // Groups are stored by id but looked for here by name, which has to be one from the data, as
    // the entry found is used directly.
    const auto found =
        std::ranges::find_if(groups, [&](const auto& entry) { return entry.second.dataname == name; });
    FoundParts::Instance()->SearchListener(found->first, false);
}
void ShowRegion(const char* view) {
    AnatomyModule::Instance()->FunctionsListener("Regional", true);
    RegionalManager::Instance()->RegionalsListener(view, false);
}
void ShowAction(const char* action) {
    AnatomyModule::Instance()->FunctionsListener("Actions", true);
    ActionsManager::Instance()->ActionsListener(action);
}

/// What a user looks at, how he comes there from the skeleton, and a window that he has open beside it.
struct Look {
    const char* name;
    void (*begin)();
    Ids about; // as `ModelInSight::Measure` takes them
    const char* window;
    float leastSize = 0.45f; // of what would fit
};
// Isolated parts are measured without ids, as they are then the whole of what is shown. Where a
// part is merely selected, 0.1 of the possible size is enough, against 0.45 where the view flies
// to something.
const Look Looks[] = {
    {"a patella alone", [] { Isolate({"N01710290"}); }, {}, "Views"},
    {"a mandible alone, with its subparts", [] { Isolate({"N01130010"}); }, {}, "Views"},
    {"humeri and a clavicle", [] { Isolate({"N01610030", "N01620030", "N01620010"}); }, {}, "Tools"},
    {"a humerus from nearby", [] { FlyTo("N01620030"); }, {"N01620030"}, "Views"},
    {"a patella, with the femur selected behind it",
     [] {
         // The femur is selected after the flight, and the view has to stay about the patella
         // nevertheless.
         FlyTo("N01710290");
         Select({"N01710190"});
     },
     {"N01710290"},
     "Views"},
    {"a selected humerus", [] { Select({"N01610030"}); }, {"N01610030"}, "Tools", 0.1f},
    {"a selected ulna", [] { Select({"N01610050"}); }, {"N01610050"}, "Tools", 0.1f},
    {"the region of a knee", [] { ShowRegion("02Knee"); }, {"02Knee"}, "Views"},
    {"the sole of a foot", [] { ShowRegion("01FootSole"); }, {"01FootSole"}, "Views"},
    {"the arteries of a hand", [] { ShowRegion("04HandRight"); }, {"04HandRight"}, "Tools"},
    {"a jaw that chews", [] { ShowAction("A01Chewing"); }, {"A01Chewing"}, "Views"},
};

class ModelInSightTest : public BodyInterfaceTest {
protected:
    void OpenOn(const Device& device) {
        OpenLobbyOn(device);
        EnterBody();
    }
    void BeginAnew() {
        AnatomyModule::Instance()->ResetForAll();
        RunFor(2);
    }
    /// On a phone they cover half of the picture, so the user slides them away when he has chosen.
    void PutListsAway() {
        const CanvasUIReferencesHolder& windows = *CanvasUIReferencesHolder::s_Instance();
        for (const auto& list : {windows._SystemsPanel, windows._RegionalPanel, windows._ActionsPanel}) {
            const Handle<SlidingArrow> arrow = list->Object().FindInChildren<SlidingArrow>();
            // A list that has no arrow or is closed already is left as it is.
            if (Brantor::Platform::Current()._IsPhone() && arrow && arrow->IsWindowShown())
                arrow->ShowWindow(false);
        }
        RunFor(1);
    }
    static void ExpectWhole(const Look& look, const std::string& where) {
        constexpr float AllButAHairline = 0.97f;
        const std::optional<ModelInSight> sight = ModelInSight::Measure(look.about);
        ASSERT_TRUE(sight) << look.name << where;
        EXPECT_GE(sight->free, AllButAHairline)
            << look.name << where << "; on the screen lies " << sight->onScreen;
    }
    static void ExpectWholeAndLarge(const Look& look, const std::string& where) {
        ExpectWhole(look, where);
        // The assertion in ExpectWhole leaves just that function, so the sight can be missing here
        // too and is then replaced by an empty one.
        EXPECT_GE(ModelInSight::Measure(look.about).value_or(ModelInSight()).size, look.leastSize)
            << look.name << where;
    }
};

class ModelOnScreenTest : public ModelInSightTest, public testing::WithParamInterface<Device> {};
INSTANTIATE_TEST_SUITE_P(Screens, ModelOnScreenTest, testing::Values(Desktop, Tablet, UprightTablet, Phone),
                         [](const auto& device) { return device.param.name; });

} // namespace

TEST_F(ModelInSightTest, WhatIsCoveredOrBesideTheScreenIsNotInSight) {
    OpenOn(Desktop);
    BeginAnew();
    EXPECT_GE(ModelInSight::Measure()->free, 0.97f);
    // The body stands around the origin, so a cover that begins at its place on the screen and
    // goes to the right edge hides one half.
    const float middle = CameraController::s_Instance()->_CameraRef->WorldToScreen(Vector3(0)).x;
    SceneObject& cover = Scene().CreateRect("Cover", &Menu()._Canvas->Transform());
    AnchoredRect& area = *AsRect(&cover.Transform());
    area.SetAnchors({middle / Desktop.size.x, 0}, {1, 1});
    area.SetSizeDelta({0, 0});
    Image& image = cover.Add<Image>();
    RunFor(0.1f);
    EXPECT_NEAR(ModelInSight::Measure()->free, 0.5f, 0.05f);
    // Being covered lowers free but not onScreen, which falls further below, when the camera comes
    // so near that the body passes the edges.
    EXPECT_EQ(ModelInSight::Measure()->onScreen, 1);
    // The humeri lie on either side of the cover's edge, so one is hidden wholly and the other
    // stays free.
    EXPECT_EQ(ModelInSight::Measure({"N01620030"})->free, 0);
    EXPECT_EQ(ModelInSight::Measure({"N01610030"})->free, 1);
    image.SetColor({0, 0, 0, 0});
    EXPECT_GE(ModelInSight::Measure()->free, 0.97f) << "nothing is seen of what covers it";

    const Vector3 start = CameraController::s_Instance()->GetCurrentCameraPosition();
    CameraController::s_Instance()->PlaceCamera(start * Vector3(1, 1, 0.5f));
    EXPECT_LT(ModelInSight::Measure()->onScreen, 0.8f);
    // Ids that are not there give no sight, rather than one with a share of 0 as for the covered
    // humerus.
    EXPECT_FALSE(ModelInSight::Measure({"02Knee", "N99999999"}));
}

TEST_P(ModelOnScreenTest, WhatOneLooksAtIsWholeAndBesideTheWindowsFromAllSides) {
    constexpr std::pair<ViewObjectFace, const char*> Sides[] = {{ViewObjectFace::Back, " from behind"},
                                                                {ViewObjectFace::Left, " from the left"},
                                                                {ViewObjectFace::Top, " from above"}};
    OpenOn(GetParam());
    for (const Look& look : Looks) {
        look.begin();
        RunFor(4);
        PutListsAway();
        ExpectWholeAndLarge(look, "");
        Switch(look.window, true);
        RunFor(2);
        const std::string beside = std::string(" beside ") + look.window;
        // Measured again now that the window is open, because the view has to give way to it and
        // still show the part large enough.
        ExpectWholeAndLarge(look, beside);
        for (const auto& [side, name] : Sides) {
            ViewportManager::Instance()->ChangeObjectView(side);
            RunFor(2);
            // From the other sides just wholeness is asked, as the same part can look much smaller
            // from there.
            ExpectWhole(look, beside + name);
        }
        // The window is closed again so that the next look starts without it.
        Switch(look.window, false);
        BeginAnew();
    }
}

TEST_P(ModelOnScreenTest, APartThatOneSearchesBesideAnIsolatedOneIsWholeAndLarge) {
    constexpr float LeastSize = 0.1f; // there may be room for both
    const struct {
        const char *isolated, *found, *name;
    } cases[] = {{"N01710290", "N01720220", "a fibula beside the other patella"},
                 {"N01330110", "N01230010", "an atlas above a thoracic vertebra"},
                 {"N06420010", "N04720010", "an artery that has to come, far below the spleen"}};
    OpenOn(GetParam());
    for (const auto& [isolated, found, name] : cases) {
        const Look look{name, {}, {found}, "", LeastSize};
        // The search takes the id without its first letter, so the pointer is moved on by one:
        // N01710290 becomes 01710290.
        FoundParts::Instance()->SearchListener(isolated + 1, true);
        RunFor(4);
        Isolate({isolated});
        RunFor(2);
        FoundParts::Instance()->SearchListener(found + 1, true);
        RunFor(5);
        PutListsAway();
        ExpectWholeAndLarge(look, "");
        // A whole system comes and goes again, after which the view has to be about the found part
        // as before.
        for (const bool isOn : {true, false}) {
            SystemsManager::Instance()->SystemsListener("S08", isOn);
            RunFor(3);
        }
        ExpectWholeAndLarge(look, " after the heart was there");
        BeginAnew();
    }
}

TEST_F(ModelInSightTest, AClassSeesWhatItsTeacherLooksAtOnAllScreens) {
    struct Lesson {
        Sent look, turn, scene; // the last one goes to who comes late
    };
    std::vector<Lesson> lessons;
    OpenOn(Desktop);
    FakeRoom& host = FakeRoom::EnterAsMaster();
    for (const Look& look : Looks) {
        Lesson lesson;
        look.begin();
        RunFor(4);
        // The exchange takes the messages and leaves an empty list, so each of the three batches
        // holds what was sent since the one before.
        lesson.look = std::exchange(host.sent, {});
        ViewportManager::Instance()->ChangeObjectView(ViewObjectFace::Left);
        RunFor(2);
        lesson.turn = std::exchange(host.sent, {});
        host.Come({"late"});
        RunFor(1);
        lesson.scene = std::exchange(host.sent, {});
        lessons.push_back(std::move(lesson));
        BeginAnew();
        // Whatever the reset sends must not slip into the next lesson.
        host.sent.clear();
    }
    for (const Device& device : {Tablet, Phone}) {
        OpenOn(device);
        FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Lesson")});
        NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
        room.Answer();
        RunFor(1);
        const std::string on = std::string(" on a ") + device.name;
        const auto follow = [&](const Look& look, const Sent& sent, const char* when) {
            for (const auto& [key, values] : sent)
                room.OnReceived(key, values, "maria");
            RunFor(4);
            ExpectWhole(look, on + when);
        };
        const auto beginAnew = [&] {
            AnatomyModule::Instance()->ResetAnatomy();
            RunFor(2);
        };
        // Lessons were pushed in the order of Looks, so one index serves both.
        for (std::size_t i = 0; i < lessons.size(); ++i) {
            follow(Looks[i], lessons[i].look, "");
            follow(Looks[i], lessons[i].turn, " from the left");
            beginAnew();
            // The scene is played after a reset, so this one batch has to bring both the look and
            // the turn.
            follow(Looks[i], lessons[i].scene, " from the left, for who comes late");
            beginAnew();
        }
    }
}

TEST_F(ModelInSightTest, AClassFollowsTheSelectedPartWhenItsTeacherTurnsTheBodyNotWhenHeMovesIt) {
    using RoomActions::BodyPosition, RoomActions::BodyRotation;
    OpenOn(Desktop);
    FakeRoom& room = FakeRoom::EnterAsMaster();
    // Both rounds receive the same position, which takes the body out of the picture. Right after
    // a rotation it counts as part of the turn, and the view follows the part; on its own it is a
    // move by hand, which the flag tells.
    for (const bool isTurned : {true, false}) {
        BeginAnew();
        Select({"N01620030"});
        RunFor(1);
        if (isTurned)
            room.OnReceived(BodyRotation.Key(), BodyRotation.Named(FromEuler({0, 40, 0}), {}), "maria");
        room.OnReceived(BodyPosition.Key(), BodyPosition.Named({0, 2, 0}, {}, {}),
                        "maria"); // out of the picture
        RunFor(1);
        EXPECT_EQ(Subject::Current()->isMovedByHand, !isTurned);
    }
}

TEST_F(ModelInSightTest, ABodyThatItsTeacherMovesAsideStaysOnAllScreens) {
    constexpr float AllButAHairline = 0.97f;
    const struct {
        const char* name;
        Vector2 way; // in pixels of the desktop
    } cases[] = {{"to the right", {300, 0}}, {"to the left", {-600, 0}}, {"back", {300, 0}}, {"up", {0, 60}}};
    std::vector<Sent> moves, scenes; // these go to who comes late
    OpenOn(Desktop);
    BeginAnew();
    FakeRoom& host = FakeRoom::EnterAsMaster();
    for (const auto& [name, way] : cases) {
        // The moves add up, as there is no reset between them: 300 pixels to the right of the
        // start, then 300 to the left of it, then back, and at last 60 along y.
        MoveModel({640, 300}, Vector2(640, 300) + way);
        RunFor(1);
        EXPECT_GE(ModelInSight::Measure()->onScreen, AllButAHairline) << name;
        moves.push_back(std::exchange(host.sent, {}));
        host.Come({"late"});
        RunFor(1);
        scenes.push_back(std::exchange(host.sent, {}));
    }
    OpenOn(Phone);
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Lesson")});
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    RunFor(1);
    // Played first as the single moves and then as the scenes, on the same body and without a
    // reset, so each batch has to work on top of what came before.
    for (const std::vector<Sent>& lesson : {moves, scenes}) {
        for (std::size_t i = 0; i < lesson.size(); ++i) {
            for (const auto& [key, values] : lesson[i])
                room.OnReceived(key, values, "maria");
            RunFor(4);
            // Tested is onScreen and not free, so a window may cover a body that was moved aside.
            EXPECT_GE(ModelInSight::Measure()->onScreen, AllButAHairline) << cases[i].name;
        }
    }
}

TEST_F(ModelInSightTest, WhatIsSwitchedOnOutsideThePictureComesIntoIt) {
    const struct {
        const char* what;
        void (*choose)();
        Ids about;
        float leastMetre; // in pixels: the view stays near, or goes back
    } cases[] = {
        {"the bones of the thorax",
         [] {
             AnatomyModule::Instance()->FunctionsListener("Topographic", true);
             Topographic::Instance()->TopographicListener("S0103", "", true);
         },
         {"N01330010"},
         300},
        {"the kidneys",
         [] {
             AnatomyModule::Instance()->FunctionsListener("Systems", true);
             SystemsManager::Instance()->SystemsListener("S12", true);
         },
         {},
         300},
        {"the muscles, which are also there",
         [] {
             AnatomyModule::Instance()->FunctionsListener("Systems", true);
             SystemsManager::Instance()->SystemsListener("S03", true);
         },
         {"01SkullFront"},
         1500},
    };
    OpenOn(Desktop);
    // A larger metre means a nearer view. The thorax and the kidneys lie away from the skull, so
    // the view may go back until a metre has 300 pixels. The muscles are at the skull as well, so
    // there it has to stay near, with at least 1500.
    for (const auto& [what, choose, about, leastMetre] : cases) {
        BeginAnew();
        ShowRegion("01SkullFront");
        RunFor(3);
        choose();
        RunFor(4);
        const std::optional<ModelInSight> sight = ModelInSight::Measure(about);
        ASSERT_TRUE(sight) << what;
        EXPECT_GE(sight->onScreen, 0.97f) << what;
        EXPECT_GE(sight->metre, leastMetre) << what;
    }
}

TEST_F(ModelInSightTest, WhatIsSearchedComesIntoAPictureThatWasZoomedUnlessItIsSeenWell) {
    constexpr const char *Skull = "N01110010", *Femur = "N01720190", *Humerus = "N01620030",
                         *Toe = "N01720520", *Lumbar = "N01530020";
    const struct {
        const char *what, *from; // none: the whole body
        float nearer;            // metres
        const char* found;
        bool stays = false;
    } cases[] = {{"a skull above the picture", nullptr, 4, Skull},
                 {"a toe below it", nullptr, 2, Toe},
                 {"a humerus at its edge", nullptr, 4, Humerus},
                 {"a femur that goes on beyond it", nullptr, 4, Femur},
                 {"a vertebra in its middle", nullptr, 4, Lumbar, true},
                 {"a femur in it", nullptr, 2, Femur, true},
                 {"a toe far from an arm", Humerus, 1, Toe}};
    for (const Device& device : {Desktop, Phone}) {
        OpenOn(device);
        for (const auto& [what, from, nearer, found, stays] : cases) {
            BeginAnew();
            if (from)
                FlyTo(from);
            RunFor(2);
            // The way is divided by what RestOf gives for one metre along z, so that the table can
            // state metres; negative z leads towards the body.
            ZoomController::Current()->ZoomListener({0, 0, -nearer / ZoomController::RestOf({0, 0, 1})});
            RunFor(2);
            // Taken after the zoom and before the search, to tell whether the search moves the
            // view.
            const Vector3 eye = ModelInSight::Measure()->eye;
            FoundParts::Instance()->SearchListener(found + 1, true);
            RunFor(4);
            const ModelInSight sight = ModelInSight::Measure({found}).value_or(ModelInSight());
            EXPECT_GE(sight.free, 0.97f) << what << " on a " << device.name;
            // Compared exactly: a part that is seen well must not move the eye in the least, and
            // the others have to move it.
            EXPECT_EQ(sight.eye == eye, stays) << what;
            // The view may step back to find a part, but by less than 2 m, so that the zoom is not
            // simply given up.
            EXPECT_LT(sight.eye.z, eye.z + 2) << what << " is still near";
        }
    }
}

TEST_F(ModelInSightTest, AGroupComesIntoSightAsAWholeForAllInTheRoom) {
    constexpr const char *Veins = "Veins of the head", *Arm = "Bones of the left upper limb",
                         *Leg = "Bones of the left lower limb";
    const auto search = [](const std::string& group) {
        FoundParts::Instance()->_focusCamera = true;
        SearchGroup(group);
    };
    const auto chooseInPath = [](const std::string& group) {
        Ids names, ids;
        GroupSelection::DisplaySelectedGroupNames(group, names, ids);
    };
    const struct {
        const char* group;
        std::function<void(const std::string&)> choose;
        const char* before; // from nearby: a patella
        float leastSize;
    } cases[] = {{Veins, search, "N01710290", 0.7f},
                 {Arm, search, "N01710290", 0.5f},
                 {Leg, chooseInPath, "N01720290", 0.7f},
                 {Arm, chooseInPath, "N01710290", 0.3f}};
    OpenOn(Desktop);
    for (const auto& [group, choose, before, leastSize] : cases) {
        FakeRoom& room = FakeRoom::EnterAsMaster();
        BeginAnew();
        FlyTo(before);
        RunFor(2);
        // Drops what the flight to the patella has sent, so that the messages replayed below stem
        // from the group.
        room.sent.clear();
        choose(group);
        RunFor(7);
        Ids names, ids;
        GroupSelection::ShowTheSelectedObjectList(group, names, ids);
        const ModelInSight sight = ModelInSight::Measure(ids).value_or(ModelInSight());
        EXPECT_GE(sight.free, 0.97f) << group;
        EXPECT_GE(sight.size, leastSize) << group;

        const Sent sent = std::exchange(room.sent, {});
        // Without this the eye would already stand where the messages have to bring it, and the
        // comparison would prove nothing.
        CameraController::s_Instance()->ResetCamera(false);
        room.BecomeMember();
        for (const auto& [key, values] : sent) {
            // Just the focus messages are replayed, so they alone have to bring a member's view to
            // the master's place, to within 0.001.
            if (key == RoomActions::FocusItem.Key())
                room.OnReceived(key, values);
        }
        RunFor(2);
        EXPECT_LT(glm::distance(ModelInSight::Measure()->eye, sight.eye), 0.001f) << group;
        room.Leave();
    }
}

TEST_F(ModelInSightTest, AGroupThatOneSearchesFarFromTheSelectedPartComesAndStaysInSight) {
    constexpr const char *Humerus = "N01610030", *Joints = "Joints of the right lower limb";
    // The ids are fetched anew for each check, as other parts may be there by then.
    const auto expectWhole = [](const std::string& when) {
        Ids names, ids;
        GroupSelection::ShowTheSelectedObjectList(Joints, names, ids);
        EXPECT_GE(ModelInSight::Measure(ids).value_or(ModelInSight()).free, 0.97f) << when;
    };
    OpenOn(Desktop);
    for (const bool isAlone : {true, false}) {
        const std::string beside = isAlone ? "an isolated part, " : "a part from nearby, ";
        BeginAnew();
        if (isAlone)
            Isolate({Humerus});
        else
            FlyTo(Humerus);
        RunFor(2);
        SearchGroup(Joints);
        RunFor(4);
        expectWhole(beside + "found");
        // The end of the isolation brings the other parts back, and the group has to stay whole
        // among them.
        if (isAlone)
            PartToolsManager::s_Instance()->Isolate(false);
        RunFor(2);
        expectWhole(beside + "with all others");
        ViewportManager::Instance()->ChangeObjectView(ViewObjectFace::Back);
        RunFor(2);
        expectWhole(beside + "from behind");
    }
}

TEST_F(ModelInSightTest, WhatOneLookedAtLastStaysInSightWhileOthersComeAndGo) {
    constexpr const char *Patella = "N01710290", *Fibula = "N01720220", *Talus = "N01720310",
                         *Femur = "N01720190", *Trachea = "N09330010";
    // Static, so that the lambdas of the steps below can call it without capturing anything.
    static const auto turn = [](const char* system, bool isOn) {
        SystemsManager::Instance()->SystemsListener(system, isOn);
    };
    static const auto search = [](const char* id) { FoundParts::Instance()->SearchListener(id + 1, true); };
    static const auto centre = [] { ViewportManager::Instance()->ResetObjectPositionAndZoom(); };
    // In the first two cases arteries come and go around a region, which has to be back at 3000
    // pixels to the metre, even if the view was centred among them. In the next two the heart goes
    // after something else was shown, and that later thing stays in view. Centring then shows the
    // fibula and the patella together from nearer, with 600 pixels to the metre instead of 300.
    const struct {
        const char* what;
        std::vector<std::function<void()>> steps;
        Ids about;
        float leastMetre; // in pixels
    } cases[] = {
        {"a region, without the arteries again",
         {[] { ShowRegion("02Ankle"); }, [] { turn("S04", true); }, [] { turn("S04", false); }, centre},
         {"02Ankle"},
         3000},
        {"a region that was centred while arteries were there",
         {[] { ShowRegion("02Ankle"); }, [] { turn("S04", true); }, centre, [] { turn("S04", false); }},
         {"02Ankle"},
         3000},
        {"the lungs, beside an isolated patella",
         {[] { Isolate({Patella}); }, [] { turn("S08", true); }, [] { turn("S09", true); },
          [] { turn("S08", false); }},
         {Trachea},
         300},
        {"a fibula in their place",
         {[] { Isolate({Patella}); }, [] { turn("S08", true); }, [] { search(Fibula); },
          [] { turn("S08", false); }},
         {Fibula},
         300},
        {"both, once they are centred",
         {[] { Isolate({Patella}); }, [] { turn("S08", true); }, [] { search(Fibula); },
          [] { turn("S08", false); }, centre},
         {Fibula},
         600},
        {"a femur that was searched beside an isolated talus",
         {[] { FlyTo(Talus); }, [] { Isolate({Talus}); }, [] { search(Femur); }, [] { FlyTo(Femur); },
          [] { PartToolsManager::s_Instance()->Isolate(false); }},
         {Femur},
         500},
    };
    OpenOn(Desktop);
    for (const auto& [what, steps, about, leastMetre] : cases) {
        BeginAnew();
        for (const auto& step : steps) {
            // Each step gets time to finish before the next, since the order in which things were
            // looked at decides the result.
            step();
            RunFor(4);
        }
        const std::optional<ModelInSight> sight = ModelInSight::Measure(about);
        ASSERT_TRUE(sight) << what;
        EXPECT_GE(sight->free, 0.97f) << what;
        EXPECT_GE(sight->metre, leastMetre) << what;
    }
}
