/*
 * Reads the lists that name further content and takes their entries apart. Most loaders leave the
 * whole document to ReadRecord, while the pictures are read element by element. Entries stay plain
 * text in the lists until AddressIn and RegionsIn split them.
 */
#include "anatomy/ContentLists.h"

#include "anatomy/data/ReadRecord.h"
#include "engine/Text.h"
#include "engine/files/XmlDocument.h"

using namespace Engine;
using Brantor::Anatomy::ReadRecord;

namespace Brantor::Anatomy {

// Pieces after the second are ignored, so an entry that goes on with regions gives its address
// here too.
std::optional<RemoteAssetItem> AddressIn(std::string_view entry) {
    const std::vector<std::string_view> pieces = Split(entry, ';');
    if (pieces.size() < 2)
        return std::nullopt;
    return RemoteAssetItem{std::string(pieces[0]), std::string(pieces[1])};
}

std::vector<ListedRegion> RegionsIn(std::string_view entry) {
    const std::vector<std::string_view> pieces = Split(entry, ';');
    std::vector<ListedRegion> regions;
    if (pieces.size() < 3 || pieces[2].empty())
        return regions;
    // "N01L0102 N01L0103:N01A0101:N01A0102" gives two regions: the first without attachments, the
    // second with two.
    for (const std::string_view region : Split(pieces[2], ' ')) {
        const std::vector<std::string_view> ids = Split(region, ':');
        regions.push_back({std::string(ids[0]), {ids.begin() + 1, ids.end()}});
    }
    return regions;
}

} // namespace Brantor::Anatomy

Result<> LoadDataFromXml::LoadXMLFromString(std::string_view text) {
    return ReadRecord(*this, text, "AddressablesPaths");
}

Result<> LoadAnimDataFromXml::LoadXMLFromString(std::string_view text) {
    return ReadRecord(*this, text, "AddressablesPaths");
}

Result<> LoadFeatures::LoadFeaturesText(std::string_view text) {
    return ReadRecord(*this, text, "FeatureMaps");
}

Result<> ClinicalHolder::LoadClinicalXml(std::string_view text) {
    return ReadRecord(*this, text, "DiseasesData");
}

Result<> LoadCadaverXml::LoadImgXML(std::string_view text) {
    const Result<XmlDocument> document = XmlDocument::Parse(text);
    if (!document)
        return Error(document.Why());
    // Gathered aside and added at the end, so an error at a later image leaves xmlimages as it
    // was.
    std::vector<XmlImage> images;
    for (const XmlElement& element : document->Root().Children()) {
        if (element.Name() != "Image")
            continue;
        // An image without its id or title refuses the whole document; one without ParentID is
        // taken with no parents.
        const XmlElement id = element.Child("ImageID"), title = element.Child("ImageTitleID");
        if (!id || !title)
            return Error("line " + std::to_string(document->LineOf(element)) + ": An image lacks its " +
                         (id ? "title" : "id"));
        XmlImage& image = images.emplace_back();
        image.CadaverId = id.Text();
        image.ImageTitle = title.Text();
        image.ImageDescription = element.Child("ImageDescription").Text();
        if (const XmlElement parents = element.Child("ParentID")) {
            for (const std::string_view parent : Split(parents.Text(), ','))
                image.ParentIds.emplace_back(parent);
        }
    }
    xmlimages.insert(xmlimages.end(), images.begin(), images.end());
    return {};
}
