/*
 * Tests text editing first on the bare editing class, then through a whole field with label,
 * placeholder and key events. The fixture builds a field, clicks into it to begin editing and
 * gathers what the field tells in one string, so that tests can compare both the text and the
 * order of the notifications. Some tests build the field anew with other settings, and some add a
 * second handler that corrects the text while it is being typed.
 */
#include "engine/ui/InputField.h"

#include "engine/Screen.h"
#include "tests/engine/ui/ToolkitTest.h"

using namespace Engine;

TEST(TextEdit, StepsAsAUserSeesCharactersAndWords) {
    using Step = TextEdit::Step;
    const struct {
        const char* text; // "|" marks where each step ends
        Step step;
    } cases[] = {
        {"|a|b|", Step::Character},
        {"|e\u0301|\U0001F468\u200D\u2695\uFE0F|n|", Step::Character}, // an accent, a doctor
        {"|Musculus |gluteus, |17 |cm|", Step::Word},
        {"|\u0E01\u0E23\u0E30\u0E14\u0E39\u0E01|\u0E15\u0E49\u0E19|\u0E02\u0E32|",
         Step::Word}, // no blanks in Thai
    };
    for (const auto& [marked, step] : cases) {
        TextEdit edit;
        std::vector<std::size_t> places;
        std::string text;
        // Takes the marks out and keeps their places as bytes of the remaining text. "|a|b|"
        // becomes "ab" with 0, 1 and 2, while the accented e ends at byte 3, as it is made of one
        // byte and two.
        for (const char letter : std::string(marked)) {
            if (letter == '|')
                places.push_back(text.size());
            else
                text += letter;
        }
        edit.SetText(text);
        for (std::size_t i = 1; i < places.size(); ++i) {
            edit.MoveTo(edit.Next(1, step), false);
            EXPECT_EQ(edit.Caret(), places[i]) << marked;
        }
        // Goes back from the end over the same places, so both directions must agree on where a
        // step ends.
        for (std::size_t i = places.size() - 1; i-- > 0;) {
            edit.MoveTo(edit.Next(-1, step), false);
            EXPECT_EQ(edit.Caret(), places[i]) << marked;
        }
    }
}

namespace {

class InputFieldTest : public ToolkitTest {
protected:
    InputFieldTest() { Make(""); }
    void Make(const std::string& settings) {
        // A test that calls this again replaces the constructor's field, so that just one object
        // of that name is left to be found.
        if (field)
            field->Object().Destroy();
        Build(R"(
            <Object name="Field" anchors="0 0" pivot="0 0" size="200 40">
                <Image/><InputField label="Text" placeholder="Hint" )" +
              settings + R"(/>
                <Object name="Hint" fill="0"><Label text="Name"/></Object>
                <Object name="Text" fill="0"><Label size="20"/></Object>
            </Object>)");
        field = Find<InputField>("Field");
        field->OnValueChanged.Add([this](const std::string& text) { events += "[" + text + "]"; });
        field->OnEndEdit.Add([this](const std::string&) { events += "end"; });
        field->OnSubmitted.Add([this](const std::string&) { events += "submit"; });
        // The click starts the editing. The record is emptied afterwards, so tests begin with
        // nothing in it.
        Click({5, 20});
        events.clear();
    }
    std::string Take() { return std::exchange(events, ""); }
    // Sends an event for each letter, where Type sends the whole text as one. It splits by bytes
    // and so suits plain ASCII letters alone.
    void TypeLetters(const std::string& text) {
        for (const char letter : text)
            Type({letter});
    }

    Handle<InputField> field;
    std::string events;
};

} // namespace

