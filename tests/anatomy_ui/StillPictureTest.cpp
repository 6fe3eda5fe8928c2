/*
 * Drives the anatomy interface on screens of several sizes and checks that the model stays put on
 * the screen, or comes back, while windows open and close, parts are selected or isolated, and
 * scenes are saved and loaded. The fixture opens the body on a device, and the tests then act
 * through the same controllers and listeners that share the one model and camera. Most comparisons
 * project a point of the model to pixels before and after an act, or read the camera's place or
 * the share of the model that is in sight. Movements take time, so a test has to let time run with
 * RunFor before it measures; a value read too early would belong to a picture still on its way.
 */
#include "anatomy/RegionalManager.h"
#include "anatomy/SystemsManager.h"
#include "anatomy_ui/views/RegionalPanel.h"
#include "engine/Screen.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelInSight.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/ZoomController.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/IFocusable.h"
#include "interaction/selection/ISelectable.h"
#include "multiuser/bus/RoomActions.h"
#include "scenes/WorkSpaceSceneManager.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tests/multiuser/FakeRoom.h"
#include "tools_ui/ToolsUIManager.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/Subject.h"
#include "ui/windows/WindowOrder.h"

#include <cmath>
#include <functional>

using namespace Engine;
using namespace Brantor::Anatomy;
using namespace Devices;

namespace {

// Selects first and then switches the focus on through the part's own IFocusable. The id has to
// belong to a spawned part, since its object is used at once.
void FlyTo(const std::string& id) {
    SelectionController::Select(id);
    GetFrom<IFocusable>(AnatomyDataManager::Instance()->SpawnedObject(id))->ToggleFocus(true);
}
void Deselect() { PartToolsManager::s_SelectionController()->DeselectSelectedPart(); }

// Both are narrow upright windows on a desktop system. They differ in size, so a layout that just
// fits 960 pixels is also tried on 640.
constexpr Device HalfScreen{"HalfScreen", Brantor::ProductType::windows, {960, 1040}, 96},
    SmallHalfScreen{"SmallHalfScreen", Brantor::ProductType::windows, {640, 720}, 96};
constexpr Device Sideways{"PhoneSideways", Brantor::ProductType::android, {844, 390}, 160};

/// What one looks at has to stay under his eyes and his hand.
class StillPictureTest : public BodyInterfaceTest {
protected:
    // Begins afresh on the device. Tests call it again inside their loops, so that windows, zoom
    // and selection of one case do not reach into the next.
    void OpenOn(const Device& device) {
        OpenLobbyOn(device);
        EnterBody();
    }
    // The panel is switched on before the view is chosen, so a caller need not care whether it was
    // open. The panel stays open afterwards, and tests that want its room free fold it themselves.
    static void Show(const char* view) {
        Switch("Regional", true);
        RegionalManager::Instance()->RegionalsListener(view, false);
    }
    // The tool itself is switched before its settings, both when opening and when closing.
    // Settings are touched only if hasSettings is given, so a caller that opened them has to pass
    // it again to close them.
    void Use(ToolsIds tool, bool isOn, bool hasSettings = false) {
        Brantor::Tools::UITool& row = *runtime->Single<Brantor::Tools::ToolsUIManager>()->GetUITool(tool);
        row.ToggleTool(isOn);
        if (hasSettings)
            row.ToggleSettings(isOn);
    }

    /// A point in the model, and how large 10 cm are there.
    struct Seen {
        Vector2 place{0};
        float size = 0;
    };
    // Takes a point in the space of the model holder, so the same point can be followed while the
    // model moves. The size is the horizontal distance in pixels to a neighbour 0.1 further along
    // the world's x axis: points seen at x 500 and 540 give 40. The step is added after the change
    // to world space, so turning the model does not turn it.
    static Seen Look(const Vector3& point) {
        const Camera& camera = *CameraController::s_Instance()->_CameraRef;
        const Vector3 inWorld = AnatomyDataManager::Instance()->_ModelHolder()->PointToWorld(point);
        const Vector3 seen = camera.WorldToScreen(inWorld),
                      beside = camera.WorldToScreen(inWorld + Vector3(0.1f, 0, 0));
        return {Vector2(seen), std::abs(beside.x - seen.x)};
    }
    // Passes if the act, once all has settled, leaves the point within `most` pixels of its old
    // place and its size within one percent. What happens during the act is not measured, so an
    // act may move the picture as long as it brings it back. Acts may run time themselves and may
    // even contain another ExpectStill.
    void ExpectStill(const std::string& what, const std::function<void()>& act, float most = 2) {
        // Lets earlier movements end; otherwise their rest would be counted against the act.
        RunFor(2.5f);
        // The point is chosen once, before the act. Asking for the middle again afterwards could
        // give another point, if the act changes what the picture is about, and hide a shift.
        const Vector3 point = ModelView::Instance()->InPicture().middle;
        const Seen before = Look(point);
        act();
        RunFor(2.5f);
        const Seen now = Look(point);
        EXPECT_LE(glm::distance(now.place, before.place), most) << what;
        // A ratio makes the limit the same from near and from afar: 200 pixels may become 201, but
        // 203 would be 1.015 and fail. `most` does not loosen this.
        EXPECT_NEAR(now.size / before.size, 1, 0.01f) << what;
    }
};

} // namespace

