/*
 * Fills the window of microscopic models with a thumbnail button for each and marks the one on
 * show. Begin loads the thumbnail addresses, makes the header or arrow and the buttons, and closes
 * the window once the frame has ended. A press asks MicroscopicManager for the model, and the mark
 * follows later from its OnModelChanged event, not from the press itself.
 */
#include "anatomy_ui/views/MicroscopicUIManager.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/MicroscopicManager.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/views/Thumbnails.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Runtime.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;

namespace Brantor::Anatomy {

Handle<MicroscopicUIManager> MicroscopicUIManager::Instance() {
    return Runtime::Current().Single<MicroscopicUIManager>();
}

Routine MicroscopicUIManager::Begin() {
    _microscopicPanel = PanelOf<MicroscopicPanel>(CanvasUIReferencesHolder::s_Instance()->_MicroPanel);
    // Without the window nothing is loaded, and no event is subscribed to.
    if (!_microscopicPanel)
        co_return;
    // Has to finish before CreateButtons, which looks up each thumbnail's address in this map.
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Icons/MicroscopicIcons.xml",
        [this](const std::string& text) { _microThumbnailsRemoteContent = ThumbnailAddresses(text); });
    _microscopicPanel->SetPanelActive(true, false);
    if (_microscopicPanel->_TitlePosition)
        CreateHeaderVR();
    else
        _microscopicPanel->CreateArrow(*_microscopicPanel->_CloseMicroTogglePosition,
                                       *_microscopicPanel->_Window);
    CreateButtons();
    co_await FrameEnd();
    _microscopicPanel->ForceClosePanel(true);
}

// Touches no member after the drop, since the object may be gone by then.
Routine MicroscopicUIManager::End() {
    Runtime::Current().Drop<MicroscopicUIManager>(); // with what it has bound
    co_await NextFrame();
}

void MicroscopicUIManager::CreateHeaderVR() {
    if (const MicroscopicPanel::Rect title = _microscopicPanel->_TitlePosition)
        AppUIManager::Instance()->CreateTextLabel(UIData()._LabelTemplate, *title->Parent(), "QX0118",
                                                  UIData()._HeaderTextSettings, title, "QX0118", {}, true);
    // Switches the function off in the module and also closes the main menu's panel.
    const auto close = [] {
        AnatomyModule::Instance()->FunctionsListener("Microscopic", false);
        CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel->OpenPanel(false);
    };
    const MicroscopicPanel::Rect place = _microscopicPanel->_CloseMicroTogglePosition;
    AppUIManager::Instance()->CreateIconButton(UIData()._MenuButtonTemplate, *place->Parent(), "I0005", "",
                                               ItemStatus::Active, close, place);
}

void MicroscopicUIManager::CreateButtons() {
    const Handle<MicroscopicManager> models = MicroscopicManager::Instance();
    // Just the ids are needed here; a model's own address is not that of its thumbnail.
    for (const auto& [id, address] : models->_RemoteAssetMicroscopic)
        CreateButton(id);
    // Subscribed after the loop, so that MarkShown finds the complete set of buttons.
    models->OnModelChanged.Add(*this, [this] { MarkShown(); });
}

void MicroscopicUIManager::CreateButton(const std::string& id) {
    SceneObject& object = AppUIManager::Instance()->CreateItemButton(
        _microscopicPanel->_ItemTemplate, *_microscopicPanel->_MicroButtonHolder, "", id,
        [this, id] { MicroButtonListener(id); }, _microscopicPanel->_MicroButton);
    ItemButtonInfo& button = SetUpThumbnail(object, id, _microThumbnailsRemoteContent);
    // Starts unmarked, and stays so until the first OnModelChanged.
    button._HoverBorder->Object().SetActive(false);
    _buttons.emplace(id, button);
}

// Goes through all the buttons, so the former mark is removed in the same pass. If the id belongs
// to none of them, no button is marked.
void MicroscopicUIManager::MarkShown() {
    const std::string& shown = MicroscopicManager::Instance()->CachedMicroscopicId();
    for (const auto& [id, button] : _buttons)
        button->_HoverBorder->Object().SetActive(id == shown);
}

void MicroscopicUIManager::MicroButtonListener(const std::string& id) {
    // Captures the window instead of this manager and tests the handle, because the window may be
    // gone when the callback runs. Until then it does not give way.
    MicroscopicManager::Instance()->MicroListener(id, [window = _microscopicPanel] {
        if (window)
            window->GiveWay();
    });
}

} // namespace Brantor::Anatomy
