/*
 * Checks that names become sound and that a button rests while its name is read. The speech is
 * made in a task beside the frames, so the tests first wait for it in real time and then run the
 * clip in simulated time.
 */
#include "anatomy_ui/shell/ReadAloud.h"
#include "tests/SceneTest.h"

#include "engine/film/Speech.h"
#include "engine/ui/Button.h"

#include <algorithm>
#include <thread>

using namespace Brantor::Anatomy;
using namespace Engine;

TEST(Speech, NamesBecomeSound) {
    const Result<Sound> shortName = Speak("Rib", "en"), longName = Speak("Sternocleidomastoid muscle", "en");
    ASSERT_TRUE(shortName && longName);
    EXPECT_GT(shortName->Seconds(), 0.2f);
    EXPECT_GT(longName->Seconds(), shortName->Seconds() * 1.5f);
    EXPECT_GT(std::ranges::max(shortName->samples), 2000) << "It can't be heard";
    // Empty text succeeds with a sound of no length, whereas an unknown voice is a failure.
    EXPECT_EQ(Speak("", "en")->Seconds(), 0);
    EXPECT_FALSE(Speak("Rib", "nobody"));
}

class ReadAloudTest : public SceneTest {
protected:
    void Read(const std::string& text) { speaker->Start(ReadAloud(speaker, text, button)); }
    /// The voice takes its own time beside the frames.
    void WaitForVoice() {
        // Frames of no length keep the clip from advancing while the task works in real time.
        do {
            Frame(0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        } while (!runtime->Tasks().IsIdle());
        Frame(0);
        Frame(0);
    }

    Handle<SpeechPlayer> speaker = Add<SpeechPlayer>("Speaker");
    Handle<Button> button = Add<Button>("Voice");
};

TEST_F(ReadAloudTest, TheButtonRestsWhileItsNameIsRead) {
    Read("Femur, L");
    EXPECT_FALSE(button->IsInteractable());
    WaitForVoice();
    const float seconds = speaker->ClipSeconds();
    ASSERT_GT(seconds, 0.5f);
    // Looks shortly before and after the end: a clip of 2 s is checked at 1.9 s and 2.1 s.
    RunFor(seconds - 0.1f);
    EXPECT_FALSE(button->IsInteractable());
    RunFor(0.2f);
    EXPECT_TRUE(button->IsInteractable());
}

TEST_F(ReadAloudTest, TheButtonWorksAgainWhenNothingCanBeHeard) {
    speaker->_voice = "nobody";
    Read("Femur");
    WaitForVoice();
    EXPECT_FALSE(speaker->Failure().empty());
    EXPECT_TRUE(button->IsInteractable());
}

TEST_F(ReadAloudTest, SpeakerAndButtonMayGoMeanwhile) {
    Read("Femur");
    speaker->Object().Destroy();
    // Asked before any frame has run, so destroying the speaker itself must release the button.
    EXPECT_TRUE(button->IsInteractable());
    WaitForVoice();

    speaker = Add<SpeechPlayer>("Speaker");
    Read("Femur");
    button->Object().Destroy();
    WaitForVoice();
    // Lets the reading run on without its button.
    RunFor(3);
}