// Opens and closes three kinds of windows over the whole body and over a region, first without and
// then with the tools.
TEST_F(StillPictureTest, WindowsComeAndGoBesideWhatOneLooksAt) {
    const std::pair<const char*, std::function<void(bool)>> windows[] = {
        {"the colours of a tool", [&](bool isOpen) { Use(ToolsIds::Paint, isOpen, true); }},
        {"Explode", [&](bool isOpen) { Use(ToolsIds::Explode, isOpen); }},
        {"a part's window",
         [](bool isOpen) { isOpen ? SelectionController::Select("N01610020") : Deselect(); }},
    };
    // A row that leaves out `most` gets the strict 2 pixels. The shoulder on the tablet alone may
    // give way by up to 100.
    const struct {
        Device device;
        const char* view; // none: the whole body
        float most = 2;   // pixels, where there is no better place for a window
    } cases[] = {
        {Desktop, ""}, {Desktop, "01Shoulder"}, {Tablet, ""}, {Tablet, "01Shoulder", 100}, {Sideways, ""}};
    for (const auto& [device, view, most] : cases) {
        OpenOn(device);
        if (*view)
            Show(view);
        RunFor(2);
        for (const bool hasTools : {false, true}) {
            Switch("Tools", hasTools);
            RunFor(2);
            for (const auto& [window, open] : windows) {
                const std::string what = std::string(window) + " beside " + view + " on a " + device.name +
                                         (hasTools ? " with tools" : "");
                // Without the tools only the part's window is tried, as the other two belong to
                // tools. The comparison is one of pointers, which works because both sides come
                // from the same array element.
                if (!hasTools && window != windows[2].first)
                    continue;
                ExpectStill(what, [&] { open(true); }, most);
                // Closing is held to the default 2 pixels even in the row that allows 100 for
                // opening.
                ExpectStill(what + ", closed", [&] { open(false); });
            }
        }
    }
}

// Folds the menu while another window is open and unfolds it either before or after that window
// closes. Both orders must end at the place from before, so the way back may not rest on a menu
// position remembered at opening.
TEST_F(StillPictureTest, WhatStandsBesideAWindowComesBackAlsoWhenTheMenuWasFoldedMeanwhile) {
    OpenOn(Sideways);
    SlidingArrow& menu = Find<SlidingArrow>("MainMenu/Menu/Arrow");
    // Waits for the picture to settle and gives the horizontal place of its middle. Here the
    // middle is asked for anew at each call, unlike in ExpectStill.
    const auto place = [this] {
        RunFor(2.5f);
        return Look(ModelView::Instance()->InPicture().middle).place.x;
    };
    const struct {
        const char *view, *part; // higher than the room above the menu, or not
    } cases[] = {{"01SkullRight", "N01120010"}, {"03Neck", "N01620010"}, {"04Leg", "N01720190"}};
    for (const auto& [view, part] : cases) {
        for (const bool areScenes : {false, true}) { // or the window of the part
            for (const bool isUnfoldedFirst : {false, true}) {
                const std::string what = std::string(areScenes ? "Scenes" : "A part") + " beside " + view +
                                         (isUnfoldedFirst ? ", the menu came first" : "");
                const auto open = [&](bool isOpen) {
                    if (areScenes)
                        Switch("Scenes", isOpen);
                    else
                        isOpen ? SelectionController::Select(part) : Deselect();
                };
                Show(view);
                // Show has opened the panel of the regions; it is folded before the first
                // measurement so that it takes no part in the comparison.
                Find<RegionalPanel>("Regional").ShowWindow(false);
                const float before = place();
                open(true);
                RunFor(2);
                menu.ShowWindow(false);
                RunFor(2);
                // If the flag is false this changes nothing, and the window closes beside a menu
                // that is still folded.
                menu.ShowWindow(isUnfoldedFirst);
                RunFor(2);
                open(false);
                // Checked before the menu is unfolded for good, so in half of the cases the
                // picture must be back although the menu is still folded.
                EXPECT_NEAR(place(), before, 3) << what;
                // Also leaves the menu unfolded for the next round, which goes on with the same
                // device.
                menu.ShowWindow(true);
                EXPECT_NEAR(place(), before, 3) << what;
            }
        }
    }
}

