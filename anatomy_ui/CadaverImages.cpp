/*
 * Finds the photographs that belong to the selected part and shows them, first as thumbnails and
 * then over the screen. At the start two lists are read and joined by photograph id: one gives
 * addresses, the other titles and the items shown. Opening the view makes buttons from the joined
 * list, and their pictures come in later, one by one. A click on a picture still under way is
 * remembered and answered on its arrival. What is made for a selection has to be deleted before
 * the next one can be filled in.
 */
#include "anatomy_ui/CadaverImages.h"

#include "anatomy/ContentLists.h"
#include "anatomy_ui/CadaverFullScreenPanel.h"
#include "anatomy_ui/CanvasUIReferencesHolder.h"
#include "anatomy_ui/PartToolsPanel.h"
#include "anatomy_ui/PartToolsUIManager.h"
#include "core/content/RemoteContentLoader.h"
#include "core/scheduling/CoroutineInvoker.h"
#include "engine/Log.h"
#include "engine/ui/Layout.h"
#include "interaction/PartToolsManager.h"
#include "multiuser/bus/RoomActions.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

bool Contains(const std::vector<std::string>& ids, const std::string& id) {
    return std::ranges::find(ids, id) != ids.end();
}

} // namespace

// The addresses have to be there first: TakeImages looks them up and drops a photograph that has
// none, so the second load waits for the first.
Routine CadaverImages::Begin() {
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Icons/Cadaver.xml", [this](const std::string& text) { TakeAddresses(text); });
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Icons/CadaverImages/PreviewImagesXML.xml",
        [this](const std::string& text) { TakeImages(text); });
}

Routine CadaverImages::End() {
    DeleteCadaverImages();
    co_await NextFrame();
}

void CadaverImages::TakeAddresses(const std::string& text) {
    LoadDataFromXml list;
    if (const Result<> read = list.LoadXMLFromString(text); !read)
        Log::Error(read.Why());
    // An entry in which no address can be read is passed over, and the others still count.
    for (const std::string& entry : list.HolderPaths) {
        if (const auto item = AddressIn(entry))
            cadaverinit.Add(item->_Id, item->_Address);
    }
}

void CadaverImages::TakeImages(const std::string& text) {
    LoadCadaverXml list;
    if (const Result<> read = list.LoadImgXML(text); !read)
        Log::Error(read.Why());
    for (const XmlImage& image : list.xmlimages) {
        parentIdsList.insert(parentIdsList.end(), image.ParentIds.begin(), image.ParentIds.end());
        if (const std::string* address = cadaverinit.Find(image.CadaverId))
            _cadaverListInfos.push_back(
                {*address, image.CadaverId, image.ImageDescription, image.ParentIds, image.ImageTitle});
    }
}

// The click and the room's action both concern the view in the part's window, so without that
// window nothing is opened or shared.
void CadaverImages::CadaverToggle(bool value) {
    const Handle<PartToolsUIManager> window = PartToolsUIManager::s_Instance();
    if (!window->PartToolsPanel())
        return;
    window->PartToolsPanel()->_CadaverScrollView->SetActive(value);
    if (value) {
        window->UpdatePartToolsUIOnOpen("Cadaver");
        LoadCadaverImages();
    } else {
        // A picture that arrives after closing must not spring open over the screen.
        _awaited.clear();
        window->UpdatePartToolsUIOnClose();
    }
    ShareAction(RoomActions::CadaverList, value);
}

bool CadaverImages::PathIdExists() {
    const Handle<PartToolsPanel> panel = PartToolsUIManager::s_Instance()->PartToolsPanel();
    IsScollViewOpen = panel && panel->_CadaverScrollView->IsActive();
    return std::ranges::any_of(PartToolsManager::s_SelectionController()->item.PathIds,
                               [this](const std::string& id) { return Contains(parentIdsList, id); });
}

