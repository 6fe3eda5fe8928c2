/*
 * Plays a user with a headset before a scan: scripted hand poses, triggers, sticks and pinches go
 * in, and the placement of the volume, the cutting tools, the room messages and the panels are
 * checked. The helpers write into the headset's report and then run the application, which is what
 * makes an input take effect. Poses are given in world space and converted for the rig. Tests of
 * shared sessions use a fake room that records what is sent and can deliver messages as if others
 * had sent them.
 */
#include "dicom/CutoutBox.h"
#include "dicom/DICOMManipulation.h"
#include "dicom/DICOMModule.h"
#include "dicom/DICOMScenesManager.h"
#include "dicom_ui/DICOMMainMenuPanel.h"
#include "engine/files/Files.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "engine/xr/TrackedHand.h"
#include "interaction/hands/Vit_VRInteractorController.h"
#include "multiuser/bus/RoomActions.h"
#include "tests/WearHeadset.h"
#include "tests/dicom_ui/DICOMWindowsTest.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/Screenshot.h"

#include <cstdlib>
#include <filesystem>

using namespace Engine;

namespace {

/// A scan before a user with a headset.
class HeadsetScanTest : public DICOMWindowsTest {
protected:
    using DICOMWindowsTest::DICOMWindowsTest;
    // The headset is put on between lobby and viewer, so the module already starts with it. The
    // pointer is set here, and the helpers for hands and sticks need it.
    void SetUp() override {
        OpenLobby({.product = Brantor::ProductType::vr_windows, .service = "none"});
        headset = WearHeadset(*runtime);
        EnterViewer();
        Show();
    }
    static Transform& Volume() { return Holder()._Volume->Transform(); }
    static Transform& Plane() { return *Holder()._SliceHolder->Transform().Find("Frontal"); }
    static Transform& Box() { return *Holder()._CutoffBoxHolder->Transform().Find("CutoffBox"); }
    // Goes to the module itself, whereas the inherited Switch goes through the manager of the
    // windows.
    static void Use(const char* tool, bool isOn) { DICOMModule::Instance()->Switch(tool, isOn); }
    static bool IsSeen(const PanelBase& window) { return window.IsPanelActive(); }

    HandReport& Hand() { return headset->report.HandAt(HandSide::Right); }
    void Point(const Vector3& from, const Vector3& at) {
        // The report holds poses relative to the rig, hence the conversion. The two places must
        // differ, or there is no direction to look along.
        Hand().aim = Hand().grip = HeadsetRig::Current()->FromWorld({from, LookAlong(at - from)});
        RunFor(0.1f);
    }
    /// From half a metre before the volume, which the hand then carries along.
    void Carry(float HandReport::* finger, const Vector3& way) {
        // The finger is a member of the report, trigger or squeeze. The hand closes, moves by the
        // given way with its direction unchanged, so that it shifts things without turning them,
        // and opens again only after the move has settled.
        const Vector3 from = Volume().Position() + Vector3(0, 0, 0.5f), ahead(0, 0, -1);
        Point(from, from + ahead);
        Hand().*finger = 1;
        RunFor(1);
        Point(from + way, from + way + ahead);
        RunFor(0.5f);
        Hand().*finger = 0;
        RunFor(0.1f);
    }
    void Push(HandSide side, const Vector2& stick, float seconds) {
        headset->report.HandAt(side).stick = stick;
        RunFor(seconds);
        // The stick is centred again, or it would go on acting during the rest of the test.
        headset->report.HandAt(side).stick = {};
        RunFor(0.1f);
    }

    ScriptedHeadset* headset = nullptr;
};

/// With what its cameras see.
class PicturesOfScanTest : public HeadsetScanTest {
protected:
    PicturesOfScanTest() : HeadsetScanTest({.size = {200, 100}}) {}
};

// Compares by distance, so the error bounds all three axes together; the default is a millimetre.
void ExpectNear(const Vector3& place, const Vector3& expected, float error = 1e-3f) {
    EXPECT_LT(glm::distance(place, expected), error)
        << place.x << ' ' << place.y << ' ' << place.z << ", not " << expected.x << ' ' << expected.y << ' '
        << expected.z;
}

} // namespace