// Zooms in and out with windows closed and open and expects the camera's ViewPlace to stay exactly
// equal. A change by zooming therefore must not show up in that place, while the windows may
// change it.
TEST_F(StillPictureTest, WhatOneHasComeNearerToKeepsItsSizeBesideWindows) {
    // The zoom travels in the third component. Negative values come nearer, positive ones go away
    // again.
    const auto zoom = [&](float velocity) { ZoomController::Current()->ZoomListener({0, 0, velocity}); };
    const auto place = [] { return CameraController::s_Instance()->_CameraRef->Place(); };
    for (const Device& device : {Desktop, HalfScreen, Tablet}) {
        OpenOn(device);
        const ViewPlace home = place();
        zoom(-10);
        RunFor(3);
        EXPECT_EQ(place(), home) << device.name;
        for (const char* window : {"Tools", "Scenes"}) {
            const std::string what = std::string(window) + " on a " + device.name;
            ExpectStill(what + ", opened and closed", [&] {
                Switch(window, true);
                RunFor(3);
                // Only the size is compared while the window is open, since the picture may shift
                // aside for it.
                EXPECT_EQ(place().size, home.size) << what;
                Switch(window, false);
            });
        }
        // Undoes the zoom of -10 before the tools open, so the place read next is that beside a
        // window without any nearness.
        zoom(10);
        RunFor(3);
        Switch("Tools", true);
        RunFor(3);
        const ViewPlace beside = place();
        zoom(-10);
        RunFor(3);
        EXPECT_EQ(place(), beside) << device.name << " with tools";
        zoom(10);
        RunFor(3);
        EXPECT_EQ(place(), beside) << device.name << " with tools, and back";
    }
}

namespace {

constexpr Device HalfOfSmall{"HalfOfASmallScreen", Brantor::ProductType::windows, {640, 720}, 96};
constexpr const char* Patella = "N01720290";
// The velocity goes into the third component; below zero comes nearer. The effect builds up over
// time, so let time run before reading a result.
void Zoom(float velocity) { ZoomController::Current()->ZoomListener({0, 0, velocity}); }

} // namespace

// Here the zoom happens while a window is open, and closing the window must not take away what one
// has come near to. An empty window name stands for the window of a selected part.
TEST_F(StillPictureTest, WhatOneHasComeNearerToBesideWindowsStaysWhenTheyClose) {
    for (const Device& device : {Desktop, HalfOfSmall, Tablet, UprightTablet, Phone, Sideways}) {
        OpenOn(device);
        for (const char* window : {"Tools", "Scenes", ""}) {
            const auto open = [&](bool isOpen) {
                if (*window)
                    Switch(window, isOpen);
                else
                    isOpen ? SelectionController::Select(Patella) : Deselect();
            };
            const std::string what =
                std::string(*window ? window : "A part's window") + " on a " + device.name;
            // The device is not opened again for each window, so the reset has to remove what the
            // round before has left.
            ClickReset();
            RunFor(2);
            const ViewPlace home = CameraController::s_Instance()->_CameraRef->Place();
            open(true);
            RunFor(2);
            Zoom(-10);
            ExpectStill(what, [&] { open(false); });
            // The second round starts with the window closed and the zoom already there, so
            // opening and closing is tried from near as well.
            ExpectStill(what + ", and again", [&] {
                open(true);
                RunFor(2);
                open(false);
            });
            // Goes out by 12 after coming in by 10, a little more than the way in, and still
            // expects exactly the place from before the window.
            Zoom(12);
            RunFor(3);
            EXPECT_EQ(CameraController::s_Instance()->_CameraRef->Place(), home) << what << ", and back";
        }
    }
}

// Isolates a selected part and ends it again, at three distances. The 0 covers a picture that was
// not zoomed at all.
TEST_F(StillPictureTest, TheEndOfIsolationBringsBackWhatWasSeenBefore) {
    for (const Device& device : {Desktop, HalfOfSmall, Tablet, UprightTablet, Phone, Sideways}) {
        OpenOn(device);
        for (const float nearer : {0, -5, -10}) {
            const std::string what =
                std::string("Isolated on a ") + device.name + " by " + std::to_string(nearer);
            ClickReset();
            RunFor(2);
            Zoom(nearer);
            RunFor(2);
            // Selected outside the measured act, so that a shift made by the selection settles
            // first and only the isolation is judged.
            SelectionController::Select("N01720210");
            ExpectStill(what, [&] {
                PartToolsManager::s_Instance()->Isolate(true);
                RunFor(3);
                PartToolsManager::s_Instance()->Isolate(false);
                RunFor(2);
            });
            Deselect();
        }
    }
}

// Like the test before, but with a model that was pushed away by hand, a place that no view or
// reset would give. Selection and its end lie inside the act here, so the whole round has to
// restore it.
TEST_F(StillPictureTest, TheEndOfIsolationBringsBackWhatWasMovedByHand) {
    for (const Device& device : {Desktop, Phone}) {
        OpenOn(device);
        SelectionController::Select(Patella);
        RunFor(2);
        Zoom(-10);
        RunFor(2);
        Deselect();
        Transform& model = ModelTransformInteractionControllerNonVrBase::Current()->Transform();
        model.SetPosition(model.Position() + Vector3(0, -0.1f, 0));
        // Setting the position says nothing about who did it. Tell reports the move as the user's,
        // as the other tests do after moving the model directly.
        PartInSight::Tell(PartInSight::MovedBy::User);
        RunFor(1);
        Zoom(10);
        ExpectStill(device.name, [&] {
            SelectionController::Select(Patella);
            PartToolsManager::s_Instance()->Isolate(true);
            RunFor(3);
            PartToolsManager::s_Instance()->Isolate(false);
            Deselect();
            RunFor(2);
        });
    }
}

