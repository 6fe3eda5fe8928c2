/*
 * Builds the window's parts once in Begin and refills them for each question. A question starts
 * with Open, which throws away what the previous one left, and then sets its texts and hangs its
 * actions on the buttons; whatever is set before Open is lost. Most answers go through AnswerWith,
 * which closes the window after the action, while answers that may be refused or that must read
 * the window first have listeners of their own. ResetDialogue is the single way back to the empty,
 * closed state, and _openings tells one question from the next. Keys press the same buttons as the
 * pointer does.
 */
#include "ui/services/DialogueUIManager.h"

#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/ui/Layout.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/WayBack.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/widgets/ScrollingText_Legacy.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using namespace Brantor;
using Brantor::AppUIManager;
using Languages::Translated;

namespace {

Handle<DialogueUIManager> s_instance;

// As wide as its text needs.
void SetLabel(const Handle<ItemButtonInfo>& button, const std::string& text, float leastWidth) {
    // The text comes first, since the width below is measured from it.
    button->_LabelText->SetText(text);
    constexpr float Margins = 24;
    auto& area = static_cast<AnchoredRect&>(button->Transform());
    // With a least width of 100, a text of 120 gives 144, while one of 60 needs only 84 and leaves
    // the button at 100. A scrolling label is set up after this because the button's width has
    // just changed.
    area.SetWidth(std::max(leastWidth, button->_LabelText->PreferredWidth() + Margins));
    if (const auto scrolling = button->_LabelText->Object().Get<ScrollingText_Legacy>())
        scrolling->ConfigureTextRectTransform();
}

// Objects without an image are left as they are.
void Paint(const Handle<SceneObject>& object, const Color& color) {
    if (const auto image = object->Get<Image>())
        image->SetColor(color);
}

} // namespace

// Null until the first object of this class has been created.
Handle<DialogueUIManager> DialogueUIManager::Instance() { return s_instance; }

// The first object stays the instance; a later one destroys itself and leaves s_instance
// untouched.
void DialogueUIManager::OnCreated() {
    PanelBase::OnCreated();
    if (s_instance)
        Destroy();
    else
        s_instance = this;
}

// Creates title, message, input field and the four buttons, and must have run before the first
// question: Open and ResetDialogue use all of them without asking whether they exist.
Routine DialogueUIManager::Begin() {
    const UIInitializationSettings& data = UIData();
    AppUIManager& factory = *AppUIManager::Instance();
    ThemeManager::Instance()->AddPanelToThemeCategory("Dialogue", this);
    // Read before any question can widen the window, because FitWindow returns to this width.
    _windowWidth = _window->Get<AnchoredRect>()->Width();

    factory.CreateTextLabel(data._LabelTemplate, _header->Transform(), {}, data._HeaderTextSettings,
                            _titleRect, {}, [this](ItemTextInfo& info) {
                                _title = info;
                                _ColoredElements.push_back(info);
                            });
    factory.CreateDescriptionText(
        data._DescriptionTemplate, *_descriptionRect->Parent(), data._BodyTextSettings, _descriptionRect,
        "Enter Scene Name", [&](DescriptionTextInfo& info) {
            info._LabelText->SetAlignment(Alignment::MiddleCenter);
            info._LabelText->SetFontSize(Platform::Current().FormOf(20.0f, 40.0f, 20.0f));
            info.Object().Add<SizeFitter>().SetFit(Fit::None, Fit::Preferred);
            _descriptionText = info;
            _ColoredElements.push_back(info);
        });
    // The prompt given here lasts only until ResetDialogue below empties it; later ones come
    // through SetButtonTexts.
    factory.CreateInputfieldItem(
        data._InputfieldTemplate, _dialoguePanel->Transform(), "Enter Scene Name", {}, _userInputRect,
        [this](InputFieldInfo& info) {
            _userInput = info._InputField;
            _userInputPrompt = info._PlaceHolderText;
            _ColoredElements.push_back(info);
        },
        {}, false, true);
    // The labels are placeholders: ResetDialogue replaces the first three at once, and
    // OpenMultipleAnswerDialogue sets the fourth before it is shown. Mind the places: _button1
    // lies in _buttonRect2 and _button2 in _buttonRect1.
    _button0 = CreateAnswerButton("QX084", _buttonRect0);
    _button1 = CreateAnswerButton("QX084", _buttonRect2);
    _button2 = CreateAnswerButton("QX084", _buttonRect1);
    _button3 = CreateAnswerButton("QX084", _ButtonRect3);

    Runtime::Current().Pointing().OnFreeKey.Add(*this, [this](const InputEvent& event) { OnKey(event); });
    // Both calls go through the elements made above, so they can't come earlier.
    ResetDialogue();
    IntializeUITheme(ThemeManager::Instance()->_CurrentTheme);
    co_await NextFrame();
}