TEST_F(PicturesOfScanTest, TheyLackTheHandsThatPointAtIt) {
    // Copied into a string, because the pointer from getenv need not survive the setenv that
    // follows. Pictures then land in the test's own folder until the old value is put back at the
    // end.
    const std::string home = std::getenv("HOME") ? std::getenv("HOME") : "";
    ::setenv("HOME", Folder().c_str(), 1);
    const auto screenshot = [this] {
        const std::filesystem::path folder = Folder() / "Pictures";
        // With the folder gone, its return tells that the new picture is being written, and the
        // first entry in it is that picture.
        std::filesystem::remove_all(folder);
        RunFor(3); // the news of the last one go
        Scene().Routines().Start(TakeScreenshot());
        EXPECT_TRUE(WaitUntil([&] { return std::filesystem::exists(folder); }));
        const Result<std::string> file = ReadFile(std::filesystem::directory_iterator(folder)->path());
        return file ? *file : "";
    };
    const auto thumbnail = [] { return DICOMManipulation::Instance()->GetTextureFromScreenshot()->pixels; };
    const Vector3 scan = Volume().Position(), beside = scan + Vector3(0.15f, 0, 0.3f);
    Point(beside, scan);
    const auto pointed = std::pair(screenshot(), thumbnail());
    // Far from the scan and turned away from it, so no hand or ray can be in view. Both pictures
    // must equal the earlier ones byte for byte.
    Point({0, 0, 99}, {0, 0, 100});
    EXPECT_TRUE(pointed.first == screenshot());
    EXPECT_TRUE(pointed.second == thumbnail());
    ::setenv("HOME", home.c_str(), 1);
}

TEST_F(HeadsetScanTest, HandsMoveTheVolumeUntilTheReset) {
    const Vector3 home = Volume().Position(), way(0.2f, 0.1f, 0);
    const Vector3 fromEyes = home - HeadsetRig::Current()->InWorld(headset->report.head).position;
    EXPECT_LT(glm::length(fromEyes), 1) << "within reach";
    FakeRoom& room = FakeRoom::EnterAsMaster();
    Carry(&HandReport::trigger, way);
    ExpectNear(Volume().Position(), home + way);
    ASSERT_FALSE(room.sent.empty());
    EXPECT_EQ(room.sent.back().first, 9500);
    ExpectNear(*room.sent.back().second.at("DicomPos").As<Vector3>(), home + way);

    // Multiplies all the factors announced from here on, so it is the size relative to the start.
    float ratio = 1;
    Holder().UpdateScale.Add(Holder(), [&](float factor) { ratio *= factor; });
    // Ten seconds is far more than needed: growth stops at 1.5 times. The right stick then turns
    // the volume without shifting it.
    Push(HandSide::Left, {1, 0}, 10);
    Push(HandSide::Right, {1, 0}, 0.5f);
    EXPECT_NEAR(ratio, 1.5f, 1e-3f);
    // 245 mm is 0.245 m, and at 1.5 times that is 0.3675.
    EXPECT_NEAR(Holder()._CurrentDistanceModifier, 0.245f * 1.5f, 1e-3f);
    EXPECT_GT(std::abs((Volume().Rotation() * Vector3(1, 0, 0)).z), 0.1f);
    ExpectNear(Volume().Position(), home + way); // around its own middle

    (*DICOMUIManager::instance()->_LeftPanelButtons.Find("Reset"))->Click();
    RunFor(1);
    ExpectNear(Volume().Position(), home + way); // the icon asks first
    DialogueUIManager::Instance()->Object().FindInChildren<Button>()->Click();
    RunFor(1);
    ExpectNear(Volume().Position(), home);
    // The reset announces its change of size as well, so the product returns to 1.
    EXPECT_NEAR(ratio, 1, 1e-3f);
    EXPECT_NEAR(Holder()._CurrentDistanceModifier, 0.245f, 1e-4f);
    ExpectNear(Volume().Rotation() * Vector3(0, -1, 0), {0, 0, 1}); // the face, towards the user
}

TEST_F(HeadsetScanTest, ARayMeetsWhatIsSeenOfTheVolume) {
    // Only the quarter with both x and y from 16 upwards is dense; the front half and one side are
    // air.
    Show([](int x, int y, int) { return x < Side / 2 || y < Side / 2 ? -1000.0f : 1000.0f; });
    const auto meets = [this](float aside) -> std::optional<float> {
        // The ray starts half a metre before the middle and runs straight ahead. The result is the
        // depth of the hit measured from the middle, or nothing on a miss.
        const Vector3 middle = Volume().Position(), from = middle + Vector3(aside, 0, 0.5f);
        Point(from, from + Vector3(0, 0, -1));
        const auto hand = Vit_VRInteractorController::Of(HandSide::Right)->Object().Get<TrackedHand>();
        const std::optional<PickHit>& hit = hand->ModelHit();
        return hit ? std::optional(hit->point.z - middle.z) : std::nullopt;
    };
    EXPECT_FALSE(meets(0.06f)) << "the air in its box";
    // Voxel x runs against the sideways axis, so the dense side is at -0.06. Its front half is
    // air, so the ray goes on to the middle, depth 0. A miss becomes 1 and fails.
    EXPECT_NEAR(meets(-0.06f).value_or(1), 0, 0.01f);
}