// A selection from near may shift the part by up to 110 pixels to make room for its window, but
// must keep its size, and deselecting must undo the shift.
TEST_F(StillPictureTest, WhatIsSelectedFromNearbyStaysNearTheHand) {
    for (const Device& device : {Desktop, HalfOfSmall, Tablet, UprightTablet, Phone, Sideways}) {
        OpenOn(device);
        Zoom(-10);
        RunFor(2);
        for (const char* id : {"N01330010", "N01610030", Patella}) {
            const std::string what = std::string(id) + " on a " + device.name;
            // The inner check allows 110 pixels for the selection; the outer one holds the state
            // after deselecting to 2. A shift of 90 that comes back to within 1 passes both. The
            // zoom is kept from one part to the next.
            ExpectStill(what + ", and no more", [&] {
                ExpectStill(what, [id] { SelectionController::Select(id); }, 110);
                Deselect();
            });
        }
    }
}

// Selects a part while a list of search results is open; the size of the view must stay exactly
// the same.
TEST_F(StillPictureTest, TheBodyKeepsItsSizeBesideWhatWasFoundBefore) {
    OpenOn(Desktop);
    Switch("Tools", true);
    RunFor(2);
    Find<InputField>("Systems/Search/InputField").SetText("patella");
    RunFor(2);
    // The list has to be in sight, or the comparison below would say nothing about it.
    ASSERT_TRUE(SightOf(Find<AnchoredRect>("Systems/Search/Found").Object()));
    const auto size = [] { return CameraController::s_Instance()->_CameraRef->Place().size; };
    const float before = size();
    SelectionController::Select("N01330010");
    RunFor(2);
    EXPECT_EQ(size(), before);
}

// Loads a scene saved from near while the systems are open. On the 640 pixel screen they have to
// leave, on the desktop they stay.
TEST_F(StillPictureTest, TheSystemsMakeRoomForASceneSeenFromNear) {
    using Brantor::Anatomy::WorkSpaceSceneManager;
    for (const auto& [device, areSystemsSeen] : {std::pair(HalfOfSmall, false), {Desktop, true}}) {
        OpenOn(device);
        Zoom(-5);
        RunFor(2);
        WorkSpaceSceneManager& scenes = *WorkSpaceSceneManager::Instance();
        const auto near = scenes.SaveSceneData();
        ClickReset();
        RunFor(2);
        // Makes sure the systems are in sight before loading, so that their absence afterwards is
        // owed to the scene.
        ASSERT_TRUE(SightOf(Find<AnchoredRect>("Systems").Object())) << device.name;
        ASSERT_TRUE(scenes.LoadScene("", {}, near));
        RunFor(3);
        EXPECT_EQ(SightOf(Find<AnchoredRect>("Systems").Object()).has_value(), areSystemsSeen) << device.name;
    }
}

// Saves a part from near without windows, then loads it with one open. More than nine tenths of
// the part must be free, and the subject must still count as near, so backing away is no way to
// pass.
TEST_F(StillPictureTest, ASceneFromNearStandsWhereMostOfItIsSeenBesideWindows) {
    const struct {
        const char *part, *window;
        float least;
    } cases[] = {{"N01330010", "Systems", 0.9f}, {"N01610030", "Topographic", 0.9f}};
    for (const auto& [part, window, least] : cases) {
        OpenOn(HalfScreen);
        FlyTo(part);
        RunFor(3);
        Zoom(-3);
        Deselect();
        RunFor(2);
        const auto scene = WorkSpaceSceneManager::Instance()->SaveSceneData();
        ClickReset();
        RunFor(2);
        SwitchTo(window);
        ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
        RunFor(4);
        ASSERT_TRUE(Subject::IsNear(Subject::Current()->enlarged));
        EXPECT_GT(ModelInSight::Measure({part})->free, least) << window;
    }
}

// Brings the camera close to a part, saves that as a scene, and then changes windows after loading
// it. More than three quarters of the part must stay free.
TEST_F(StillPictureTest, WhatASceneShowsFromNearStaysSeenBesideWindows) {
    const std::pair<float, const char*> looks[] = {{0.2f, Patella}, {0.5f, "N01610020"}};
    for (const Device& device : {HalfScreen, UprightTablet}) {
        for (const auto& [way, part] : looks) {
            OpenOn(device);
            CameraController& camera = *CameraController::s_Instance();
            // Only z is scaled, so x and y stay: with 0.2 a camera at z 2 goes to 0.4.
            camera.PlaceCamera(camera.GetCurrentCameraPosition() * Vector3(1, 1, way));
            Transform& model = ModelTransformInteractionControllerNonVrBase::Current()->Transform();
            const Vector3 middle = Outlines::Of({part}).Bounds().Center();
            // Moves the model, not the camera, until the middle of the part has the camera's x and
            // y; z stays, and so does the distance. A camera at (0, 1.2) and a middle at (0.1,
            // 0.5) give a shift of (-0.1, 0.7).
            model.SetPosition(model.Position() +
                              Vector3(Vector2(camera.GetCurrentCameraPosition() - middle), 0));
            PartInSight::Tell(PartInSight::MovedBy::User);
            RunFor(2);
            const auto scene = WorkSpaceSceneManager::Instance()->SaveSceneData();
            for (const char* window : {"Topographic", "Regional"}) {
                // Both windows start from the same loaded scene beside the systems, so the second
                // does not inherit what the first has moved.
                ClickReset();
                SwitchTo("Systems");
                ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
                RunFor(3);
                SwitchTo(window);
                RunFor(2);
                EXPECT_GT(ModelInSight::Measure({part})->free, 0.75f)
                    << part << " beside " << window << " on a " << device.name;
            }
        }
    }
}

