/*
 * Drives the recording tool on a flat screen, from the toggle that starts it to the list where
 * videos are played and deleted, and checks which files of the captures folder count as videos.
 * Record starts through the toggle of the tool, turns the model frame by frame, stops through the
 * button of the recording window and waits for the new file. Two tests write files of their own
 * into the folder and enter the body again before they look at the list.
 */
#include "engine/files/Files.h"
#include "engine/film/FilmWriter.h"
#include "engine/ui/Slider.h"
#include "tests/anatomy_ui/BodyInterfaceTest.h"
#include "tools/Video360CaptureController.h"
#include "tools_ui/ToolsUIManager.h"

using namespace Brantor;
using namespace Brantor::Anatomy;
using namespace Brantor::Tools;
using namespace Engine;

namespace {

/// Somebody who records the body, on a screen whose sides are odd.
class RecordTest : public BodyInterfaceTest {
protected:
    // The video is expected to be 320 by 180 further down: each odd side loses one pixel and
    // becomes even.
    RecordTest() : BodyInterfaceTest({.size = {321, 181}}) {}

    void SetUp() override {
        OpenBody();
        Switch("Tools", true);
        Tool().ToggleTool(true);
    }
    UITool& Tool() { return *runtime->Single<ToolsUIManager>()->GetUITool(ToolsIds::Record); }
    static Video360CaptureController& Videos() { return *Video360CaptureController::s_Instance(); }
    static Handle<Transform> Element(const std::string& path) {
        return Menu()._Canvas->Transform().Find(path);
    }
    Handle<Toggle> RecordToggle() {
        return Tool()._mainToggle->_OptionsHolder->Find("I0052")->Object().Get<Toggle>();
    }
    Handle<Button> LibraryButton() {
        return Tool()._mainToggle->_OptionsHolder->Find("I0019")->Object().Get<Button>();
    }
    void Record(float seconds) {
        // Counted before the start, so that the wait at the end is for a new video and is not
        // satisfied by one that was there already.
        const std::size_t before = Videos()._videoFilesPaths().size();
        RecordToggle()->SetIsOn(true);
        // Steps of 1/64 add up without rounding, so Record(2) runs exactly 128 frames. The model
        // turns by 45 degrees for each unit of time, which makes later pictures differ from the
        // first one; the test that jumps within the video needs this.
        for (float time = 0; time < seconds; time += 1.0f / 64) {
            AnatomyDataManager::Instance()->_ModelHolder()->SetLocalEuler({0, time * 45, 0});
            Frame();
        }
        Element("ToolWindows/Recording/Header/I0072")->Object().Get<Button>()->Click();
        ASSERT_TRUE(WaitUntil([&] { return Videos()._videoFilesPaths().size() > before; }));
    }
    Handle<Transform> Item() { return Element("Videos/Window/Scroll/Items")->Children().front(); }
    int Items() { return int(Element("Videos/Window/Scroll/Items")->Children().size()); }
    bool WaitForPicture() {
        return WaitUntil([] { return Videos()._VideoPlayer->IsPrepared(); });
    }
};

} // namespace

TEST_F(RecordTest, AVideoIsListedPlayedAndDeleted) {
    Record(2);
    EXPECT_FALSE(RecordToggle()->IsOn());
    const std::filesystem::path video = Videos()._videoFilesPaths().back();
    const Result<std::string> thumbnail = ReadFile(Video360CaptureController::ThumbnailOf(video));
    ASSERT_TRUE(thumbnail) << thumbnail.Why();
    EXPECT_EQ(ReadPicture(*thumbnail)->width, 256);

    LibraryButton()->Click();
    RunFor(0.5f);
    // While the library is open, no recording can be started. The toggle comes back once the
    // window is closed at the end of the test.
    EXPECT_FALSE(RecordToggle()->IsInteractable());
    ASSERT_EQ(Items(), 1);
    Item()->Object().Get<Button>()->Click();
    ASSERT_TRUE(WaitForPicture());
    const VideoPlayer& player = *Videos()._VideoPlayer;
    // Frames divided by the frame rate give the length in seconds, here the two of Record(2), with
    // a tenth to spare.
    EXPECT_NEAR(double(player.FrameCount()) / player.FrameRate(), 2, 0.1);
    EXPECT_EQ(player.Picture()->Width(), 320);
    EXPECT_EQ(player.Picture()->Height(), 180);
    // A copy and not a pointer, because it is compared with what the player shows after the jump.
    // Each of the 320 by 180 pixels has four bytes.
    const std::vector<std::uint8_t> first(player.Picture()->Written(),
                                          player.Picture()->Written() + 320 * 180 * 4);
    // The slider counts in shares of the length: 0.75 of two seconds is 1.5. The time is right at
    // once, but the picture that belongs to it has to be waited for.
    Element("Videos/Window/ControlsPlace/Controls/Time")->Object().Get<Slider>()->SetValue(0.75f);
    EXPECT_NEAR(player.Time(), 1.5, 0.05);
    ASSERT_TRUE(
        WaitUntil([&] { return !std::equal(first.begin(), first.end(), player.Picture()->Written()); }));

    Item()->Find("Buttons/I0116")->Object().Get<Button>()->Click();
    Frame();
    // The deletion waits for this answer, which is given one frame after the click. The video, its
    // picture and the item must go, and the player has to let go of the file it was showing.
    Answer("Yes");
    EXPECT_FALSE(std::filesystem::exists(video));
    EXPECT_FALSE(std::filesystem::exists(Video360CaptureController::ThumbnailOf(video)));
    EXPECT_TRUE(player.Source().empty());
    RunFor(0.5f);
    EXPECT_EQ(Items(), 0);
    Element("Videos/Window/Header/I0120")->Object().Get<Button>()->Click();
    EXPECT_TRUE(RecordToggle()->IsInteractable());
}

