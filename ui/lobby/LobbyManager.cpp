/*
 * Runs the start screen from its arrival to the change into a module. Begin builds the screen
 * through LobbyUIManager, and End takes it down along with this object. The Open methods share one
 * path, which closes the screen to input and then queues the departure step by step.
 */
#include "ui/lobby/LobbyManager.h"

#include "core/ModuleSwitch.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "engine/SceneObject.h"
#include "ui/lobby/LobbyUIManager.h"
#include "ui/services/ScreenTransitionUIManager.h"

using namespace Engine;
using namespace Brantor;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

Handle<LobbyManager> s_instance;

} // namespace

Handle<LobbyManager> LobbyManager::Instance() { return s_instance; }

void LobbyManager::OnCreated() { s_instance = this; }

Routine LobbyManager::Begin() {
    _LobbyUIManager = LobbyUIManager::Instance();
    co_await _LobbyUIManager->InitializeFeature();
}

Routine LobbyManager::End() {
    // Empty if Begin hasn't run; then there is no screen to take down.
    if (_LobbyUIManager)
        co_await _LobbyUIManager->DestroyFeature();
    Object().Destroy();
    co_await NextFrame();
}

void LobbyManager::OpenAnatomy() { Open("Anatomy", Fade::ToBlack, AppModule::Anatomy); }
void LobbyManager::OpenDICOM() { Open("Dicom", Fade::No, AppModule::Dicom); }
void LobbyManager::OpenUltrasound() { Open("Ultrasound", Fade::ToBlack, AppModule::Ultrasound); }
void LobbyManager::OpenQuiz() { Open("Quiz", Fade::ToBlack, AppModule::Quiz); }

void LobbyManager::Open(const std::string& usage, Fade fade, AppModule module) {
    ModuleSwitch& modules = ModuleSwitch::Current();
    if (!modules.BeginLeaving())
        return;
    // At once and not in the queue, as the canvas is still there while the screen darkens.
    _LobbyUIManager->Disable();
    AnalyticsManager::RegisterEntry(usage);
    const Handle<CoroutineInvoker> queue = CoroutineInvoker::Instance();
    if (fade == Fade::ToBlack)
        queue->EnlistSequenceFeature(ScreenTransitionUIManager::Instance()->TurnScreenOffEnumerator(0.5f));
    // The lobby goes before the module comes, so the order of these calls matters.
    queue->EnlistSequenceFeature(DestroyFeature());
    queue->EnlistSequenceFeature(modules.Enter(module));
}
