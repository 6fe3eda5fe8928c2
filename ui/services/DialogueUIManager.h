#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "ui/windows/DescriptionTextInfo.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/ItemTextInfo.h"
#include "ui/windows/ItemToggleInfo.h"
#include "ui/windows/PanelBase.h"

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

/// The one modal window: messages, questions and short texts to enter. Every answer closes it, and
/// opening it again drops the earlier question. Enter accepts, Escape declines.
///
/// All texts are texts' ids; what is no id shows as it is.
class DialogueUIManager : public PanelBase, public Brantor::Manager {
public:
    RECORD_ON(PanelBase, DialogueUIManager, _descriptionRect, _buttonRect0, _buttonRect1, _buttonRect2,
              _ButtonRect3, _userInputRect, _header, _titleRect, _dialogueButtonHolder, _dialoguePanel,
              _messageArea, _window, _selectionScrollView, _selectionHolder, _selectionButtonTemplate)
    using OptionalText = std::optional<std::string>;

    static Engine::Handle<DialogueUIManager> Instance();

    /// `replacedString` in the message's translation becomes `replaceStringWith`, here and below.
    void OpenOkDialogue(const std::string& message, Engine::Action<> onOkClicked = {},
                        const OptionalText& okButtonText = {}, const OptionalText& titleText = {},
                        const std::string& replacedString = {}, const std::string& replaceStringWith = {});
    void OpenYesNoDialogue(const std::string& message, Engine::Action<> onButton0Clicked,
                           Engine::Action<> OnButton1Clicked = {}, const OptionalText& onButton0Text = {},
                           const OptionalText& onButton1Text = {}, const OptionalText& titleText = {},
                           const std::string& replacedString = {}, const std::string& replaceStringWith = {});
    /// Closes what no longer holds, if it is still this message.
    void Withdraw(const std::string& message);
    /// A text that `checkValidYesAction` refuses can be corrected after `validationErrorMessage`.
    void OpenUserInputDialogue(const std::string& displayMessage,
                               Engine::Action<const std::string&> onSuccessfullValidation,
                               const OptionalText& onButton0Text = {}, const OptionalText& onButton1Text = {},
                               const OptionalText& onButton2Text = {},
                               std::function<bool(const std::string&)> checkValidYesAction = {},
                               const OptionalText& validationErrorMessage = {},
                               Engine::Action<> onNoClicked = {}, const OptionalText& userInputPrompt = {},
                               const OptionalText& titleText = {});
    /// For something that is to be saved. `whyNot` gives the text that says what is wrong with a name, or
    /// null; then it can be corrected.
    void AskForName(const std::string& displayMessage, Engine::Action<const std::string&> onNamed,
                    std::function<const char*(const std::string&)> whyNot);

    /// Lets the user choose one of these texts, which are shown as they are. The button closes the list.
    void OpenSelectionList(const std::vector<std::string>& selections,
                           Engine::Action<const std::string&> onSelection,
                           Engine::Action<> onDefaultSelection = {}, // when none is chosen
                           const OptionalText& okButtonText = {});
    /// Lets the user choose several of these texts, which are shown as they are; some are chosen already.
    void OpenMultiselectionList(const std::vector<std::string>& selections,
                                const std::vector<std::string>& selected,
                                Engine::Action<const std::vector<std::string>&> onButton0Clicked,
                                Engine::Action<> onDefaultSelection, // when none is chosen
                                Engine::Action<> onButton1Clicked = {},
                                const OptionalText& yesButtonText = {},
                                const OptionalText& noButtonText = {});

    /// The last answer is the one that changes nothing: Escape gives it.
    struct Answer {
        std::string text;
        Engine::Action<> action;
    };
    void OpenMultipleAnswerDialogue(const std::string& message, const std::array<Answer, 4>& answers,
                                    const OptionalText& titleText = {},
                                    const std::string& replacedString = {},
                                    const std::string& replaceStringWith = {});

    void IntializeUITheme(const UITheme& theme) override;
    void SetUiTheme(const UITheme& theme) override;

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    using AnswerButton = Engine::Handle<ItemButtonInfo>;

    AnswerButton CreateAnswerButton(const std::string& label, Engine::Handle<Engine::AnchoredRect> place);
    void ResetDialogue();
    void Open(const std::vector<AnswerButton>& buttons);
    void ShowOnly(const std::vector<AnswerButton>& buttons);
    void ShowMessage(const std::string& message, const OptionalText& titleText,
                     const std::string& replacedString, const std::string& replaceStringWith);
    void FitWindow();
    void SetMessage(const std::string& text);
    void SetButtonTexts(const OptionalText& text0, const OptionalText& text1, const OptionalText& text2,
                        const OptionalText& prompt = {});
    void AnswerWith(Engine::Button& button, Engine::Action<> action);
    void AskForText(const std::string& displayMessage, Engine::Action<const std::string&> onEntered,
                    std::function<OptionalText(const std::string&)> whyNot);
    void ShowInput(const std::string& displayMessage);
    void ShowSelections(const std::vector<std::string>& selections, const std::vector<std::string>& selected);
    void ShowList();
    std::vector<std::string> Selected() const;
    void OnKey(const Engine::InputEvent& event);

    Engine::Handle<Engine::AnchoredRect> _descriptionRect, _titleRect, _userInputRect;
    Engine::Handle<Engine::AnchoredRect> _buttonRect0, _buttonRect1, _buttonRect2, _ButtonRect3;
    Engine::Handle<Engine::SceneObject> _header, _dialogueButtonHolder, _dialoguePanel;
    Engine::Handle<Engine::SceneObject> _messageArea; // not there without a message
    Engine::Handle<Engine::SceneObject> _window;      // all but the veil behind it

    Engine::Handle<Engine::SceneObject> _selectionScrollView; // only with a list
    Engine::Handle<Engine::Transform> _selectionHolder;
    Engine::Template _selectionButtonTemplate; // an entry where one is chosen

    Engine::Handle<DescriptionTextInfo> _descriptionText;
    AnswerButton _button0, _button1; // yes and no
    AnswerButton _button2;           // OK
    AnswerButton _button3;           // the last of four answers
    Engine::Handle<Engine::InputField> _userInput;
    Engine::Handle<Engine::Label> _userInputPrompt;
    Engine::Handle<ItemTextInfo> _title;
    std::vector<Engine::Handle<UIInfoBase>> _ColoredElements;
    std::vector<Engine::Handle<ItemToggleInfo>> tempList;      // the entries where several can be chosen
    std::vector<Engine::Handle<Engine::SceneObject>> _choices; // and where one is
    int _openings = 0;
    float _windowWidth = 0; // as authored
};
