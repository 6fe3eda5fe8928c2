/*
 * Records the surroundings of somebody with a scripted headset as a video and plays it back, to
 * check that colors appear in the directions in which they stood, and that hands leave no trace in
 * the picture of a recording. The tests steer the program by changing the report of the headset.
 * Mark puts colored objects around the head, and SeenAt turns the head and names the color in
 * view. The same question can so be put to the live scene and later to the played video.
 */
#include "engine/drawing/Drawing.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/files/Files.h"
#include "engine/xr/HandMeshes.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/Video360CaptureController.h"
#include "tools_ui/ToolsUIManager.h"
#include "tools_ui/Video360UIManager.h"

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Engine;

namespace {

/// Somebody with a headset on, who records what is all around.
class RecordAroundTest : public BodyInterfaceTest {
protected:
    RecordAroundTest() : BodyInterfaceTest({.size = {400, 200}}) {}

    void SetUp() override {
        OpenLobby({.product = ProductType::vr_windows, .service = "none"});
        auto worn = std::make_unique<ScriptedHeadset>();
        // Taken before the headset is moved into the runtime, which holds it from then on. The
        // tests change the report through this pointer, so it may be used only as long as the
        // runtime keeps the headset.
        headset = worn.get();
        headset->report.head.position = {0, 1.6f, 0};
        runtime->Headset().Add(std::move(worn));
        EnterAnatomy();
        RunFor(2);
        if (!runtime->Single<Tools::ToolsUIManager>()->GetUITool(
                ToolsIds::Record)) { // else it starts the window
            Scene().Routines().Start(Video360UIManager::Instance()->InitializeFeature());
            RunFor(0.1f);
        }
        Videos()._capture->SetResolution({256, 128});
        Videos()._capture->SetPanorama(Session::Current().PlayerCamera(), 64, 1u << InterfaceLayer);
    }
    static Video360CaptureController& Videos() { return *Video360CaptureController::s_Instance(); }

    /// Seen from the user's eyes, who look ahead along z.
    Handle<SceneObject> Mark(const Color& color, const Vector3& place) {
        SceneObject& mark = Scene().Create("Mark");
        // The place counts from the head, not from the floor: it is added to the reported position
        // of the head and then brought from the rig into the world. A mark at {-2, 0, 0} thus
        // stands two units to the left at eye height, 1.6 above the rig's origin.
        const Pose stands = HeadsetRig::Current()->InWorld({headset->report.head.position + place});
        mark.Transform().SetPosition(stands.position);
        Material material("hand");
        material.Set("color", color);
        mark.Add<MeshRenderer>().SetMesh(DotMesh());
        mark.Get<MeshRenderer>()->SetMaterial(std::make_shared<const Material>(std::move(material)));
        return mark;
    }
    /// What is in the middle of the left eye, who looks there.
    std::string SeenAt(const Vector3& euler) {
        headset->report.head.rotation = FromEuler(euler);
        RunFor(0.1f);
        const Picture picture = runtime->Drawing().Capture();
        // Both eyes share the picture side by side, so a quarter of the width is the middle of the
        // left one. In a picture of 400 by 200 this is pixel 100 * 400 + 100 = 40100, and with
        // four bytes each it starts at byte 160400.
        const std::uint8_t* pixel =
            &picture.pixels[std::size_t((picture.height / 2 * picture.width + picture.width / 4) * 4)];
        // The channels are asked in turn and the first above 120 decides, so a yellow pixel would
        // count as red. The answer is "nothing" when all three are 120 or less.
        return pixel[0] > 120 ? "red" : pixel[1] > 120 ? "green" : pixel[2] > 120 ? "blue" : "nothing";
    }

    ScriptedHeadset* headset = nullptr;
};

constexpr Color Red{1, 0, 0, 1}, Green{0, 1, 0, 1}, Blue{0, 0, 1, 1};

} // namespace