// PathIds doubles as the mark that thumbnails are there. While it is filled a second call does
// nothing, even if the selection has changed, until DeleteCadaverImages empties it.
void CadaverImages::LoadCadaverImages() {
    if (!PathIdExists() || !PathIds.empty())
        return;
    PathIds = PartToolsManager::s_SelectionController()->item.PathIds;
    for (const std::string& id : PathIds) {
        for (const CadaverInfo& image : _cadaverListInfos) {
            // One photograph may show several of the selected ids. If it lists both the first and
            // the second, Add succeeds for the first and refuses the second, so there is a single
            // thumbnail.
            if (Contains(image.ParentIds, id) && _cadaverImagesDict.Add(image.CadaverImageId, image).second)
                AddThumbnail(image);
        }
    }
    PartToolsUIManager::s_Instance()->AdjustReadingArea();
}

void CadaverImages::AddThumbnail(const CadaverInfo& image) {
    const Handle<PartToolsPanel> panel = PartToolsUIManager::s_Instance()->PartToolsPanel();
    // A copy, since the click and the load outlive this call and its reference.
    const std::string id = image.CadaverImageId;
    AppUIManager::Instance()->CreateItemButton(
        UIData()._ItemButtonTemplate, *panel->_CadaverHolder, "", image.ImageTitle,
        [this, id] {
            CadaverListener(id);
            ShareAction(RoomActions::CadaverImage, true, id);
        },
        panel->_CadaverSizeRect,
        [&](ItemButtonInfo& button) {
            button.Object().Add<LayoutElement>().SetPreferred(panel->_CadaverSizeRect->Size());
            _spawnedCadaverImages.push_back(button);
            // The button is on screen before its picture. Both handles are tested on arrival,
            // because a new selection may have destroyed the button by then; the load is then
            // given back at once, as nobody else would release it.
            Scheduling::Coroutines::CoroutineInvoker::Instance()->Start(
                RemoteContentLoader::LoadAssetsByList<SpriteRef>(
                    image.address,
                    [self = Handle(this), id, button = Handle(button)](const AssetLoad& picture) {
                        if (self && button)
                            self->ShowPicture(id, *button, picture);
                        else
                            Runtime::Current().RemoteAssets().Release(picture); // another part is selected
                    }));
        });
}

// The load is kept so that DeleteCadaverImages can release it. The sprite also goes into the
// dictionary, where CadaverListener finds it, and that has to happen before the waiting click is
// answered below.
void CadaverImages::ShowPicture(const std::string& id, ItemButtonInfo& button, const AssetLoad& picture) {
    _pictures.push_back(picture);
    const SpriteRef sprite = picture.Asset<SpriteRef>();
    _cadaverImagesDict[id].cadaverImage = sprite;
    button._Foreground->SetSprite(sprite);
    if (id == _awaited)
        CadaverListener(id);
}

// An id that is not among the present thumbnails is ignored, as may happen when the room has
// another part selected. Otherwise the latest request wins: with A still loading, a click on B
// makes B the awaited one, and A no longer opens by itself.
void CadaverImages::CadaverListener(const std::string& cadaverImageId) {
    const CadaverInfo* image = _cadaverImagesDict.Find(cadaverImageId);
    if (!image)
        return;
    _awaited = image->cadaverImage ? "" : cadaverImageId;
    if (image->cadaverImage)
        DisplayCadaverFullScreen(image->cadaverImage, image->ImageTitle);
}

void CadaverImages::DisplayCadaverFullScreen(const SpriteRef& picture, const std::string& title) {
    if (const auto viewer =
            PanelOf<CadaverFullScreenPanel>(CanvasUIReferencesHolder::s_Instance()->_CadaverFullScreenPanel))
        viewer->Show(picture, Languages::Translated(title));
}

// Releases the pictures and destroys the buttons before the lists that hold them are cleared.
// Emptying PathIds is what lets LoadCadaverImages fill the view again.
void CadaverImages::DeleteCadaverImages() {
    for (const AssetLoad& picture : _pictures)
        Runtime::Current().RemoteAssets().Release(picture);
    for (const Handle<ItemButtonInfo>& button : _spawnedCadaverImages) {
        if (button)
            button->Object().Destroy();
    }
    _pictures.clear();
    _awaited.clear();
    _spawnedCadaverImages.clear();
    _cadaverImagesDict.Clear();
    PathIds.clear();
}

} // namespace Brantor::Anatomy