// The category has to bear the same name as in Begin.
Routine DialogueUIManager::End() {
    ThemeManager::Instance()->ClearThemeCategory("Dialogue");
    co_await NextFrame();
}

// The height of the place is set first, as it is also handed on as the height of the button. The
// button joins _ColoredElements too, which matters for the order in SetUiTheme.
Handle<ItemButtonInfo> DialogueUIManager::CreateAnswerButton(const std::string& label,
                                                             Handle<AnchoredRect> place) {
    place->SetHeight(UIData()._VerticalItemSize); // fingers need more than a mouse
    SceneObject& button = AppUIManager::Instance()->CreateLabelButton(
        UIData()._ItemButtonTemplate, _dialogueButtonHolder->Transform(), label, {}, place->Height(), place,
        [&](ItemButtonInfo& info) {
            info._LabelText->SetFontSize(float(UIData()._DialogueFontSize));
            _ColoredElements.push_back(info);
        });
    return button.Get<ItemButtonInfo>();
}

// Empties and closes the window, whether a question is open or not. Listeners are cleared as well,
// or the next question would also run the actions of this one. Callers that still need an entered
// text or the chosen toggles must read them before.
void DialogueUIManager::ResetDialogue() {
    ClosePanel(false);
    _window->SetActive(false); // one would see it fade without its texts
    for (const AnswerButton& button : {_button0, _button1, _button3})
        button->Object().SetActive(false);
    _userInput->Object().SetActive(false);
    for (const AnswerButton& button : {_button3, _button2, _button0, _button1})
        button->_Button->OnClicked.Clear();
    SetMessage({});
    _userInput->SetText({});
    SetButtonTexts({}, {}, {});
    _title->_LabelText->SetText({});
    _title->Object().SetActive(false);
    _header->SetActive(false);
    _selectionScrollView->SetActive(false);
    // The members are emptied before their entries are destroyed, so neither list keeps entries of
    // a closed question.
    for (const Handle<ItemToggleInfo>& entry : std::exchange(tempList, {}))
        entry->Object().Destroy();
    for (const Handle<SceneObject>& entry : std::exchange(_choices, {}))
        entry->Destroy();
    // Each list of toggles adds its entries here when it opens; without this, handles that have
    // become null would pile up.
    std::erase(_ColoredElements, nullptr);
}

// Counts the question only after the reset, and shows just the given buttons. An empty list shows
// none, for questions that bring their buttons later through ShowInput.
void DialogueUIManager::Open(const std::vector<AnswerButton>& buttons) {
    ResetDialogue();
    ++_openings;
    OpenPanel(false);
    _window->SetActive(true);
    ShowOnly(buttons);
    Runtime::Current().Pointing().Focus(nullptr); // the keys are for the dialogue now
}

// Sets all four buttons, so nothing remains of an earlier choice.
void DialogueUIManager::ShowOnly(const std::vector<AnswerButton>& buttons) {
    for (const AnswerButton& button : {_button0, _button1, _button2, _button3})
        button->Object().SetActive(std::find(buttons.begin(), buttons.end(), button) != buttons.end());
}

// The replacement takes place after the translation and in the title too. A title that is given,
// even an empty one, shows the header; only a missing one hides it. The button texts must be set
// before, because FitWindow measures the buttons at the end.
void DialogueUIManager::ShowMessage(const std::string& message, const OptionalText& titleText,
                                    const std::string& replacedString, const std::string& replaceStringWith) {
    SetMessage(Replaced(Translated(message), replacedString, replaceStringWith));
    _title->_LabelText->SetText(
        Replaced(Translated(titleText.value_or("")), replacedString, replaceStringWith));
    _title->Object().SetActive(titleText.has_value());
    _header->SetActive(titleText.has_value());
    FitWindow();
}

