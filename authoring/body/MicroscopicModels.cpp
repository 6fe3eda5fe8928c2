/*
 * Builds the microscopic models from a table and a folder of meshes. Rows become groups, a group's
 * meshes are smoothed and shaded together, and from them come a model file, a saved view and an
 * icon. The names of all pieces are added to the texts, and two lists of ids and paths are written
 * at the end. An error in any group ends it all without assets.
 */
#include "authoring/body/MicroscopicModels.h"

#include "anatomy/ContentLists.h"
#include "anatomy/SavedViews.h"
#include "authoring/body/Occlusion.h"
#include "authoring/body/PartModel.h"
#include "authoring/body/RegionalViews.h"
#include "authoring/body/Rows.h"
#include "authoring/body/ViewPainter.h"
#include "engine/files/Files.h"
#include "engine/files/Xml.h"

#include <limits>
#include <map>

using namespace Engine;

namespace Content {

namespace {

constexpr XmlStyle Style{.indent = 1};

/// One model with all its pieces; the first is the model itself.
struct Group {
    std::vector<MicroscopicPiece> pieces;
    // Pieces without a mesh have no entry here.
    std::map<std::string, MeshRef> meshes; // by piece
    Box extent;
};

bool IsModel(const MicroscopicPiece& piece) { return piece.id.ends_with("000"); }

Result<std::vector<Group>> ReadGroups(const std::string& table) {
    std::vector<Group> groups;
    for (const MicroscopicPiece& piece : ReadRows<MicroscopicPiece>(table)) {
        // MI01001000 is a model, and MI01001001 a piece of it: the first seven characters tell the
        // model, the last three the piece.
        if (!piece.id.starts_with("MI") || piece.id.size() != 10 || piece.object.empty() ||
            piece.name.empty())
            return Error("microscopic.tsv: \"" + piece.id +
                         "\" needs an id like MI01001000, an object and a name");
        // Any folder in the name makes it differ from its last part. An empty name passes, as a
        // piece may go without a mesh.
        if (piece.mesh != std::filesystem::path(piece.mesh).filename())
            return Error("microscopic.tsv: " + piece.id + " has its mesh outside the folder");
        // The order of rows matters: a model opens its group and its pieces follow before the next
        // model. So `pieces[0]` is the model in every group.
        if (IsModel(piece))
            groups.emplace_back();
        else if (groups.empty() || groups.back().pieces[0].id.substr(0, 7) != piece.id.substr(0, 7))
            return Error("microscopic.tsv: " + piece.id + " doesn't follow its model");
        groups.back().pieces.push_back(piece);
    }
    return groups;
}

Result<> ReadMeshes(Group& group, const std::filesystem::path& folder) {
    std::vector<MeshRef> all;
    for (const MicroscopicPiece& piece : group.pieces) {
        if (piece.mesh.empty())
            continue;
        const Result<std::string> file = ReadFile(folder / "meshes" / piece.mesh);
        const Result<MeshRef> mesh = file ? ReadMesh(*file) : Error(file.Why());
        if (!mesh)
            return Error(piece.mesh + ": " + mesh.Why());
        const MeshRef smoothed = Smoothed(**mesh);
        if (!smoothed)
            return Error(piece.mesh + " has no triangles");
        all.push_back(group.meshes[piece.id] = smoothed);
        group.extent.Add(smoothed->Extent());
    }
    // The tree holds all meshes of the group, so that pieces also shade each other. It must be
    // made after the last one is read.
    const TriangleTree tree = TreeOf(all);
    for (auto& [id, mesh] : group.meshes)
        mesh = Occluded(*mesh, tree, ShadowsOfTissue);
    // Later steps rely on this: without any vertex, neither the extent nor the icon's area would
    // mean anything.
    return all.empty() ? Error(group.pieces[0].id + " has nothing to show") : Result<>();
}

/// `above` is where the object above stands.
PartModel MakeModel(const Group& group, const MicroscopicPiece& piece, const Vector3& above) {
    const auto mesh = group.meshes.find(piece.id);
    const bool isSeen = mesh != group.meshes.end();
    // A piece without a mesh stands where the one above it does, so its own offset is zero and its
    // subparts keep their places.
    const Vector3 at = isSeen ? mesh->second->Extent().Center() : above;
    // Positions are relative: a center at x = 0.05 below one at 0.02 gives 0.03.
    PartModel model{piece.object + "_" + piece.id, piece.surface, at - above,
                    isSeen ? Finished(*mesh->second) : nullptr};
    for (const MicroscopicPiece& other : group.pieces) {
        // Pieces that name none they lie within hang directly from the model. One that names an id
        // outside its group gets into no model.
        if (!IsModel(other) && (other.within == piece.id || (other.within.empty() && IsModel(piece))))
            model.subparts.push_back(MakeModel(group, other, at));
    }
    return model;
}

/// What it covers one metre before the camera.
Rect SeenFrom(const Vector3& eye, const Group& group) {
    Vector2 low(std::numeric_limits<float>::max()), high = -low;
    for (const auto& [id, mesh] : group.meshes) {
        for (const MeshVertex& vertex : mesh->Vertices()) {
            // Seen from the side of larger z, with x mirrored: from (0, 0, 1), a vertex at (0.1,
            // 0.2, 0.5) lies at (-0.2, 0.4). The eye must be beyond all vertices in z, or the
            // division fails.
            const Vector3 way = eye - vertex.position;
            const Vector2 place(way.x / way.z, -way.y / way.z);
            low = glm::min(low, place);
            high = glm::max(high, place);
        }
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Picture Paint(const Group& group, const Surfaces& surfaces, const Vector3& eye) {
    std::vector<PaintedPart> parts;
    for (const MicroscopicPiece& piece : group.pieces) {
        const auto mesh = group.meshes.find(piece.id);
        const auto surface = surfaces.find(piece.surface);
        // An unknown surface doesn't hide a piece; it is painted without one.
        if (mesh != group.meshes.end())
            parts.push_back({mesh->second, surface == surfaces.end() ? nullptr : &surface->second});
    }
    return PaintView(parts, {.eye = eye, .area = ThumbnailAround(SeenFrom(eye, group))}, ThumbnailWidth,
                     ThumbnailHeight);
}

} // namespace

Result<std::vector<BodyAsset>> MakeMicroscopicModels(const std::filesystem::path& folder,
                                                     const Surfaces& surfaces, std::vector<BodyText>& texts) {
    std::vector<BodyAsset> assets;
    // No table means no microscopic models, which isn't an error.
    if (!std::filesystem::exists(folder / "microscopic.tsv"))
        return assets;
    const Result<std::string> table = ReadFile(folder / "microscopic.tsv");
    Result<std::vector<Group>> groups = table ? ReadGroups(*table) : Error(table.Why());
    if (!groups)
        return Error(groups.Why());
    LoadDataFromXml models, icons;
    for (Group& group : *groups) {
        if (Result<> read = ReadMeshes(group, folder); !read)
            return Error(read.Why());
        for (const MicroscopicPiece& piece : group.pieces)
            texts.push_back({piece.id, piece.name, piece.latin});
        const std::string& id = group.pieces[0].id;
        const std::string model = "Assets/Microscopic/" + id + ".glb",
                          icon = "Assets/Icons/Microscopic/" + id + ".png";
        LoadMicroscopicPositions pose;
        pose.ModelRotation = Quaternion(1, 0, 0, 0);
        // The saved view and the icon share this position, so the icon shows the model from where
        // the view has its camera.
        pose.CameraPosition = CameraBefore(group.extent);
        assets.push_back({model, "model", "", ToModelFile(MakeModel(group, group.pieces[0], Vector3(0)))});
        assets.push_back({"Assets/Microscopic/SavedScenesMicro/" + id + ".xml", "text", "microscopicxml",
                          ToXml(pose, "Status", Style)});
        assets.push_back({icon, "sprite", "", ToPng(Paint(group, surfaces, pose.CameraPosition))});
        // An entry reads "MI01001000;Assets/Microscopic/MI01001000.glb".
        models.HolderPaths.push_back(id + ";" + model);
        icons.HolderPaths.push_back(id + ";" + icon);
    }
    // Written after the loop, when both lists have the entries of all groups.
    assets.push_back({"Assets/AddressablesMicro.xml", "text", "", ToXml(models, "AddressablesPaths", Style)});
    assets.push_back(
        {"Assets/Icons/MicroscopicIcons.xml", "text", "", ToXml(icons, "AddressablesPaths", Style)});
    return assets;
}

} // namespace Content
