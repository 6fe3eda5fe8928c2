/*
 * Lists the user's files in a thumbnail grid: those on the device, those only in the cloud, and
 * samples. List reads and filters the files once, and FollowCloud then compares the entries with
 * the storage whenever that changes. Files in the cloud appear one by one as their metadata
 * arrives, and _fromCloud holds the share codes that are still wanted, so late answers for others
 * are ignored. An entry gets its buttons only when the grid makes its item, and Arrange passes the
 * current entries to the grid.
 */
#include "dicom_ui/FileItems.h"

#include "accounts/files/CloudTransfers.h"
#include "accounts/files/UserAssetsManager.h"
#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "core/util/Consts.h"
#include "dicom/VolumePicture.h"
#include "dicom/room/ScanSharing.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/files/Json.h"
#include "ui/factory/AppUIManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ItemBadges.h"
#include "ui/windows/PanelBase.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <optional>
#include <utility>

using namespace Engine;
using namespace Brantor;

namespace {

// One leads into the cloud, the other out of it.
const Color Green(0, 1, 0), Red(1, 0, 0);

/// In every theme.
void KeepIcon(UIInfoBase& info, const Handle<Image>& icon, std::function<Color()> color) {
    icon->SetColor(color());
    // Wraps the handler that was there: it paints first, then the icon gets its own colour back.
    // The colour is a function, so it fits the state at that moment.
    info._OnChangeTheme = [icon, color, paint = info._OnChangeTheme] {
        paint();
        icon->SetColor(color());
    };
}

void ColorBySide(MenuToggleInfo& cloud) {
    const auto color = [&cloud] { return cloud._Toggle->IsOn() ? Red : Green; };
    // ShowCloudState sets the toggle without notification, so the colour needs this hook to
    // follow.
    cloud._ChangeMenuToggleColorOnSetInOnWithoutNotify = [&cloud, color](bool) {
        cloud._Icon->SetColor(color());
    };
    KeepIcon(cloud, cloud._Icon, color);
}

Result<VolumeDatasetMetaData> Parsed(const Result<std::string>& text) {
    return text ? FromJson<VolumeDatasetMetaData>(*text) : Error(text.Why());
}

/// An empty one for what can't be read.
VolumeDatasetMetaData MetaDataOf(const AssetFile& file) {
    const Result<VolumeDatasetMetaData> metaData = Parsed(file.GetMetaDataString());
    return metaData ? *metaData : VolumeDatasetMetaData();
}

} // namespace

Routine FileItems::List(std::string fileType, Filter isShown) {
    // The object may go away during the wait below, so the routine keeps a handle to ask.
    const Handle<FileItems> self = this;
    _fileType = fileType;
    _isShown = isShown;
    constexpr int All = std::numeric_limits<int>::max();
    // Shared, so that the list lasts until both the task and this routine have finished with it.
    const auto files = std::make_shared<std::vector<CommonFile>>(
        UserAssetsManager::Instance()->EnumerateAllFilesByType(fileType, 0, All));
    if (isShown) {
        co_await Runtime::Current().Tasks().Run([files, isShown] {
            // Files that are only in the cloud pass here, having no metadata on the device.
            // ListCloud applies the filter to them later.
            std::erase_if(*files, [&](const CommonFile& file) {
                return file._AssetFile && !isShown(file._AssetFile->_Name, MetaDataOf(*file._AssetFile));
            });
        });
    }
    // Has to come before any member is used again.
    if (!self)
        co_return;
    for (const CommonFile& file : *files) {
        if (!file._AssetFile)
            ListCloud(*file._FileData);
        else if (!Find(Kind::Here, file._AssetFile->_Name)) // or a newer one has come meanwhile
            ListHere(*file._AssetFile, file._FileData);
    }
    Arrange();
    UserAssetsManager::Instance()->OnStorageUpdated.Add(*this, [this](std::int64_t) { FollowCloud(); });
    Object().FindInParents<PanelBase>()->OnOpened.Add(*this,
                                                      [] { UserAssetsManager::Instance()->RefreshCloud(); });
}

// FollowCloud also finds the file's copy in the cloud, if there is one, and arranges the grid.
void FileItems::Add(const AssetFile& file) {
    ListHere(file, std::nullopt);
    FollowCloud();
}

// Unlike Add, this doesn't look for a copy in the cloud, so the entry has none until the next
// FollowCloud.
void FileItems::AddShared(const AssetFile& file) {
    ListHere(file, std::nullopt);
    Arrange();
}

void FileItems::AddSample(const std::string& name, VolumeDatasetMetaData metaData, Action<> onClicked) {
    AddEntry(Kind::Sample, name, {}, std::move(onClicked), [metaData] { return metaData; });
    Arrange();
}

void FileItems::ListHere(const AssetFile& file, const std::optional<FileData>& inCloud) {
    // A file listed again under the same name replaces its entry, so there is one per name.
    Remove(Kind::Here, file._Name);
    AddEntry(
        Kind::Here, file._Name, {file, inCloud}, [this, file] { Choose(file); },
        [file] { return MetaDataOf(file); });
}

