/*
 * Paints parts of a body, its regional views, its actions or its region maps into one PNG from the
 * command line. The surfaces come first, then the source, and the shapes are read from that
 * source; together they form a Body that the painters share by const reference. The fourth
 * argument picks the painter, which filters by the beginning of an id or name and lays its
 * pictures out in rows. Failures travel upwards as the Error of a Result until they are printed
 * and turned into the exit code.
 */
#include "authoring/body/BodyActions.h"
#include "authoring/body/BodyContent.h"
#include "authoring/body/BodyPictures.h"
#include "authoring/body/BodyRegions.h"
#include "authoring/body/BodyShapes.h"
#include "authoring/body/Contacts.h"
#include "authoring/body/PartModel.h"
#include "authoring/body/RegionalViews.h"
#include "authoring/body/Surfaces.h"
#include "authoring/body/ViewPainter.h"
#include "authoring/builder/CatalogueBuilder.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/Text.h"
#include "engine/files/Files.h"

#include <cstdio>
#include <cstdlib>
#include <string_view>

using namespace Engine;

namespace {

// The builder has to take over the built folder before it can be asked for the surfaces, so a
// failure there ends the reading with its own reason.
Result<Content::Surfaces> ReadSurfaces(const std::filesystem::path& built) {
    Content::CatalogueBuilder builder;
    if (const Result<> taken = builder.TakeOver(built); !taken)
        return Error(taken.Why());
    return builder.ReadSurfaces();
}

/// Pictures of the same size in rows, on a dark ground.
Picture Together(const std::vector<Picture>& pictures, int columns) {
    // The first picture sets the size of each cell, so the list mustn't be empty; the painters
    // return an error before it comes to that.
    const int width = pictures[0].width, height = pictures[0].height, wide = columns * width;
    // Rounded up, so that a last row that isn't full still counts: 7 pictures in 3 columns give (7
    // + 2) / 3 = 3 rows.
    const int rows = (int(pictures.size()) + columns - 1) / columns;
    Picture all{wide, rows * height,
                std::vector<std::uint8_t>(std::size_t(wide) * std::size_t(rows * height) * 4, 40)};
    for (int i = 0; i < int(pictures.size()); ++i) {
        for (int y = 0; y < height; ++y) {
            const std::uint8_t* from = &pictures[std::size_t(i)].pixels[std::size_t(y * width) * 4];
            // Picture 4 of 3 columns goes to row 1, column 1, so its first pixel is at height *
            // wide + width.
            std::uint8_t* to =
                &all.pixels[std::size_t((i / columns * height + y) * wide + i % columns * width) * 4];
            for (int x = 0; x < width; ++x, from += 4, to += 4) {
                // Laid over the ground of 40 by its alpha: 200 at alpha 128 becomes (200 * 128 +
                // 40 * 127) / 255 = 120. At alpha 0 the ground remains.
                for (int channel = 0; channel < 3; ++channel)
                    to[channel] = std::uint8_t((from[channel] * from[3] + 40 * (255 - from[3])) / 255);
            }
        }
    }
    // The blending writes colours only and the fill left 40 in the alpha bytes too, so they are
    // made opaque here, also in cells without a picture.
    for (std::size_t i = 3; i < all.pixels.size(); i += 4)
        all.pixels[i] = 255;
    return all;
}

struct Body {
    Content::Surfaces surfaces;
    Content::BodySource source;
    Content::BodyShapes shapes;
};

/// As thumbnails, and their names one a line. Only those whose ids begin so, if anything is given.
Result<Picture> PaintRegionalViews(const Body& body, std::string_view beginning) {
    Result<Content::ViewList> list = Content::ViewList::Read();
    if (!list)
        return Error(list.Why());
    // Dropped before the views are made, so that no work goes into unwanted ones. An empty
    // beginning keeps them all.
    std::erase_if(list->views, [&](const auto& view) { return !view.id.starts_with(beginning); });
    const std::vector<Content::RegionalView> views =
        Content::MakeRegionalViews(*list, body.source, body.shapes);
    if (views.empty())
        return Error("The body has no such view");
    std::vector<Picture> pictures(views.size());
    // Each call writes only the element of its own index in a vector that already has its full
    // size, so the calls need no lock.
    Drawing::Parallel(int(views.size()), [&](int i) {
        const Content::RegionalView& view = views[std::size_t(i)];
        pictures[std::size_t(i)] = Content::PaintRegionalView(view, body.source, body.shapes, body.surfaces);
    });
    constexpr std::size_t Columns = 3;
    for (std::size_t i = 0; i < views.size(); ++i)
        std::printf("row %zu, column %zu: %s, %s (%zu parts)\n", i / Columns + 1, i % Columns + 1,
                    views[i].id.c_str(), views[i].name.c_str(), views[i].content.Parts.size());
    return Together(pictures, Columns);
}

/// At four moments, a row each.
Result<Picture> PaintMovements(const Body& body, std::string_view beginning) {
    Result<Content::ActionList> list = Content::ActionList::Read();
    if (!list)
        return Error(list.Why());
    std::erase_if(list->actions, [&](const auto& action) { return !action.id.starts_with(beginning); });
    const std::vector<float> moments{0, 0.25f, 0.5f, 0.75f};
    const std::vector<Picture> pictures =
        Content::PaintActions(*list, body.source, body.shapes, body.surfaces, moments);
    // With as many columns as moments, an action fills exactly one row, provided that its pictures
    // follow one another.
    return pictures.empty() ? Result<Picture>(Error("The body has no such action"))
                            : Together(pictures, int(moments.size()));
}

bool IsChosen(const std::string& id, char** from, char** to) {
    return std::any_of(from, to, [&](const char* start) { return id.starts_with(start); });
}

/// "12,144,2.5,6": a place as the drawn body counts it, in centimetres, and how far one sees around it.
std::optional<Box> ReadPlace(std::string_view text) {
    // A piece that isn't a number counts as 0, so the number of pieces alone tells a place from
    // the beginning of an id, which gives nullopt.
    std::vector<float> numbers;
    for (const std::string_view number : Split(text, ','))
        numbers.push_back(ParseFloat(number).value_or(0) / 100);
    if (numbers.size() != 4)
        return std::nullopt;
    // The x axis runs the other way here: "12,144,2.5,6" has its middle at (-0.12, 1.44, 0.025)
    // and reaches 0.06 to each side.
    const Vector3 middle(-numbers[0], numbers[1], numbers[2]);
    return Box{middle - numbers[3], middle + numbers[3]};
}

/// The front, its left side and what is above; the back, its right side and what is below.
std::vector<Picture> FromAllSides(const std::vector<Content::PaintedPart>& parts, const Box& area, int size) {
    const Vector3 half = area.HalfSize();
    // A quarter turn about the vertical axis swaps width and depth, so the larger of the two is
    // used for both and one camera distance serves the sides.
    const float widest = std::max(half.x, half.z);
    const Vector3 before = Content::CameraBefore({-Vector3(widest, half.y, widest), // from all sides
                                                  Vector3(widest, half.y, widest)});
    const Vector2 turns[] = {{0, 0}, {0, 90}, {90, 0}, {0, 180}, {0, 270}, {-90, 0}};
    std::vector<Picture> sides(std::size(turns));
    Drawing::Parallel(int(sides.size()), [&](int side) {
        Content::PictureCamera camera;
        // The right factor acts first: the turn about the vertical axis, then the tilt.
        camera.turn = glm::angleAxis(glm::radians(turns[side].x), Vector3(1, 0, 0)) *
                      glm::angleAxis(glm::radians(turns[side].y), Vector3(0, 1, 0));
        // CameraBefore was given a box around the origin, so the area's real centre has to be
        // added, turned as the body is.
        camera.eye = before + camera.turn * area.Center();
        sides[std::size_t(side)] = Content::PaintView(parts, camera, size, size);
    });
    return sides;
}

/// In square millimetres.
double AreaOf(const Mesh& mesh) {
    const std::vector<std::uint32_t>& corners = mesh.Levels().front().corners;
    const auto at = [&](std::size_t i) { return mesh.Vertices()[corners[i]].position; };
    double area = 0;
    // The cross product's length is twice the triangle's area, and 1e6 makes square millimetres of
    // square metres: legs of 0.01 give 0.5e6 * 0.0001 = 50. Comparing i + 2 keeps an empty list
    // from wrapping around.
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3)
        area += 0.5e6 * double(glm::length(glm::cross(at(i + 1) - at(i), at(i + 2) - at(i))));
    return area;
}

