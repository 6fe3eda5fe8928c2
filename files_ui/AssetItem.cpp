/*
 * Builds one place on a page of files and fills it again whenever another file is to be shown
 * there. Create wires the clicks once, and the callbacks look up _file when they run, so Show has
 * only to replace _file and the looks. The picture is asked of FilePictures through an Errand that
 * Show renews and Reset ends.
 */
#include "files_ui/AssetItem.h"

#include "core/util/Consts.h"
#include "ui/factory/AppUIManager.h"
#include "ui/widgets/ScrollingText_Legacy.h"
#include "ui/windows/ItemBadges.h"

using namespace Engine;
using namespace Brantor;

namespace {

// The local record wins where a file has both. One of the two must be there, as _FileData is read
// without a check. The result refers into the file, which must outlive it.
const std::string& TypeOf(const CommonFile& file) {
    return file._AssetFile ? file._AssetFile->_FileType : file._FileData->file_type;
}

} // namespace

AssetItem& AssetItem::Create(const Template& itemTemplate, const Template& buttonTemplate,
                             Engine::Transform& parent, const Handle<AnchoredRect>& place) {
    SceneObject& object = AppUIManager::Instance()->CreateItemButton(itemTemplate, parent, "", "", {}, place,
                                                                     [](ItemButtonInfo& info) {
                                                                         info._Label->SetActive(true);
                                                                         info.ActivateBorderOnHover();
                                                                     });
    AssetItem& item = object.Add<AssetItem>();
    item._ItemButton = object.Get<ItemButtonInfo>();
    item._ItemButton->_Button->OnClicked.Add(item, [&item] { item.OnClicked(); });
    SizeBadges(*item._ItemButton);
    Engine::Transform &buttons = *item._ItemButton->_ButtonsLayout,
                      &badges = *item._ItemButton->_BadgesLayout;
    // The direction is decided at the click, from the file shown by then. Show disables this
    // button for a file that is in both places.
    item._UpDownButton = item.CreateButton(buttonTemplate, buttons, "I0109", [&item] {
        (item._file._IsLocal() ? item.OnUpload : item.OnDownload)(item._file);
    });
    item._DeleteButton =
        item.CreateButton(buttonTemplate, buttons, "I0116", [&item] { item.OnDelete(item._file); });
    item._ShareButton =
        item.CreateButton(buttonTemplate, badges, "I0066", [&item] { item.OnShare(item._file); });
    item.Reset();
    return item;
}

AssetItem::Button AssetItem::CreateButton(const Template& buttonTemplate, Engine::Transform& column,
                                          const char* icon, Action<> onClicked) {
    // _ItemButton must be set before this is called, since the place of the button is taken from
    // it.
    SceneObject& button = AppUIManager::Instance()->CreateMenuButton(buttonTemplate, column, icon, "",
                                                                     ItemStatus::Active, std::move(onClicked),
                                                                     _ItemButton->_ButtonPosition, {}, {}, 3);
    return button.Get<MenuButtonInfo>();
}

void AssetItem::Show(const CommonFile& file, FilePictures& pictures) {
    // Set before the picture is asked for, because a known picture comes at once and ShowPicture
    // takes the type from _file.
    _file = file;
    _ItemButton->_LabelText->SetText(file._AssetFile ? file._AssetFile->_Name : file._FileData->name);
    _ItemButton->_LabelText->Object().Get<ScrollingText_Legacy>()->ConfigureTextRectTransform();
    _UpDownButton->_Icon->SetSprite(AppUIManager::Instance()->GetWhiteIcon(file._IsLocal()    ? "I0109"
                                                                           : file._IsRemote() ? "I0096"
                                                                                              : "I0131"));
    _UpDownButton->_OnChangeTheme();
    if (file._IsRemoteAndLocal())
        _UpDownButton->_Icon->SetColor({0, 1, 0, 1});
    _UpDownButton->_Button->SetEnabled(!file._IsRemoteAndLocal()); // only a sign then, which must stay bright
    // The share code stands in the cloud's record, so without one there is nothing to share.
    _ShareButton->Object().SetActive(file._FileData.has_value());
    Object().SetActive(true);

    // Hidden before the reading starts: a picture that comes at once would otherwise be hidden
    // again. It also keeps the last file's picture from standing beside the new name, and a null
    // answer simply leaves it hidden.
    _ItemButton->_Foreground->Object().SetActive(false);
    _picture = Errand(*this);
    pictures.Read(file, _picture.Answer([this](const SpriteRef& picture) {
        if (picture)
            ShowPicture(picture);
    }));
}

void AssetItem::ShowPicture(const SpriteRef& picture) {
    const bool isBand = TypeOf(_file) == Consts::DICOM_PRESET_FILE_TYPE; // of colours, which may be stretched
    _ItemButton->_Foreground->SetKeepAspect(!isBand);
    _ItemButton->_Foreground->SetSprite(picture);
    _ItemButton->_OnChangeTheme(); // an icon has another colour
    _ItemButton->_Foreground->Object().SetActive(true);
}

void AssetItem::Reset() {
    // Ended before _file is emptied, since ShowPicture would look for a type in a file that has
    // neither record.
    _picture.End();
    _file = {};
    Object().SetActive(false);
}