void FileItems::AddEntry(Kind kind, const std::string& name, CommonFile file, Action<> onClicked,
                         ReadMetaData readMetaData) {
    Entry& entry =
        _entries.emplace_back(kind, name, std::move(file), std::make_shared<ThumbnailGrid::Item>());
    entry.item->name = name;
    entry.item->onClicked = std::move(onClicked);
    // The reference holds because _entries is a linked list, whose elements stay in place when
    // others come or go.
    entry.item->onMade = [this, &entry](ItemButtonInfo&) { FillItem(entry); };
    entry.item->isStretched = _TurnsPictures; // those are colours alone
    // The metadata is read when the picture is asked for, not when the entry is made. An error
    // passes through unturned.
    entry.item->readPicture = [readMetaData, turns = _TurnsPictures] {
        const Result<Picture> picture = readMetaData().Thumbnail();
        return picture && turns ? TurnedRight(*picture) : picture;
    };
}

void FileItems::FollowCloud() {
    constexpr int All = std::numeric_limits<int>::max();
    std::set<std::string> onlyThere;
    for (const CommonFile& file : UserAssetsManager::Instance()->EnumerateAllFilesByType(_fileType, 0, All)) {
        if (file._IsRemote()) {
            onlyThere.insert(file.ShareCode());
            // Codes already in the set are listed or still waiting for their metadata, so they
            // aren't requested twice.
            if (!_fromCloud.contains(file.ShareCode()))
                ListCloud(*file._FileData);
        } else if (Entry* here = Find(Kind::Here, file.Name());
                   here && here->file.ShareCode() != file.ShareCode()) {
            // The code differs when a copy has appeared, gone or been replaced. After an upload,
            // for example, an entry without a code gets one, and its toggle and share button
            // follow.
            here->file._FileData = file._FileData;
            ShowCloudState(*here);
        }
    }
    // From here on, answers for codes that have left the set are refused in ListCloud.
    _fromCloud = std::move(onlyThere);
    std::erase_if(_entries, [this](const Entry& entry) {
        return entry.kind == Kind::InCloud && !_fromCloud.contains(entry.file.ShareCode());
    });
    Arrange();
}

void FileItems::ListCloud(const FileData& file) {
    // Entered before the download starts: it keeps FollowCloud from asking again and lets the
    // answer see whether it is still wanted.
    _fromCloud.insert(file.unique_hash);
    const auto list = [self = Handle(this), file](const Result<std::string>& text) {
        const Result<VolumeDatasetMetaData> metaData = Parsed(text);
        // Drops the answer if this object is gone, the file has left the cloud or reached the
        // device meanwhile, the metadata can't be read, or the filter refuses it. The handle must
        // be tested first.
        if (!self || !self->_fromCloud.contains(file.unique_hash) || !metaData ||
            (self->_isShown && !self->_isShown(file.name, *metaData)))
            return;
        self->Remove(Kind::InCloud, file.name);
        self->AddEntry(
            Kind::InCloud, file.name, {std::nullopt, file}, [self, file] { self->Fetch(file); },
            [metaData] { return *metaData; });
        self->Arrange();
    };
    UserAssetsManager::Instance()->DownloadFileMetaData(file, list);
}

void FileItems::Remove(Kind kind, const std::string& name) {
    const Entry* entry = Find(kind, name);
    if (!entry)
        return;
    entry->item->Drop();
    // Compared by address, so exactly the entry found above goes.
    _entries.remove_if([entry](const Entry& each) { return &each == entry; });
}

// Gives the first match or null. The kind is part of the key, as a sample and a file may share a
// name.
FileItems::Entry* FileItems::Find(Kind kind, const std::string& name) {
    const auto found = std::ranges::find_if(
        _entries, [&](const Entry& entry) { return entry.kind == kind && entry.name == name; });
    return found == _entries.end() ? nullptr : &*found;
}

void FileItems::Arrange() {
    ThumbnailGrid::Items shown;
    for (const Entry& entry : _entries) {
        // A sample is left out while the device has a file of its name. It stays among the entries
        // and so returns once that file is deleted.
        if (entry.kind != Kind::Sample || !Find(Kind::Here, entry.name))
            shown.push_back(entry.item);
    }
    Object().Get<ThumbnailGrid>()->Show(std::move(shown));
}

// Runs once the grid has made the button, which doesn't exist yet in AddEntry. Samples get no
// extra buttons.
void FileItems::FillItem(Entry& entry) {
    entry.item->button->_Foreground->SetKeepAspect(!entry.item->isStretched);
    if (entry.kind == Kind::Here)
        AddButtonsHere(entry);
    else if (entry.kind == Kind::InCloud)
        AddButtonsInCloud(entry);
}

