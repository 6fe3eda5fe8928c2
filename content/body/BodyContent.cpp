#include "content/body/BodyContent.h"

#include "content/body/BodyDocuments.h"
#include "content/body/BodyPictures.h"
#include "content/body/BodyTexts.h"
#include "content/body/Occlusion.h"
#include "content/body/PartModel.h"
#include "content/body/RegionalViews.h"
#include "content/body/Surfaces.h"
#include "content/drawing/shapes/Parallel.h"
#include "engine/Files.h"
#include "engine/Xml.h"

#include <algorithm>
#include <mutex>

using namespace Engine;

namespace Content {

namespace {

constexpr XmlStyle Style{.indent = 1};
// Of the whole work.
constexpr float ShareOfReading = 0.1f, ShareOfPictures = 0.25f;

/// Tells how much of the work is done, in hundredths.
class Progress {
public:
    Progress(float begin, float end, std::size_t steps, const std::function<void(float)>& onProgress)
        : _begin(begin), _end(end), _steps(steps), _onProgress(onProgress) {}

    void Add(std::size_t steps) {
        const std::lock_guard lock(_mutex);
        _done += steps;
        const float share = _begin + (_end - _begin) * float(_done) / float(_steps);
        if (share < _told + 0.01f && _done < _steps)
            return;
        _told = share;
        _onProgress(share);
    }

private:
    const float _begin, _end;
    const std::size_t _steps;
    const std::function<void(float)>& _onProgress;
    std::mutex _mutex;
    std::size_t _done = 0;
    float _told = 0;
};

/// An item with its mesh, where it lies in the body.
struct Shape {
    const SourceItem* item;
    MeshRef mesh; // null: it can't be read
    std::string why;
};

void ReadShape(const BodySource& source, Shape& shape) {
    const Result<std::string> file = ReadFile(source.MeshFile(*shape.item));
    const Result<MeshRef> mesh = file ? ReadMesh(*file) : Error(file.Why());
    if (mesh)
        shape.mesh = Smoothed(**mesh);
    if (!shape.mesh)
        shape.why = shape.item->mesh + ": " + (mesh ? "it has no triangles" : mesh.Why());
}

Result<std::vector<Shape>> ReadShapes(const BodySource& source,
                                      const std::function<void(float)>& onProgress) {
    std::vector<Shape> shapes;
    for (const SourceItem& item : source.Items()) {
        if (!item.mesh.empty())
            shapes.push_back({&item, nullptr, ""});
    }
    Progress progress(0, ShareOfReading, shapes.size(), onProgress);
    Drawing::Parallel(int(shapes.size()), [&](int i) {
        ReadShape(source, shapes[std::size_t(i)]);
        progress.Add(1);
    });
    for (const Shape& shape : shapes) {
        if (!shape.mesh)
            return Error(shape.why);
    }
    return shapes;
}

bool IsBone(const Shape& shape) { return shape.item->id.starts_with("01"); }

TriangleTree SkeletonOf(const std::vector<Shape>& shapes) {
    std::vector<MeshRef> bones;
    for (const Shape& shape : shapes) {
        if (IsBone(shape))
            bones.push_back(shape.mesh);
    }
    return TreeOf(bones);
}

/// Gives each its light. The largest come first, so that no core is left with one at the end.
void Light(std::vector<Shape>& shapes, const std::function<void(float)>& onProgress) {
    const TriangleTree skeleton = SkeletonOf(shapes);
    std::vector<Shape*> order;
    std::size_t vertices = 0;
    for (Shape& shape : shapes) {
        order.push_back(&shape);
        vertices += shape.mesh->Vertices().size();
    }
    std::ranges::sort(order, std::greater(),
                      [](const Shape* shape) { return shape->mesh->Vertices().size(); });
    Progress progress(ShareOfReading, 1 - ShareOfPictures, vertices, onProgress);
    Drawing::Parallel(int(order.size()), [&](int i) {
        Shape& shape = *order[std::size_t(i)];
        shape.mesh = Occluded(*shape.mesh, skeleton, IsBone(shape));
        progress.Add(shape.mesh->Vertices().size());
    });
}

std::vector<PartModel> MakeModels(const std::vector<Shape>& shapes) {
    std::vector<PartModel> models(shapes.size());
    Drawing::Parallel(int(shapes.size()), [&](int i) {
        const auto& [item, mesh, why] = shapes[std::size_t(i)];
        models[std::size_t(i)] = {ObjectName(*item), SurfaceOf(*item), mesh->Extent().Center(),
                                  Finished(*mesh)};
    });
    return models;
}

void AddModels(const BodySource& source, const std::vector<Shape>& shapes, std::vector<BodyAsset>& assets) {
    std::vector<PartModel> models = MakeModels(shapes);
    std::map<const SourceItem*, PartModel*> parts;
    for (std::size_t i = 0; i < shapes.size(); ++i)
        parts[shapes[i].item] = &models[i];
    for (const Shape& shape : shapes) {
        if (!shape.item->IsSubpart())
            continue;
        PartModel& part = *parts.at(source.Above(*shape.item).front());
        part.subparts.push_back(*parts.at(shape.item));
        part.subparts.back().position -= part.position;
    }
    for (const Shape& shape : shapes) {
        if (shape.item->IsPart())
            assets.push_back({ModelAddress(*shape.item), "model", "", ToModelFile(*parts.at(shape.item))});
    }
}

Result<> CheckSurfaces(const BodySource& source, const Surfaces& surfaces) {
    for (const SourceItem& item : source.Items()) {
        if (!item.mesh.empty() && !surfaces.contains(SurfaceOf(item)))
            return Error(item.id + " has the surface \"" + SurfaceOf(item) +
                         "\", for which there is no material");
    }
    return {};
}

} // namespace

Result<BodyContent> MakeBodyContent(const std::filesystem::path& folder, const BodySurroundings& surroundings,
                                    const std::function<void(float)>& onProgress) {
    Result<BodySource> source = BodySource::Read(folder);
    if (!source)
        return Error(source.Why());
    if (const Result<> known = CheckSurfaces(*source, surroundings.surfaces); !known)
        return Error(known.Why());
    source->Complete(ReadTexts(surroundings.english, surroundings.latin));
    Result<std::vector<Shape>> shapes = ReadShapes(*source, onProgress);
    if (!shapes)
        return Error(shapes.Why());
    Light(*shapes, onProgress);
    PartBounds bounds;
    std::map<std::string, MeshRef> meshes;
    for (const Shape& shape : *shapes) {
        bounds[shape.item->id] = shape.mesh->Extent();
        meshes[shape.item->id] = shape.mesh;
    }

    BodyContent body;
    const auto add = [&](const std::string& address, const std::string& label, std::string bytes) {
        body.assets.push_back({address, "text", label, std::move(bytes)});
    };
    add("Assets/Items.xml", "", ToXml(MakeItemTable(*source), "ItemsData", Style));
    add("Assets/AnatomyDataInfo.xml", "",
        ToXml(MakeStructure(*source, bounds), "AddressablesPrecons", Style));
    for (int layer = 1; layer <= 4; ++layer)
        add("Assets/Musclegroups/Muscle" + std::to_string(layer) + ".txt", "",
            MakeMuscleLayer(*source, layer));
    const std::vector<RegionalView> views = MakeRegionalViews(*source, bounds);
    for (const RegionalView& view : views)
        add("Assets/Regionals/" + view.id + ".xml", "xmlregional", ToXml(view.content, "Status", Style));
    body.english = MakeTexts(*source, views, &SourceItem::name, &RegionalView::name);
    body.latin = MakeTexts(*source, views, &SourceItem::latin, &RegionalView::latin);
    AddModels(*source, *shapes, body.assets);
    Progress progress(1 - ShareOfPictures, 1, views.size(), onProgress);
    std::ranges::move(
        MakeBodyPictures(*source, views, meshes, surroundings.surfaces, [&] { progress.Add(1); }),
        std::back_inserter(body.assets));
    return body;
}

} // namespace Content
