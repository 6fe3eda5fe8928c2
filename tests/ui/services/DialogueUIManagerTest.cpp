/*
 * Drives one dialogue window through the questions it can ask and checks what is shown, which
 * action an answer calls and what comes after it. The fixture builds the window from its template,
 * runs its start-up and offers simulated clicks, keys and typed text. Actions made by Note append
 * to one string, so its final content proves both which answers were given and in what order.
 */
#include "ui/services/DialogueUIManager.h"

#include "engine/ui/ScrollView.h"
#include "tests/ui/InterfaceTest.h"

using namespace Engine;

namespace {

class DialogueTest : public InterfaceTest {
protected:
    DialogueTest() {
        window = runtime->Assets().Template("DialogueWindow").Instantiate(Scene(), &canvas->Transform());
        dialogue = window->Get<DialogueUIManager>();
        Run(dialogue->InitializeFeature());
    }

    /// What can be read, from top to bottom.
    std::string Shown() {
        // A frame is run first so that the labels are read after the last call or click has taken
        // effect.
        Frame();
        std::string texts;
        for (const Handle<Label>& label : window->FindAllInChildren<Label>()) {
            if (label->IsEnabled() && !label->Text().empty())
                texts += label->Text() + "|";
        }
        // The panel's state decides, not the labels: whatever texts they still hold, a closed
        // dialogue reads as an empty string.
        return dialogue->IsPanelActive() ? texts : "";
    }
    void Click(const std::string& text) {
        // The first button whose label matches exactly is taken. A missing one fails the test
        // without ending it, so later expectations are still checked.
        for (const Handle<Button>& button : window->FindAllInChildren<Button>()) {
            const Handle<Label> label = button->Object().FindInChildren<Label>();
            if (label && label->Text() == text)
                return button->Click();
        }
        ADD_FAILURE() << "There is no button \"" << text << "\" in " << Shown();
    }
    void Press(Key key) {
        // Both events are fed before the frame runs, so one frame sees the whole key press.
        runtime->Input().Feed({.kind = InputEvent::Kind::KeyDown, .key = key});
        runtime->Input().Feed({.kind = InputEvent::Kind::KeyUp, .key = key});
        Frame();
    }
    void Type(const std::string& text) {
        runtime->Input().Feed({.kind = InputEvent::Kind::Text, .text = text});
        Frame();
    }
    Action<> Note(const char* what) {
        // The action keeps the pointer, not a copy of the text, so what must outlive the dialogue,
        // as string literals do.
        return [this, what] { heard += what; };
    }

    Handle<SceneObject> window;
    Handle<DialogueUIManager> dialogue;
    std::string heard;
};

} // namespace

TEST_F(DialogueTest, AnAnswerClosesItAndMayOpenTheNext) {
    // The last argument takes the place of #name# in the question, and its tags stay in the
    // label's text.
    dialogue->OpenYesNoDialogue("QX0372", Note("deleted"), {}, {}, {}, "QX0459", "#name#", "<b>Hand</b>");
    EXPECT_EQ(Shown(), "Files|Delete “<b>Hand</b>”?|Yes|No|");
    Click("Yes");
    EXPECT_EQ(Shown(), "");

    dialogue->OpenYesNoDialogue("First", Note("first"));
    // This action opens a dialogue while another is being answered. If the window closed after
    // calling the action instead of before, "Third" would vanish at once and the next expectation
    // would fail.
    dialogue->OpenOkDialogue("Second", [&] { dialogue->OpenOkDialogue("Third", Note("third")); }, "Next");
    EXPECT_EQ(Shown(), "Second|Next|"); // nobody is asked the first question any more
    Click("Next");
    EXPECT_EQ(Shown(), "Third|Ok|");
    Click("Ok");
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(heard, "deletedthird");
}

