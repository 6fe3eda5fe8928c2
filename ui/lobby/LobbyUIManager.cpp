/*
 * Builds the lobby's canvas for the platform, fills its buttons and lights up the one under the
 * pointer. One table ties each button's handle to its text, picture and action, and both Begin and
 * LoadPictures walk it, skipping empty handles. Begin loads the pictures first, because the lights
 * are made from what LoadPictures has stored on the canvas component. Modules are opened through
 * LobbyManager, while the room panel and the file window open without leaving the lobby. End
 * destroys the canvas and drops the manager.
 */
#include "ui/lobby/LobbyUIManager.h"

#include "accounts/files/UserAssetsManager.h"
#include "core/Platform.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "core/util/AnalyticsManager.h"
#include "core/util/Extensions.h"
#include "engine/Runtime.h"
#include "engine/ui/GroupFade.h"
#include "multiuser/NetworkUIManager.h"
#include "ui/headset/KeyboardManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/lobby/LobbyCanvasRefereces.h"
#include "ui/lobby/LobbyManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/themes/ThemeManager.h"

using namespace Engine;
using namespace Brantor;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace {

// The actions are plain function pointers and can't capture anything, so each looks up its manager
// when the button is clicked.
constexpr struct {
    // A pointer to a member: applied to a canvas it gives that canvas's own handle, so the table
    // can be constant although each visit has a new canvas.
    Handle<LobbyButtonInfo> LobbyCanvasRefereces::* info;
    const char* textId;
    const char* picture;
    void (*open)();
} Buttons[] = {
    {&LobbyCanvasRefereces::_anatomyButtoninfo, "QX0419", "Assets/UI/LobbyUI/Anatomy.png",
     [] { LobbyManager::Instance()->OpenAnatomy(); }},
    {&LobbyCanvasRefereces::_dicomButtoninfo, "QX0420", "Assets/UI/LobbyUI/Dicom.png",
     [] {
         // The lobby is looked up after the answer and tested, as it may be gone by then.
         DialogueUIManager::Instance()->OpenYesNoDialogue("QX0283", [] {
             if (const Handle<LobbyManager> lobby = LobbyManager::Instance())
                 lobby->OpenDICOM();
         });
     }},
    {&LobbyCanvasRefereces::_ultrasoundButtoninfo, "QX0418", "Assets/UI/LobbyUI/Ultrasound.png",
     [] { LobbyManager::Instance()->OpenUltrasound(); }},
    {&LobbyCanvasRefereces::_quizButtoninfo, "QX0421", "Assets/UI/LobbyUI/Quiz.png",
     [] { LobbyManager::Instance()->OpenQuiz(); }},
    {&LobbyCanvasRefereces::_nuveltaButtoninfo, "QX0430", "Assets/UI/LobbyUI/Nuvelta.png",
     [] { LobbyUIManager::Instance()->_lobbyCanvasRefereces->_networkUIPanel->SetPanelActive(true, false); }},
    {&LobbyCanvasRefereces::_assetManagementButtoninfo, "QX0459", "Assets/UI/LobbyUI/AssetManagement.png",
     [] {
         // Recorded here since this window doesn't go through LobbyManager::Open, which records
         // the modules.
         AnalyticsManager::RegisterEntry("AssetsManagement");
         LobbyUIManager::Instance()->_lobbyCanvasRefereces->userAssetsUIManager->SetPanelActive(true, false);
     }},
};

/// Of the modules that have rooms.
void OpenForRoom(AppModule module) {
    const Handle<LobbyManager> lobby = LobbyManager::Instance();
    // Anatomy is the fallback for every other module value.
    if (module == AppModule::Dicom)
        lobby->OpenDICOM();
    else if (module == AppModule::Ultrasound)
        lobby->OpenUltrasound();
    else
        lobby->OpenAnatomy();
}

} // namespace

Handle<LobbyUIManager> LobbyUIManager::Instance() { return Runtime::Current().Single<LobbyUIManager>(); }

Routine LobbyUIManager::Begin() {
    const Platform& platform = Platform::Current();
    const Handle<LobbyManager> lobby = LobbyManager::Instance();
    const Template& canvas = platform.FormOf(lobby->LobbyUiPc, lobby->_LobbyUIMobile, lobby->_LobbyUiVr);
    _lobbyCanvasRefereces = canvas.Instantiate<LobbyCanvasRefereces>(Runtime::Current().Scene());
    _canvas = _lobbyCanvasRefereces->Object();
    if (platform._IsWeb()) { // nobody signs in there
        // Done before LoadPictures, so that no pictures are fetched for these buttons, and the
        // loop below neither attaches a click nor switches them on.
        _lobbyCanvasRefereces->_assetManagementButtoninfo = nullptr;
        _lobbyCanvasRefereces->_nuveltaButtoninfo = nullptr;
    }
    NetworkUIManager::Instance()->OpenModule = OpenForRoom;
    co_await LoadPictures();

    std::vector<Routine> lights;
    for (const auto& [info, textId, picture, open] : Buttons) {
        const Handle<LobbyButtonInfo> button = (*_lobbyCanvasRefereces).*info;
        if (!button)
            continue;
        Languages::LanguagesController::Instance()->Translate(*button->_Header, textId);
        button->_Button->OnClicked.Add(*button, open);
        // Without the template the button gets no pointer hooks either, so its outline doesn't
        // react.
        if (_lobbyCanvasRefereces->_transitionImage)
            lights.push_back(CreateRawImage(button));
        // Comes after its text is set and the loading of its picture has ended.
        button->_Parent->SetActive(true);
    }
    co_await CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(lights));
    if (const Handle<KeyboardManager> keyboard = KeyboardManager::instance())
        co_await keyboard->InitializeFeature();
    // Holds the start back until the user's files are ready; there is no time limit here.
    co_await Until([] { return UserAssetsManager::Instance()->_Ready(); });
    // Last, when the buttons, their lights and the keyboard have been made.
    ThemeManager::Instance()->InitializeTheme();
}