void FileItems::AddButtonsHere(Entry& entry) {
    const AssetFile& file = *entry.file._AssetFile;
    AddButton(*entry.item->button, "I0116", [this, file] { ConfirmDeletion(file); });
    // Without a cloud, entry.cloud stays null, and ShowCloudState does nothing for this entry.
    if (!UserAssetsManager::Instance()->HasCloud())
        return;
    SceneObject& toggle = AppUIManager::Instance()->CreateMenuToggle(
        _BadgeToggleTemplate, *entry.item->button->_ButtonsLayout, "I0109", "", ItemStatus::Active,
        [this, file](bool isOn) { SwitchCloud(file, isOn); }, entry.item->button->_ButtonPosition,
        [](MenuToggleInfo& info) {
            ColorBySide(info);
            KeepPainted(info);
        },
        {}, "I0132", 3);
    entry.cloud = toggle.Get<MenuToggleInfo>();
    ShowCloudState(entry);
}

void FileItems::AddButtonsInCloud(Entry& entry) {
    const FileData& file = *entry.file._FileData;
    AppUIManager::Instance()->CreateImageItem(UIData()._ItemImageTemplate, *entry.item->button->_BadgesLayout,
                                              "I0096", entry.item->button->_BadgePosition, {},
                                              Color(1, 1, 1, 0.3f));
    const SceneObject& remove = AddButton(*entry.item->button, "I0132",
                                          [file] { CloudTransfers::Remove(file.name, file.file_type, {}); });
    const Handle<MenuButtonInfo> button = remove.Get<MenuButtonInfo>();
    KeepIcon(*button, button->_Icon, [] { return Red; });
    AddShareButton(*entry.item->button, file.unique_hash);
}

SceneObject& FileItems::AddButton(ItemButtonInfo& item, const std::string& icon, Action<> onClicked) {
    return AddBadge(_BadgeTemplate, item, *item._ButtonsLayout, icon, std::move(onClicked));
}

// Null except on the desktop, so an entry may have a copy in the cloud and still no share button.
Handle<SceneObject> FileItems::AddShareButton(ItemButtonInfo& item, const std::string& hash) {
    if (!Platform::Current()._IsDesktop())
        return nullptr;
    return AddButton(item, "I0066", [hash] { CloudTransfers::CopyShareCode(hash); });
}

void FileItems::ShowCloudState(Entry& entry) {
    if (!entry.cloud)
        return;
    const std::optional<FileData>& copy = entry.file._FileData;
    // Without notification, as otherwise showing the state would start an upload or a removal.
    entry.cloud->SetIsOnWithoutNotify(copy.has_value());
    // The old button carries the old hash, so it is replaced and not kept.
    if (entry.share)
        entry.share->Destroy();
    entry.share = copy ? AddShareButton(*entry.item->button, copy->unique_hash) : nullptr;
}

void FileItems::SwitchCloud(const AssetFile& file, bool isOn) {
    const bool keepsWaiting = isOn && file._FileType == Consts::DICOM_FILE_TYPE; // the others in a room
    if (keepsWaiting)
        ScanSharing::KeepOthersWaiting(true);
    // Runs after success and failure alike. It lets the others go on even if this object is gone,
    // and looks the entry up by name, since it may have been replaced meanwhile. After a failed
    // upload the click has left the toggle on, but the entry has no copy, so it goes off again.
    const auto end = [=, self = Handle(this), name = file._Name] {
        if (keepsWaiting)
            ScanSharing::KeepOthersWaiting(false);
        if (Entry* entry = self ? self->Find(Kind::Here, name) : nullptr)
            self->ShowCloudState(*entry); // the click has changed it
    };
    if (isOn)
        CloudTransfers::Upload(file, [end](const FileData&) { end(); }, end);
    else
        CloudTransfers::Remove(file._Name, file._FileType, end, end);
}

void FileItems::Choose(const AssetFile& file) {
    AnalyticsManager::RegisterEntry(_Usage + "/LocalLoad");
    OnChosen(file);
}

void FileItems::Fetch(const FileData& file) {
    AnalyticsManager::RegisterEntry(_Usage + "/RemoteLoad");
    CloudTransfers::Download(file, [self = Handle(this)](const AssetFile& fetched) {
        if (!self)
            return;
        // Lists the file before OnFetched, so whoever handles that finds it in the grid.
        // FollowCloud, called by Add, then takes away the entry for the cloud.
        self->Add(fetched);
        self->OnFetched(fetched);
    });
}

void FileItems::ConfirmDeletion(const AssetFile& file) {
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "QX0372", [this, file] { Delete(file); }, {}, {}, {}, "#name#", "#name#", file._Name);
}

void FileItems::Delete(const AssetFile& file) {
    const Result<> deleted = UserAssetsManager::Instance()->DeleteLocalAssetFile(file._Name, file._FileType);
    // If the file can't be deleted, its entry stays and the user learns why.
    if (!deleted)
        return DialogueUIManager::Instance()->OpenOkDialogue(deleted.Why());
    Remove(Kind::Here, file._Name);
    // A copy in the cloud now counts as remote and is listed again as such.
    FollowCloud();
}
