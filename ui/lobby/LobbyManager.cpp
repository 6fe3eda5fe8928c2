#include "ui/lobby/LobbyManager.h"

#include "core/app/AppManager.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "engine/SceneObject.h"
#include "ui/languages/LanguagesController.h"
#include "ui/lobby/LobbyCanvasRefereces.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"
#include "ui/themes/ThemeManager.h"

using namespace Engine;
using Brantor::AppManager;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

Handle<LobbyManager> s_instance;

} // namespace

Handle<LobbyManager> LobbyManager::Instance() { return s_instance; }

void LobbyManager::OnCreated() { s_instance = this; }

Routine LobbyManager::InitializeFeature(Action<>, Action<>, Action<>) {
    const Handle<AppManager> app = AppManager::Instance();
    const Template& canvas = app->_IsVR() ? _LobbyUiVr : app->_IsPhone() ? _LobbyUIMobile : LobbyUiPc;
    const Handle<LobbyCanvasRefereces> cards =
        canvas.Instantiate<LobbyCanvasRefereces>(Scene(), &Transform());
    SetUp(cards->anatomy, "QX0419", [this] { OpenAnatomy(); });
    SetUp(cards->dicom, "QX0420",
          [this] { DialogueUIManager::Instance()->OpenYesNoDialogue("QX0283", [this] { OpenDICOM(); }); });
    SetUp(cards->ultrasound, "QX0418", [this] { OpenUltrasound(); });
    SetUp(cards->quiz, "QX0421", [this] { OpenQuiz(); });
    ThemeManager::Instance()->InitializeTheme();
    co_await NextFrame();
}

Routine LobbyManager::DestroyFeature(Action<>, Action<>, Action<>) {
    Object().Destroy();
    co_await NextFrame();
}

void LobbyManager::SetUp(const LobbyCard& card, const std::string& textId, Action<> open) {
    Languages::LanguagesController::Instance()->Translate(*card.header, textId);
    card.button->OnClicked.Add(*this, std::move(open));
}

void LobbyManager::OpenAnatomy() { Open("Anatomy", Fade::ToBlack, &AppManager::InstatiateAnatomyModule); }
void LobbyManager::OpenDICOM() { Open("Dicom", Fade::No, &AppManager::InstatiateDICOMModule); }
void LobbyManager::OpenUltrasound() { Open("Ultrasound", Fade::ToBlack, &AppManager::InstantiateUSModule); }
void LobbyManager::OpenQuiz() { Open("Quiz", Fade::ToBlack, &AppManager::InstantiateQuizModule); }

void LobbyManager::Open(const std::string& usage, Fade fade, Routine (AppManager::*enter)()) {
    const Handle<AppManager> app = AppManager::Instance();
    if (!app->BeginLeaving())
        return;
    AnalyticsManager::RegisterEntry(usage);
    const Handle<CoroutineInvoker> queue = CoroutineInvoker::Instance();
    if (fade == Fade::ToBlack)
        queue->EnlistSequenceFeature(ScreenTransitionUIManager::Instance()->TurnScreenOffEnumerator(0.5f));
    queue->EnlistSequenceFeature(DestroyFeature());
    queue->EnlistSequenceFeature(((*app).*enter)());
}
