/*
 * Fills the part's window with thumbnails of its photographs and puts a chosen one over the whole
 * screen. Create binds it to the images and to the switching of the reading, and their events
 * drive the rest. Fill makes the buttons and starts a load for each, and TakePicture puts in what
 * has come. ShowOnScreen shows a picture that is there, or leaves its id in _awaited for
 * TakePicture to finish the job.
 */
#include "anatomy_ui/parts/CadaverView.h"

#include "anatomy_ui/parts/CadaverViewers.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Runtime.h"
#include "engine/files/RemoteAssets.h"
#include "engine/ui/Layout.h"
#include "interaction/parts/PartToolsManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LateContent.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <utility>

using namespace Engine;
using Brantor::Scheduling::Coroutines::CoroutineInvoker;

namespace Brantor::Anatomy {

namespace {

CadaverImages& Images() { return PartToolsManager::s_Reading()->cadaverImages; }

} // namespace

void CadaverView::Create(::PartToolsPanel& panel) {
    _panel = panel;
    _screen =
        PanelOf<CadaverFullScreenPanel>(CanvasUIReferencesHolder::s_Instance()->_CadaverFullScreenPanel);
    // Where there is no such screen, the viewers take over if the canvas has them, and
    // ShowOnScreen does nothing.
    if (_screen)
        _screen->Fill([] { Images().Close(); });
    else if (const auto viewers =
                 CanvasUIReferencesHolder::s_Instance()->Object().FindInChildren<CadaverViewers>())
        viewers->FollowPhotographs();
    const Handle<PartReading> reading = PartToolsManager::s_Reading();
    Images().OnShown.Add(*this, [this](const CadaverInfo* image) { ShowOnScreen(image); });
    Images().OnImagesChanged.Add(*this, [this, reading] {
        // Before filling, since Fill adds nothing while old thumbnails are there.
        Clear();
        if (reading->Open() == PartReading::Kind::Cadaver)
            Fill();
    });
    reading->OnSwitched.Add(*this, [this](PartReading::Kind kind, bool isOpen) {
        if (kind != PartReading::Kind::Cadaver)
            return;
        // Opening or closing the list ends the wait for a picture on the whole screen. The
        // thumbnails stay for the next time.
        _awaited.clear();
        if (isOpen)
            Fill();
    });
}

void CadaverView::Clear() {
    for (const AssetLoad& picture : std::exchange(_pictures, {}))
        Runtime::Current().RemoteAssets().Release(picture);
    for (const Thumbnail& thumbnail : std::exchange(_thumbnails, {})) {
        if (thumbnail.button)
            thumbnail.button->Object().Destroy();
    }
    _awaited.clear();
}

void CadaverView::Fill() {
    // Stands before the early return, since pictures may still be on their way when the list is
    // opened again.
    LateContent::Instance()->TellWhile([self = Handle(this)] { return self && self->IsAwaited(); });
    if (!_thumbnails.empty())
        return;
    for (const CadaverInfo& image : Images().Images())
        AddThumbnail(image);
    _panel->AdjustReadingArea();
}

// A missing thumbnail counts only while its button is active, but a picture meant for the whole
// screen counts even with the list closed.
bool CadaverView::IsAwaited() const {
    return !_awaited.empty() || std::ranges::any_of(_thumbnails, [](const Thumbnail& thumbnail) {
        return thumbnail.button && thumbnail.button->Object().IsActive() && !thumbnail.picture;
    });
}

CadaverView::Thumbnail* CadaverView::Find(const std::string& id) {
    const auto found = std::ranges::find(
        _thumbnails, id, [](const Thumbnail& thumbnail) { return thumbnail.image.CadaverImageId; });
    return found == _thumbnails.end() ? nullptr : &*found;
}

void CadaverView::AddThumbnail(const CadaverInfo& image) {
    // The reference holds only until the next thumbnail is added, as the vector may move. The
    // press and the load come later and therefore carry the id.
    Thumbnail& thumbnail = _thumbnails.emplace_back(Thumbnail{image});
    AppUIManager::Instance()->CreateItemButton(
        UIData()._ItemButtonTemplate, *_panel->_CadaverHolder, "", image.ImageTitle,
        [id = image.CadaverImageId] { Images().CadaverListener(id); }, _panel->_CadaverSizeRect,
        [&](ItemButtonInfo& button) {
            button.Object().Add<LayoutElement>().SetPreferred(_panel->_CadaverSizeRect->Size());
            button._Foreground->Object().SetActive(false); // until the picture has come
            // Who can only watch sees it as it is.
            button._Foreground->Object().FindInParents<GroupFade>()->Destroy();
            thumbnail.button = button;
        });
    CoroutineInvoker::Instance()->Start(RemoteContentLoader::LoadAssetsByList<SpriteRef>(
        image.address, [self = Handle(this), id = image.CadaverImageId,
                        button = thumbnail.button](const AssetLoad& picture) {
            if (self && button)
                self->TakePicture(id, picture);
            else
                Runtime::Current().RemoteAssets().Release(picture); // another part is selected
        }));
}

void CadaverView::TakePicture(const std::string& id, const AssetLoad& picture) {
    _pictures.push_back(picture);
    // Not tested for null: the caller has tested the button, which Clear destroys when it drops
    // the entry.
    Thumbnail& thumbnail = *Find(id);
    thumbnail.picture = picture.Asset<SpriteRef>();
    thumbnail.button->_Foreground->SetSprite(thumbnail.picture);
    thumbnail.button->_Foreground->Object().SetActive(true);
    if (id == _awaited)
        ShowOnScreen(&thumbnail.image);
}

void CadaverView::ShowOnScreen(const CadaverInfo* image) {
    if (!_screen)
        return;
    if (!image)
        return _screen->SetPanelActive(false, false);
    Fill(); // the list may be closed here
    const Thumbnail* thumbnail = Find(image->CadaverImageId);
    // Choosing a second photograph replaces the one waited for, and a picture that is already
    // there ends the wait.
    _awaited = thumbnail->picture ? "" : image->CadaverImageId;
    if (thumbnail->picture)
        _screen->Show(thumbnail->picture, Languages::Translated(image->ImageTitle));
}

} // namespace Brantor::Anatomy