// Saves a face from near on a phone held sideways and opens it on an upright one. What must be
// kept is the breadth, not the size in pixels.
TEST_F(StillPictureTest, ASceneFromNearShowsAsMuchBreadthOnANarrowerScreen) {
    OpenOn(Sideways);
    Show("01SkullFront");
    RunFor(2);
    Zoom(-3);
    RunFor(2);
    const auto scene = WorkSpaceSceneManager::Instance()->SaveSceneData();
    // Looks at two points 0.065 left and right of the middle, 0.13 apart, and wants both strictly
    // between the edges of the screen.
    const auto expectSides = [](const Device& device) {
        constexpr float Half = 0.065f; // of a face
        for (const float side : {-Half, Half}) {
            const float x = Look(ModelView::Instance()->InPicture().middle + Vector3(side, 0, 0)).place.x;
            EXPECT_GT(x, 0) << device.name;
            EXPECT_LT(x, device.size.x) << device.name;
        }
    };
    ASSERT_TRUE(Subject::IsNear(Subject::Current()->enlarged));
    expectSides(Sideways);
    OpenOn(Phone);
    ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
    RunFor(3);
    ASSERT_TRUE(Subject::IsNear(Subject::Current()->enlarged));
    Switch("Systems", false); // whose list takes half of it
    RunFor(2);
    expectSides(Phone);
}

// Saves a scene after a move by hand, a zoom or a zoom with a selection, disturbs the picture, and
// loads it again on the same device. The middle may be off by less than 5 pixels and the size by 2
// percent.
TEST_F(StillPictureTest, ASceneThatWasMovedOrSeenFromNearOpensWhereItWasSaved) {
    // Builds the same starting picture with the windows put away, makes the move and lets it
    // settle before saving; a scene saved earlier would hold a picture under way.
    const auto save = [this](const std::function<void()>& move) {
        Show("01SkullFront");
        RunFor(2);
        SwitchTo("Systems");
        Switch("Systems", false);
        RunFor(2);
        move();
        RunFor(2);
        return WorkSpaceSceneManager::Instance()->SaveSceneData();
    };
    const auto byHand = [](float way) {
        Transform& model = ModelTransformInteractionControllerNonVrBase::Current()->Transform();
        model.SetPosition(model.Position() + Vector3(way, 0, 0));
        PartInSight::Tell(PartInSight::MovedBy::User);
    };
    // A failed ASSERT here leaves just this lambda, so the test goes on to its comparisons.
    const auto load = [this](const auto& scene) {
        ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
        RunFor(4);
    };
    const std::pair<const char*, std::function<void()>> moves[] = {{"by hand", [&] { byHand(-0.05f); }},
                                                                   {"from near", [&] { Zoom(-3); }},
                                                                   {"for a selected part", [&] {
                                                                        Zoom(-3);
                                                                        RunFor(2);
                                                                        SelectionController::Select(
                                                                            "N01110030");
                                                                    }}};
    OpenOn(Desktop);
    // Taken once on the desktop and loaded before each scene under test, so that something of
    // another screen and another place could be left over and would show.
    const auto fromWiderScreen = save([&] { byHand(0.15f); });
    for (const Device& device : {Desktop, HalfScreen}) {
        for (const auto& [what, move] : moves) {
            OpenOn(device);
            const auto scene = save(move);
            const Seen saved = Look(ModelView::Instance()->InPicture().middle);
            load(fromWiderScreen);
            ClickReset();
            Switch("Systems", false);
            RunFor(2);
            load(scene);
            const Seen now = Look(ModelView::Instance()->InPicture().middle);
            EXPECT_LT(glm::distance(now.place, saved.place), 5) << what << " on a " << device.name;
            EXPECT_NEAR(now.size / saved.size, 1, 0.02f) << what << " on a " << device.name;
        }
    }
}

// Pushes the face 0.1 to either side on the desktop; opened on a screen of half the breadth, more
// than 99 percent of the model must still be on it.
TEST_F(StillPictureTest, ASceneThatWasMovedAsideIsSeenWholeOnANarrowerScreen) {
    for (const float way : {-0.1f, 0.1f}) {
        OpenOn(Desktop);
        Show("01SkullFront");
        RunFor(2);
        Transform& model = ModelTransformInteractionControllerNonVrBase::Current()->Transform();
        model.SetPosition(model.Position() + Vector3(way, 0, 0));
        PartInSight::Tell(PartInSight::MovedBy::User);
        RunFor(2);
        const auto scene = WorkSpaceSceneManager::Instance()->SaveSceneData();
        OpenOn(HalfScreen);
        ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
        RunFor(4);
        EXPECT_GT(ModelInSight::Measure()->onScreen, 0.99f) << way;
    }
}

