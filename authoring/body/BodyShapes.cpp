#include "authoring/body/BodyShapes.h"

#include "authoring/body/BodyDocuments.h"
#include "authoring/body/Occlusion.h"
#include "authoring/body/PartModel.h"
#include "authoring/body/Surfaces.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/files/Files.h"

#include <algorithm>

using namespace Engine;

namespace Content {

namespace {

constexpr std::string_view Skeleton = "01";

std::vector<const SourceItem*> ShownItems(const BodySource& source) {
    std::vector<const SourceItem*> shown;
    for (const SourceItem& item : source.Items()) {
        if (!item.mesh.empty())
            shown.push_back(&item);
    }
    return shown;
}

Result<MeshRef> ReadShape(const std::filesystem::path& path) {
    const Result<std::string> file = ReadFile(path);
    const Result<MeshRef> mesh = file ? ReadMesh(*file) : Error(file.Why());
    if (!mesh)
        return Error(path.filename().string() + ": " + mesh.Why());
    const MeshRef smoothed = Smoothed(**mesh);
    return smoothed ? Result<MeshRef>(smoothed) : Error(path.filename().string() + " has no triangles");
}

/// The skins of man and woman lie in the same place, so each counts as a system of its own.
std::string SystemOf(const std::string& id) { return id.substr(0, id.starts_with("15") ? 3 : 2); }

/// The triangles of each body system.
std::map<std::string, TriangleTree> SystemsIn(const BodyShapes& shapes) {
    std::map<std::string, std::vector<MeshRef>> meshes;
    for (const auto& [id, mesh] : shapes)
        meshes[SystemOf(id)].push_back(mesh);
    std::map<std::string, TriangleTree> trees;
    for (const auto& [system, all] : meshes)
        trees.emplace(system, TreeOf(all));
    return trees;
}

PartModel MakeModel(const SourceItem& item, const BodyShapes& shapes) {
    const Mesh& mesh = *shapes.at(item.id);
    return {ObjectName(item), SurfaceOf(item), mesh.Extent().Center(), Finished(mesh)};
}

} // namespace

std::vector<MeshRef> ShapesOf(const std::string& partId, const BodyShapes& shapes) {
    const std::string_view stem = std::string_view(partId).substr(0, 7); // subparts differ in the last digit
    std::vector<MeshRef> own;
    for (auto shape = shapes.find(partId); shape != shapes.end() && shape->first.starts_with(stem); ++shape)
        own.push_back(shape->second);
    return own;
}

Result<BodyShapes> ReadShapes(const BodySource& source, Progress& progress) {
    const std::vector<const SourceItem*> items = ShownItems(source);
    std::vector<Result<MeshRef>> meshes(items.size(), MeshRef());
    ::Drawing::Parallel(int(items.size()), [&](int i) {
        meshes[std::size_t(i)] = ReadShape(source.MeshFile(*items[std::size_t(i)]));
        progress.Add(1);
    });
    BodyShapes shapes;
    for (std::size_t i = 0; i < items.size(); ++i) {
        if (!meshes[i])
            return Error(meshes[i].Why());
        shapes[items[i]->id] = *meshes[i];
    }
    return shapes;
}

std::size_t CountVertices(const BodyShapes& shapes) {
    std::size_t count = 0;
    for (const auto& [id, mesh] : shapes)
        count += mesh->Vertices().size();
    return count;
}

void Light(BodyShapes& shapes, Progress& progress) {
    const std::map<std::string, TriangleTree> systems = SystemsIn(shapes);
    std::vector<BodyShapes::value_type*> order;
    for (auto& shape : shapes)
        order.push_back(&shape);
    // The largest come first, so that no core is left with one at the end.
    std::ranges::sort(order, std::greater(),
                      [](const auto* shape) { return shape->second->Vertices().size(); });
    ::Drawing::Parallel(int(order.size()), [&](int i) {
        auto& [id, mesh] = *order[std::size_t(i)];
        const std::string system = SystemOf(id);
        mesh = Occluded(*mesh, systems.at(system), system == Skeleton ? ShadowsOfBones : ShadowsOfTissue);
        progress.Add(mesh->Vertices().size());
    });
}

std::vector<std::pair<const SourceItem*, std::string>> MakeModelFiles(const BodySource& source,
                                                                      const BodyShapes& shapes) {
    std::map<const SourceItem*, std::vector<const SourceItem*>> subparts;
    std::vector<std::pair<const SourceItem*, std::string>> files;
    for (const SourceItem* item : ShownItems(source)) {
        if (item->IsPart())
            files.push_back({item, ""});
        else
            subparts[source.Above(*item).front()].push_back(item);
    }
    ::Drawing::Parallel(int(files.size()), [&](int i) {
        auto& [item, file] = files[std::size_t(i)];
        PartModel part = MakeModel(*item, shapes);
        const auto below = subparts.find(item);
        for (const SourceItem* subpart :
             below == subparts.end() ? std::vector<const SourceItem*>() : below->second) {
            part.subparts.push_back(MakeModel(*subpart, shapes));
            part.subparts.back().position -= part.position;
        }
        file = ToModelFile(part);
    });
    return files;
}

} // namespace Content
