#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "quiz/CurrentAnswerInfo.h"
#include "quiz_ui/RightOrWrong.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PanelBase.h"

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <random>
#include <string>
#include <vector>

class ScrolledMiddle;

/// Shows a question beside the model, on which the user answers it, and after the exam what was right.
class QuestionReferencies : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    using Text = Engine::Handle<Engine::Label>;
    using Button = Engine::Handle<Engine::Button>;
    using Part = Engine::Handle<Engine::SceneObject>;
    RECORD_ON(PanelBase, QuestionReferencies, _TimerHolder, _TimeLimit, _QuestionsHolderText, _CaseStudyText,
              _QuestionsText, _QuestionsButtonsParent, _QuestionsButtons, _RationaleParent, _RationaleText,
              _Back, Apply, _Next, _ConfirmedMessage, _SettingsPanel, _Submit, _SelectionPanel, _HideRect,
              BackButton, ExitButton)

    Engine::Event<> OnSubmit, OnExit;

    /// Once.
    void Initialize();
    /// With the first question of a new exam.
    void Begin(const CurrentAnswerInfo& question, bool areChoicesShown);
    void UpdateCurrentQuestionUI(const CurrentAnswerInfo& question, bool areChoicesShown);
    void UpdateCurrentAnswerUI(const CurrentAnswerInfo& question);

private:
    enum class Form { Exam, Review };
    void Show(const CurrentAnswerInfo& question, Form form);
    void ShowAnswer(std::size_t line, const std::string& text);
    void ShowExam(const CurrentAnswerInfo& question, bool areChoicesShown);
    void ShowReview(const CurrentAnswerInfo& question);
    /// One presses it again and again, and the questions, which are shown by that, are of many lengths.
    void KeepNextInPlace(Form form, const std::function<void(const CurrentAnswerInfo&)>& show);
    ScrolledMiddle& Window() const;
    void CreatePartTools();
    void ShowTime();
    /// There are tools for the picked part while there is one.
    void UpdateUIOnSelection();
    Engine::Routine EnableConfirmedMessage();
    /// Whether the question is answered, and what to do next.
    void ShowProgress();

    Text _TimerHolder, _QuestionsHolderText; // in the header
    Text _TimeLimit;                         // behind the time, during the exam
    Text _CaseStudyText, _QuestionsText;
    Part _QuestionsButtonsParent;
    std::vector<Engine::Handle<RightOrWrong>> _QuestionsButtons; // the answers; each has a label
    Part _RationaleParent;                                       // in the review
    Text _RationaleText;
    Button _Back, Apply, _Next;
    Text _ConfirmedMessage; // above them, always: how far the answer is; in the review, what it was
    Part _SettingsPanel;    // during the exam
    Button _Submit;
    Part _SelectionPanel;
    Rect _HideRect, BackButton;
    Button ExitButton;

    Engine::Handle<MenuToggleInfo> _Hide;
    Engine::Running _confirmation;
    std::optional<Form> _form; // for which "Next" has its place
    std::mt19937 _random{std::random_device{}()};
    std::map<int, std::array<std::string, 5>> _answers; // of each question, as they stand when one comes back
};
