/*
 * Opens the body on screens of several sizes, puts notes on it and measures in screen pixels where
 * they stand. OpenOn starts each case afresh; Places gives the areas of the notes and Covered
 * tells how much of the model they hide. Two rules are set against each other: a note that nobody
 * has placed looks for room beside the model, the windows and other notes, while one that somebody
 * has put somewhere stays there even if it covers something. Layout takes time, so the tests let
 * some seconds run before they measure, and compare places exactly where nothing may move.
 */
#include "anatomy/ActionsManager.h"
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "engine/picking/Picking.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/parts/PartToolsManager.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools/ScreenNoteManager.h"
#include "tools/ToolWindows.h"
#include "tools/notes/ScreenNote.h"

#include <algorithm>
#include <string>
#include <vector>

using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Devices;
using namespace Engine;

namespace {

constexpr Device HalfScreen{"HalfScreen", Brantor::ProductType::windows, {960, 1040}, 96},
    SmallWindow{"SmallWindow", Brantor::ProductType::windows, {640, 720}, 96};
const char *const Femur = "N01720190", *const Humerus = "N01620030", *const Patella = "N01720290";
const std::string LongText = "The thigh bone is the longest and strongest of the body; its head turns in the "
                             "socket of the hip bone; its two condyles stand on the tibia; the shaft gives "
                             "origin to the vasti; fracture of the neck is common in old people";
using Areas = std::vector<Rect>;

class NotesBesideBodyTest : public BodyInterfaceTest {
protected:
    // An empty view leaves the whole body shown and the list for Covered empty. The managers are
    // asked for only after EnterBody, and since the tests call this in loops, it has to set up all
    // that a case needs.
    void OpenOn(const Device& device, const char* view, int count) {
        OpenLobbyOn(device);
        shown = *view ? std::vector<std::string>{view} : std::vector<std::string>();
        EnterBody();
        notes = ScreenNoteManager::Instance();
        if (*view) {
            Switch("Regional", true);
            RegionalManager::Instance()->RegionalsListener(view, false);
            RunFor(2);
        }
        for (int i = 0; i < count; ++i) {
            notes->CreateNewNote();
            RunFor(0.3f);
        }
        // Takes the keyboard from the last note, so that the tests measure notes in which nobody
        // is writing.
        runtime->Pointing().Focus(nullptr);
        RunFor(2);
    }
    // The areas come in the order of _ScreenNotes, so index i means the same note in both.
    // Comparing two results therefore checks number and order as well as places.
    Areas Places() const {
        Areas areas;
        for (const Handle<ScreenNote>& note : notes->_ScreenNotes())
            areas.push_back(AreaOnScreen(note->Window().Object()));
        return areas;
    }
    // The part has to be one that can be selected in the present view, as the note is attached to
    // whatever is selected afterwards. The text is fed to the input and not to the note, so it
    // arrives only because a new note takes the keyboard. Note and window of the part both stay
    // open.
    void WriteAt(const char* part, const std::string& text) {
        SelectionController::Select(part);
        RunFor(2);
        notes->CreateNewNoteAndAttachToTransform(
            PartToolsManager::s_SelectionController()->_SelectedObject()->Transform());
        RunFor(0.5f);
        runtime->Input().Feed({.kind = InputEvent::Kind::Text, .text = text});
        RunFor(1);
    }
    void CloseWindowOfPart() {
        // Focus goes first, so the note is no longer being written in when the window closes and
        // the layout settles.
        runtime->Pointing().Focus(nullptr);
        PartToolsManager::s_SelectionController()->DeselectSelectedPart();
        RunFor(3);
    }
    void ExpectOnScreen(const std::string& when) const {
        const Vector2 screen = runtime->Options().size;
        for (const Rect& place : Places()) {
            // A note cut off by the border has a smaller intersection than its own area: if 10
            // pixels of a 240 wide note are outside, 230 remain and the sizes differ by 10.
            const Rect seen = place.Intersection({0, 0, screen.x, screen.y});
            EXPECT_LT(glm::distance(seen.Size(), place.Size()), 0.1f) << when;
        }
    }
    /// And over neither windows nor each other.
    void ExpectFree(const std::string& when) const {
        // There has to be at least one note, because the canvas is found through the first one.
        // Its window order then answers for all of them.
        ExpectOnScreen(when);
        const Areas places = Places();
        const Handle<WindowOrder> windows =
            Canvas::Of(notes->_ScreenNotes().front()->Transform())->Object().Get<WindowOrder>();
        for (std::size_t i = 0; i < places.size(); ++i) {
            EXPECT_TRUE(windows->LeavesFree(notes->_ScreenNotes()[i]->Window())) << i << ' ' << when;
            for (std::size_t j = 0; j < i; ++j) {
                // A narrow strip is tolerated at the edges: two notes that share 300 by 3 pixels
                // pass, 300 by 5 do not. Starting j below i compares each pair once and no note
                // with itself.
                const Rect common = places[i].Intersection(places[j]);
                EXPECT_LT(std::min(common.width, common.height), 4) << i << " over " << j << ' ' << when;
            }
        }
    }
    /// The share of the model that only notes cover.
    float Covered() {
        // Measured with the notes and again without them, so what windows hide cancels out: 0.70
        // free with notes and 0.75 without gives 0.05. No time runs in between, and the notes are
        // switched on again at the end. The model has to be in sight, as both results are used
        // directly.
        const float free = ModelInSight::Measure(shown)->free;
        notes->SetActiveNodes(false);
        const float without = ModelInSight::Measure(shown)->free;
        notes->SetActiveNodes(true);
        return without - free;
    }