// Here the rest of the region is faded, so the selected part is what must fit: it is measured
// alone, before saving and after loading.
TEST_F(StillPictureTest, WhatStandsOutInASceneIsSeenWholeOnANarrowerScreen) {
    const std::string clavicle = "N01620010";
    OpenOn(Desktop);
    Show("03Neck");
    RunFor(2);
    SelectionController::Select(clavicle);
    PartToolsManager::s_Instance()->FadeOther(true);
    RunFor(2);
    ASSERT_GT(ModelInSight::Measure({clavicle})->onScreen, 0.99f);
    const auto scene = WorkSpaceSceneManager::Instance()->SaveSceneData();
    OpenOn(HalfScreen);
    ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
    RunFor(4);
    EXPECT_GT(ModelInSight::Measure({clavicle})->onScreen, 0.99f);
}

// Joins a room and plays the messages of its host, who paints a ring outside the narrow screen.
// The view has to widen until the ring is in sight, and return exactly when the painting is
// cleared.
TEST_F(StillPictureTest, ANarrowerScreenShowsAllThatTheHostDrawsOnAPicture) {
    OpenOn(Phone);
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Hand")});
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    // Joining ends with the host's workspace; painting sent before it has arrived could be mixed
    // up with its loading.
    ASSERT_TRUE(WaitUntil([] { return !NetworkManager::Instance()->IsAwaitingWorkspace(); }));
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    const auto hear = [&](const auto& action, const auto&... values) {
        room.OnReceived(action.Key(), action.Named(values...), "maria");
    };
    // Sends a line first and then its four points, numbered 0 to 3, and returns them in world
    // space so that they can be sought on the screen after the view has changed.
    const auto drawRing = [&] {
        const std::string name = std::to_string(int(ToolsIds::Paint)) + ".maria.ring";
        // The slope turns 1 into the edge of the field of view at that depth. With 60 degrees it
        // is about 0.577, so 1.3 lies at 0.577 * 1.3 * 900, about 675 to the side, 30 percent
        // beyond that edge.
        const float depth = 900, slope = std::tan(glm::radians(camera.FieldOfView()) / 2);
        std::vector<Vector3> ring;
        hear(RoomActions::PaintLine, Vector3(1, 0, 0), 1.0f, name);
        for (const Vector2& place : {Vector2(1.3f, 0), {1.5f, 0.2f}, {1.7f, 0}, {1.5f, -0.2f}}) {
            ring.push_back(camera.Transform().PointToWorld(Vector3(place * slope, 1) * depth));
            hear(RoomActions::PaintPoint, ring.back(), name, int(ring.size()) - 1);
        }
        RunFor(3);
        return ring;
    };
    const std::pair<const char*, std::function<void()>> pictures[] = {
        {"a body", [] {}},
        {"a region", [] { Show("03Neck"); }},
        {"from near", [] { ZoomController::Current()->ZoomListener({0, 0, -1.5f}); }},
    };
    // The pictures build on each other: the last one zooms into the region shown by the second.
    for (const auto& [what, show] : pictures) {
        show();
        RunFor(3);
        const ViewPlace before = camera.Place();
        for (const Vector3& point : drawRing()) {
            const float x = camera.WorldToScreen(point).x;
            EXPECT_GT(x, 0) << what;
            EXPECT_LT(x, runtime->Screen().Size().x) << what;
        }
        // The empty optional names no single line.
        hear(RoomActions::PaintClear, std::optional<std::string>());
        RunFor(3);
        EXPECT_EQ(camera.Place(), before) << what;
    }
    // The ring is still there when another view is chosen. Clearing it then must leave the new
    // view alone instead of bringing back the place from before the ring.
    drawRing();
    Show("01SkullFront");
    RunFor(3);
    const ViewPlace next = camera.Place();
    hear(RoomActions::PaintClear, std::optional<std::string>());
    RunFor(3);
    EXPECT_EQ(camera.Place(), next) << "it was drawn on another picture";
}

// Taking one system away must not move the picture while the part looked at is still there. Once
// that has gone too, the view must draw back to what is left.
TEST_F(StillPictureTest, WhoTakesPartsAwaySeesWhatLiesBehind) {
    constexpr const char* Sternum = "N01330010";
    OpenOn(Desktop);
    SystemsManager::Instance()->SystemsListener("S09", true);
    RunFor(2);
    FlyTo(Sternum);
    ExpectStill("the lungs", [] { SystemsManager::Instance()->SystemsListener("S01", false); });
    RunFor(2);
    const float near = Look(Vector3(0)).size;
    // S12 is on before S09 goes, so there is something left to look at.
    SystemsManager::Instance()->SystemsListener("S12", true);
    SystemsManager::Instance()->SystemsListener("S09", false);
    RunFor(3);
    // The model's origin serves as a fixed measure: 100 pixels before have to become fewer than
    // 80.
    EXPECT_LT(Look(Vector3(0)).size, 0.8f * near) << "nothing is left there";
}