/// Wider than usual where its answers need that.
void DialogueUIManager::FitWindow() {
    // Starts from the authored width each time, so a wide question leaves no trace: with 500
    // authored, answers that need 620 give 620, and the next ones that need 300 give 500 again.
    // Without a horizontal layout the width stays.
    if (_dialogueButtonHolder->Get<HorizontalLayout>())
        _window->Get<AnchoredRect>()->SetWidth(
            std::max(_windowWidth, PreferredSize(*AsRect(&_dialogueButtonHolder->Transform())).x));
}

void DialogueUIManager::SetMessage(const std::string& text) {
    _descriptionText->_LabelText->SetText(text);
    _messageArea->SetActive(!text.empty());
}

// A missing text gets the default, whereas an empty one counts as given. A missing prompt clears
// the one of an earlier question.
void DialogueUIManager::SetButtonTexts(const OptionalText& text0, const OptionalText& text1,
                                       const OptionalText& text2, const OptionalText& prompt) {
    SetLabel(_button0, Translated(text0.value_or("QX0176")), _buttonRect0->Width());
    SetLabel(_button1, Translated(text1.value_or("QX0177")), _buttonRect0->Width());
    SetLabel(_button2, text2 ? Translated(*text2) : "Ok", _buttonRect0->Width());
    _userInputPrompt->SetText(Translated(prompt.value_or("")));
}

// The action comes first and may open the next dialogue, which then stays open.
void DialogueUIManager::AnswerWith(Button& button, Action<> action) {
    button.OnClicked.Add(std::move(action));
    // The number is copied when the answer is set up. If question 4 is answered and its action
    // opens question 5, then 4 no longer equals _openings and the new one isn't closed. An action
    // that opens nothing leaves 4, and the window closes.
    button.OnClicked.Add(*this, [this, opening = _openings] {
        if (opening == _openings)
            ResetDialogue();
    });
}

void DialogueUIManager::OpenOkDialogue(const std::string& message, Action<> onOkClicked,
                                       const OptionalText& okButtonText, const OptionalText& titleText,
                                       const std::string& replacedString,
                                       const std::string& replaceStringWith) {
    Open({_button2});
    SetButtonTexts({}, {}, okButtonText);
    ShowMessage(message, titleText, replacedString, replaceStringWith);
    AnswerWith(*_button2->_Button, std::move(onOkClicked));
}

// Compares what is shown with the plain translation, so a message in which a replacement changed
// something isn't recognised and stays.
void DialogueUIManager::Withdraw(const std::string& message) {
    if (IsPanelActive() && _descriptionText->_LabelText->Text() == Translated(message))
        ResetDialogue();
}

void DialogueUIManager::OpenYesNoDialogue(const std::string& message, Action<> onButton0Clicked,
                                          Action<> OnButton1Clicked, const OptionalText& onButton0Text,
                                          const OptionalText& onButton1Text, const OptionalText& titleText,
                                          const std::string& replacedString,
                                          const std::string& replaceStringWith) {
    Open({_button0, _button1});
    SetButtonTexts(onButton0Text, onButton1Text, {});
    ShowMessage(message, titleText, replacedString, replaceStringWith);
    AnswerWith(*_button0->_Button, std::move(onButton0Clicked));
    AnswerWith(*_button1->_Button, std::move(OnButton1Clicked));
}

// answers[i] belongs to the button with the same number. Enter therefore gives answers[0], and
// Escape answers[3].
void DialogueUIManager::OpenMultipleAnswerDialogue(const std::string& message,
                                                   const std::array<Answer, 4>& answers,
                                                   const OptionalText& titleText,
                                                   const std::string& replacedString,
                                                   const std::string& replaceStringWith) {
    const std::vector<AnswerButton> buttons = {_button0, _button1, _button2, _button3};
    Open(buttons);
    SetButtonTexts(answers[0].text, answers[1].text, answers[2].text);
    // SetButtonTexts knows only three buttons. This one has to be labelled before ShowMessage,
    // which fits the window to all of them.
    SetLabel(_button3, Translated(answers[3].text), _ButtonRect3->Width());
    ShowMessage(message, titleText, replacedString, replaceStringWith);
    for (std::size_t i = 0; i < answers.size(); ++i)
        AnswerWith(*buttons[i]->_Button, answers[i].action);
}