TEST_F(RecordAroundTest, ItsPictureLacksTheHands) {
    // Puts the right hand somewhere, makes a short recording and returns the bytes of its picture.
    // The path of the picture is worked out while the recording runs, from the file that the
    // capture has then.
    const auto taken = [this](const Vector3& hand) {
        HandReport& right = headset->report.HandAt(HandSide::Right);
        right.aim = right.grip = {hand};
        RunFor(0.1f);
        const std::size_t before = Videos()._videoFilesPaths().size();
        Videos().ToggleVideoCapture(true);
        const std::filesystem::path picture =
            Video360CaptureController::ThumbnailOf(Videos()._capture->File());
        RunFor(0.2f);
        Videos().ToggleVideoCapture(false);
        // The stop may return before the files are there, so both the longer list and the picture
        // are waited for before the picture is read.
        EXPECT_TRUE(WaitUntil(
            [&] { return Videos()._videoFilesPaths().size() > before && std::filesystem::exists(picture); }));
        return *ReadFile(picture);
    };
    // The first hand is half a unit before the eyes, the second five units behind the user and
    // down at the origin's height. Equal bytes mean that neither place shows.
    EXPECT_TRUE(taken({0, 1.6f, 0.5f}) == taken({0, 0, -5}));
}

TEST_F(RecordAroundTest, AVideoShowsEverythingWhereItWas) {
    // Degrees: a negative turn about x looks up, a negative one about y looks left. The angles fit
    // the marks below: the red one at {0, -1.4, 2} lies atan(1.4 / 2), about 35 degrees, down, and
    // the green one at {0, 2, 0.35} about 80 degrees up.
    const Vector3 left{0, -90, 0}, right{0, 90, 0}, up{-80, 0, 0}, down{80, 0, 0}, feet{35, 0, 0};
    std::vector<Handle<SceneObject>> marks{Mark(Red, {-2, 0, 0}), Mark(Green, {0, 2, 0.35f}),
                                           Mark(Blue, {2, 0, 0}), Mark(Red, {0, -1.4f, 2})};
    for (const Handle<SceneObject>& mark : marks)
        mark->Transform().SetLocalScale(Vector3(0.6f));
    EXPECT_EQ(SeenAt(left), "red");
    EXPECT_EQ(SeenAt({}), "nothing");
    Videos().ToggleVideoCapture(true);
    RunFor(0.5f);
    Videos().ToggleVideoCapture(false);
    ASSERT_TRUE(WaitUntil([] { return !Videos()._videoFilesPaths().empty(); }));
    // The marks have to go before the playback, so that a color seen later can come from the video
    // alone. The next expectation makes sure that they are gone.
    for (const Handle<SceneObject>& mark : marks)
        mark->Destroy();
    EXPECT_EQ(SeenAt(left), "nothing");

    SwitchTo("Systems");
    for (const ProductType product : {ProductType::vr_windows, ProductType::vr_android}) {
        Platform::Current().product = product; // one of them turns the sphere inside out
        Videos().OpenVideoLibrary();
        RunFor(2.5f);
        // An open library puts the model and the panel of the menu away. The button pressed at the
        // end of the round has to bring both back, which is also the state the second round starts
        // from.
        EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::None);
        EXPECT_FALSE(Menu()._CurrentActivePanelVR->IsPanelActive());
        const auto videos = Find<AnchoredRect>("VideosPlace/Videos/Window/Scroll/Items").Children();
        ASSERT_EQ(videos.size(), 1u);
        videos.front()->Object().Get<Button>()->Click();
        ASSERT_TRUE(WaitUntil([] { return Videos()._VideoPlayer->IsPrepared(); }));
        EXPECT_EQ(SeenAt(left), "red");
        EXPECT_EQ(SeenAt(right), "blue");
        EXPECT_EQ(SeenAt(up), "green");
        EXPECT_EQ(SeenAt(feet), "red") << "no window stands before them";
        EXPECT_EQ(SeenAt(down), "nothing");

        Press("VideosPlace/Videos/Window/Header/I0120");
        RunFor(1);
        EXPECT_EQ(SeenAt(left), "nothing");
        EXPECT_EQ(AnatomyModule::Instance()->ModelMode(), ModelModes::Model);
        EXPECT_TRUE(Menu()._CurrentActivePanelVR->IsPanelActive());
    }
}
