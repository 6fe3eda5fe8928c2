#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// Here the user chooses what to be asked about, how much, and in which time.
class QuizMainPanelReferencies : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, QuizMainPanelReferencies, _QuizSystemToggglesParent, _SystemToggleRect,
              _SystemTemplate, _DropdownRect, _ShowOptionsButtonRect, Menu, _BackToLobby, _QuestionsSlider,
              _ExamNumber, _TimeSlider, _TimeNumber, _StartQuiz, _Message, _AnalyticsButton)

    Engine::Event<int> OnStart; // gets the chosen number of questions
    Engine::Event<> OnStatistics;
    Engine::Event<bool> OnSettings; // opens or closes their window

    /// Once, after the settings window has started.
    void Initialize();
    bool AreChoicesShown() const { return _ShowOptions->IsOn(); }
    void CloseSettings() { _SettingsToggle->SetIsOn(false); }
    /// Difficulty and choices stay as they are.
    void Reset();

private:
    void CreateSystemToggles();
    void CreateDifficulty();
    void CreateChoicesToggle();
    void CreateMenu();
    void FollowSliders();
    /// Adapts itself to the number of questions that there are for this choice.
    void UpdateQuizMainUIPanel(int questionsnumber);
    /// The way to start the exam, or what it still lacks.
    void ShowStart();

    Engine::Handle<Engine::Transform> _QuizSystemToggglesParent; // its columns are filled one after another
    Rect _SystemToggleRect;
    Engine::Template _SystemTemplate;
    Rect _DropdownRect, _ShowOptionsButtonRect, Menu, _BackToLobby;
    Engine::Handle<Engine::Slider> _QuestionsSlider, _TimeSlider;
    Engine::Handle<Engine::Label> _ExamNumber, _TimeNumber; // their values
    Engine::Handle<Engine::Button> _StartQuiz;
    Engine::Handle<Engine::Label> _Message;          // in its place
    Engine::Handle<Engine::Button> _AnalyticsButton; // hidden

    std::vector<Engine::Handle<MenuToggleInfo>> _systemToggles;
    Engine::Handle<Engine::Dropdown> _difficulty;
    Engine::Handle<Engine::Toggle> _ShowOptions, _SettingsToggle;
};