void DialogueUIManager::OpenUserInputDialogue(
    const std::string& displayMessage, Action<const std::string&> onSuccessfullValidation,
    const OptionalText& onButton0Text, const OptionalText& onButton1Text, const OptionalText& onButton2Text,
    std::function<bool(const std::string&)> checkValidYesAction, const OptionalText& validationErrorMessage,
    Action<> onNoClicked, const OptionalText& userInputPrompt, const OptionalText& titleText) {
    Open({});
    SetButtonTexts(onButton0Text, onButton1Text, onButton2Text, userInputPrompt);
    ShowMessage(displayMessage, titleText, {}, {});
    // Everything is captured by copy, since the click comes long after the caller's arguments have
    // gone. Without a check any text is accepted, also an empty one.
    const auto whyNot = [=](const std::string& entered) -> OptionalText {
        if (!checkValidYesAction || checkValidYesAction(entered))
            return {};
        return validationErrorMessage.value_or("ERROR");
    };
    AskForText(displayMessage, std::move(onSuccessfullValidation), whyNot);
    AnswerWith(*_button1->_Button, std::move(onNoClicked));
}

void DialogueUIManager::AskForName(const std::string& displayMessage, Action<const std::string&> onNamed,
                                   std::function<const char*(const std::string&)> whyNot) {
    Open({});
    SetButtonTexts("QX0294", "QX0301", "QX0294", "QX0058");
    ShowMessage(displayMessage, {}, {}, {});
    // Turns null into an empty optional before a string is made of it, as a std::string can't be
    // built from a null pointer.
    const auto check = [whyNot](const std::string& name) -> OptionalText {
        const char* why = whyNot(name);
        return why ? OptionalText(why) : std::nullopt;
    };
    AskForText(displayMessage, std::move(onNamed), check);
    // No action of its own: the button only closes.
    AnswerWith(*_button1->_Button, {});
}

// Switches between two states of one question: field with _button0 and _button1, or the reason for
// a refusal with _button2 alone. AnswerWith would close the window after a refusal too, so
// _button0 has its own listener.
void DialogueUIManager::AskForText(const std::string& displayMessage, Action<const std::string&> onEntered,
                                   std::function<OptionalText(const std::string&)> whyNot) {
    ShowInput(displayMessage);
    _button0->_Button->OnClicked.Add(*this, [this, onEntered, whyNot] {
        const std::string entered = _userInput->Text();
        if (const OptionalText why = whyNot(entered)) {
            // The field is hidden but keeps its text, so that ShowInput brings it back for
            // correction.
            _userInput->Object().SetActive(false);
            ShowOnly({_button2});
            SetMessage(Translated(*why));
            return;
        }
        // The text has been copied, for the reset empties the field. Closing before the call lets
        // onEntered open the next question without losing it.
        ResetDialogue();
        onEntered(entered);
    });
    _button2->_Button->OnClicked.Add(*this, [this, displayMessage] { ShowInput(displayMessage); });
}

// Serves the first showing and each return from a refusal, hence it sets the message again. It has
// to follow Open, which takes the focus away.
void DialogueUIManager::ShowInput(const std::string& displayMessage) {
    ShowOnly({_button0, _button1});
    SetMessage(Translated(displayMessage));
    _userInput->Object().SetActive(true);
    Runtime::Current().Pointing().Focus(_userInput->Object());
}

void DialogueUIManager::OpenSelectionList(const std::vector<std::string>& selections,
                                          Action<const std::string&> onSelection, Action<> onDefaultSelection,
                                          const OptionalText& okButtonText) {
    Open({_button2});
    SetButtonTexts({}, {}, okButtonText);
    for (const std::string& text : selections) {
        SceneObject& entry = _selectionButtonTemplate.Instantiate(Scene(), _selectionHolder.Get());
        entry.Get<AnchoredRect>()->SetSize(_userInputRect->Size());
        entry.FindInChildren<Label>(Inactive::Include)->SetText(text);
        // An entry is an answer like the buttons, so a choice closes the list. The text is copied
        // into the action, and equal texts give separate entries with the same result.
        AnswerWith(*entry.Get<Button>(), [onSelection, text] { onSelection(text); });
        _choices.push_back(entry);
    }
    ShowList();
    AnswerWith(*_button2->_Button, std::move(onDefaultSelection));
}

