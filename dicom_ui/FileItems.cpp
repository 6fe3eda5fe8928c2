#include "dicom_ui/FileItems.h"

#include "accounts/files/CloudTransfers.h"
#include "accounts/files/UserAssetsManager.h"
#include "core/Platform.h"
#include "core/util/AnalyticsManager.h"
#include "core/util/HelperFunctions.h"
#include "dicom/VolumePicture.h"
#include "engine/Json.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "ui/factory/AppUIManager.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/windows/ItemBadges.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <optional>
#include <utility>

using namespace Engine;
using namespace Brantor;

namespace {

void KeepPainted(UIInfoBase& element) { ThemeManager::Instance()->KeepPainted(element); }

// One leads into the cloud, the other out of it.
const Color Green(0, 1, 0), Red(1, 0, 0);

/// In every theme.
void KeepIcon(UIInfoBase& info, const Handle<Image>& icon, std::function<Color()> color) {
    icon->SetColor(color());
    info._OnChangeTheme = [icon, color, paint = info._OnChangeTheme] {
        paint();
        icon->SetColor(color());
    };
}

void ColorBySide(MenuToggleInfo& cloud) {
    const auto color = [&cloud] { return cloud._Toggle->IsOn() ? Red : Green; };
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
    const Handle<FileItems> self = this;
    _fileType = fileType;
    _isShown = isShown;
    constexpr int All = std::numeric_limits<int>::max();
    const auto files = std::make_shared<std::vector<CommonFile>>(
        UserAssetsManager::Instance()->EnumerateAllFilesByType(fileType, 0, All));
    if (isShown) {
        co_await Runtime::Current().Tasks().Run([files, isShown] {
            std::erase_if(*files, [&](const CommonFile& file) {
                return file._AssetFile && !isShown(file._AssetFile->_Name, MetaDataOf(*file._AssetFile));
            });
        });
    }
    if (!self)
        co_return;
    Start(Fill(std::move(*files)));
    ShowWhetherEmpty();
}

/// The first ones at once, so that a thousand don't keep the module from opening.
Routine FileItems::Fill(std::vector<CommonFile> files) {
    constexpr int AtOnce = 24, EachFrame = 4;
    int count = 0;
    for (const CommonFile& file : files) {
        if (++count > AtOnce && count % EachFrame == 0)
            co_await NextFrame();
        if (!file._AssetFile)
            ListCloud(*file._FileData);
        else if (!_local.contains(file._AssetFile->_Name)) // or a newer one has come meanwhile
            Create(*file._AssetFile, file._FileData ? &*file._FileData : nullptr);
    }
}

void FileItems::ListCloud(const FileData& file) {
    UserAssetsManager::Instance()->DownloadFileMetaData(
        file, [self = Handle(this), file](const Result<std::string>& text) {
            const Result<VolumeDatasetMetaData> metaData = Parsed(text);
            if (self && metaData && (!self->_isShown || self->_isShown(file.name, *metaData)))
                self->CreateInCloud(file, *metaData);
        });
}

std::optional<FileData> FileItems::CopyInCloud(const std::string& name) const {
    for (FileData& file : UserAssetsManager::Instance()->EnumarateCloudFilesByType(_fileType)) {
        if (file.name == name)
            return std::move(file);
    }
    return std::nullopt;
}

void FileItems::Add(const AssetFile& file) {
    const std::optional<FileData> inCloud = CopyInCloud(file._Name);
    Create(file, inCloud ? &*inCloud : nullptr);
}

void FileItems::Create(const AssetFile& file, const FileData* inCloud) {
    RemoveLocal(file._Name);
    ItemButtonInfo& item =
        Create(file._Name, [this, file] { Choose(file); }, [file] { return MetaDataOf(file); });
    AddButton(item, "I0116", [this, file] { ConfirmDeletion(file); });
    _local[file._Name].item = item;
    CreateCloudToggle(file);
    if (inCloud)
        ShowInCloud(file._Name, inCloud);
}

void FileItems::CreateCloudToggle(const AssetFile& file) {
    if (!UserAssetsManager::Instance()->HasCloud())
        return;
    Local& local = *_local.Find(file._Name);
    SceneObject& toggle = AppUIManager::Instance()->CreateMenuToggle(
        _BadgeToggleTemplate, *local.item->_ButtonsLayout, "I0109", "", ItemStatus::Active,
        [this, file](bool isOn) { SwitchCloud(file, isOn); }, local.item->_ButtonPosition,
        [](MenuToggleInfo& info) {
            ColorBySide(info);
            KeepPainted(info);
        },
        {}, "I0132", 3);
    local.cloud = toggle.Get<MenuToggleInfo>();
}

ItemButtonInfo& FileItems::Create(const std::string& name, Action<> onClicked, ReadMetaData readMetaData) {
    SceneObject& object = AppUIManager::Instance()->CreateItemButton(
        _ItemTemplate, Transform(), "", "", std::move(onClicked), _ItemRect, [&name](ItemButtonInfo& info) {
            info._Foreground->Object().SetActive(false); // until there is a picture
            info.ShowOwnName(name);
            info.ActivateBorderOnHover();
            KeepPainted(info);
        });
    object.SetName(name);
    ItemButtonInfo& item = *object.Get<ItemButtonInfo>();
    item._Foreground->SetKeepAspect(!_TurnsPictures); // those are colours alone
    SizeBadges(item);
    _awaited.emplace_back(item, std::move(readMetaData));
    _isLaidOut = false;
    ResumeUpdates();
    ShowWhetherEmpty();
    return item;
}

void FileItems::CreateInCloud(const FileData& file, const VolumeDatasetMetaData& metaData) {
    RemoveInCloud(file.name);
    ItemButtonInfo& item = Create(file.name, [this, file] { Fetch(file); }, [metaData] { return metaData; });
    AppUIManager::Instance()->CreateImageItem(UIData()._ItemImageTemplate, *item._BadgesLayout, "I0096",
                                              item._BadgePosition, {}, Color(1, 1, 1, 0.5f));
    const SceneObject& remove = AddButton(item, "I0132", [this, file] {
        CloudTransfers::Remove(file.name, file.file_type, [self = Handle(this), file] {
            if (self)
                self->RemoveInCloud(file.name);
        });
    });
    const Handle<MenuButtonInfo> button = remove.Get<MenuButtonInfo>();
    KeepIcon(*button, button->_Icon, [] { return Red; });
    AddShareButton(item, file.unique_hash);
    _inCloud[file.name] = item;
}

SceneObject& FileItems::AddButton(ItemButtonInfo& item, const std::string& icon, Action<> onClicked) {
    return AppUIManager::Instance()->CreateMenuButton(_BadgeTemplate, *item._ButtonsLayout, icon, "",
                                                      ItemStatus::Active, std::move(onClicked),
                                                      item._ButtonPosition, KeepPainted, {}, 3);
}

Handle<SceneObject> FileItems::AddShareButton(ItemButtonInfo& item, const std::string& hash) {
    if (!Platform::Current()._IsDesktop())
        return nullptr;
    return AddButton(item, "I0066", [hash] { CloudTransfers::CopyShareCode(hash); });
}

void FileItems::SwitchCloud(const AssetFile& file, bool isOn) {
    const auto show = [self = Handle(this), name = file._Name](const FileData* inCloud) {
        if (self)
            self->ShowInCloud(name, inCloud);
    };
    const auto putBack = [self = Handle(this), name = file._Name, isOn] {
        const Local* local = self ? self->_local.Find(name) : nullptr;
        if (local)
            local->cloud->SetIsOnWithoutNotify(!isOn);
    };
    if (isOn)
        CloudTransfers::Upload(file, [show](const FileData& sent) { show(&sent); }, putBack);
    else
        CloudTransfers::Remove(file._Name, file._FileType, [show] { show(nullptr); }, putBack);
}

/// The file on this device, which the cloud has too, or no longer; so no other item stands for it there.
void FileItems::ShowInCloud(const std::string& name, const FileData* file) {
    RemoveInCloud(name);
    Local* local = _local.Find(name);
    if (!local || !local->cloud)
        return;
    local->cloud->SetIsOnWithoutNotify(file != nullptr);
    if (local->share)
        local->share->Destroy();
    local->share = file ? AddShareButton(*local->item, file->unique_hash) : nullptr;
}

void FileItems::Choose(const AssetFile& file) {
    AnalyticsManager::RegisterEntry(_Usage + "/LocalLoad");
    OnChosen(file);
}

void FileItems::Fetch(const FileData& file) {
    AnalyticsManager::RegisterEntry(_Usage + "/RemoteLoad");
    CloudTransfers::Download(file, [self = Handle(this), file](const AssetFile& fetched) {
        if (!self)
            return;
        self->Create(fetched, &file);
        self->OnChosen(fetched);
    });
}

void FileItems::ConfirmDeletion(const AssetFile& file) {
    DialogueUIManager::Instance()->OpenYesNoDialogue(
        "QX0372", [this, file] { Delete(file); }, {}, {}, {}, "#name#", "#name#", file._Name);
}

void FileItems::Delete(const AssetFile& file) {
    const Result<> deleted = UserAssetsManager::Instance()->DeleteLocalAssetFile(file._Name, file._FileType);
    if (!deleted)
        return DialogueUIManager::Instance()->OpenOkDialogue(deleted.Why());
    RemoveLocal(file._Name);
    if (!_inCloud.contains(file._Name)) {
        if (const std::optional<FileData> left = CopyInCloud(file._Name))
            ListCloud(*left);
    }
    OnDeleted(file._Name);
}

void FileItems::RemoveLocal(const std::string& name) {
    if (const Local* local = _local.Find(name))
        local->item->Object().Destroy();
    _local.Erase(name);
    ShowWhetherEmpty();
}

void FileItems::RemoveInCloud(const std::string& name) {
    if (const auto* item = _inCloud.Find(name))
        (*item)->Object().Destroy();
    _inCloud.Erase(name);
    ShowWhetherEmpty();
}

void FileItems::ShowWhetherEmpty() {
    if (_Message)
        _Message->Object().SetActive(Transform().Children().empty());
}

void FileItems::OnUpdate(float seconds) {
    if (_awaited.empty())
        return Component::OnUpdate(seconds);
    if (!std::exchange(_isLaidOut, true))
        LayOutNow(*AsRect(&Transform()));
    std::erase_if(_awaited, [this](const Awaited& awaited) {
        const bool isSeen = awaited.first && IsInView(*AsRect(&awaited.first->Transform()));
        if (isSeen)
            ShowPicture(awaited);
        return isSeen || !awaited.first;
    });
}

/// Or nearly, so that pictures are there when they come.
bool FileItems::IsInView(const AnchoredRect& item) const {
    const Rect seen = Object().FindInParents<ScrollView>()->Viewport()->LocalRect();
    const float height = item.Height();
    const float below = Transform().LocalPosition().y + item.LocalPosition().y + item.LocalRect().y;
    return below < seen.Top() + height && below + height > seen.y - height;
}

/// An item without one stays dark.
void FileItems::ShowPicture(const Awaited& awaited) const {
    const auto picture = std::make_shared<std::optional<Picture>>();
    const auto read = [picture, readMetaData = awaited.second, turns = _TurnsPictures] {
        *picture = readMetaData().Thumbnail();
        if (*picture && turns)
            *picture = TurnedRight(**picture);
    };
    Runtime::Current().Tasks().Run(read, [picture, item = awaited.first](std::exception_ptr) {
        if (!item || !*picture)
            return;
        item->_Foreground->SetSprite(HelperFunctions::CreateThumbnail(std::move(**picture)));
        item->_Foreground->Object().SetActive(true);
    });
}