TEST_F(HeadsetScanTest, SidewaysItTurnsAroundItsCrown) {
    // Tilts the volume first: while the crown still points straight up, a turn around it could not
    // be told from a turn around the vertical.
    Push(HandSide::Right, {0, 1}, 0.5f);
    const Vector3 crown = Volume().Rotation() * Vector3(0, 0, 1);
    const Vector3 side = Volume().Rotation() * Vector3(1, 0, 0);
    EXPECT_LT(crown.y, 0.9f);
    Push(HandSide::Right, {1, 0}, 0.5f);
    // The crown must keep its direction while the side swings away, which shows the turn is around
    // the volume's own axis.
    ExpectNear(Volume().Rotation() * Vector3(0, 0, 1), crown);
    EXPECT_LT(glm::dot(Volume().Rotation() * Vector3(1, 0, 0), side), 0.9f);
}

TEST_F(HeadsetScanTest, ItGlidesToTheSizeThatOthersGiveIt) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    const auto size = [] { return Holder().Transform().LocalScale().x; };
    const float before = size(), after = before * 1.4f;
    room.OnReceived(RoomActions::BodyScale.Key(), RoomActions::BodyScale.Named(Vector3(after), {}));
    // After a tenth of a second the size has to lie between old and new; after the further 0.3 s
    // it must match exactly, without a remainder.
    RunFor(0.1f);
    EXPECT_GT(size(), before);
    EXPECT_LT(size(), after);
    RunFor(0.3f);
    EXPECT_EQ(size(), after);
}

TEST_F(HeadsetScanTest, AWholeBodyStandsWithinReach) {
    // Takes a copy, so that the sizes in millimetres can be changed, and has it checked anew
    // before loading.
    VolumeDataset body = *MadeVolume([](int, int, int) { return 100.0f; });
    body.scaleX = 500;
    body.scaleY = 300;
    body.scaleZ = 1760;
    DICOMLoader::Instance()->LoadSavedDICOM(*VolumeDataset::Checked(std::move(body)));
    RunFor(1);
    // Measured between the two ends of local z, so it includes every scale above the volume.
    const auto height = [] {
        return glm::distance(Volume().PointToWorld({0, 0, -0.5f}), Volume().PointToWorld({0, 0, 0.5f}));
    };
    // 1760 mm would stand 1.76 m tall; it is shown at half, 0.88 m.
    EXPECT_NEAR(height(), 0.88f, 1e-3f);
    EXPECT_NEAR(Holder()._CurrentDistanceModifier, 0.88f, 1e-3f);
    Push(HandSide::Left, {1, 0}, 10);
    // More than doubled, so the limit of 1.5 seen with the small volume does not hold for a body
    // that was shrunk to fit.
    EXPECT_GT(height(), 1.76f) << "hands make it as large as it was";
    DICOMModule::Instance()->Reset();
    RunFor(1);
    EXPECT_NEAR(height(), 0.88f, 1e-3f);
    Show();
    // 162 mm stays 0.162 m, so the halving must not carry over to the next volume.
    EXPECT_NEAR(height(), 0.162f, 1e-3f) << "a head is as large as it was";
}

TEST_F(HeadsetScanTest, AHandPullsWhatCutsThroughTheVolume) {
    const Vector3 home = Volume().Position(), way(0, -0.12f, 0);
    // Each row pairs the object that cuts with the position stored for it, so that both can be
    // checked after a pull.
    const struct {
        const char* tool;
        Transform& (*cut)();
        const Vector3& (*kept)();
    } rows[] = {{"Slicing", Plane, []() -> const Vector3& { return View()._SlicingPanelPosition; }},
                {"Cutoff", Box, []() -> const Vector3& { return View()._CutOutBoxPosition; }}};
    for (const auto& [tool, cut, kept] : rows) {
        SCOPED_TRACE(tool);
        Use(tool, true);
        const Vector3 before = cut().Position();
        EXPECT_GT(before.y, home.y);
        // The comparison counts as 1 or 0: the plane's y axis has to stand upright, the box's has
        // to lie level.
        EXPECT_NEAR(std::abs((cut().Rotation() * Vector3(0, 1, 0)).y), std::string(tool) == "Slicing", 0.01f)
            << "which leads out of the plane";
        Carry(&HandReport::squeeze, way);
        ExpectNear(cut().Position(), before + way);
        ExpectNear(kept(), cut().LocalPosition());
        // The trigger, which otherwise carries the volume, moves the cut while a tool is on. The
        // opposite way brings it back, and the volume must not have moved.
        Carry(&HandReport::trigger, -way);
        ExpectNear(cut().Position(), before);
        ExpectNear(Volume().Position(), home);
    }
    Use("Cutoff", false);
    EXPECT_TRUE(Box().Object().IsActive()) << "it stays cut";

    const Vector3 place = Volume().PointToLocal(Box().Position());
    // Shrinks the volume. The box has to keep its place within it, so the comparison is in the
    // volume's own coordinates.
    Push(HandSide::Left, {-1, 0}, 1);
    ExpectNear(Volume().PointToLocal(Box().Position()), place);
}