// The result follows the order of `selections`: of a, b and c with b selected, turning on c gives
// b and c. Something in `selected` that isn't among `selections` gets no entry and so can't come
// back.
void DialogueUIManager::OpenMultiselectionList(const std::vector<std::string>& selections,
                                               const std::vector<std::string>& selected,
                                               Action<const std::vector<std::string>&> onButton0Clicked,
                                               Action<> onDefaultSelection, Action<> onButton1Clicked,
                                               const OptionalText& yesButtonText,
                                               const OptionalText& noButtonText) {
    Open({_button0, _button1});
    SetButtonTexts(yesButtonText, noButtonText, {});
    ShowMessage({}, "Choose Tag(s)", {}, {});
    ShowSelections(selections, selected);
    _button0->_Button->OnClicked.Add(*this, [this, onButton0Clicked, onDefaultSelection] {
        // Read first, because the reset destroys the toggles; the actions come last, so they may
        // open another question.
        const std::vector<std::string> chosen = Selected();
        ResetDialogue();
        chosen.empty() ? onDefaultSelection() : onButton0Clicked(chosen);
    });
    AnswerWith(*_button1->_Button, std::move(onButton1Clicked));
}

void DialogueUIManager::ShowSelections(const std::vector<std::string>& selections,
                                       const std::vector<std::string>& selected) {
    const float height = _userInputRect->Height();
    for (const std::string& text : selections) {
        AppUIManager::Instance()->CreateLabelToggle(
            UIData()._ItemToggleTemplate, *_selectionHolder, text, {}, height, _userInputRect,
            [&](ItemToggleInfo& info) {
                info._LabelText->SetText(text); // not one of the program's own
                info._Toggle->SetColors(ThemeManager::Instance()->_CurrentTheme._ButtonColors);
                info.SetIsOnWithoutNotify(std::ranges::find(selected, text) != selected.end());
                tempList.push_back(info);
                _ColoredElements.push_back(info);
            });
    }
    ShowList();
}

/// As high as its entries, as long as there is room for them.
void DialogueUIManager::ShowList() {
    // Measured once the entries exist. The list is set to height 0 first, so that the window's
    // preferred height is that of everything else. Entries of 300 need 308; if the whole is 600
    // high and the rest takes 276 + 24, only 300 remain and the list gets 300. Entries of 500 with
    // plenty of room stop at 364.
    constexpr float Distance = 8, Highest = 364, Margins = 24;
    LayoutElement& list = *_selectionScrollView->Get<LayoutElement>();
    _selectionScrollView->SetActive(true);
    list.SetPreferred({-1, 0});
    const float rest = PreferredSize(*_window->Get<AnchoredRect>()).y + Margins; // of a low screen
    const float needed = PreferredSize(*AsRect(_selectionHolder.Get())).y + Distance;
    list.SetPreferred({-1, std::min({needed, Highest, Object().Get<AnchoredRect>()->Height() - rest})});
}

// The label is the value returned, which is why ShowSelections writes the caller's own text into
// it.
std::vector<std::string> DialogueUIManager::Selected() const {
    std::vector<std::string> chosen;
    for (const Handle<ItemToggleInfo>& entry : tempList) {
        if (entry->_Toggle->IsOn())
            chosen.push_back(entry->_LabelText->Text());
    }
    return chosen;
}

void DialogueUIManager::OnKey(const InputEvent& event) {
    // Without the test for repeats, a key held down would go on to answer the question that
    // follows.
    if (event.kind != InputEvent::Kind::KeyDown || event.repeated)
        return;
    if (!_isActive) {
        if (event.key == Key::Escape && Platform::Current()._IsMobile())
            WayBack::Current().Go();
        return;
    }
    // Presses one button at most, the first in the list that is active. After a refused text only
    // _button2 is, so Enter and Escape both lead back to the field.
    const auto pressFirst = [](std::initializer_list<AnswerButton> buttons) {
        for (const AnswerButton& button : buttons) {
            if (button->Object().IsActive())
                return button->_Button->Click();
        }
    };
    if (event.key == Key::Enter)
        pressFirst({_button0, _button2});
    else if (event.key == Key::Escape)
        pressFirst({_button3, _button1, _button2});
}

void DialogueUIManager::IntializeUITheme(const UITheme& theme) {
    Paint(Object(), theme._PanelDefaultColor);
    Paint(_dialoguePanel, theme._PanelDefaultColor);
    for (const AnswerButton& button : {_button0, _button1, _button2, _button3})
        button->_Button->SetColors(theme._ButtonColors);
}

// Repaint also reaches the answer buttons, so IntializeUITheme must come after it to give them
// their button colours again.
void DialogueUIManager::SetUiTheme(const UITheme& theme) {
    Paint(_header, theme._HeaderColor);
    Repaint(_ColoredElements);
    IntializeUITheme(theme); // the answers stand alone, so they look like buttons, not like texts
}