/// A row for each map. Prints the names of its regions, in the order of their colours, with their size, and
/// which ones have no place left.
Result<Picture> PaintMaps(const Body& body, std::string_view beginning) {
    constexpr int Size = 480;
    const Result<Content::BodyRegionList> list = Content::BodyRegionList::Read();
    if (!list)
        return Error(list.Why());
    std::vector<Picture> pictures;
    Content::Contacts contacts(body.source, body.shapes);
    for (const Content::DividedPart& map : Content::OfAllParts(list->maps)) {
        const auto& items = body.source.Items();
        // Maps refer to a part by its name, while the shapes are found by its id. A map whose part
        // the body lacks is passed over.
        const auto part = std::ranges::find(items, map.part, &Content::SourceItem::name);
        if (!(map.part + " " + map.kind).starts_with(beginning) || part == items.end())
            continue;
        const Mesh& whole = *body.shapes.at(part->id);
        std::vector<Content::PaintedPart> regions;
        std::printf("%s, %s:", map.part.c_str(), map.kind.c_str());
        const Content::PartModel divided =
            Content::MakeFeatureMap(map, *part, whole, whole.Extent().Center(), contacts);
        for (const Content::PartModel& region : divided.subparts.front().subparts) {
            // The position is added to the vertices because a painted part is given just a mesh
            // and a surface here. The corners still fit, since no vertex is added or moved to
            // another index.
            std::vector<MeshVertex> vertices = region.mesh->Vertices();
            for (MeshVertex& vertex : vertices)
                vertex.position += region.position;
            regions.push_back({std::make_shared<const Mesh>(std::move(vertices), region.mesh->Levels()),
                               &body.surfaces.at(region.surface)});
            std::printf(" %s (%s, %.0f mm²)", region.name.c_str(), region.surface.c_str(),
                        AreaOf(*region.mesh));
        }
        // Pieces are matched by the beginning of their name, so one region may have several.
        // Regions without a name aren't reported.
        for (const Content::BodyRegion& region : map.regions) {
            const auto isOfRegion = [&](const auto& piece) { return piece.name.starts_with(region.id); };
            if (!region.name.empty() && std::ranges::none_of(divided.subparts.front().subparts, isOfRegion))
                std::printf(" %s (hidden by others)", region.name.c_str());
        }
        std::printf("\n");
        // The map was made around the centre of the whole part, so the regions lie around the
        // origin and the area does too.
        const Vector3 half = whole.Extent().HalfSize();
        std::ranges::move(FromAllSides(regions, {-half, half}, Size), std::back_inserter(pictures));
    }
    return pictures.empty() ? Result<Picture>(Error("No map's part is called so")) : Together(pictures, 6);
}