TEST_F(RecordTest, WhoLeavesWhileItRecordsKeepsTheVideo) {
    // Started by the toggle and not by Record, which would also press the stop button. Here
    // nothing but leaving the body ends the recording.
    RecordToggle()->SetIsOn(true);
    RunFor(1);
    ExitToLobby();
    EnterBody();
    ASSERT_EQ(Videos()._videoFilesPaths().size(), 1u);
    Videos().SetVideoAndPlay(Videos()._videoFilesPaths().front());
    ASSERT_TRUE(WaitForPicture());
    EXPECT_GE(Videos()._VideoPlayer->FrameCount(), 30);
}

TEST_F(RecordTest, AVideoOfAKilledProgramIsListedWithItsPicture) {
    ExitToLobby();
    const std::filesystem::path folder = Folder() / "Captures";
    // Both files get a picture that holds a single dot and is no real image. Only left.mp4 gets
    // film data, so the two differ in whether there is anything to show.
    for (const char* name : {"empty.mp4", "left.mp4"}) {
        FileReplacement file(folder / name, Readers::Everybody, Remains::Stay);
        ASSERT_TRUE(WriteFile(Video360CaptureController::ThumbnailOf(folder / name), "."));
        if (std::string_view(name) == "left.mp4") {
            // The film writes through a lambda that refers to the file, so the film must not
            // outlive it. It is declared in the inner block and gone before Leave is called.
            auto film = FilmWriter::Begin({64, 48, 10}, [&file](std::int64_t place, std::string_view bytes) {
                return file.Write(place, bytes);
            });
            ASSERT_TRUE(film) << film.Why();
            ASSERT_TRUE((*film)->Add({64, 48, std::vector<std::uint8_t>(64 * 48 * 4, 90)}, 30));
            ASSERT_TRUE((*film)->AddSound(std::vector<std::int16_t>(3 * FilmWriter::SoundRate)));
        }
        file.Leave();
    }
    EnterBody();
    ASSERT_TRUE(WaitUntil([] { return !Videos()._videoFilesPaths().empty(); }));
    // The file with film data is listed and has its picture. The empty one is left out, and the
    // picture that was written for it above has to disappear as well.
    EXPECT_EQ(Videos()._videoFilesPaths(), std::vector{folder / "left.mp4"});
    EXPECT_TRUE(std::filesystem::exists(folder / "left.png"));
    EXPECT_FALSE(std::filesystem::exists(folder / "empty.png"));
    EXPECT_EQ(Items(), 1);
}

TEST_F(RecordTest, OtherFilesAreNoVideos) {
    const std::filesystem::path folder = Folder() / "Captures"; // where a name may hold anything
    // Just a.png.mp4 ends like a video, and a.png.png is its picture, since only the last ending
    // is exchanged. Two of the other names contain .mp4 without ending in it, so a search anywhere
    // in the name would list them by mistake.
    for (const char* name :
         {"a.png.mp4", "a.png.png", "b.mp4.png", "notes.txt", "c.mp4.0123456789abcdef.unfinished"})
        ASSERT_TRUE(WriteFile(folder / name, "."));
    ExitToLobby();
    EnterBody();
    ASSERT_EQ(Videos()._videoFilesPaths().size(), 1u);
    EXPECT_EQ(Video360CaptureController::ThumbnailOf(Videos()._videoFilesPaths().front()).filename(),
              "a.png.png");
}