TEST_F(InputFieldTest, TypingEditsAndTells) {
    EXPECT_TRUE(field->Placeholder()->IsEnabled());
    Type("Ulna");
    EXPECT_FALSE(field->Placeholder()->IsEnabled());
    PressKeys({Key::Backspace});
    PressKeys({Key::Home});
    PressKeys({Key::Delete});
    Type("u");
    EXPECT_EQ(Take(), "[Ulna][Uln][ln][uln]");
    // The caret stands behind the "u", so this selects "ln", and typing over it is told as one
    // change.
    PressKeys({Key::Shift, Key::End});
    Type("\u00E4");
    EXPECT_EQ(Take(), "[u\u00E4]");

    PressKeys({Key::Control, Key::A});
    PressKeys({Key::Control, Key::X});
    EXPECT_EQ(runtime->Screen().Clipboard(), "u\u00E4");
    // A field of one line turns the pasted line break into a blank.
    runtime->Screen().SetClipboard("left\nfoot");
    PressKeys({Key::Control, Key::V});
    PressKeys({Key::Control, Key::Backspace});
    EXPECT_EQ(Take(), "[][left foot][left ]");

    field->SetText("code");
    field->SetText("code");
    field->SetTextWithoutNotify("quiet");
    EXPECT_EQ(Take(), "[code]");
    EXPECT_EQ(field->TextLabel()->Text(), "quiet");

    // Submitting ends the editing as well, in this order, so the click elsewhere has nothing left
    // to tell.
    PressKeys({Key::Enter});
    EXPECT_EQ(Take(), "submitend");
    Click({500, 500});
    EXPECT_EQ(Take(), "");
    EXPECT_FALSE(field->IsEditing());
}

TEST_F(InputFieldTest, AHandlerMayCorrectWhatWasTyped) {
    // Runs after the fixture's handler, which therefore still records "a/". The quiet setter keeps
    // the correction from being told and from calling the handlers again.
    field->OnValueChanged.Add([this](const std::string& text) {
        if (text.ends_with('/'))
            field->SetTextWithoutNotify(text.substr(0, text.size() - 1));
    });
    Type("a/");
    Type("b");
    EXPECT_EQ(field->Text(), "ab");
    EXPECT_EQ(Take(), "[a/][ab]");
}

TEST_F(InputFieldTest, PasswordsShowDotsAndStaySecret) {
    Make(R"(kind="Password")");
    Type("p\u00E4 ss");
    // Five dots for five characters, although the text has six bytes.
    EXPECT_EQ(field->TextLabel()->Text(), "\u2022\u2022\u2022\u2022\u2022");
    PressKeys({Key::Control, Key::A});
    PressKeys({Key::Control, Key::C});
    EXPECT_EQ(runtime->Screen().Clipboard(), "");
    PressKeys({Key::Right});
    PressKeys({Key::Left});
    // The caret stands between the last two letters. A step by words would stop behind the blank
    // and give it away, so here it goes to the very beginning.
    PressKeys({Key::Control, Key::Left});
    Type("x");
    EXPECT_EQ(field->Text(), "xp\u00E4 ss");
}

TEST_F(InputFieldTest, TakesOnlyWhatFitsItsKind) {
    Make(R"(kind="Number" limit="4")");
    // The letter and the raised 2 are refused, and "-12." fills the limit of 4, so the two fives
    // are dropped. After that, "78" replaces the selected point and again just one digit fits.
    Type("-1a2\u00B2.55");
    EXPECT_EQ(field->Text(), "-12.");
    PressKeys({Key::Shift, Key::Left});
    Type("78");
    EXPECT_EQ(field->Text(), "-127");
}

TEST_F(InputFieldTest, AnInputMethodComposesAtTheCaret) {
    Type("ab");
    PressKeys({Key::Left});
    // The unfinished text is shown between "a" and "b" but isn't part of the field's text until
    // the finished character arrives and takes its place.
    Feed({.kind = InputEvent::Kind::Composing, .text = "ni"});
    EXPECT_EQ(field->TextLabel()->Text(), "anib");
    PressKeys({Key::Backspace}); // is the input method's
    EXPECT_EQ(field->Text(), "ab");
    Type("\u4F60");
    EXPECT_EQ(field->Text(), "a\u4F60b");
    EXPECT_EQ(field->TextLabel()->Text(), field->Text());
}

TEST_F(InputFieldTest, ThePointerPutsTheCaretAndSelects) {
    field->SetText("Musculus gluteus");
    const float wide = field->TextLabel()->PreferredWidth();
    Click({wide + 20, 20});
    Type("!");
    EXPECT_EQ(field->Text(), "Musculus gluteus!");
    // The second click selects the word without the blank behind it, which is why the blank is
    // still there after "M.".
    Click({2, 20});
    Click({2, 20});
    Type("M.");
    EXPECT_EQ(field->Text(), "M. gluteus!");
    Drag({1, 20}, {190, 20});
    Type("x");
    EXPECT_EQ(field->Text(), "x");
}