// Isolating a part and ending it again may move the window of the part by less than one pixel. Its
// size is not compared.
TEST_F(StillPictureTest, TheWindowOfAPartStaysWhereItOpened) {
    const auto area = [] { return AreaOnScreen(Find<AnchoredRect>("PartTools").Object()); };
    for (const Device& device : {Desktop, HalfScreen, SmallHalfScreen, Tablet, UprightTablet}) {
        for (const auto& [view, part] : {std::pair("03Face", "N01110030"), {"01Shoulder", "N01620020"}}) {
            OpenOn(device);
            Show(view);
            RunFor(2);
            SelectionController::Select(part);
            RunFor(2);
            const Rect opened = area();
            for (const bool isAlone : {true, false}) {
                PartToolsManager::s_Instance()->Isolate(isAlone);
                RunFor(2);
                EXPECT_LT(glm::distance(area().Position(), opened.Position()), 1)
                    << view << " on a " << device.name << (isAlone ? ", alone" : "");
            }
        }
    }
}

// Parts are selected by messages from a room, not by the user's hand. Neither the picture nor the
// open windows may move, and the part's window, if it shows, may not cover them.
TEST_F(StillPictureTest, NothingMovesWhereOneWorksWhileOthersSelectParts) {
    constexpr const char* Windows[] = {"MainMenu/Menu/Tools", "Regional/Window", "Systems", "Members",
                                       "Chat"};
    // A window out of sight gives an empty Rect in its place, so the lists keep their order and a
    // window that comes or goes shows up as a difference.
    const auto seen = [&] {
        std::vector<Rect> areas;
        for (const char* window : Windows) {
            const std::optional<Sight> sight = SightOf(Find<AnchoredRect>(window).Object());
            areas.push_back(sight ? sight->area : Rect());
        }
        return areas;
    };
    const struct {
        Device device;
        const char *view, *part;
        float nearer = 0;
    } cases[] = {{Desktop, "", "N01710190"},
                 {Desktop, "", "N01120010", -10},
                 {Desktop, "01SkullLeft", "N01120010"},
                 {HalfScreen, "", "N01710190"},
                 {Tablet, "", "N01710190"},
                 {Tablet, "03Chest", "N03320010"},
                 {UprightTablet, "", "N01710190"},
                 {UprightTablet, "03Chest", "N03320010"}};
    for (const auto& [device, view, part, nearer] : cases) {
        OpenOn(device);
        FakeRoom& room = FakeRoom::Reach();
        NetworkManager::Instance()->CreateRoom({}, "");
        room.Answer();
        RunFor(1);
        Find<Toggle>("Chat/Header/Minimize").SetIsOn(false);
        Switch("Tools", true);
        // Without a view a tool is switched on instead, so there is something at work on the whole
        // body too.
        if (*view)
            Show(view);
        else
            Use(ToolsIds::Growth, true);
        Zoom(nearer);
        RunFor(3);
        const std::vector<Rect> before = seen();
        for (const bool isSelected : {true, false}) {
            const std::string what = std::string(isSelected ? "Selected" : "No more selected") + " in '" +
                                     view + "' on a " + device.name;
            ExpectStill(what, [&] {
                if (isSelected)
                    room.OnReceived(RoomActions::Select.Key(), RoomActions::Select.Named(part, {}));
                else
                    room.OnReceived(RoomActions::Deselect.Key(), RoomActions::Deselect.Named(part));
            });
            // Proves that the message had its effect; if it were ignored, a still picture would
            // mean nothing.
            EXPECT_EQ(PartToolsManager::s_SelectionController()->AreAnyPartsSelected(), isSelected) << what;
            EXPECT_EQ(seen(), before) << what;
            const std::optional<Sight> window = SightOf(Find<AnchoredRect>("PartTools").Object());
            for (const Rect& other : before)
                EXPECT_FALSE(window && WindowOrder::Covers(window->area, other)) << what;
        }
        // Selected by another once more, and this time tapped here: now the user has asked, and
        // the window must come.
        room.OnReceived(RoomActions::Select.Key(), RoomActions::Select.Named(part, {}));
        RunFor(1);
        AnatomyDataManager::Instance()->SpawnedObject(part)->Get<ISelectable>()->OnDeselect(false); // a tap
        RunFor(2);
        EXPECT_TRUE(SightOf(Find<AnchoredRect>("PartTools").Object())) << "asked for, on a " << device.name;
    }
}

// The first part is selected before anything is measured, so its window may still move the
// picture. Going on to the others without deselecting may not.
TEST_F(StillPictureTest, WindowsOfOneMuscleAfterAnotherDoNotMoveTheHead) {
    constexpr const char *Highest = "N03110120", *Others[] = {"N03110070", "N03110040", "N03110050"};
    for (const Device& device : {Tablet, UprightTablet}) {
        OpenOn(device);
        Show("03Face");
        RunFor(2);
        SelectionController::Select(Highest);
        for (const char* muscle : Others)
            ExpectStill(std::string(muscle) + " on a " + device.name,
                        [&] { SelectionController::Select(muscle); });
    }
}

