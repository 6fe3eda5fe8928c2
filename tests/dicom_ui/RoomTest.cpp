/*
 * Checks that everybody in a room sees what the one who acts sees, whatever windows, rights and
 * screens they have. A fake room records the messages sent here and hands messages in as though
 * others had sent them. The larger tests work in two passes: steps are done by one who may act
 * while the messages and a text of the visible state are kept, then the messages are played back
 * to a member, whose state must give the same text. The others follow one side through changes of
 * rights or windows.
 */
#include "core/Session.h"
#include "core/util/DICOMConstants.h"
#include "dicom/DICOMColorManager.h"
#include "dicom/DICOMCullingToolsManager.h"
#include "dicom/DICOMModule.h"
#include "dicom/DICOMShaderManager.h"
#include "engine/Screen.h"
#include "engine/drawing/Camera.h"
#include "engine/files/Json.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ViewportManager.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"

#include <algorithm>

using namespace Engine;
using Cuts = DICOMCullingToolsManager;
using Keys = std::vector<int>;

namespace {

/// What a member of the room has to see as the host does.
struct Seen {
    // Shown() fills these by position, so its list must keep this order. Swapping the two flags or
    // two of the vectors would still compile.
    VolumeRenderMode mode;
    float density, lowest, highest;
    SlicingPlaneAngle plane;
    bool isSliced, isCutOff;
    Vector3 slice, box, size;
    CutoutType cutout;
    Vector3 turn;
    RECORD(Seen, mode, density, lowest, highest, plane, isSliced, isCutOff, slice, box, size, cutout, turn)
};

} // namespace

class DICOMRoomTest : public DICOMWindowsTest {
protected:
    static std::string Shown() {
        const DICOMVolumePreset& look = *Holder()._GlobalInfo->_VolumePreset;
        const DICOMVolumeScene& cut = View();
        // Adding 0.0 turns -0 into 0, which would otherwise be another text. The rotation is shown
        // by where it takes (1, 2, 3): a quarter turn about z gives (-2, 1, 3). Rounding hides
        // small errors, and the two quaternions that stand for one rotation give the same result.
        return ToJson(Seen{look._RenderMode, look._Density, look._VisibleRangeMin, look._VisibleRangeMax,
                           cut._SliceAngle, cut._SlicingEnabled, cut._CutoffEnabled,
                           cut._SlicingPanelPosition, cut._CutOutBoxPosition + 0.0f, cut._CutOutBoxScale,
                           cut._CutOutMode, glm::round(Holder().Transform().Rotation() * Vector3(1, 2, 3))});
    }
};

