/*
 * Builds the window in which an exam is put together and keeps its controls in step with the
 * questions available. Toggles and the dropdown report to QuizController, which announces the
 * number of questions through OnSelectedSystemsUpdated. That number sets the range of the sliders,
 * and from their state ShowStart offers either the start button or a hint. Initialize must run
 * before Reset can be used, since Reset works on the toggles created there.
 */
#include "quiz_ui/QuizMainPanelReferencies.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/ModuleSwitch.h"
#include "quiz/QuizController.h"
#include "quiz_ui/AsWideAsText.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"
#include "ui/menu/MenuUIController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;
using namespace Brantor;
using Languages::LanguagesController;

namespace {

/// In the order of `QUIZDIFFICULTY`.
std::vector<DropdownOption> Difficulties() {
    std::vector<DropdownOption> options;
    for (const char* textId : {"QX0438", "QX0439", "QX0440", "QX0441"})
        options.push_back({Languages::Translated(textId)});
    return options;
}

/// Those of the body that the interface offers.
std::vector<const FunctionData*> Systems() {
    std::vector<const FunctionData*> systems;
    const auto& ofBody = Anatomy::AnatomyDataManager::Instance()->_systemInfos;
    // The settings give the order, icon and label, the anatomy data decides what exists. An id
    // that is in only one of them gets no toggle.
    for (const FunctionData& system : UIData()._SystemFunctions) {
        if (system._FunctionStatus != ItemStatus::Missing && ofBody.contains(system._FunctionID))
            systems.push_back(&system);
    }
    return systems;
}

} // namespace

void QuizMainPanelReferencies::Initialize() {
    CreateSystemToggles();
    CreateDifficulty();
    CreateChoicesToggle();
    CreateMenu();
    FollowSliders();
    _StartQuiz->OnClicked.Add(*this, [this] { OnStart(int(_QuestionsSlider->Value())); });
    _AnalyticsButton->OnClicked.Add(*this, [this] { OnStatistics(); });
    QuizController::Instance()->OnSelectedSystemsUpdated.Add(
        *this, [this](int questionsnumber) { UpdateQuizMainUIPanel(questionsnumber); });
    // Stays last, as it already uses _SettingsToggle and the system toggles that the calls above
    // create.
    Reset();
}

void QuizMainPanelReferencies::CreateSystemToggles() {
    _SystemToggleRect->SetHeight(UIData()._VerticalItemSize);
    const std::vector<const FunctionData*> systems = Systems();
    const std::vector<Engine::Transform*>& columns = _QuizSystemToggglesParent->Children();
    // Multiplying before the whole-number division spreads the toggles over the columns in their
    // order, as evenly as possible. With 11 systems and 2 columns, 0 to 5 go to the first and 6 to
    // 10 to the second. Without systems the loop doesn't run, so nothing is divided by zero.
    for (std::size_t i = 0; i < systems.size(); ++i) {
        const std::string& id = systems[i]->_FunctionID;
        AppUIManager::Instance()->CreateMenuToggle(
            _SystemTemplate, *columns[i * columns.size() / systems.size()], systems[i]->_IconID,
            systems[i]->_Label, ItemStatus::Active,
            [id](bool isOn) {
                QuizController& quiz = *QuizController::Instance();
                isOn ? quiz.AddSystem(id) : quiz.RemoveSystem(id);
            },
            _SystemToggleRect,
            [this](MenuToggleInfo& toggle) {
                _systemToggles.push_back(toggle);
                KeepPainted(toggle);
            });
    }
}

void QuizMainPanelReferencies::CreateDifficulty() {
    AppUIManager::Instance()->CreateDropdownItem(
        UIData()._DropdownTemplate, *_DropdownRect->Parent(), Difficulties(),
        [](int option) { QuizController::Instance()->SetDifficultyLevel(option); }, _DropdownRect,
        [this](DropdownInfo& info) {
            _difficulty = info._Dropdown;
            KeepPainted(info);
            // The opened list is made as high as its options need: four entries of 40 give 4 * 40
            // + 20 = 180.
            const float entry = AsRect(&info._Item->Transform())->Height(), margins = 20;
            info._Template->Area().SetHeight(entry * float(info._Dropdown->Options().size()) + margins);
        });
    // The options hold texts that are already translated, so another language needs a new set of
    // them.
    LanguagesController::Instance()->_SetPrimaryLanguage.Add(
        *this, [this] { _difficulty->SetOptions(Difficulties()); });
}

