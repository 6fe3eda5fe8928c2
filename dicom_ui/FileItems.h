#pragma once

#include "accounts/files/AssetFile.h"
#include "accounts/files/CommonFile.h"
#include "dicom/DICOMInformation.h"
#include "engine/Event.h"
#include "engine/Template.h"
#include "ui/widgets/ThumbnailGrid.h"
#include "ui/windows/MenuToggleInfo.h"

#include <functional>
#include <list>
#include <memory>
#include <optional>
#include <set>
#include <string>

/// Fills a scrolling list with the user's files of one type, here and in the cloud: a click opens one, its
/// buttons delete it, send it into the cloud and copy its share code.
class FileItems : public Engine::Component {
public:
    RECORD(FileItems, _BadgeTemplate, _BadgeToggleTemplate, _Usage, _TurnsPictures)

    /// Clicked.
    Engine::Event<const AssetFile&> OnChosen;
    /// The same for one in the cloud, which is on this device by now.
    Engine::Event<const AssetFile&> OnFetched;
    /// What the loading screen says while a file is opened that has just come.
    static constexpr const char* OpeningFetched = "QX0340";

    /// Lists all of a type, but those whose metadata the filter refuses.
    using Filter = std::function<bool(const std::string& name, const VolumeDatasetMetaData&)>;
    Engine::Routine List(std::string fileType, Filter isShown = {});

    /// Whether the user sees one of this name that is on this device.
    bool HasHere(const std::string& name) { return Find(Kind::Here, name) != nullptr; }
    /// A new one, at the end; an older one of its name goes.
    void Add(const AssetFile& file);
    /// The same for a file of someone else's: the cloud has no copy of it among the user's own.
    void AddShared(const AssetFile& file);
    /// One that comes along, listed as long as the user has none of its name here.
    void AddSample(const std::string& name, VolumeDatasetMetaData metaData, Engine::Action<> onClicked);

private:
    enum class Kind { Here, InCloud, Sample };
    using ReadMetaData = std::function<VolumeDatasetMetaData()>; // on a background task
    struct Entry {
        Kind kind;
        std::string name;
        CommonFile file; // one here may have a copy in the cloud
        std::shared_ptr<ThumbnailGrid::Item> item;
        Engine::Handle<MenuToggleInfo> cloud;      // of the item: on while the cloud has a copy
        Engine::Handle<Engine::SceneObject> share; // only then
    };

    void ListHere(const AssetFile& file, const std::optional<FileData>& inCloud);
    void ListCloud(const FileData& file);
    /// What has changed there, on any device.
    void FollowCloud();
    void Remove(Kind kind, const std::string& name);
    Entry* Find(Kind kind, const std::string& name);

    void AddEntry(Kind kind, const std::string& name, CommonFile file, Engine::Action<> onClicked,
                  ReadMetaData readMetaData);
    void Arrange();
    void FillItem(Entry& entry);
    void AddButtonsHere(Entry& entry);
    void AddButtonsInCloud(Entry& entry);
    Engine::SceneObject& AddButton(ItemButtonInfo& item, const std::string& icon, Engine::Action<> onClicked);
    Engine::Handle<Engine::SceneObject> AddShareButton(ItemButtonInfo& item, const std::string& hash);
    void ShowCloudState(Entry& entry);

    void SwitchCloud(const AssetFile& file, bool isOn);
    void Choose(const AssetFile& file);
    void Fetch(const FileData& file);
    void ConfirmDeletion(const AssetFile& file);
    void Delete(const AssetFile& file);

    Engine::Template _BadgeTemplate, _BadgeToggleTemplate;
    std::string _Usage;          // how opening is counted, up to its last part
    bool _TurnsPictures = false; // they lie on their side in the files

    std::string _fileType;
    Filter _isShown;
    std::list<Entry> _entries;        // as they came
    std::set<std::string> _fromCloud; // what is only there: hashes
};