TEST_F(DICOMRoomTest, EachChangeIsSharedOnceAndNeedsNoWindowElsewhere) {
    OpenViewer();
    Show();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    DICOMModule& module = *DICOMModule::Instance();
    DICOMShaderManager& look = *DICOMShaderManager::Instance();
    Cuts& cuts = *Cuts::Instance();
    // Each step names the keys it must send. Opening what is already open sends nothing, and where
    // one window replaces another the closing goes first: 30 then 51 for Cutoff after Shaders, 50
    // then 41 for Slicing after Cutoff.
    const struct {
        const char* what;
        std::function<void()> change;
        Keys sent;
    } steps[] = {
        {"a window", [&] { module.Switch("Shaders", true); }, {31}},
        {"again", [&] { module.Switch("Shaders", true); }, {}},
        {"the surface", [&] { look.SetRenderingMode(VolumeRenderMode::IsosurfaceRendering); }, {8900}},
        {"the usual look", [&] { look.ResetSettings(); }, {8900}},
        {"detail", [&] { look.ChangeVolumeQuality(900); }, {8900}},
        {"without air", [&] { look.SetMinimumLayer(0.25f); }, {8900}},
        {"without metal", [&] { look.SetMaximumLayer(0.75f); }, {8900}},
        {"the box", [&] { module.Switch("Cutoff", true); }, {30, 51}},
        {"aside", [&] { cuts.UpdateCutoffPosition(Cuts::CutoffBoxAxis::X, 0.3f); }, {8800}},
        {"smaller", [&] { cuts.UpdateCutoffScale(0.5f); }, {8800}},
        {"its inside", [&] { cuts.ChangeCutoffMode(CutoutType::Inclusive); }, {8800}},
        {"from the left",
         [] { ViewportManager::Instance()->ChangeObjectView(ViewObjectFace::Left); },
         {5900}},
        {"a plane", [&] { module.Switch("Slicing", true); }, {50, 41}},
        {"back", [&] { cuts.ResetSlice(); }, {8700}},
        {"further", [&] { cuts.UpdateSlicePosition(SlicingPlaneAngle::Transverse, 0.2f); }, {8700}},
    };
    std::vector<std::pair<int, NetValues>> all;
    for (const auto& [what, change, sent] : steps) {
        change();
        RunFor(0.3f);
        Keys keys;
        for (const auto& [key, values] : std::exchange(room.sent, {})) {
            // Kept with its values in the order of sending, since the second half plays the same
            // messages back.
            all.emplace_back(key, values);
            keys.push_back(key);
        }
        EXPECT_EQ(keys, sent) << what;
    }
    const std::string here = Shown();
    EXPECT_EQ(Find<Slider>("Slicing/Y/Slider").Value(), 0.2f);
    EXPECT_EQ(Find<Slider>("Cutoff/Scale").Value(), 0.5f);
    EXPECT_EQ(Find<Slider>("Shaders/Density").Value(), 900);
    EXPECT_TRUE(DICOMUIManager::instance()->_DICOMSlicingPanel->IsPanelActive());

    module.Reset();
    RunFor(1);
    // If the reset had left the state as it was, the replay below would prove nothing.
    EXPECT_NE(Shown(), here);
    // Takes the windows away, so the messages have to work without them.
    Scene().Routines().Start(DICOMUIManager::instance()->DestroyFeature());
    RunFor(0.5f);
    room.BecomeMember();
    room.sent.clear();
    for (const auto& [key, values] : all) {
        room.OnReceived(key, values);
        Frame();
    }
    RunFor(0.3f);
    EXPECT_EQ(Shown(), here);
    EXPECT_TRUE(module.IsOn("Slicing"));
    EXPECT_TRUE(room.sent.empty()) << "nothing is sent back";
}

TEST_F(DICOMRoomTest, WhatSomebodyHasOpenedEndsWithHisRights) {
    OpenViewer();
    Show();
    FakeRoom& room = FakeRoom::Reach();
    NetworkManager::Instance()->CreateRoom({.RoomName = "Lesson", .RoomHost = "Maria"}, "");
    room.Answer();
    room.Come({.userId = "anna", .name = "Anna", .mayAct = true});
    Switch("Slicing", true);
    Find<Slider>("Slicing/X/Slider").SetValue(0.3f);
    // Opening Cutoff as Anna turns the host's slicing off, as one kind of cut holds at a time.
    room.OnReceived(51, {{"Mode", "Cutoff"}, {"Value", true}}, "anna");
    EXPECT_FALSE(View()._SlicingEnabled);
    room.sent.clear();
    // The change of rights is made in the list of players, and showing the list again passes it
    // on.
    room.players.back().mayAct = false;
    room.ShowPlayers();
    RunFor(0.1f);
    const auto isSent = [&](int key) {
        return std::ranges::any_of(room.sent, [key](const auto& sent) { return sent.first == key; });
    };
    EXPECT_TRUE(isSent(50));
    EXPECT_TRUE(isSent(41)) << "she had her own window, and sees the host's from now on";
    EXPECT_TRUE(View()._CutoffEnabled) << "the scan stays cut";
}

