#include "authoring/body/BodyContent.h"
#include "authoring/body/BodyShapes.h"
#include "authoring/body/RegionalViews.h"
#include "authoring/body/Surfaces.h"
#include "authoring/body/ViewPainter.h"
#include "authoring/builder/CatalogueBuilder.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/Files.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

using namespace Engine;

namespace {

constexpr int Size = 760; // pixels of each side's picture

Result<Content::Surfaces> ReadSurfaces(const std::filesystem::path& built) {
    Content::CatalogueBuilder builder;
    if (const Result<> taken = builder.TakeOver(built); !taken)
        return Error(taken.Why());
    return builder.ReadSurfaces();
}

/// Around the upright axis through `middle`.
MeshRef Turned(const Mesh& mesh, const Vector3& middle, float degrees) {
    const Quaternion turn = glm::angleAxis(glm::radians(degrees), Vector3(0, 1, 0));
    std::vector<MeshVertex> vertices = mesh.Vertices();
    for (MeshVertex& vertex : vertices) {
        vertex.position = middle + turn * (vertex.position - middle);
        vertex.SetNormal(turn * vertex.Normal());
    }
    return std::make_shared<const Mesh>(std::move(vertices), mesh.Levels());
}

bool IsChosen(const std::string& id, char** from, char** to) {
    return std::any_of(from, to, [&](const char* start) { return id.starts_with(start); });
}

Result<> View(char** words, int count) {
    const Result<Content::Surfaces> surfaces = ReadSurfaces(words[1]);
    if (!surfaces)
        return Error(surfaces.Why());
    const Result<Content::BodySource> source = Content::BodySource::Read(words[2]);
    if (!source)
        return Error(source.Why());
    const std::function<void(float)> nobody = [](float) {};
    Content::Progress progress(0, 1, 1, nobody);
    const Result<Content::BodyShapes> shapes = Content::ReadShapes(*source, progress);
    if (!shapes)
        return Error(shapes.Why());

    Box area;
    for (const auto& [id, mesh] : *shapes) {
        if (IsChosen(id, words + 4, words + count))
            area.Add(mesh->Extent());
    }
    if (area.IsEmpty())
        return Error("The body has no part whose id begins so");
    const Vector3 middle = area.Center(), half = area.Size() / 2.0f;
    const float widest = std::max(half.x, half.z);
    const Vector3 eye = Content::CameraBefore({middle - Vector3(widest, half.y, widest), // from all sides
                                               middle + Vector3(widest, half.y, widest)});

    constexpr int Sides = 4, Wide = 2 * Size; // front and one side, back and the other
    Picture all{Wide, Wide, std::vector<std::uint8_t>(std::size_t(Wide * Wide) * 4)};
    Drawing::Parallel(Sides, [&](int side) {
        std::vector<Content::PaintedPart> parts;
        for (const auto& [id, mesh] : *shapes) {
            if (!IsChosen(id, words + 4, words + count))
                continue;
            const Content::SourceItem* item = source->Find(id);
            const auto surface = surfaces->find(item ? Content::SurfaceOf(*item) : "");
            parts.push_back({Turned(*mesh, middle, 90.0f * float(side)),
                             surface == surfaces->end() ? nullptr : &surface->second});
        }
        const Picture picture = Content::PaintView(parts, eye, Size);
        for (int y = 0; y < Size; ++y) {
            for (int x = 0; x < Size; ++x) {
                const std::uint8_t* from = &picture.pixels[std::size_t(y * Size + x) * 4];
                std::uint8_t* to =
                    &all.pixels[std::size_t((y + side / 2 * Size) * Wide + side % 2 * Size + x) * 4];
                for (int i = 0; i < 3; ++i)
                    to[i] = std::uint8_t((from[i] * from[3] + 40 * (255 - from[3])) / 255);
                to[3] = 255;
            }
        }
    });
    return WriteFile(words[3], ToPng(all));
}

} // namespace

// Shows parts of a body from four sides, close up: view-body BUILT BODY-FOLDER PICTURE ID-BEGINNING...
// `BUILT` is a folder of built content, which has the surfaces: build/release/content-listed
int main(int count, char** words) {
    if (count < 5) {
        std::fprintf(stderr, "view-body BUILT BODY-FOLDER PICTURE ID-BEGINNING...\n");
        return 2;
    }
    const Result<> done = View(words, count);
    if (!done)
        std::fprintf(stderr, "%s\n", done.Why().c_str());
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