    Handle<ScreenNoteManager> notes;
    std::vector<std::string> shown;
};

} // namespace

TEST_F(NotesBesideBodyTest, NotesLeaveFreeWhatOneSelectsAndStayWhereTheyDo) {
    constexpr float Little = 0.02f;
    const struct {
        const char* view; // none: the whole body
        std::vector<const char*> parts;
    } views[] = {{"", {"N01330010", "N01620020", "N01720290", "N01110030"}},
                 {"01SkullFront", {"N01110030", "N01110010", "N01110130"}},
                 {"02Knee", {"N01720210"}}};
    for (const Device& device : {Desktop, HalfScreen, Tablet}) {
        for (const auto& [view, parts] : views) {
            // Three screens, three views and three counts, each without and with tools, make 54
            // layouts.
            for (const int count : {1, 2, 3}) {
                OpenOn(device, view, count);
                for (const bool hasTools : {false, true}) {
                    const std::string where = std::to_string(count) + " beside " + view + " on a " +
                                              device.name + (hasTools ? " with tools" : "");
                    PartToolsManager::s_SelectionController()->DeselectSelectedPart();
                    Switch("Tools", hasTools); // else the part's window would make room for them
                    // The window of the first part has to be open before the places are noted.
                    // From then on only the selection changes, and no note may move for that.
                    SelectionController::Select(parts.front());
                    RunFor(2);
                    const Areas places = Places();
                    for (const char* part : parts) {
                        SelectionController::Select(part);
                        RunFor(1);
                        EXPECT_LT(Covered(), Little) << part << ", " << where;
                        EXPECT_EQ(Places(), places) << part << ", " << where;
                    }
                }
            }
        }
    }
}

TEST_F(NotesBesideBodyTest, ANoteStandsBesideWhatIsChosenNext) {
    constexpr float Little = 0.02f;
    // Waits longer than a selection needs, as a whole system comes into view.
    const auto show = [this](const char* system) {
        SystemsManager::Instance()->SystemsListener(system, true);
        RunFor(4);
    };
    // The list of shown ids stays empty through this test, also while views are chosen below.
    OpenOn(Desktop, "", 0);
    SystemsManager::Instance()->SetMuscleLevel(3);
    show("S03");
    WriteAt("N03420010", "turns the trunk to the other side"); // the external oblique
    CloseWindowOfPart();
    SwitchTo("Regional");
    for (const char* view : {"03Chest", "03Abdomen"}) { // the first one is without the muscle
        RegionalManager::Instance()->RegionalsListener(view, false);
        RunFor(3);
        EXPECT_LT(Covered(), Little) << view;
    }
    ASSERT_TRUE(notes->_ScreenNotes()[0]->Object().IsActive());
    SwitchTo("Systems");
    show("S03");
    EXPECT_LT(Covered(), Little) << "the others around them";
}

TEST_F(NotesBesideBodyTest, WhereTheUserHasPutANoteItStays) {
    OpenOn(Desktop, "", 1);
    // The middle of the screen, where the note lies over the body.
    notes->_ScreenNotes()[0]->Transform().SetPosition(Vector3(Desktop.size / 2.0f, 0));
    RunFor(1);
    const Areas places = Places();
    // Makes sure that the note does hide something. Otherwise it would have no reason to move, and
    // its staying would prove nothing.
    ASSERT_GT(Covered(), 0.01f);
    for (const char* part : {"N01330010", "N01720290"}) {
        SelectionController::Select(part);
        RunFor(1);
        EXPECT_EQ(Places(), places) << part;
    }
}