TEST_F(HeadsetScanTest, TheTriggerPullsTheCutWhereItPointsAtNothing) {
    // 0.3 m above the middle the ray passes over the volume, which pull asserts before it closes
    // the hand.
    const Vector3 home = Volume().Position(), above = home + Vector3(0, 0.3f, 0.5f), ahead(0, 0, -1);
    HandKind kind = HandKind::Controller;
    // A controller reports its trigger; bare fingers leave that at 0 and are read from the shape
    // of the hand.
    const auto close = [&](bool isClosed) { // bare hands pinch
        headset->report.HandAt(HandSide::Right).trigger = isClosed && kind == HandKind::Controller ? 1 : 0;
        headset->shapes[0] = isClosed ? "pinch" : "open";
    };
    const auto pull = [&](const Vector3& way) {
        Point(above, above + ahead);
        const auto hand = Vit_VRInteractorController::Of(HandSide::Right)->Object().Get<TrackedHand>();
        ASSERT_FALSE(hand->HitDistance());
        close(true);
        RunFor(1);
        Point(above + way, above + way + ahead);
        RunFor(0.5f);
        close(false);
        RunFor(0.1f);
        // The hand is open by now, so going back for the next pull must leave the cut where it is.
        Point(above, above + ahead); // which takes nothing along
    };
    const std::tuple<HandKind, const char*, Transform& (*)()> rows[] = {
        {HandKind::Controller, "Slicing", Plane},
        {HandKind::Fingers, "Slicing", Plane},
        {HandKind::Fingers, "Cutoff", Box},
    };
    for (const auto& [hands, tool, cut] : rows) {
        SCOPED_TRACE(tool);
        kind = hands;
        for (const HandSide side : HandSides)
            headset->report.HandAt(side).kind = kind;
        Use(tool, true);
        // Read anew for each row, since the rows share one scene and the cut stays where the last
        // row left it.
        const Vector3 before = cut().Position(), below(0, -0.4f, 0), back(0, 0.2f, 0);
        pull(below);
        ExpectNear(cut().Position(), before + below);
        pull(back); // also when the plane has left nothing of the volume
        // 0.4 down and 0.2 up leave it 0.2 below its start.
        ExpectNear(cut().Position(), before + below + back);
        Use(tool, false);
        // With the tool off, the same pull must move neither the cut nor the volume.
        pull(below);
        ExpectNear(cut().Position(), before + below + back);
        ExpectNear(Volume().Position(), home);
    }
}

TEST_F(HeadsetScanTest, ASavedViewComesBackAsHandsLeftIt) {
    Use("Slicing", true);
    Carry(&HandReport::squeeze, {0.05f, -0.1f, 0});
    Use("Slicing", false);
    Carry(&HandReport::trigger, {-0.1f, 0.1f, 0});
    Push(HandSide::Left, {1, 0}, 0.5f);
    Push(HandSide::Right, {0, 1}, 0.5f);
    // Kept by value, because the loads below change the live transforms.
    const Matrix4 volume = Volume().WorldMatrix(), plane = Plane().WorldMatrix();

    const auto saved = std::make_shared<DICOMInformation>();
    saved->_VolumeScene = View();
    DICOMManipulation::Capture(*saved->_VolumePreset);
    // Holds on to the first volume before Show replaces it. That other volume in between makes
    // sure the view really comes from the saved record.
    const VolumeDatasetRef dataset = Holder()._Volume->_GlobalDataset;
    Show();
    DICOMLoader::Instance()->LoadSavedScene(dataset, saved);
    RunFor(1);
    // Columns 0 to 2 hold the axes with their scale and column 3 the place, so together they
    // compare turn, size and position.
    for (int column = 0; column < 4; ++column) {
        ExpectNear(Volume().WorldMatrix()[column], volume[column]);
        ExpectNear(Plane().WorldMatrix()[column], plane[column]);
    }
}