TEST_F(DICOMRoomTest, WhoActsKeepsHisWindowAndAllSeeWhatWasCutLast) {
    OpenViewer();
    Show();
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Switch("Slicing", true);
    std::vector<std::pair<int, NetValues>> all; // in the order of the server
    // Gives back the action instead of doing it, so that the table can hold it. The value is
    // copied, because the parameter is gone by the time the step runs.
    const auto drag = [](float value) {
        return [value] { Find<Slider>("Slicing/X/Slider").SetValue(value); };
    };
    // Stands for a message from Anna. It is put among the sent ones as well, so that the record
    // keeps her messages and the host's in the order in which they happened. Key and values are
    // copied, as references to the arguments would not last until the step runs.
    const auto hear = [&](int key, const NetValues& values) {
        return [&, key, values] {
            room.sent.emplace_back(key, values);
            room.OnReceived(key, values, "anna");
        };
    };
    const auto open = [&](int key, const char* function) {
        return hear(key, {{"Mode", function}, {"Value", true}});
    };
    // The last cut decides: a plane that is moved turns slicing on, Anna's box turns it off, and
    // neither her colours nor another look change which of the two holds.
    const struct {
        const char* what;
        std::function<void()> act;
        bool isSliced;
    } steps[] = {
        {"his plane", drag(0.3f), true},
        {"hers", hear(8700, {{"SlicingPlaneAxis", 1}, {"PositionValue", 0.1f}}), true},
        {"his", drag(0.2f), true},
        {"her colours", open(21, "Colorize"), true},
        {"her box", open(51, "Cutoff"), false},
        {"his plane again", drag(0.1f), true},
        {"her box again", hear(8800, {{"CutOffFunction", 2}, {"CutOffAxis", 0}, {"CutOffPosVal", 0.2f}}),
         false},
        {"another look", hear(1100, {{"Reset", true}}), false},
        {"his plane after that", drag(0.15f), true},
    };
    std::vector<std::string> seen;
    for (const auto& [what, act, isSliced] : steps) {
        act();
        RunFor(0.3f);
        std::ranges::move(std::exchange(room.sent, {}), std::back_inserter(all));
        // An entry without values marks the end of a step. The replay waits and compares there, so
        // a real message with no values would be mistaken for one.
        all.emplace_back(0, NetValues()); // here the others look
        seen.push_back(Shown());
        EXPECT_EQ(View()._SlicingEnabled, isSliced) << what;
        EXPECT_TRUE(DICOMUIManager::instance()->_DICOMSlicingPanel->IsPanelActive()) << what;
    }

    room.BecomeMember(); // who only watches
    DICOMModule::Instance()->Reset();
    RunFor(1);
    std::size_t step = 0;
    for (const auto& [key, values] : all) {
        if (!values.empty()) {
            room.OnReceived(key, values);
            continue;
        }
        RunFor(0.3f);
        EXPECT_EQ(Shown(), seen[step]) << steps[step].what;
        ++step;
    }
}

TEST_F(DICOMRoomTest, WhoWatchesSeesTheFrameOfWhatSomebodyMovesWhateverOthersOpen) {
    OpenViewer();
    Show();
    FakeRoom& room = FakeRoom::Enter();
    const auto frames = [] {
        // Reads the camera's layers: a tool's frame can be seen when the bit of its layer is set.
        // Shifting comes before &, and & before the choice. Both at once would give "planebox", so
        // the comparison also fails when the other frame stays on.
        const std::uint32_t seen = Brantor::Session::Current().PlayerCamera()->Layers();
        const std::pair<int, const char*> tools[] = {{DICOMConstants::_SLICE_TOOL_LAYER, "plane"},
                                                     {DICOMConstants::_CUTOFF_TOOL_LAYER, "box"}};
        std::string names;
        for (const auto& [layer, name] : tools)
            names += seen & 1u << layer ? name : "";
        return names;
    };
    // Opening Colorize leaves the frame as it is. A message that moves a plane or changes the box
    // brings its frame up, even the last one here, which follows the closing of the box.
    const struct {
        const char* what;
        int key;
        NetValues values;
        const char* frame;
    } steps[] = {
        {"the planes", 41, {{"Mode", "Slicing"}, {"Value", true}}, "plane"},
        {"somebody else's colours", 21, {{"Mode", "Colorize"}, {"Value", true}}, "plane"},
        {"his box", 51, {{"Mode", "Cutoff"}, {"Value", true}}, "box"},
        {"a plane moves on", 8700, {{"SlicingPlaneAxis", 1}, {"PositionValue", 0.1f}}, "plane"},
        {"the box, too", 8800, {{"CutOffFunction", 2}, {"CutOffAxis", 0}, {"CutOffPosVal", 0.2f}}, "box"},
        {"no box", 50, {{"Mode", "Cutoff"}, {"Value", false}}, ""},
        {"colours again", 21, {{"Mode", "Colorize"}, {"Value", true}}, ""},
        {"a box that was open", 8800, {{"CutOffFunction", 1}, {"BoxScale", 0.5f}}, "box"},
    };
    for (const auto& [what, key, values, frame] : steps) {
        room.OnReceived(key, values);
        RunFor(0.1f);
        EXPECT_EQ(frames(), frame) << what;
    }
}