Result<Picture> PaintParts(const Body& body, char** from, char** to) {
    constexpr int Size = 760; // pixels of each side's picture
    const std::optional<Box> place = ReadPlace(*from);
    // A given place fixes what is seen; without one the box grows by the extent of each chosen
    // part.
    Box area = place.value_or(Box());
    std::vector<Content::PaintedPart> parts;
    for (const auto& [id, mesh] : body.shapes) {
        if (!IsChosen(id, from, to))
            continue;
        // A shape without an item, or with a surface that isn't among those read, is still
        // painted, with nullptr as its surface.
        const Content::SourceItem* item = body.source.Find(id);
        const auto surface = body.surfaces.find(item ? Content::SurfaceOf(*item) : "");
        parts.push_back(
            {Content::WithEdges(*mesh), surface == body.surfaces.end() ? nullptr : &surface->second});
        if (!place)
            area.Add(mesh->Extent());
    }
    if (parts.empty())
        return Error("The body has no part whose id begins so");
    return Together(FromAllSides(parts, area, Size), 3);
}

Result<> View(char** words, int count) {
    Result<Content::Surfaces> surfaces = ReadSurfaces(words[1]);
    if (!surfaces)
        return Error(surfaces.Why());
    Result<Content::BodySource> source = Content::BodySource::Read(words[2]);
    if (!source)
        return Error(source.Why());
    // Reading the shapes wants somebody to report progress to; this listener ignores it.
    const std::function<void(float)> nobody = [](float) {};
    Content::Progress progress(0, 1, 1, nobody);
    Result<Content::BodyShapes> shapes = Content::ReadShapes(*source, progress);
    if (!shapes)
        return Error(shapes.Why());
    const Body body{std::move(*surfaces), std::move(*source), std::move(*shapes)};
    const std::string_view first = words[4];
    const char* beginning = count > 5 ? words[5] : "";
    // Any other word falls through to the parts, which get it as their first argument, be it a
    // place or the beginning of an id.
    const Result<Picture> picture = first == "views"     ? PaintRegionalViews(body, beginning)
                                    : first == "actions" ? PaintMovements(body, beginning)
                                    : first == "maps"    ? PaintMaps(body, beginning)
                                                         : PaintParts(body, words + 4, words + count);
    return picture ? WriteFile(words[3], ToPng(*picture)) : Error(picture.Why());
}

} // namespace

// Shows parts of a body from six sides, close up: view-body BUILT BODY-FOLDER PICTURE [X,Y,Z,REACH]
// ID-BEGINNING... or the thumbnails of its regional views: view-body BUILT BODY-FOLDER PICTURE views
// [ID-BEGINNING] or its actions: view-body BUILT BODY-FOLDER PICTURE actions [ID-BEGINNING] or
// parts in the colours of their regions: view-body BUILT BODY-FOLDER PICTURE maps [NAME-BEGINNING] `BUILT` is
// a folder of built content, which has the surfaces: build/release/content-listed
int main(int count, char** words) {
    // The program's name, three paths and at least one more word make 5, so View can read words[1]
    // to words[4] without checking. Wrong usage exits with 2, apart from a failure while painting.
    if (count < 5) {
        std::fprintf(stderr, "view-body BUILT BODY-FOLDER PICTURE [X,Y,Z,REACH] ID-BEGINNING...\n");
        return 2;
    }
    const Result<> done = View(words, count);
    if (!done)
        std::fprintf(stderr, "%s\n", done.Why().c_str());
    return done ? EXIT_SUCCESS : EXIT_FAILURE;
}
