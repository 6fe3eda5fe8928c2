/*
 * Checks how text, focus and locks pass between the on-screen keyboard and a field, and how a gaze
 * clicks when there are no hands. Focusing a field brings the keyboard up and locks other
 * canvases; losing the focus unlocks them, while the keys go on writing into that field. The
 * helpers add a field, move the focus and press keys by name, running frames so that the effects
 * have arrived when they return. The gaze test builds its own button and eyes instead and counts
 * clicks over time.
 */
#include "ui/headset/KeyboardManager.h"

#include "engine/ui/Canvas.h"
#include "tests/WearHeadset.h"
#include "tests/ui/InterfaceTest.h"
#include "ui/headset/GazeRaycaster.h"

using namespace Engine;

namespace {

// The two extra canvases tell the keyboard's own locks from those of others: one is free at first
// and must become free again, the other is locked beforehand and must stay locked.
class KeyboardTest : public InterfaceTest {
protected:
    KeyboardTest() : InterfaceTest("data/interface/VR.xml") {
        keyboard = runtime->Assets().Template("Keyboard").Instantiate<KeyboardManager>(Scene());
        Run(keyboard->InitializeFeature());
        other = Scene().CreateRect("Other").Add<GroupFade>();
        other->Object().Add<Canvas>();
        locked = Scene().CreateRect("Locked").Add<GroupFade>();
        locked->Object().Add<Canvas>();
        locked->SetInteractable(false); // for another reason
    }

    Handle<InputField> AddField(InputKind kind = InputKind::Plain) {
        // The factory hands the field over through the callback, which has to have run before the
        // handle is used below.
        Handle<InputField> field;
        Factory().CreateInputfieldItem(Data()._InputfieldTemplate, canvas->Transform(), "", {}, {},
                                       [&](InputFieldInfo& info) { field = info._InputField; });
        field->SetKind(kind);
        Frame();
        return field;
    }
    void Focus(const Handle<InputField>& field) {
        // An empty handle becomes a null object, which takes the focus away without giving it to
        // another field.
        runtime->Pointing().Focus(field ? &field->Object() : nullptr);
        Frame();
        Frame();
    }
    void Press(const std::string& name) {
        // Inactive keys are found too, so a test can press one without first focusing a field. The
        // first button with the name takes the click.
        for (const Handle<Button>& button : keyboard->Object().FindAllInChildren<Button>(Inactive::Include)) {
            if (button->Object().Name() == name) {
                button->Click();
                return Frame();
            }
        }
        ADD_FAILURE() << "No key " << name;
    }

    Handle<KeyboardManager> keyboard;
    Handle<GroupFade> other, locked;
};

} // namespace

TEST_F(KeyboardTest, TypesIntoTheFieldWhichLocksOtherCanvasesMeanwhile) {
    const Handle<InputField> field = AddField();
    Focus(field);
    EXPECT_TRUE(keyboard->Object().IsActive());
    EXPECT_FALSE(other->IsInteractable());

    Focus(nullptr); // which is on a key now
    EXPECT_TRUE(other->IsInteractable());
    // Unlocking gives back only what the keyboard itself has locked.
    EXPECT_FALSE(locked->IsInteractable());
    for (const char* key : {"CapsLock", "Key_a", "CapsLock", "Key_b", "Key_1", "Shift", "Key_1"})
        Press(key);
    // Caps lock holds until it is pressed again, so a becomes A and b stays small; Shift turns the
    // second 1 into an exclamation mark.
    EXPECT_EQ(field->Text(), "Ab1!");
    Press("Backspace");
    EXPECT_EQ(field->Text(), "Ab1");
    Press("Close");
    EXPECT_FALSE(keyboard->Object().IsActive());
    EXPECT_EQ(field->Text(), "Ab1");
}

TEST_F(KeyboardTest, TheTextAndTheLimitAreThoseOfTheField) {
    const auto field =
        runtime->Assets().Template("RoomField").Instantiate<InputField>(Scene(), &canvas->Transform());
    Focus(field);
    Focus(nullptr);
    Press("Key_h");
    Press("Key_i");
    field->SetText(""); // as a chat does that has sent it
    Frame();
    EXPECT_EQ(field->Text(), "");
    // The keyboard shows a text of its own, which has to follow the field; a leftover "hi" would
    // also use up two of the letters counted next.
    EXPECT_EQ(keyboard->inputText->Text(), "");
    for (int i = 0; i < 45; ++i)
        Press("Key_a");
    // Of 45 presses 40 arrive: the limit comes with this field's template.
    EXPECT_EQ(field->Text(), std::string(40, 'a'));

    const Handle<InputField> endless = AddField();
    Focus(endless);
    Focus(nullptr);
    for (int i = 0; i < 80; ++i)
        Press("Key_a");
    // The limit of 40 must not carry over from the field that had the keyboard before.
    EXPECT_EQ(endless->Text().size(), 80u);
}