// Free alone could be had by a tiny body, so its height is checked as well.
TEST_F(StillPictureTest, TheRegionsOfTheBodyLeaveAllOfItFree) {
    const std::pair<Device, float> cases[] = {// and so large, of the screen's height
                                              {Desktop, 0.8f},
                                              {HalfScreen, 0.7f},
                                              {SmallHalfScreen, 0.35f},
                                              {UprightTablet, 0.45f}};
    for (const auto& [device, height] : cases) {
        OpenOn(device);
        SwitchTo("Topographic");
        const std::optional<ModelInSight> body = ModelInSight::Measure();
        ASSERT_TRUE(body);
        EXPECT_GT(body->free, 0.98f) << device.name;
        // Takes a body of 1.75 metres. On HalfScreen 0.7 * 1040 asks for more than 728 pixels,
        // thus over 416 to a metre; on SmallHalfScreen 0.35 * 720 asks for more than 252, thus
        // over 144.
        EXPECT_GT(1.75f * body->metre, height * device.size.y) << device.name;
    }
}

// Measures the region beside the tools, and on the desktop beside the systems too, then saves it
// and asks the same of the loaded scene.
TEST_F(StillPictureTest, AHeartIsFreeBesideWindowsWithTheVesselsAroundIt) {
    for (const auto& [device, hasSystems] : {std::pair(Desktop, true), {HalfScreen, false}}) {
        OpenOn(device);
        Show("08Front");
        RunFor(3);
        if (hasSystems)
            Switch("Systems", true);
        Switch("Tools", true);
        Use(ToolsIds::Paint, true);
        RunFor(3);
        EXPECT_GT(ModelInSight::Measure()->free, 0.97f) << device.name;
        const auto scene = WorkSpaceSceneManager::Instance()->SaveSceneData();
        ClickReset();
        RunFor(2);
        ASSERT_TRUE(WorkSpaceSceneManager::Instance()->LoadScene("", {}, scene));
        RunFor(4);
        // The tools must have come back with the scene, as without them it would be easier to be
        // free.
        ASSERT_TRUE(SightOf(Find<AnchoredRect>("MainMenu/Menu/Tools").Object())) << device.name;
        EXPECT_GT(ModelInSight::Measure()->free, 0.97f) << "a scene, " << device.name;
    }
}

// A window may push the picture aside, but closing it has to bring the picture back.
TEST_F(StillPictureTest, ItComesBackWhenTheWindowThatMovedItHasGone) {
    OpenOn(Desktop);
    Show("08Front");
    RunFor(3);
    Find<RegionalPanel>("Regional").ShowWindow(false);
    Switch("Tools", true);
    // Demands a shift of more than 20 pixels while the window is open; otherwise a picture that
    // never moved would pass as one that came back. The return itself is judged by the ExpectStill
    // around it.
    const auto openAndClose = [this](const std::function<void(bool)>& open) {
        RunFor(2);
        const auto place = [] { return Look(ModelView::Instance()->InPicture().middle).place; };
        const Vector2 before = place();
        open(true);
        RunFor(2);
        EXPECT_GT(glm::distance(place(), before), 20);
        open(false);
    };
    ExpectStill("Scenes", [&] { openAndClose([](bool isOpen) { Switch("Scenes", isOpen); }); });
    SelectionController::Select("N08310020");
    ExpectStill("Explode", [&] {
        openAndClose([this](bool isOpen) {
            Use(ToolsIds::Explode, isOpen);
            // Pressed only on opening, after the tool is on, since the button belongs to the
            // tool's window.
            if (isOpen)
                Press("ToolWindows/Explode/Values/Value/Buttons/I0094");
        });
    });
}

// The region first stands beside the views, which is asserted, and must come within 100 pixels of
// the middle when the systems take their place. A selected part must not hold it back.
TEST_F(StillPictureTest, ARegionComesFromTheSideToTheMiddleWhenTheSystemsNeedItsPlace) {
    OpenOn(Desktop);
    for (const char* part : {"", "N03320010"}) {
        Show("03Chest");
        RunFor(3);
        const auto place = [] { return Look(ModelView::Instance()->InPicture().middle).place; };
        ASSERT_GT(place().x, 800) << "beside the views";
        if (*part)
            SelectionController::Select(part);
        RunFor(2);
        SwitchTo("Systems");
        RunFor(2);
        EXPECT_NEAR(place().x, Desktop.size.x / 2, 100) << part;
        Deselect();
    }
}

// The device is opened once for all its views, so each round also starts from what the last one
// left. Regional and Systems are switched in turn, and the head of the search must be in sight at
// the end of each round.
TEST_F(StillPictureTest, TheSearchComesWithTheSystemsWhateverOneLooksAt) {
    for (const Device& device : {Desktop, Tablet, UprightTablet}) {
        OpenOn(device);
        for (const char* view : {"", "01SkullFront", "03Forearm", "04Leg", "11All"}) {
            Switch("Regional", true);
            RunFor(2);
            if (*view)
                RegionalManager::Instance()->RegionalsListener(view, false);
            RunFor(2);
            Switch("Systems", true);
            RunFor(2);
            EXPECT_TRUE(SightOf(Find<AnchoredRect>("Systems/Search/Head").Object()))
                << view << " on a " << device.name;
        }
    }
}