TEST_F(NotesBesideBodyTest, WhereOthersHavePutItBesideTheBodyANoteCoversNoMovement) {
    OpenOn(Desktop, "", 0);
    const Handle<Engine::Transform> holder = ToolWindows::Instance()->_ScreenNotesHolder;
    ScreenNoteData theirs{._SizeDelta = {240, 80}, ._Text = "Sartorius", ._Name = "b1"};
    // The data hold a position local to the holder, so the screen point has to be converted first.
    theirs._LocalPosition = Vector2(holder->PointToLocal({820, 265, 0}));
    notes->FollowNote(theirs, {});
    RunFor(2);
    const Areas places = Places();
    // Set by hand, since the body was opened without a view and Covered has to measure the model
    // of the action.
    shown = {"A01Knee"};
    Switch("Actions", true);
    ActionsManager::Instance()->ActionsListener(shown[0]);
    ASSERT_TRUE(WaitUntil([] { return ActionsManager::Instance()->IsPlaying(); }));
    RunFor(2);
    // Ten looks over four seconds, because a moving limb may pass behind the note for a moment
    // only.
    for (int moment = 0; moment < 10; ++moment) {
        RunFor(0.4f);
        EXPECT_LT(Covered(), 0.01f) << moment;
    }
    Switch("Systems", true);
    RunFor(3);
    // Making way for the action must not overwrite the place that others chose, so the note
    // returns to exactly that.
    EXPECT_EQ(Places(), places) << "beside the body, as before";
}

TEST_F(NotesBesideBodyTest, WhereNobodyHasPutItANoteFindsAPlaceOnEachScreen) {
    // Opens the body anew on the given screen, with tools and a part's window taking up room, and
    // then enters a room as its master. The first call plays the sender, the second the receiver.
    const auto enter = [this](const Device& device) -> FakeRoom& {
        OpenOn(device, "", 0);
        Switch("Tools", true);
        SelectionController::Select(Femur);
        RunFor(2);
        return FakeRoom::EnterAsMaster();
    };
    for (const bool isMoved : {false, true}) {
        const FakeRoom& pupil = enter(HalfScreen);
        Transform& note = notes->CreateNewNote()->Transform();
        // On the 960 by 1040 screen this is the point 288, 832.
        if (isMoved)
            note.SetPosition(Vector3(HalfScreen.size * Vector2(0.3f, 0.8f), 0));
        RunFor(2);
        const auto sent = std::ranges::find(pupil.sent, ChangedNote.Key(), &std::pair<int, NetValues>::first);
        ASSERT_NE(sent, pupil.sent.end());
        // A copy of the message, because entering on the other screen sets up another room, and
        // the pair belongs to the first one.
        const auto [key, values] = *sent;
        enter(Desktop).OnReceived(key, values);
        RunFor(2);
        ASSERT_EQ(notes->_ScreenNotes().size(), 1u);
        // Both ways in one check: the note that was moved has to cover the body here, too, and the
        // other one must not.
        EXPECT_EQ(Covered() > 0.01f, isMoved) << "where its user has put it, it stays";
    }
}

TEST_F(NotesBesideBodyTest, TheLineEndsWhereOneSeesThePart) {
    const std::pair<const char*, const char*> covered[] = {
        {"03Chest", "N03620010"},  // a deltoid muscle, in front of which the pectoral one lies
        {"08Front", "N04330030"}}; // the pulmonary trunk, whose arteries lie behind the aorta
    for (const auto& [view, part] : covered) {
        OpenOn(Desktop, view, 0);
        WriteAt(part, "as I see it");
        CloseWindowOfPart();
        // The second round leaves the view and comes back, so the end of the line has to be found
        // again for a model that was shown anew.
        for (const bool isBack : {false, true}) {
            if (isBack) {
                SwitchTo("Actions");
                SwitchTo("Regional");
            }
            const ScreenNote& note = *notes->_ScreenNotes()[0];
            const Vector2 end = AreaOnScreen(note._Line->Transform().Find("End")->Object()).Center();
            // Looks through the pixel at which the line ends. What the ray meets there has to be
            // the part itself or something below it in the transform tree, and not a neighbour
            // that lies in front of it.
            const auto hit = runtime->Single<Picking>()->Cast(note.View().ScreenToRay(end));
            ASSERT_TRUE(hit) << view << isBack;
            EXPECT_TRUE(hit->collider->Transform().IsWithin(
                AnatomyDataManager::Instance()->ShownObject(part)->Transform()))
                << view << isBack;
        }
    }
}

