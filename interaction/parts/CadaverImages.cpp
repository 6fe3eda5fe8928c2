/*
 * Keeps the list of cadaver images, picks those that fit the current parts, and tracks which are
 * shown, in step with a room. Load fills the list, Refresh chooses from it, and CadaverListener
 * shows only what Refresh chose. The order of `_shownIds` matters, since images are closed by
 * their index in it.
 */
#include "interaction/parts/CadaverImages.h"

#include "anatomy/ContentLists.h"
#include "anatomy/ListedIds.h"
#include "core/Platform.h"
#include "core/content/RemoteContentLoader.h"
#include "engine/Log.h"
#include "multiuser/bus/RoomActions.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

bool HasSeveral() { return Platform::Current()._IsVR(); }

} // namespace

void CadaverImages::FollowRoom() {
    // Outside VR an index from the room is passed over and everything closes, because at most one
    // image is shown there.
    FollowAction(*this, RoomActions::CadaverImage,
                 [this](bool isShown, const std::string& id, const std::optional<std::int32_t>& index) {
                     if (isShown)
                         CadaverListener(id);
                     else if (index && HasSeveral())
                         Close(std::size_t(*index)); // a negative one is none of them
                     else
                         Close();
                 });
}

Routine CadaverImages::Load() {
    // The addresses must be there before the images are read, since TakeImages drops each image
    // whose address it can't find.
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Icons/Cadaver.xml", [this](const std::string& text) { TakeAddresses(text); });
    co_await RemoteContentLoader::LoadAsset<std::string>(
        "Assets/Icons/CadaverImages/PreviewImagesXML.xml",
        [this](const std::string& text) { TakeImages(text); });
}

void CadaverImages::TakeAddresses(const std::string& text) {
    LoadDataFromXml list;
    if (const Result<> read = list.LoadXMLFromString(text); !read)
        Log::Error(read.Why());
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
        // Noted even for an image without an address, so `_areAnnounced` can be true while Refresh
        // finds no image to offer.
        parentIdsList.insert(parentIdsList.end(), image.ParentIds.begin(), image.ParentIds.end());
        if (const std::string* address = cadaverinit.Find(image.CadaverId))
            _cadaverListInfos.push_back(
                {*address, image.CadaverId, image.ImageDescription, image.ParentIds, image.ImageTitle});
    }
}

void CadaverImages::Refresh(const std::vector<std::string>& pathIds) {
    _areAnnounced =
        std::ranges::any_of(pathIds, [this](const std::string& id) { return IsListed(parentIdsList, id); });
    _images.clear();
    for (const std::string& id : pathIds) {
        for (const CadaverInfo& image : _cadaverListInfos) {
            // An image that belongs to several ids of the path is taken once, at the first of
            // them. With the path a, b, an image of both stands among those of a.
            const bool isNew = std::ranges::find(_images, image.CadaverImageId,
                                                 &CadaverInfo::CadaverImageId) == _images.end();
            if (isNew && IsListed(image.ParentIds, id))
                _images.push_back(image);
        }
    }
    OnImagesChanged();
}

void CadaverImages::CadaverListener(const std::string& cadaverImageId) {
    // An id that the last Refresh didn't choose is ignored, and the room hears nothing of it.
    const auto image = std::ranges::find(_images, cadaverImageId, &CadaverInfo::CadaverImageId);
    if (image == _images.end())
        return;
    constexpr std::size_t Most = 10; // around the user
    if (!HasSeveral())
        _shownIds.clear();
    else if (_shownIds.size() == Most)
        Remove(0);
    _shownIds.push_back(cadaverImageId);
    // The pointer leads into `_images`, so a listener must not keep it beyond the next Refresh,
    // which clears them.
    OnShown(&*image);
    ShareAction(RoomActions::CadaverImage, true, cadaverImageId, {});
}

void CadaverImages::Remove(std::size_t index) {
    // Every later image moves down by one, and listeners of OnClosed have to count the same way.
    _shownIds.erase(_shownIds.begin() + std::ptrdiff_t(index));
    OnClosed(index);
}

void CadaverImages::Close() {
    _shownIds.clear();
    // Null tells the listeners that no image is left.
    OnShown(nullptr);
    ShareAction(RoomActions::CadaverImage, false, "", {});
}

void CadaverImages::Close(std::size_t index) {
    // Also catches an index from the room that is no longer in use here.
    if (index >= _shownIds.size())
        return;
    Remove(index);
    // The index is sent and not the id, because the same image can be in the list twice.
    ShareAction(RoomActions::CadaverImage, false, "", std::int32_t(index));
}

} // namespace Brantor::Anatomy