TEST_F(DICOMRoomTest, AMemberWatchesUntilHeHasRights) {
    OpenViewer();
    Show();
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Head")});
    DICOMModule& module = *DICOMModule::Instance();
    const DICOMUIManager& windows = *DICOMUIManager::instance();
    // Names the functions that can be used, the switches before the buttons and a space after
    // each, so one text shows them all.
    const auto usable = [&] {
        std::string functions;
        for (const auto& [name, toggle] : windows._LeftPanelToggles)
            functions += toggle->IsUsable() ? name + " " : "";
        for (const auto& [name, button] : windows._LeftPanelButtons)
            functions += button->IsUsable() ? name + " " : "";
        return functions;
    };
    const std::string alone = usable();
    // Opened beforehand to show that joining closes it.
    module.Switch("Library", true);
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    EXPECT_EQ(usable(), "Settings Screenshot Exit ");
    EXPECT_FALSE(module.IsOn("Library"));
    EXPECT_TRUE(ModelLock::IsLocked(ModelControl::Zoom));

    room.OnReceived(5300, {{"Known", "maria:1"}, {"Behind", 0}}, "maria"); // who has nothing open
    RunFor(0.1f);
    room.OnReceived(41, {{"Mode", "Slicing"}, {"Value", true}, {"Order", 1}});
    EXPECT_TRUE(module.IsOn("Slicing"));
    // The module knows what the others have open, while the window appears just for one who may
    // act. Giving the right therefore opens it without another message, and taking the right
    // closes it again but leaves the module's state.
    EXPECT_FALSE(windows._DICOMSlicingPanel->IsPanelActive());
    room.GiveRights();
    EXPECT_EQ(usable(), "Colorize Shaders Slicing Cutoff Presets Views Settings Screenshot Reset Exit ");
    EXPECT_TRUE(windows._DICOMSlicingPanel->IsPanelActive());
    EXPECT_FALSE(ModelLock::IsLocked(ModelControl::Zoom));
    room.GiveRights(false);
    EXPECT_FALSE(windows._DICOMSlicingPanel->IsPanelActive());
    EXPECT_TRUE(module.IsOn("Slicing")) << "as the others see it";
    room.End();
    EXPECT_EQ(usable(), alone);
    EXPECT_FALSE(ModelLock::IsLocked(ModelControl::Zoom));
}