TEST_F(NotesBesideBodyTest, ASceneShowsNotesWhereTheyWereSeen) {
    OpenOn(Desktop, "", 1);
    Switch("Regional", true);
    RegionalManager::Instance()->RegionalsListener("01SkullFront", false);
    RunFor(2);
    SelectionController::Select("N01110030");
    RunFor(2);
    const Areas places = Places();
    // The notes are made again from their own data while the view and the selection stay, so those
    // data have to be enough to find the same places.
    notes->CreateNotesFromScene(notes->GetAllNotesData(), {});
    RunFor(2);
    EXPECT_EQ(Places(), places);
}

TEST_F(NotesBesideBodyTest, AReopenedSceneShowsNotesBesideItsModelWhereverThatStandsNow) {
    const char* const FrontalBone = "N01110010";
    for (const Device& device : {Desktop, HalfScreen}) {
        for (const bool isPutOverIt : {false, true}) {
            OpenOn(device, "01SkullFront", 0);
            Switch("Regional", false); // the skull moves where this was
            RunFor(1);
            WriteAt(FrontalBone, "one bone from two halves");
            CloseWindowOfPart();
            // Puts the note at six tenths of the screen in both directions, which on the half
            // screen is 576, 624.
            if (isPutOverIt)
                notes->_ScreenNotes()[0]->Transform().SetPosition(Vector3(device.size * 0.6f, 0));
            RunFor(1);
            const Areas places = Places();
            const float covered = Covered();
            Switch("Scenes", true);
            RunFor(1);
            // The scene passes through its text form, and the reset below clears the anatomy, so
            // the notes have to come from what the document holds.
            const std::string saved = ToSceneDocument(WorkSpaceSceneManager::Instance()->SaveSceneData());
            AnatomyModule::Instance()->ResetAnatomy();
            RunFor(1);
            Switch("Scenes", false);
            ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, *ReadScene(saved)));
            RunFor(4);
            ASSERT_EQ(notes->_ScreenNotes().size(), 1u);
            // A place chosen by hand has to come back exactly. Otherwise the note may stand
            // elsewhere, as long as it hides hardly more of the model than before.
            if (isPutOverIt)
                EXPECT_EQ(Places(), places) << device.name;
            else
                EXPECT_LT(Covered(), covered + 0.01f) << device.name;
        }
    }
}

TEST_F(NotesBesideBodyTest, LongNotesAreSeenWhole) {
    std::vector<ScreenNoteData> saved;
    for (const Device& device : {Desktop, HalfScreen, SmallWindow}) {
        OpenOn(device, "", 0);
        // Each screen opens the note saved on the one before: nothing on the desktop, the
        // desktop's on the half screen, and that one's in the small window. It is closed again
        // before writing, so only the new note is saved.
        if (!saved.empty()) {
            notes->CreateNotesFromScene(saved, {});
            RunFor(3);
            ExpectFree(std::string("from a scene, on a ") + device.name);
            notes->CloseAllNotes();
            RunFor(1);
        }
        WriteAt(Femur, LongText);
        // While the part's window is open, the note only has to be whole on the screen; it has to
        // be clear of windows once that one is closed.
        ExpectOnScreen(std::string("while one writes, on a ") + device.name);
        CloseWindowOfPart();
        ExpectFree(std::string("on a ") + device.name);
        saved = notes->GetAllNotesData();
    }
}

TEST_F(NotesBesideBodyTest, NotesKeepTheirOrderAndComeBack) {
    // Tells which of the two notes has the greater y. Which one it is does not matter at first; it
    // only must not change later.
    const auto order = [this] {
        const Areas places = Places();
        return places[0].y > places[1].y;
    };
    const std::pair<Device, std::vector<const char*>> cases[] = {// menus after which the body comes back, too
                                                                 {Desktop, {"Tools"}},
                                                                 {HalfScreen, {"Tools", "Scenes"}}};
    for (const auto& [device, menus] : cases) {
        OpenOn(device, "", 0);
        WriteAt(Femur, "first");
        WriteAt(Humerus, "second");
        CloseWindowOfPart();
        const Areas places = Places();
        const bool isFirstAbove = order();
        for (const char* menu : menus) {
            const std::string when = std::string("beside ") + menu + " on a " + device.name;
            // Room gets scarcer in two steps, first by the menu and then by a part's window as
            // well. After both have closed, the notes have to be exactly where they were.
            Switch(menu, true);
            RunFor(3);
            ExpectFree(when);
            EXPECT_EQ(order(), isFirstAbove) << when;
            SelectionController::Select(Patella);
            RunFor(3);
            ExpectFree(when + " and a part's window");
            EXPECT_EQ(order(), isFirstAbove) << when << " and a part's window";
            CloseWindowOfPart();
            Switch(menu, false);
            RunFor(3);
            EXPECT_EQ(Places(), places) << "after " << when;
        }
    }
}