TEST_F(KeyboardTest, AFieldThatGoesUnlocksWhatItHasLocked) {
    const Handle<InputField> field = AddField();
    Focus(field);
    ASSERT_FALSE(other->IsInteractable());
    // The field goes while it still has the focus, with neither Close nor a change of focus to
    // release the locks.
    field->Object().SetActive(false);
    Frame();
    EXPECT_TRUE(other->IsInteractable());
    EXPECT_FALSE(locked->IsInteractable());
}

TEST_F(KeyboardTest, APasswordIsClearedOnceWhenItIsChosen) {
    const Handle<InputField> field = AddField(InputKind::Password);
    field->SetText("old");
    Focus(field);
    EXPECT_EQ(field->Text(), "");
    Focus(nullptr);
    Press("Key_x");
    Press("Key_y");
    // Both letters stay, so the clearing belongs to the choice of the field and is not repeated
    // with each key.
    EXPECT_EQ(field->Text(), "xy");
    Frame();
    // The keyboard shows a dot for each letter, while the field holds the letters themselves.
    EXPECT_EQ(keyboard->inputText->Text(), "••");
}

TEST_F(KeyboardTest, StartedTwiceItTypesEachLetterOnceAndTakesOneMoreThanTheLimit) {
    // The fixture has started the keyboard already. If this second start added its listeners
    // again, each press would write two letters.
    Run(keyboard->InitializeFeature());
    keyboard->maxInputLength = 5;
    for (int i = 0; i < 7; ++i)
        Press("Key_a");
    // With a limit of 5 the sixth letter still goes in and the seventh does not.
    EXPECT_EQ(keyboard->Input(), "aaaaaa");
    Run(keyboard->DestroyFeature());
    Press("Key_a");
    EXPECT_EQ(keyboard->Input(), "aaaaaa");
}

TEST_F(KeyboardTest, WithoutHandsAButtonThatIsLookedAtIsClickedAgainAndAgain) {
    ScriptedHeadset& headset = *WearHeadset(*runtime);
    for (HandReport& hand : headset.report.hands)
        hand.kind = HandKind::None;
    // The button hangs one unit in front of the eyes created below, which stand at the same height
    // and look along positive z until they are turned.
    const Handle<SceneObject> stand =
        Template::Parse(R"(<Object name="Stand" position="0 50 1" size="1 1"><Canvas space="World"/>
            <Object name="Go" tag="VRGazeInteractable" size="1 1"><Image/><Button/></Object></Object>)",
                        "stand")
            ->Instantiate(Scene());
    int clicks = 0;
    stand->FindInChildren<Button>()->OnClicked.Add([&] { ++clicks; });
    SceneObject& eyes = Scene().Create("Eyes");
    eyes.Transform().SetPosition({0, 50, 0});
    GazeRaycaster& gaze = eyes.Add<GazeRaycaster>();
    gaze.loadingTime = 1;
    gaze.circle = canvas->Add<Image>();

    RunFor(1.4f);
    // A click takes longer than the loading time of 1: there is none after 1.4 seconds, though the
    // circle is over half full, and one by 1.6.
    EXPECT_EQ(clicks, 0);
    EXPECT_GT(gaze.circle->FillAmount(), 0.5f);
    RunFor(0.2f);
    EXPECT_EQ(clicks, 1);
    RunFor(1.6f);
    // The look never left the button, so the count begins anew after a click and brings the second
    // one within another 1.6 seconds.
    EXPECT_EQ(clicks, 2);
    RunFor(1);
    eyes.Transform().SetRotation(FromEuler({0, 180, 0}));
    // One frame of looking away empties the circle. The second gained before it is lost, and no
    // third click follows.
    Frame();
    EXPECT_EQ(gaze.circle->FillAmount(), 0);
    RunFor(2);
    EXPECT_EQ(clicks, 2);

    // Who has hands reads what he looks at, also while they are out of sight.
    for (const HandKind kind : {HandKind::Fingers, HandKind::None}) {
        // The first round shows a hand, the second takes it away again. Having been seen once is
        // enough to keep the gaze from clicking.
        headset.report.HandAt(HandSide::Left).kind = kind;
        Frame();
        eyes.Transform().SetRotation({1, 0, 0, 0});
        RunFor(2);
        EXPECT_EQ(clicks, 2);
    }
}
