#pragma once

#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The lists that name further content: models, pictures and notes. A document that is refused changes
// nothing.

namespace Brantor::Anatomy {

struct RemoteAssetItem {
    std::string _Id, _Address;
};

/// From an entry such as "MI01001000;Assets/Microscopic/MI01001000.glb". None without a ";".
std::optional<RemoteAssetItem> AddressIn(std::string_view entry);

/// A region that a feature map shows, known without its model. The ids are those of names, the same for both
/// of a pair.
struct ListedRegion {
    std::string id;
    std::vector<std::string> attachments; // of muscles, if it is a landmark
};

/// What stands behind a map's address: "N01710190;Assets/….glb;N01L0102 N01L0103:N01A0101:N01A0102".
std::vector<ListedRegion> RegionsIn(std::string_view entry);

} // namespace Brantor::Anatomy

/// Ids with the addresses of their content.
struct LoadDataFromXml {
    std::vector<std::string> HolderPaths;
    RECORD(LoadDataFromXml, HolderPaths)

    Engine::Result<> LoadXMLFromString(std::string_view text);
};

/// Where an action's part stands at first.
struct AnimInfo {
    std::string id;
    Engine::Vector3 _AnimPosition, _AnimRotation; // degrees
    RECORD(AnimInfo, id, _AnimPosition, _AnimRotation)
};

/// Which bones of the common rig move an action's parts: "id;index of the root bone;path;path".
struct LoadAnimDataFromXml {
    std::vector<std::string> HolderPaths;
    std::vector<AnimInfo> AnimHolderPositions;
    RECORD(LoadAnimDataFromXml, HolderPaths, AnimHolderPositions)

    Engine::Result<> LoadXMLFromString(std::string_view text);
};

struct FeatureCategories {
    std::string featuremapcategory;
    std::vector<std::string> featurepaths; // ids with addresses
    RECORD(FeatureCategories, featuremapcategory, featurepaths)
};

struct FeatureMaps {
    std::string systemid;
    std::vector<FeatureCategories> featurecategories;
    RECORD(FeatureMaps, systemid, featurecategories)
};

struct LoadFeatures {
    std::vector<FeatureMaps> featuremap;
    RECORD(LoadFeatures, featuremap)

    Engine::Result<> LoadFeaturesText(std::string_view text);
};

/// Clinical notes, in parallel columns.
struct ClinicalHolder {
    std::vector<std::string> DataDiseaseID, DataDiseaseName, DataDiseaseDescription;
    RECORD(ClinicalHolder, DataDiseaseID, DataDiseaseName, DataDiseaseDescription)

    Engine::Result<> LoadClinicalXml(std::string_view text);
};

struct XmlImage {
    std::string CadaverId, ImageDescription;
    std::vector<std::string> ParentIds; // items that the picture belongs to
    std::string ImageTitle;             // a text's id
};

struct LoadCadaverXml {
    std::vector<XmlImage> xmlimages;

    /// Adds to what is there.
    Engine::Result<> LoadImgXML(std::string_view text);
};