void QuizMainPanelReferencies::CreateChoicesToggle() {
    AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *_ShowOptionsButtonRect->Parent(), "I0013", "", ItemStatus::Active, {},
        _ShowOptionsButtonRect, [this](MenuToggleInfo& info) {
            _ShowOptions = info._Toggle;
            AppUIManager::ShowAsTile(info);
            // Connected before the toggle is switched on below, so that the icon follows that
            // first change as well.
            info._Toggle->OnValueChanged.Add(info, [&info](bool isOn) { info._Icon->SetEnabled(isOn); });
            info._Toggle->SetIsOn(true);
        });
}

void QuizMainPanelReferencies::CreateMenu() {
    AppUIManager& elements = *AppUIManager::Instance();
    elements.CreateMenuToggle(
        UIData()._MenuToggleTemplate, *Menu->Parent(), "I0065", "QX0116", ItemStatus::Active,
        [this](bool isOn) {
            MenuUIController::Instance()->SetPanelActive(isOn, true);
            OnSettings(isOn);
        },
        Menu,
        [&](MenuToggleInfo& info) {
            _SettingsToggle = info._Toggle;
            KeepPaintedAndWide(info);
        });
    // Closing the menu by its own button switches the toggle off, and the toggle's handler then
    // hides the panel and sends OnSettings. The handle is copied here, so the toggle must have
    // been created above. It is tested because the menu's controller may still hold this handler
    // when the toggle is gone.
    MenuUIController::Instance()->OnCloseButtonClicked = [toggle = _SettingsToggle] {
        if (toggle)
            toggle->SetIsOn(false);
    };
    elements.CreateMenuButton(
        UIData()._MenuButtonTemplate, *_BackToLobby->Parent(), "I0015", "QX0272", ItemStatus::Active,
        [] { ModuleSwitch::Current().Close(AppModule::Quiz); }, _BackToLobby, KeepPaintedAndWide);
}

void QuizMainPanelReferencies::FollowSliders() {
    _QuestionsSlider->OnValueChanged.Add(*this, [this](float value) {
        // Cut to a whole number in the same way as for OnStart, so the number shown is the number
        // asked for: 4.9 gives 4 in both.
        _ExamNumber->SetText(std::to_string(int(value)));
        ShowStart();
    });
    _TimeSlider->OnValueChanged.Add(*this, [this](float value) {
        _TimeNumber->SetText(std::to_string(int(value)));
        QuizController::Instance()->_SelectedTime = value;
    });
}

void QuizMainPanelReferencies::UpdateQuizMainUIPanel(int questionsnumber) {
    const bool areThereAny = questionsnumber > 0;
    // With 40 questions this slider runs from 0 to 40 and the time from 1 to its maximum; with
    // none, both run from 0 to 0.
    _QuestionsSlider->SetRange(0, float(questionsnumber));
    // The shortest time is taken until the user chooses another one.
    _TimeSlider->SetRange(areThereAny ? 1 : 0, areThereAny ? QuizController::_maxtimervalue : 0);
    _QuestionsSlider->SetInteractable(areThereAny);
    _TimeSlider->SetInteractable(areThereAny);
    // Another language or theme would change what is being prepared.
    _SettingsToggle->SetInteractable(!areThereAny);
    // The hint depends on the range and the toggles too, so it is renewed even if the slider's
    // value stays the same and sends no event.
    ShowStart();
}

void QuizMainPanelReferencies::ShowStart() {
    // At least 1, so that the whole number handed to OnStart is never 0.
    const bool canStart = _QuestionsSlider->Value() >= 1;
    const bool isSystemChosen = std::ranges::any_of(
        _systemToggles, [](const Handle<MenuToggleInfo>& toggle) { return toggle->_Toggle->IsOn(); });
    _StartQuiz->Object().SetActive(canStart);
    _Message->Object().SetActive(!canStart);
    // The first step still to be done is named. The order matters: after Reset no system is chosen
    // and the maximum is 0 as well, and the difficulty would be blamed if it were tested first.
    ElementParts::SetText(_Message, !isSystemChosen                ? "Choose one or more systems"
                                    : _QuestionsSlider->Max() == 0 ? "No questions of this difficulty"
                                                                   : "Choose the number of questions");
}

void QuizMainPanelReferencies::Reset() {
    // Without notification, or each toggle that was on would call RemoveSystem. As no count comes
    // from the controller then, 0 is set by hand below, after the toggles, because ShowStart reads
    // them.
    for (const Handle<MenuToggleInfo>& toggle : _systemToggles)
        toggle->SetIsOnWithoutNotify(false);
    UpdateQuizMainUIPanel(0);
}