TEST_F(InputFieldTest, LongTextsScrollWithTheCaret) {
    const AnchoredRect& area = field->TextLabel()->Area();
    Type("Musculus flexor digitorum profundus longus");
    const float wide = field->TextLabel()->PreferredWidth();
    // The field is 200 wide, so the label moves left by what is too much and the caret at the end
    // stays in sight.
    EXPECT_NEAR(area.AnchoredPosition().x, 200 - wide, 3);
    PressKeys({Key::Home});
    EXPECT_EQ(area.AnchoredPosition().x, 0);
    PressKeys({Key::End});
    PressKeys({Key::Control, Key::A});
    Type("x");
    // A short text has to undo the scrolling, or its single letter would lie outside the field.
    EXPECT_EQ(area.AnchoredPosition().x, 0);
}

TEST_F(InputFieldTest, SeveralLinesHaveUpAndDown) {
    Make(R"(lines="3")");
    Type("one");
    PressKeys({Key::Enter});
    Type("two");
    PressKeys({Key::Up});
    Type("X");
    PressKeys({Key::Down});
    // Goes to the beginning of the line, not of the whole text, so "Y" lands behind the line
    // break.
    PressKeys({Key::Home});
    Type("Y");
    EXPECT_EQ(field->Text(), "oneX\nYtwo");
}

TEST_F(InputFieldTest, EditsAreTakenBackInTheirSteps) {
    const auto undo = [&] { PressKeys({Key::Control, Key::Z}); };
    const auto redo = [&] { PressKeys({Key::Control, Key::Shift, Key::Z}); };
    TypeLetters("left hand");
    PressKeys({Key::Shift, Key::Control, Key::Left});
    PressKeys({Key::Control, Key::X});
    PressKeys({Key::Control, Key::V});
    PressKeys({Key::Control, Key::V});
    // The two deletions in a row make one step, so the first undo gives back both letters. The cut
    // and the two pastes are steps of their own.
    PressKeys({Key::Backspace});
    PressKeys({Key::Backspace});
    EXPECT_EQ(field->Text(), "left handha");

    for (const char* text : {"left handhand", "left hand", "left ", "left hand"}) {
        undo();
        EXPECT_EQ(field->Text(), text);
    }
    TypeLetters("foot"); // what was cut is selected again
    EXPECT_EQ(field->Text(), "left foot");
    for (int times = 3; times > 0; --times)
        undo();
    EXPECT_EQ(field->Text(), "");
    redo();
    PressKeys({Key::Control, Key::Y});
    redo();
    EXPECT_EQ(field->Text(), "left foot");
    Type("!"); // the caret stands behind it
    EXPECT_EQ(field->Text(), "left foot!");
}

TEST_F(InputFieldTest, ATypingPauseBeginsANewStep) {
    TypeLetters("left");
    // Without the pause the undo could take the whole text at once.
    RunFor(2);
    TypeLetters(" hand");
    PressKeys({Key::Control, Key::Z});
    EXPECT_EQ(field->Text(), "left");
}

TEST_F(InputFieldTest, OnlyTheUsersEditsAreTakenBack) {
    field->OnValueChanged.Add([this](const std::string& text) {
        if (text.ends_with('/'))
            field->SetTextWithoutNotify(text.substr(0, text.size() - 1));
    });
    // The handler removes both slashes, so the typing leaves "ab". Redo has to bring back this
    // corrected text and not the "ab/" that was there for a moment.
    TypeLetters("/ab/");
    PressKeys({Key::Control, Key::Z});
    EXPECT_EQ(field->Text(), "");
    PressKeys({Key::Control, Key::Y});
    EXPECT_EQ(field->Text(), "ab");

    // Text set by code isn't the user's, so undo leaves it alone rather than returning to "ab".
    field->SetText("by somebody else");
    PressKeys({Key::Control, Key::Z});
    EXPECT_EQ(field->Text(), "by somebody else");
}

TEST_F(InputFieldTest, NoLetterReachesOthersWhileOneTypes) {
    std::vector<Key> free;
    runtime->Pointing().OnFreeKey.Add([&](const InputEvent& event) { free.push_back(event.key); });
    // There is nothing to undo or redo yet, but the field still has to keep these keys to itself.
    PressKeys({Key::Control, Key::Z});
    PressKeys({Key::Control, Key::Y});
    PressKeys({Key::Control, Key::Alt, Key::Z}); // types a letter on some keyboards
    // Control and Alt may get through by themselves, so they are not counted.
    std::erase_if(free, [](Key key) { return key != Key::Z && key != Key::Y; });
    EXPECT_TRUE(free.empty());
}
