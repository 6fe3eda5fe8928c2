#pragma once

#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "quiz/CurrentAnswerInfo.h"
#include "ui/windows/PanelBase.h"

#include <string>
#include <vector>

/// How the exam went: right and wrong answers, the time, and each question, which can be chosen for a review.
class QuizResultsPanel : public PanelBase {
public:
    RECORD_ON(PanelBase, QuizResultsPanel, _Title, _ResultRightScore, _ResultWrongScore, _Timer,
              _ResultScrollView, _QuizResultButton, _BackButton)

    Engine::Event<const CurrentAnswerInfo&> OnQuestionChosen;
    Engine::Event<> OnBack;

    /// Once.
    void Initialize() {
        _BackButton->OnClicked.Add(*this, [this] { OnBack(); });
    }
    /// `minutes` as they are shown. The title says whether these were all that there were.
    void ShowResults(const std::vector<CurrentAnswerInfo>& questions, const std::string& minutes,
                     bool isTimeUp);

private:
    void AddRow(const CurrentAnswerInfo& question);

    Engine::Handle<Engine::Label> _Title, _ResultRightScore, _ResultWrongScore, _Timer;
    Engine::Handle<Engine::ScrollView> _ResultScrollView; // of the rows
    Engine::Template _QuizResultButton;
    Engine::Handle<Engine::Button> _BackButton;

    std::vector<Engine::Handle<Engine::SceneObject>> ResultsButtonsList;
};
