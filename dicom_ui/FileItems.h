#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/CommonFile.h"
#include "dicom/DICOMInformation.h"
#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/OrderedMap.h"
#include "engine/Template.h"
#include "engine/ui/Label.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

/// Fills a scrolling list with the user's files of one type, here and in the cloud: a click opens one, its
/// buttons delete it, send it into the cloud and copy its share code. Pictures are read when they come into
/// view.
class FileItems : public Engine::Component {
public:
    RECORD(FileItems, _ItemRect, _ItemTemplate, _BadgeTemplate, _BadgeToggleTemplate, _Message, _Usage,
           _TurnsPictures)

    /// Clicked; one from the cloud is on this device by then.
    Engine::Event<const AssetFile&> OnChosen;
    /// From this device.
    Engine::Event<const std::string&> OnDeleted;

    /// Lists all of a type, but those whose metadata the filter refuses. Ends when the first are there.
    using Filter = std::function<bool(const std::string& name, const VolumeDatasetMetaData&)>;
    Engine::Routine List(std::string fileType, Filter isShown = {});

    /// A new one, at the end; an older one of its name goes.
    void Add(const AssetFile& file);
    /// The same for a file of someone else's: the cloud has no copy of it among the user's own.
    void AddShared(const AssetFile& file) { Create(file, nullptr); }

    /// An item for anything else. Its record is read on a background task.
    using ReadMetaData = std::function<VolumeDatasetMetaData()>;
    ItemButtonInfo& Create(const std::string& name, Engine::Action<> onClicked, ReadMetaData readMetaData);

protected:
    void OnUpdate(float seconds) override;

private:
    struct Local {
        Engine::Handle<ItemButtonInfo> item;
        Engine::Handle<MenuToggleInfo> cloud;      // on while the cloud has it; null without one
        Engine::Handle<Engine::SceneObject> share; // only then
    };
    using Awaited = std::pair<Engine::Handle<ItemButtonInfo>, ReadMetaData>;

    Engine::Routine Fill(std::vector<CommonFile> files);
    void Create(const AssetFile& file, const FileData* inCloud);
    void CreateCloudToggle(const AssetFile& file);
    void ListCloud(const FileData& file);
    void CreateInCloud(const FileData& file, const VolumeDatasetMetaData& metaData);
    std::optional<FileData> CopyInCloud(const std::string& name) const;

    void SwitchCloud(const AssetFile& file, bool isOn);
    void ShowInCloud(const std::string& name, const FileData* file);
    void Choose(const AssetFile& file);
    void Fetch(const FileData& file);
    void ConfirmDeletion(const AssetFile& file);
    void Delete(const AssetFile& file);
    void RemoveLocal(const std::string& name);
    void RemoveInCloud(const std::string& name);
    void ShowWhetherEmpty();

    Engine::SceneObject& AddButton(ItemButtonInfo& item, const std::string& icon, Engine::Action<> onClicked);
    Engine::Handle<Engine::SceneObject> AddShareButton(ItemButtonInfo& item, const std::string& hash);
    bool IsInView(const Engine::AnchoredRect& item) const;
    void ShowPicture(const Awaited& awaited) const;

    Engine::Handle<Engine::AnchoredRect> _ItemRect; // the size of an item
    Engine::Template _ItemTemplate, _BadgeTemplate, _BadgeToggleTemplate;
    Engine::Handle<Engine::Label> _Message; // as long as there are no items
    std::string _Usage;                     // how opening is counted, up to its last part
    bool _TurnsPictures = false;            // they lie on their side in the files

    std::string _fileType;
    Filter _isShown;
    Engine::OrderedMap<std::string, Local> _local;                            // by name
    Engine::OrderedMap<std::string, Engine::Handle<ItemButtonInfo>> _inCloud; // the same for those only there
    std::vector<Awaited> _awaited;
    bool _isLaidOut = false; // with the last item
};