/// Side by side. What can't be had leaves the look that the canvas gives.
Routine LobbyUIManager::LoadPictures() {
    const Handle<LobbyCanvasRefereces> canvas = _lobbyCanvasRefereces;
    std::vector<Routine> loads;
    loads.push_back(RemoteContentLoader::LoadAsset<TextureRef>(
        "Assets/UI/LobbyUI/PC screen option background.jpg", [canvas](const TextureRef& texture) {
            texture->SetWrap(Texture::Wrap::Mirror);
            canvas->_backgroundImage->SetTexture(texture);
            canvas->_backgroundImage->Object().SetActive(true);
        }));
    loads.push_back(RemoteContentLoader::LoadAsset<AnimationController>(
        "Assets/UI/LobbyUI/Animations/LobbyAnimation/BackgroundLobbyImageAnimated.controller",
        [canvas](const AnimationController& controller) {
            canvas->_backgroundImage->Object().Get<Animator>()->SetController(controller);
        }));
    // Merely kept: CreateRawImage puts this and the next one on each light.
    loads.push_back(RemoteContentLoader::LoadAsset<TextureRef>(
        "Assets/UI/LobbyUI/Animations/ButtonAnimationShimmer/transition_mask_for_PC_option.png",
        [canvas](const TextureRef& texture) { canvas->_transitionImagetexture = texture; }));
    loads.push_back(RemoteContentLoader::LoadAsset<AnimationController>(
        "Assets/UI/LobbyUI/Animations/ButtonAnimationShimmer/RawImage.controller",
        [canvas](const AnimationController& controller) { canvas->_buttonAnimatorController = controller; }));
    for (const auto& [info, textId, picture, open] : Buttons) {
        if (const Handle<LobbyButtonInfo> button = (*canvas).*info)
            loads.push_back(RemoteContentLoader::LoadAsset<SpriteRef>(
                picture,
                [image = button->_ButtonImage](const SpriteRef& sprite) { image->SetSprite(sprite); }));
    }
    co_await CoroutineInvoker::Instance()->WaitConcurrentCoroutines(std::move(loads));
}

Routine LobbyUIManager::End() {
    if (const Handle<KeyboardManager> keyboard = KeyboardManager::instance())
        co_await keyboard->DestroyFeature();
    _canvas->Destroy();
    // Instance must not return this manager again, as its canvas is destroyed.
    Runtime::Current().Drop<LobbyUIManager>();
    co_await NextFrame();
}

// Goes through the group on the canvas, so that no button has to be switched off by itself.
void LobbyUIManager::Disable() { _canvas->Get<GroupFade>()->SetInteractable(false); }

// The hooks come before the test for the texture and the controller: if either failed to load, the
// outline still follows the pointer and just the light is left out.
Routine LobbyUIManager::CreateRawImage(Handle<LobbyButtonInfo> button) {
    PointerHooks& hooks = button->Object().Add<PointerHooks>();
    EventTriggerExtensions::AddPointerEventTrigger(hooks, EventTriggerType::PointerEnter,
                                                   [this, button] { PointerEnter(*button); });
    EventTriggerExtensions::AddPointerEventTrigger(hooks, EventTriggerType::PointerExit,
                                                   [this, button] { PointerExit(*button); });
    const LobbyCanvasRefereces& canvas = *_lobbyCanvasRefereces;
    if (!canvas._transitionImagetexture || canvas._buttonAnimatorController.states.empty())
        co_return;
    SceneObject& light = canvas._transitionImage.Instantiate(button->Scene(), &button->_Button->Transform());
    light.Transform().SetSiblingIndex(0); // behind the picture
    light.Get<Image>()->SetTexture(canvas._transitionImagetexture);
    // Set only for a button that has a light; PointerEnter and PointerExit test it before they
    // trigger anything.
    button->_AnimatorController = light.Get<Animator>();
    button->_AnimatorController->SetController(canvas._buttonAnimatorController);
    light.SetActive(true);
    co_await NextFrame();
}

void LobbyUIManager::PointerEnter(LobbyButtonInfo& button) {
    // A button that can't be used shouldn't look as if it could.
    if (!button._Button->IsUsable())
        return;
    if (button._AnimatorController)
        button._AnimatorController->Trigger("Hover");
    button._OutlineImage->Object().SetActive(true);
}

// Doesn't ask whether the button is usable: one that was switched off under the pointer must still
// lose its outline.
void LobbyUIManager::PointerExit(LobbyButtonInfo& button) {
    if (button._AnimatorController)
        button._AnimatorController->Trigger("Exit");
    button._OutlineImage->Object().SetActive(false);
}
