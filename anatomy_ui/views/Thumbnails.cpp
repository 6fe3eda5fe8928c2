/*
 * Turns a list of thumbnails in XML into a map from id to address, from which each thumbnail then
 * gets its picture. A star can be laid over a thumbnail once it is set up, and it takes its
 * colours from the current theme, also after the theme has changed.
 */
#include "anatomy_ui/views/Thumbnails.h"

#include "anatomy/ContentLists.h"
#include "engine/Log.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/widgets/RemotePicture.h"

using namespace Engine;

namespace Brantor::Anatomy {

std::map<std::string, std::string> ThumbnailAddresses(const std::string& list) {
    std::map<std::string, std::string> addresses;
    LoadDataFromXml read;
    if (const Result<> done = read.LoadXMLFromString(list); !done)
        Log::Error("A list of thumbnails: " + done.Why());
    for (const std::string& entry : read.HolderPaths) {
        // Entries that yield no address are skipped, and of two with the same id emplace keeps the
        // first.
        if (const std::optional<RemoteAssetItem> item = AddressIn(entry))
            addresses.emplace(item->_Id, item->_Address);
    }
    return addresses;
}

ItemButtonInfo& SetUpThumbnail(SceneObject& thumbnail, const std::string& id,
                               const std::map<std::string, std::string>& addresses) {
    thumbnail.SetName(id);
    ItemButtonInfo& button = *thumbnail.Get<ItemButtonInfo>();
    button._Foreground->Object().SetActive(false);
    // An id without an address is no error: the thumbnail just gets no picture.
    if (const auto address = addresses.find(id); address != addresses.end())
        thumbnail.Add<RemotePicture>().Show(*button._Foreground, address->second);
    return button;
}

MenuToggleInfo& CreateStar(const Template& badge, ItemButtonInfo& thumbnail, bool isOn,
                           Action<bool> onSwitch) {
    SceneObject& object = AppUIManager::Instance()->CreateMenuToggle(
        badge, *thumbnail._ButtonsLayout, "I0020", "", ItemStatus::Active, std::move(onSwitch),
        thumbnail._ButtonPosition, {}, {}, "I0021", 3);
    MenuToggleInfo& star = *object.Get<MenuToggleInfo>();
    const auto paint = [&star](bool isOn) {
        const UITheme& theme = ThemeManager::Instance()->_CurrentTheme;
        star._Icon->SetColor(isOn ? theme._SelectionColor : theme._ThumbnailButtonLabelFontColor);
    };
    star._ChangeMenuToggleColorOnSetInOnWithoutNotify = paint;
    // The handler that was set before is kept in the new one and runs first, so the star's own
    // colour is painted last and stays.
    star._OnChangeTheme = [&star, paint, paintRest = star._OnChangeTheme] {
        paintRest();
        paint(star._Toggle->IsOn());
    };
    star.SetIsOnWithoutNotify(isOn);
    return star;
}

} // namespace Brantor::Anatomy