TEST_F(DICOMRoomTest, ControlsAreFollowedOnScreensOfAnotherForm) {
    using namespace Devices;
    // Places are shares of the screen, so one step means the same on both forms. The share 0.5,
    // 0.5 is where the drag starts, so that step is a press without a move.
    const auto move = [&](const Vector2& share) {
        const Vector2 screen = runtime->Screen().Size();
        MoveModel(screen / 2.0f, screen * share);
    };
    const auto comeNearer = [&] {
        const Vector2 middle = runtime->Screen().Size() / 2.0f;
        if (!Brantor::Platform::Current()._IsMobile()) {
            Feed({.kind = InputEvent::Kind::PointerMoved, .position = middle});
            return Feed({.kind = InputEvent::Kind::Wheel, .position = {0, 1}});
        }
        for (const auto kind :
             {InputEvent::Kind::TouchDown, InputEvent::Kind::TouchMoved, InputEvent::Kind::TouchUp}) {
            // The fingers go from 40 to 50 pixels on either side of the middle, 1.25 times as far
            // apart.
            const Vector2 beside(kind == InputEvent::Kind::TouchDown ? 40 : 50, 0);
            runtime->Input().Feed({.kind = kind, .position = middle - beside, .finger = 0});
            Feed({.kind = kind, .position = middle + beside, .finger = 1});
        }
    };
    const auto pressKnob = [&](const char* slider) {
        const auto& knob = Find<AnchoredRect>(std::string("Slicing/") + slider + "/Slider/Track/Handle");
        Tap(Vector2(knob.PointToWorld({knob.LocalRect().Center(), 0})));
    };
    // Ends the editing of a field directly: 0 is the value of the point, 1 its opacity.
    const auto type = [](std::size_t field, const char* text) {
        Find<Transform>("Colors/Below/Point")
            .Object()
            .FindAllInChildren<InputField>()[field]
            ->OnEndEdit(text);
    };
    // A silent step must send nothing: a press without a move, a knob that is chosen already, an
    // opacity that is typed a second time.
    const struct {
        const char* what;
        std::function<void()> act;
        bool isSilent = false;
    } steps[] = {
        {"a press", [&] { move({0.5f, 0.5f}); }, true},
        {"a move", [&] { move({0.6f, 0.55f}); }},
        {"nearer", comeNearer},
        {"the left side", [] { ViewportManager::Instance()->ChangeObjectView(ViewObjectFace::Left); }},
        {"the planes", [] { Switch("Slicing", true); }},
        {"a knob", [&] { pressKnob("X"); }},
        {"a cut", [] { Find<Slider>("Slicing/X/Slider").SetValue(0.3f); }},
        {"another knob", [&] { pressKnob("Z"); }},
        {"the first one", [&] { pressKnob("X"); }},
        {"again", [&] { pressKnob("X"); }, true},
        {"the colours", [] { Switch("Colorize", true); }},
        {"a point", [] { DICOMColorManager::Instance()->SetCurrentColorSchemeNode(1); }},
        {"a typed value", [&] { type(0, "-300"); }},
        {"a typed opacity", [&] { type(1, "70"); }},
        {"the same once more", [&] { type(1, "70"); }, true},
    };
    const auto shown = [] {
        const Transform& volume = Holder()._Volume->Transform();
        const auto rounded = [](const Vector3& place) {
            return ToJson(glm::round(place * 1000.0f) + 0.0f); // no -0
        };
        const std::vector<TFControlPoint> colors = DICOMColorManager::Instance()->_ColorSchemeNodes();
        const CameraController& camera = *CameraController::s_Instance();
        // The distance to the camera at the start is divided by the distance now: 2 at first and 1
        // now means twice as large, shown as 200. Unlike a width in pixels, this doesn't depend on
        // the screen.
        const float place = Holder().Transform().Position().z, // it is as many times as large as at first
            size = (camera._CameraStartPos().z - place) / (camera.GetCurrentCameraPosition().z - place);
        return Shown() + ToJson(std::round(size * 100)) +
               rounded(volume.Position() - Holder().Transform().Position()) +
               rounded(volume.Rotation() * Vector3(1, 2, 3)) + ToJson(colors.at(1).alphaPoint);
    };
    const auto open = [&](const Device& device) {
        OpenLobbyOn(device);
        EnterViewer();
        Show();
    };
    struct Step {
        std::vector<std::pair<int, NetValues>> sent;
        std::string shown;
    };
    // Both ways round, since desktop and phone take different input. The member's program is
    // opened after the host's part is done, so a step keeps its messages and its text by value.
    for (const auto& [host, member] : {std::pair(Desktop, Phone), {Phone, Desktop}}) {
        std::vector<Step> lesson;
        open(host);
        FakeRoom& own = FakeRoom::EnterAsMaster();
        for (const auto& [what, act, isSilent] : steps) {
            act();
            RunFor(1);
            lesson.push_back({std::exchange(own.sent, {}), shown()});
            EXPECT_EQ(lesson.back().sent.empty(), isSilent) << host.name << ", " << what;
        }
        open(member);
        FakeRoom& room = FakeRoom::Enter();
        for (std::size_t i = 0; i < lesson.size(); ++i) {
            for (const auto& [key, values] : lesson[i].sent)
                room.OnReceived(key, values);
            RunFor(1);
            EXPECT_EQ(shown(), lesson[i].shown) << member.name << ", " << steps[i].what;
        }
    }
}

TEST_F(DICOMRoomTest, TheChatGoesBackToWhereItStoodOnceTheColoursHaveClosed) {
    OpenLobby({.service = "none"});
    EnterViewer();
    Show();
    FakeRoom& room = FakeRoom::Reach();
    NetworkManager::Instance()->CreateRoom({.RoomName = "Lesson", .RoomHost = "Maria"}, "");
    room.Answer();
    RunFor(2);
    const auto place = [] { return AreaOnScreen(Find<Transform>("Chat").Object()).Position(); };
    const Vector2 before = place();
    for (const bool areOpen : {true, false}) {
        Switch("Colorize", areOpen);
        RunFor(3);
        // The first round must find the chat moved, the second back at the very same place; a chat
        // that never moves fails in the first.
        EXPECT_EQ(place() == before, !areOpen);
    }
}
