#include "authoring/body/BodyRegions.h"

#include "anatomy/ContentLists.h"
#include "authoring/body/BodyDocuments.h"
#include "authoring/body/PartModel.h"
#include "engine/Embedded.h"
#include "engine/Template.h"
#include "engine/Xml.h"

#include <algorithm>
#include <limits>

using namespace Engine;

namespace Content {

namespace {

constexpr std::size_t RegionColors = 6; // materials "region1" and so on

/// In the part's middle there is nothing to show, but all regions together have its place.
PartModel Holder(std::string name) { return {std::move(name), "", Vector3(0), nullptr}; }

std::size_t NearestRegion(const std::vector<BodyRegion>& regions, const Box& extent, const Vector3& point) {
    const auto distance = [&](const BodyRegion& region) {
        const Vector3 from = extent.low + region.at * extent.Size();
        const Vector3 way = region.to.x < 0 ? Vector3(0) : extent.low + region.to * extent.Size() - from;
        const float length = std::max(glm::dot(way, way), 1e-12f);
        return glm::distance(from + way * glm::clamp(glm::dot(point - from, way) / length, 0.0f, 1.0f),
                             point);
    };
    return std::size_t(std::ranges::min_element(regions, {}, distance) - regions.begin());
}

/// Of the first region without a name.
std::size_t PlaceOfRest(const std::vector<BodyRegion>& regions) {
    return std::size_t(std::ranges::find(regions, "", &BodyRegion::name) - regions.begin());
}

/// The mesh of these triangles alone.
MeshRef Extract(const Mesh& mesh, const std::vector<std::uint32_t>& corners) {
    std::vector<std::uint32_t> places(mesh.Vertices().size(), std::numeric_limits<std::uint32_t>::max());
    std::vector<MeshVertex> vertices;
    std::vector<std::uint32_t> own;
    for (const std::uint32_t corner : corners) {
        if (places[corner] == std::numeric_limits<std::uint32_t>::max()) {
            places[corner] = std::uint32_t(vertices.size());
            vertices.push_back(mesh.Vertices()[corner]);
        }
        own.push_back(places[corner]);
    }
    return std::make_shared<const Mesh>(std::move(vertices), std::vector<Mesh::Level>{{std::move(own)}});
}

/// A mesh for each region; null where nothing is near.
std::vector<MeshRef> Cut(const Mesh& mesh, const std::vector<BodyRegion>& regions) {
    std::vector<std::vector<std::uint32_t>> corners(regions.size());
    const std::vector<std::uint32_t>& all = mesh.Levels().front().corners;
    for (std::size_t i = 0; i + 2 < all.size(); i += 3) {
        Vector3 middle(0);
        for (std::size_t corner = i; corner < i + 3; ++corner)
            middle += mesh.Vertices()[all[corner]].position / 3.0f;
        std::size_t region = NearestRegion(regions, mesh.Extent(), middle);
        if (regions[region].name.empty()) // all that stays is one piece
            region = PlaceOfRest(regions);
        corners[region].insert(corners[region].end(), &all[i], &all[i] + 3);
    }
    std::vector<MeshRef> meshes;
    for (const std::vector<std::uint32_t>& own : corners)
        meshes.push_back(own.empty() ? nullptr : Extract(mesh, own));
    return meshes;
}

bool HasItem(const BodySource& source, const std::string& name) {
    return std::ranges::find(source.Items(), name, &SourceItem::name) != source.Items().end();
}

const SourceItem* FindPart(const BodySource& source, const std::string& name) {
    const auto found = std::ranges::find(source.Items(), name, &SourceItem::name);
    return found != source.Items().end() && found->IsPart() ? &*found : nullptr;
}

PartModel MakeMap(const DividedPart& map, const SourceItem& part, const Mesh& mesh) {
    PartModel regions = Holder("Regions");
    const std::vector<MeshRef> meshes = Cut(mesh, map.regions);
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        if (!meshes[i])
            continue;
        const BodyRegion& region = map.regions[i];
        regions.subparts.push_back(
            {region.id + "_" + region.name, "region" + std::to_string(i % RegionColors + 1),
             meshes[i]->Extent().Center() - mesh.Extent().Center(), Finished(*meshes[i])});
    }
    PartModel root = Holder(PartIdOf(part) + "_" + map.kind);
    root.subparts = {std::move(regions)};
    return root;
}

} // namespace

Result<BodyRegionList> BodyRegionList::Read() {
    return Authored::ReadDocument<BodyRegionList>(ReadEmbedded("content/data/BodyRegions.xml").value_or(""));
}

void CutSubparts(const std::vector<DividedPart>& parts, BodySource& source, BodyShapes& shapes) {
    for (const DividedPart& divided : parts) {
        const SourceItem* found = FindPart(source, divided.part);
        if (!found || source.Find(found->id.substr(0, 7) + "1") ||
            std::ranges::any_of(divided.regions,
                                [&](const auto& region) { return HasItem(source, region.name); }))
            continue;
        const SourceItem part = *found;
        const std::vector<MeshRef> meshes = Cut(*shapes.at(part.id), divided.regions);
        const std::size_t rest = PlaceOfRest(divided.regions);
        if (rest == meshes.size() || !meshes[rest]) // it would vanish
            continue;
        shapes[part.id] = meshes[rest];
        char number = '1';
        for (std::size_t i = 0; i < meshes.size(); ++i) {
            const BodyRegion& region = divided.regions[i];
            if (region.name.empty() || !meshes[i])
                continue;
            SourceItem subpart{part.id, region.name, part.sex, "", part.mesh, region.latin};
            subpart.id.back() = number++;
            const Result<> added = source.Add(subpart);
            Require(bool(added), "A region can be listed like any other item");
            shapes[subpart.id] = meshes[i];
        }
    }
}

std::vector<BodyAsset> MakeFeatureMaps(const std::vector<DividedPart>& maps, const BodySource& source,
                                       const BodyShapes& shapes, std::vector<BodyText>& texts) {
    std::vector<BodyAsset> assets;
    LoadFeatures list;
    for (const DividedPart& map : maps) {
        const SourceItem* part = FindPart(source, map.part);
        if (!part)
            continue;
        const std::string address = "Assets/FeatureMaps/" + PartIdOf(*part) + "_" + map.kind + ".glb";
        assets.push_back({address, "model", "", ToModelFile(MakeMap(map, *part, *shapes.at(part->id)))});
        for (const BodyRegion& region : map.regions)
            texts.push_back({region.id, region.name, region.latin});

        const std::string system = "S" + part->id.substr(0, 2);
        auto ofSystem = std::ranges::find(list.featuremap, system, &FeatureMaps::systemid);
        if (ofSystem == list.featuremap.end())
            ofSystem = list.featuremap.insert(ofSystem, {system, {}});
        auto& kinds = ofSystem->featurecategories;
        auto ofKind = std::ranges::find(kinds, map.kind, &FeatureCategories::featuremapcategory);
        if (ofKind == kinds.end())
            ofKind = kinds.insert(ofKind, {map.kind, {}});
        ofKind->featurepaths.push_back(PartIdOf(*part) + ";" + address);
    }
    assets.push_back(
        {"Assets/AddressablesFeaturesMapsTest.xml", "text", "", ToXml(list, "FeatureMaps", {.indent = 1})});
    return assets;
}

} // namespace Content