TEST_F(DialogueTest, ALongListHasAScrollBar) {
    // All lists share the one window, so what is asked about a list must be asked before the next
    // is opened.
    const auto heightOf = [&](std::size_t entries) {
        dialogue->OpenMultiselectionList(std::vector<std::string>(entries, "Tag"), {}, {}, {});
        Frame();
        return window->FindInChildren<ScrollView>()->Viewport()->Height();
    };
    const float four = heightOf(4);
    // Four entries need more than 4 * 48 = 192 units of height, and no scroll bar yet.
    EXPECT_GT(four, 4 * 48);
    EXPECT_FALSE(window->FindInChildren<Scrollbar>());
    EXPECT_GT(heightOf(9), four);
    EXPECT_TRUE(window->FindInChildren<Scrollbar>());
}

TEST_F(DialogueTest, EnterAcceptsAndEscapeDeclines) {
    const auto ask = [&] { dialogue->OpenYesNoDialogue("Question", Note("yes "), Note("no ")); };
    ask();
    Press(Key::Enter);
    // If the closed dialogue still listened, this would add a second "yes " to what was heard.
    Press(Key::Enter); // closed
    ask();
    Press(Key::Escape);
    dialogue->OpenOkDialogue("News", Note("ok"));
    Press(Key::Enter);
    // With several answers, Escape takes the last one, here "Neither". The two in the middle have
    // no action at all.
    dialogue->OpenMultipleAnswerDialogue(
        "Which copy?",
        {{{"This", Note("this ")}, {"That", {}}, {"Both", {}}, {"Neither", Note(" neither")}}});
    Press(Key::Escape);
    EXPECT_EQ(heard, "yes no ok neither");
}

TEST_F(DialogueTest, TheKeyThatOpenedItDoesNotAnswerIt) {
    SceneObject& object = runtime->Assets().Template("InputField").Instantiate(Scene(), &canvas->Transform());
    const Handle<InputField> field = object.FindInChildren<InputField>();
    // The dialogue opens while Enter is still being handled. If it answered to that same key
    // press, it would already be closed when Shown is first read.
    field->OnSubmitted.Add(*field, [&](const std::string&) { dialogue->OpenOkDialogue("No", Note("ok")); });
    runtime->Pointing().Focus(field->Object());
    Press(Key::Enter);
    EXPECT_EQ(Shown(), "No|Ok|");
    Press(Key::Enter);
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(heard, "ok");
}

TEST_F(DialogueTest, ATextCanBeCorrected) {
    // The check refuses "taken". A refusal shows the message given by QX0365 instead of calling
    // the action.
    dialogue->OpenUserInputDialogue(
        "Name", [&](const std::string& text) { heard = text; }, {}, {}, {},
        [](const std::string& text) { return text != "taken"; }, "QX0365", {}, "Enter it");
    EXPECT_EQ(Shown(), "Name|Enter it|Yes|No|");
    Type("taken");
    Press(Key::Enter);
    EXPECT_EQ(Shown(), "This name is already in use|Ok|");
    // Accepting the message leads back to the question with the typed text kept, so "!" makes it
    // "taken!", which the check lets through.
    Press(Key::Enter);
    EXPECT_EQ(Shown(), "Name|taken|Yes|No|");
    Type("!");
    Click("Yes");
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(heard, "taken!");
}

TEST_F(DialogueTest, WhatIsWrongWithANameIsTold) {
    // Here the check returns the reason for a refusal, or nullptr if the name is good. A reason
    // may be a translation key or plain text; both reach the label.
    dialogue->AskForName(
        "Name", [&](const std::string& name) { heard = name; },
        [](const std::string& name) { return name == "a"    ? "QX0365"
                                             : name == "aα" ? "Too long"
                                                            : nullptr; });
    // The field keeps its text from round to round: "a" is refused, then "aα", and the "!" added
    // after the loop gives "aα!", which is accepted.
    for (const auto& [letter, why] : {std::pair("a", "This name is already in use"), {"α", "Too long"}}) {
        Type(letter);
        Press(Key::Enter);
        EXPECT_EQ(Shown(), std::string(why) + "|OK|");
        Press(Key::Enter);
    }
    Type("!");
    Press(Key::Enter);
    EXPECT_EQ(heard, "aα!");
}