TEST_F(HeadsetScanTest, OthersHaveTheToolUntilItIsSwitchedOff) {
    FakeRoom& room = FakeRoom::EnterAsMaster();
    for (const char* tool : {"Slicing", "Cutoff"}) {
        Show(); // nothing is cut that could come back
        room.sent.clear();
        Use(tool, true);
        Use(tool, false);
        // Takes the two messages, on and off, and leaves the list empty, so that anything sent
        // during the replay would show.
        auto sent = std::exchange(room.sent, {});
        ASSERT_EQ(sent.size(), 2u) << tool;
        room.BecomeMember();
        int order = 1000;
        for (auto& [key, values] : sent) {
            // Each replayed message gets a higher order than the one before, so that the second
            // counts as the newer.
            values["Order"] = NetValue(order++);
            room.OnReceived(key, values);
            // True for the first message alone: the tool is on after it and off after the second.
            EXPECT_EQ(DICOMModule::Instance()->IsOn(tool), &values == &sent.front().second) << tool;
        }
        EXPECT_TRUE(room.sent.empty());
        // The next tool is sent by the host again, so the role is put back in the room and in the
        // network state.
        room.master = NetworkManager::State().isTrueMaster = true;
    }
}

TEST_F(HeadsetScanTest, AWindowHasTheMenusPlaceUntilItCloses) {
    const DICOMUIManager& shell = *DICOMUIManager::instance();
    const std::pair<const char*, DICOMUIManager::Panel> windows[] = {{"Library", shell._DICOMLibraryPanel},
                                                                     {"Colorize", shell._DICOMColorizePanel},
                                                                     {"Shaders", shell._DICOMShadersPanel},
                                                                     {"Scenes", shell._DICOMScenesPanel},
                                                                     {"Presets", shell._DICOMPresetsPanel}};
    // This panel has to stay visible throughout, while each window takes the place of the main
    // menu.
    Use("Slicing", true); // on the hand, beside all of them
    for (const auto& [function, window] : windows) {
        SCOPED_TRACE(function);
        Switch(function, true);
        RunFor(0.5f);
        EXPECT_TRUE(IsSeen(*window));
        EXPECT_TRUE(IsSeen(*shell._DICOMSlicingPanel));
        EXPECT_FALSE(IsSeen(*shell._DICOMMainMenuPanel));
        // Closed by the button in its own header, after which the menu has to return by itself.
        FindBelow<Button>(window->Transform(), "Header/I0005").Click();
        RunFor(0.5f);
        EXPECT_FALSE(IsSeen(*window));
        EXPECT_TRUE(IsSeen(*shell._DICOMMainMenuPanel));
    }
    // These toggles must lie outside the main menu, or they would vanish with it whenever a window
    // opens.
    for (const char* onHand : {"Slicing", "Cutoff", "Paint", "Pins", "Distance", "Share"})
        EXPECT_FALSE((*shell._LeftPanelToggles.Find(onHand))
                         ->Transform()
                         .IsWithin(shell._DICOMMainMenuPanel->Transform()))
            << onHand;
}

TEST_F(HeadsetScanTest, AMemberKeepsHisMenuWhateverTheHostOpens) {
    const DICOMUIManager& shell = *DICOMUIManager::instance();
    const PanelBase& menu = *shell._DICOMMainMenuPanel;
    const std::pair<const char*, DICOMUIManager::Panel> windows[] = {{"Colorize", shell._DICOMColorizePanel},
                                                                     {"Shaders", shell._DICOMShadersPanel},
                                                                     {"Scenes", shell._DICOMScenesPanel},
                                                                     {"Presets", shell._DICOMPresetsPanel}};
    // The user joins a room here instead of hosting it, and so begins without the right to use the
    // tools.
    FakeRoom& room = FakeRoom::Reach({FakeRoom::Described("Head")});
    NetworkManager::Instance()->JoinRoom(room.rooms.front(), "");
    room.Answer();
    for (const auto& [function, window] : windows) {
        Use(function, true); // as the room does
        EXPECT_TRUE(IsSeen(menu) && !IsSeen(*window)) << function;
    }
    // The loop ended with the presets, so colouring is made the current function again before the
    // rights arrive.
    Use("Colorize", true);
    room.GiveRights();
    EXPECT_TRUE(!IsSeen(menu) && IsSeen(*shell._DICOMColorizePanel)) << "which he may use now";
    // Losing the rights has to close the window and bring back the menu, though the function
    // itself was not switched off.
    room.GiveRights(false);
    EXPECT_TRUE(IsSeen(menu) && !IsSeen(*shell._DICOMColorizePanel));
}
