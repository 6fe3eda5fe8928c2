/*
 * Divides parts of the body into regions, either to cut subparts out of them or to show them as
 * coloured maps. A division is authored for one part, and `OfAllParts` spreads it to similar parts
 * and to the left side. `CutSubparts` changes the source and the shapes in place, whereas
 * `MakeFeatureMaps` needs the shapes from before that cutting as well as those after it. The maps
 * are checked against the landmarks of the body, and one landmark that isn't shown turns the whole
 * result into an error.
 */
#include "authoring/body/BodyRegions.h"

#include "anatomy/ContentLists.h"
#include "authoring/body/BodyDocuments.h"
#include "authoring/body/Division.h"
#include "authoring/body/MuscleMarks.h"
#include "authoring/body/PartModel.h"
#include "authoring/body/RegionCut.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/files/Embedded.h"
#include "engine/files/Xml.h"

#include <algorithm>
#include <set>
#include <string_view>

using namespace Engine;

namespace Content {

namespace {

constexpr std::size_t RegionColors = 6; // materials "region1" and so on

/// Whether the map shows the landmark's region there.
bool IsShown(const Landmark& landmark, const PartModel& map, const Vector3& partPlace) {
    // Metres. A large triangle's corners may lie further off, and what faces a side is laid on the surface.
    const float near = glm::length(landmark.facing) > 0 ? 0.01f : 0.002f;
    return std::ranges::any_of(map.subparts.front().subparts, [&](const PartModel& region) {
        const auto isThere = [&](const MeshVertex& vertex) {
            // Vertices lie around the middle of their region, and regions around the place of the
            // part, so both are added to get back into the body, where the landmark is given.
            const Vector3 place = vertex.position + region.position + partPlace;
            const Vector3 nearest = NearestOnLine(place, landmark.from, landmark.to);
            // A landmark with a reach of 0.005 that faces a side is found by a vertex within 0.015
            // of its line, one without a facing within 0.007.
            return glm::distance(place, nearest) < landmark.reach + near;
        };
        // The underscore before the name makes the whole name count, so "trochanter" isn't taken
        // for "Greater trochanter".
        return region.name.ends_with("_" + landmark.region) &&
               std::ranges::any_of(region.mesh->Vertices(), isThere);
    });
}

/// In the part's place there is nothing to show but all regions together.
PartModel Holder(std::string name) { return {std::move(name), "", Vector3(0), nullptr}; }

bool HasItem(const BodySource& source, const std::string& name) {
    return std::ranges::find(source.Items(), name, &SourceItem::name) != source.Items().end();
}

bool IsRight(const std::string& part) { return part.starts_with("Right "); }

// Places are shares of the part's size, so an x of 0.2 becomes 0.8. A negative x means that no
// place is given, and has to stay negative. The facing is a direction and just changes its sign.
// Ids stay as they are, since both sides share them. The part's name must begin with "Right".
DividedPart Mirrored(DividedPart map) {
    map.part.replace(0, std::string_view("Right").size(), "Left");
    for (BodyRegion& region : map.regions) {
        for (Vector3* place : {&region.at, &region.to}) {
            if (place->x >= 0)
                place->x = 1 - place->x;
        }
        region.facing.x = -region.facing.x;
    }
    return map;
}

DividedPart ForAlike(DividedPart map, const AlikePart& alike) {
    map.part = alike.part;
    // The number stands one character earlier in ids that begin with "LN": with "05", "LNL04000"
    // becomes "LNL05000". As many characters are replaced as the number has, so the id keeps its
    // length.
    for (BodyRegion& region : map.regions) // "N01L0401", "LNL04000"
        region.id.replace(region.id.starts_with("LN") ? 3 : 4, alike.number.size(), alike.number);
    return map;
}

} // namespace

// Only the first item of that name is looked at; if it is no part, the result is null. The pointer
// leads into the source's own list, so don't hold on to it while items are added.
const SourceItem* FindPart(const BodySource& source, const std::string& name) {
    const auto found = std::ranges::find(source.Items(), name, &SourceItem::name);
    return found != source.Items().end() && found->IsPart() ? &*found : nullptr;
}

// Whole names are compared, without the blanks around them: in "Acromion, Spine of scapula",
// "Spine" alone isn't found.
bool BodyRegion::IsOn(std::string_view landmark) const {
    return std::ranges::any_of(Split(on, ','),
                               [&](std::string_view name) { return Trimmed(name) == landmark; });
}

// A map of a right part with two alike right parts gives six maps, each right one directly
// followed by its mirror image. A part whose name doesn't begin with "Right " isn't mirrored.
std::vector<DividedPart> OfAllParts(const std::vector<DividedPart>& maps) {
    std::vector<DividedPart> all;
    const auto add = [&](const DividedPart& map) {
        all.push_back(map);
        if (IsRight(map.part))
            all.push_back(Mirrored(map));
    };
    for (const DividedPart& map : maps) {
        add(map);
        for (const AlikePart& alike : map.alike)
            add(ForAlike(map, alike));
    }
    return all;
}

std::string RegionsOf(const DividedPart& map, const std::vector<DividedPart>& ofAllParts) {
    // The kind of `map` is tested in here, so for anything but landmarks nothing is found and the
    // ids are listed alone. With `ofAllParts` holding the mirrored maps, too, a left part finds
    // its own attachments.
    const auto attachments = std::ranges::find_if(ofAllParts, [&](const DividedPart& other) {
        return map.kind == "Landmarks" && other.kind == Attachments && other.part == map.part;
    });
    std::string regions;
    for (const BodyRegion& region : map.regions) {
        if (region.name.empty())
            continue;
        regions += (regions.empty() ? "" : " ") + region.id;
        if (attachments == ofAllParts.end())
            continue;
        for (const BodyRegion& attachment : attachments->regions)
            regions += attachment.IsOn(region.name) ? ":" + attachment.id : "";
    }
    return regions;
}

PartModel MakeFeatureMap(const DividedPart& map, const SourceItem& part, const Mesh& mesh,
                         const Vector3& place, Contacts& contacts) {
    // Regions of both sides are told apart, and have one name.
    const char side = part.name.starts_with("Right ") ? 'R' : part.name.starts_with("Left ") ? 'L' : '0';
    PartModel regions = Holder("Regions");
    // The authored places are moved to the landmarks and, for attachments, to the muscles before
    // the mesh is cut, since the cut goes by the final places.
    Division division = Divide(map.regions, mesh.Extent());
    GoToLandmarks(division, part.id, contacts.Source().Landmarks(), mesh.Extent());
    if (map.kind == Attachments)
        GoToMuscles(division, part, mesh, contacts);
    const std::vector<MeshRef> meshes = CutIntoRegions(mesh, division.places);
    for (std::size_t i = 0; i < meshes.size(); ++i) {
        // A region that got nothing of the mesh is left out but still counted, so the colours of
        // those behind it don't shift.
        if (!meshes[i])
            continue;
        const BodyRegion& region = division.regions[i];
        // The side follows the id: "N01L0401" becomes "N01L0401R_" and the name. Without a surface
        // of its own, a region takes one of six colours in turn, so the seventh has "region1"
        // again. `IsShown` relies on the position being relative to `place`.
        regions.subparts.push_back(
            {region.id + side + "_" + region.name,
             region.surface.empty() ? "region" + std::to_string(i % RegionColors + 1) : region.surface,
             meshes[i]->Extent().Center() - place, Finished(*Thinned(*meshes[i]), Looks::FromNear)});
    }
    PartModel root = Holder(PartIdOf(part) + "_" + map.kind);
    root.subparts = {std::move(regions)};
    return root;
}

Result<BodyRegionList> BodyRegionList::Read() {
    return Authored::ReadDocument<BodyRegionList>(ReadEmbedded("content/data/BodyRegions.xml").value_or(""));
}

void CutSubparts(const std::vector<DividedPart>& parts, BodySource& source, BodyShapes& shapes) {
    for (const DividedPart& divided : parts) {
        const SourceItem* found = FindPart(source, divided.part);
        // Skipped are parts that the body lacks, that already have a subpart numbered 1, or of
        // whose regions one is already listed by name. So nothing is listed twice.
        if (!found || source.Find(found->id.substr(0, 7) + "1") ||
            std::ranges::any_of(divided.regions,
                                [&](const auto& region) { return HasItem(source, region.name); }))
            continue;
        // A copy, because `found` points into the list that `source.Add` extends below.
        const SourceItem part = *found;
        // Refers to the mesh that the shapes hold now. All cutting has to be done before that
        // entry is replaced below.
        const Mesh& whole = *shapes.at(part.id);
        const Division division = Divide(divided.regions, whole.Extent());
        const std::vector<MeshRef> meshes = CutIntoRegions(whole, division.places);
        // The first region without a name is what remains of the part. If there is none, or it got
        // no mesh, the part stays whole.
        const std::size_t rest = std::size_t(std::ranges::find(division.regions, "", &BodyRegion::name) -
                                             division.regions.begin());
        if (rest == meshes.size() || !meshes[rest]) // it would vanish
            continue;
        shapes[part.id] = meshes[rest];
        char number = '1';
        for (std::size_t i = 0; i < meshes.size(); ++i) {
            const BodyRegion& region = division.regions[i];
            if (region.name.empty() || !meshes[i])
                continue;
            SourceItem subpart{part.id, region.name, part.sex, "", part.mesh, region.latin};
            // The number replaces the last character of the part's id: "01020300" gives
            // "01020301", then "01020302". Regions without a mesh were skipped before, so they
            // leave no gaps.
            subpart.id.back() = number++;
            const Result<> added = source.Add(subpart);
            Require(bool(added), "A region can be listed like any other item");
            shapes[subpart.id] = meshes[i];
        }
    }
}

Result<std::vector<BodyAsset>> MakeFeatureMaps(const std::vector<DividedPart>& maps, const BodySource& source,
                                               const BodyShapes& whole, const BodyShapes& shapes,
                                               std::vector<BodyText>& texts) {
    std::vector<BodyAsset> assets;
    LoadFeatures list;
    std::set<std::string> named;
    Contacts contacts(source, whole);
    // A copy from which each landmark is struck once a map shows it. It is judged after the last
    // map, because a part can have several and one of them is enough.
    std::vector<Landmark> lost = source.Landmarks();
    const std::vector<DividedPart> ofAllParts = OfAllParts(maps);
    for (const DividedPart& map : ofAllParts) {
        const SourceItem* part = FindPart(source, map.part);
        if (!part)
            continue;
        // The place comes from the part as it is after cutting, but the map is made from the uncut
        // mesh, so its regions cover the subparts as well.
        const Vector3 place = shapes.at(part->id)->Extent().Center();
        const PartModel model = MakeFeatureMap(map, *part, *whole.at(part->id), place, contacts);
        std::erase_if(lost, [&](const Landmark& landmark) {
            return landmark.part == part->id && IsShown(landmark, model, place);
        });
        const std::string address = "Assets/FeatureMaps/" + PartIdOf(*part) + "_" + map.kind + ".glb";
        assets.push_back({address, "model", "", ToModelFile(model)});
        for (const BodyRegion& region : map.regions) {
            // Left and right maps share their ids, so a text is added only when its id first comes
            // up.
            if (!region.name.empty() && named.insert(region.id).second)
                texts.push_back({region.id, region.name, region.latin});
        }

        const std::string system = "S" + part->id.substr(0, 2);
        auto ofSystem = std::ranges::find(list.featuremap, system, &FeatureMaps::systemid);
        // Systems, and kinds within them, are appended when they first occur, so the list follows
        // the order of the maps. `insert` returns the new entry, with which the code goes on.
        if (ofSystem == list.featuremap.end())
            ofSystem = list.featuremap.insert(ofSystem, {system, {}});
        auto& kinds = ofSystem->featurecategories;
        auto ofKind = std::ranges::find(kinds, map.kind, &FeatureCategories::featuremapcategory);
        if (ofKind == kinds.end())
            ofKind = kinds.insert(ofKind, {map.kind, {}});
        ofKind->featurepaths.push_back(PartIdOf(*part) + ";" + address + ";" + RegionsOf(map, ofAllParts));
    }
    // By this point `texts` has been added to, so after an error the caller still finds the new
    // texts in it.
    if (!lost.empty())
        return Error("landmarks.tsv: " + lost.front().part + " shows no \"" + lost.front().region +
                     "\" where it should lie; no map names it, or it lies beside the part");
    assets.push_back(
        {"Assets/AddressablesFeaturesMapsTest.xml", "text", "", ToXml(list, "FeatureMaps", {.indent = 1})});
    return assets;
}

} // namespace Content
