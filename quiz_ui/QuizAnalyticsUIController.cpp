/*
 * Fills the statistics window at the start: a row with an icon for each of the body's systems, and
 * an exit button that closes the window and opens the setup of the exam again. The panels are
 * found through QuizReferencies, which has to be on the same object.
 */
#include "quiz_ui/QuizAnalyticsUIController.h"

#include "anatomy/AnatomyDataManager.h"
#include "quiz_ui/QuizAnalyticsSystemButton.h"
#include "quiz_ui/QuizReferencies.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::AppUIManager;

Routine QuizAnalyticsUIController::Begin() {
    const QuizReferencies& panels = *Object().Get<QuizReferencies>();
    const Handle<QuizAnalyticsPanel> window = panels._QuizAnalyticsPanel;
    for (const auto& [id, system] : Brantor::Anatomy::AnatomyDataManager::Instance()->_systemInfos)
        window->_QuizAnalyticsSystemButton
            .Instantiate<QuizAnalyticsSystemButton>(Scene(), &*window->_SystemSliderHolder)
            ->_SystemImage->SetSprite(AppUIManager::Instance()->GetWhiteIcon("I" + id));
    AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, *window->_ExitRect->Parent(), "I0120", "", ItemStatus::Active,
        [window, setup = panels._MainQuizPanel] {
            // Runs long after the routine has ended, so both handles are captured by value.
            window->ClosePanel(false);
            setup->OpenPanel(false);
        },
        window->_ExitRect, KeepPainted);
    co_await NextFrame();
}
