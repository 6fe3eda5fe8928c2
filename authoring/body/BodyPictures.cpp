/*
 * Paints a picture of each regional view and makes the lists by which these pictures are found.
 * For a view, its parts are gathered with their surfaces and cuts, a camera is derived from the
 * saved pose, and the painted picture is faded where it runs over an edge. Views are painted in
 * parallel, and one that mirrors the view right before it takes over that picture, turned around.
 * The lists are added behind the pictures once the painting is done.
 */
#include "authoring/body/BodyPictures.h"

#include "anatomy/ContentLists.h"
#include "anatomy/SavedPart.h"
#include "authoring/body/PartBeside.h"
#include "authoring/body/PartModel.h"
#include "authoring/body/Sides.h"
#include "authoring/body/Surfaces.h"
#include "authoring/body/ViewPainter.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/files/Xml.h"

#include <algorithm>
#include <cmath>
#include <set>

using namespace Engine;

namespace {

// Filled from a view in this order: "C" with its id, "R" with its id, its name, and the ids that
// `RegionsOf` gives.
struct ImageInfo {
    std::string ImageID, ImageTitleID, ImageDescription, ParentID;
    RECORD(ImageInfo, ImageID, ImageTitleID, ImageDescription, ParentID)
};

struct ImageList {
    Flat<std::vector<ImageInfo>> Image;
    RECORD(ImageList, Image)
};

} // namespace

namespace Content {

namespace {

constexpr XmlStyle Style{.indent = 1};

/// What a view of both sexes has for each of them is painted as a man has it.
std::vector<PaintedPart> PartsOf(const RegionalView& view, const BodySource& source, const BodyShapes& shapes,
                                 const Surfaces& surfaces) {
    const auto itemOf = [&](const std::string& entry) -> const SourceItem& {
        // The result of `Find` is used as it comes, so an entry has to name an item of the source.
        return *source.Find(entry.substr(1, 8)); // behind its "N"
    };
    // One male item is enough for the female ones to be left out of the whole view. Without any,
    // they stay.
    const bool isMale = std::ranges::any_of(
        view.content.Parts, [&](const std::string& entry) { return itemOf(entry).sex == "Male"; });
    std::vector<PaintedPart> parts;
    for (const std::string& entry : view.content.Parts) {
        const SourceItem& item = itemOf(entry);
        if (isMale && item.sex == "Female")
            continue;
        const Brantor::Anatomy::SavedPart saved = Brantor::Anatomy::SavedPart::Read(entry);
        const std::string& id = item.id;
        const auto surface = surfaces.find(SurfaceOf(item));
        for (const MeshRef& mesh : ShapesOf(id, shapes)) {
            // Where no surface is listed, the painter gets null. Otherwise the pointer leads into
            // `surfaces`, which has to outlive the painted parts.
            const PaintedPart part{WithEdges(*mesh), surface == surfaces.end() ? nullptr : &surface->second,
                                   saved.isFaded};
            // Cutting gives a list for one mesh, so an uncut mesh becomes a list of one and both
            // go the same way.
            const std::vector<PaintedPart> shown =
                saved.cut ? PartBeside(*saved.cut, part) : std::vector{part};
            parts.insert(parts.end(), shown.begin(), shown.end());
        }
    }
    return parts;
}

/// As the view has it, but the region fills the picture.
PictureCamera CameraOf(const RegionalView& view) {
    const Brantor::DevelopmentTools::Precon& pose = view.content;
    PictureCamera camera;
    camera.turn = view.lean * pose.ModelRotation;
    // Only the camera's offset from the model counts here. `BodyOffset` is turned with the model
    // before it is taken off, and `lean` is applied to the eye as well as to the turn, so that
    // both stay in one frame.
    camera.eye = view.lean *
                 (pose.CameraPosition - pose.ModelPosition - pose.ModelRotation * Vector3(0, BodyOffset, 0));
    camera.area = ThumbnailAround(view.area);
    return camera;
}

/// What runs on beyond an edge of the picture fades towards it.
void FadeTowardsEdges(Picture& picture) {
    constexpr float Reach = 0.09f; // in parts of the height
    constexpr std::uint8_t Visible = 8;
    const int width = picture.width, height = picture.height;
    const auto opacity = [&](int x, int y) -> std::uint8_t& {
        // Four bytes to a pixel, the last of them its opacity.
        return picture.pixels[std::size_t(y * width + x) * 4 + 3];
    };
    // All edges are looked at before anything changes, because the fading clears the very pixels
    // that are tested here.
    bool left = false, right = false, top = false, bottom = false;
    for (int x = 0; x < width; ++x) {
        top = top || opacity(x, 0) > Visible;
        bottom = bottom || opacity(x, height - 1) > Visible;
    }
    for (int y = 0; y < height; ++y) {
        left = left || opacity(0, y) > Visible;
        right = right || opacity(width - 1, y) > Visible;
    }
    const auto towards = [&](bool runsOn, int pixels) {
        // At a height of 200 the fade is 18 pixels deep: the factor is 0 on the edge itself, 0.5
        // at 9 pixels and 1 from 18 on. An edge that nothing crosses gives 1 throughout.
        return runsOn ? glm::smoothstep(0.0f, Reach * float(height), float(pixels)) : 1.0f;
    };
    for (int y = 0; y < height; ++y) {
        const float vertical = towards(top, y) * towards(bottom, height - 1 - y);
        for (int x = 0; x < width; ++x)
            opacity(x, y) = std::uint8_t(std::lround(float(opacity(x, y)) * vertical * towards(left, x) *
                                                     towards(right, width - 1 - x)));
    }
}

/// Whether it looks like the view of the left in a mirror, to the eye.
bool IsMirrorImage(const RegionalView& view, const RegionalView& left, const BodyShapes& shapes) {
    constexpr float Unseen = 0.001f; // metres
    const auto extentOf = [&](const std::string& entry) {
        Box extent;
        for (const MeshRef& mesh : ShapesOf(entry.substr(1, 8), shapes)) // behind its "N"
            extent.Add(mesh->Extent());
        return extent;
    };
    const auto isFellow = [&](const std::string& part, const std::string& other) {
        const Box here = extentOf(part), there = extentOf(other);
        // In a mirror x changes its sign, so low and high swap their roles: 0.1 to 0.3 becomes
        // -0.3 to -0.1.
        const Vector3 low(-there.high.x, there.low.y, there.low.z),
            high(-there.low.x, there.high.y, there.high.z);
        return glm::distance(here.low, low) < Unseen && glm::distance(here.high, high) < Unseen;
    };
    // The ids go first, which spares measuring meshes for views that are no pair. Parts are
    // compared in order, so both views have to list them in the same order and number.
    return view.id == left.id + "Right" &&
           std::ranges::equal(view.content.Parts, left.content.Parts, isFellow);
}

// Works on its own copy and swaps pixels from both ends. It has to stop at the middle, or each
// pair would be swapped back; at an odd width the middle column stays.
Picture Mirrored(Picture picture) {
    const auto pixel = [&](int x, int y) { return picture.pixels.begin() + (y * picture.width + x) * 4; };
    for (int y = 0; y < picture.height; ++y) {
        for (int x = 0; x < picture.width / 2; ++x)
            std::swap_ranges(pixel(x, y), pixel(x + 1, y), pixel(picture.width - 1 - x, y));
    }
    return picture;
}

// The file and the lists both take the address from here, so they can't disagree.
std::string AddressOf(const RegionalView& view) { return "Assets/Icons/Regional/" + view.id + ".png"; }

/// Those of the bones that it shows, separated by commas. A view of one side belongs to the bones of that
/// side.
std::string RegionsOf(const RegionalView& view) {
    const auto has = [&](char side) {
        return std::ranges::any_of(view.content.Parts,
                                   [&](const std::string& entry) { return entry[1 + SidePlace] == side; });
    };
    // With both sides or neither, the character of the side is cut off as well, so left and right
    // bones fall into one region. Zeros fill the id up to 8 characters again, and the set drops
    // duplicates and sorts.
    const std::size_t length = has(RightSide) == has(LeftSide) ? SidePlace : SidePlace + 1;
    std::set<std::string> regions;
    for (const std::string& entry : view.content.Parts)
        regions.insert(entry.substr(1, length) + std::string(8 - length, '0'));
    std::string all;
    for (const std::string& region : regions)
        all += (all.empty() ? "" : ",") + region;
    return all;
}

} // namespace

Picture PaintRegionalView(const RegionalView& view, const BodySource& source, const BodyShapes& shapes,
                          const Surfaces& surfaces) {
    Picture picture =
        PaintView(PartsOf(view, source, shapes, surfaces), CameraOf(view), ThumbnailWidth, ThumbnailHeight);
    // Comes after the painting, as it judges by the finished pixels along the edges.
    FadeTowardsEdges(picture);
    return picture;
}

std::vector<BodyAsset> MakeBodyPictures(const BodySource& source, const std::vector<RegionalView>& views,
                                        const BodyShapes& shapes, const Surfaces& surfaces,
                                        Progress& progress) {
    // Every view has its place from the start. So the tasks write to different places without a
    // lock, and the pictures keep the order of the views.
    std::vector<BodyAsset> assets(views.size());
    const auto isPaintedWithLast = [&](std::size_t i) {
        return i > 0 && i < views.size() && IsMirrorImage(views[i], views[i - 1], shapes);
    };
    ::Drawing::Parallel(int(views.size()), [&](int index) {
        const std::size_t i = std::size_t(index);
        // The task of the view before fills this place. A pair is found only where the right view
        // directly follows the left one; elsewhere both are painted.
        if (isPaintedWithLast(i))
            return;
        const auto add = [&](std::size_t place, const Picture& picture) {
            assets[place] = {AddressOf(views[place]), "sprite", "", ToPng(picture)};
            progress.Add(1);
        };
        const Picture picture = PaintRegionalView(views[i], source, shapes, surfaces);
        add(i, picture);
        // Beyond the last view this is false, so `i + 1` is a valid place. The mirrored view
        // counts in the progress here, as its own task returns early.
        if (isPaintedWithLast(i + 1))
            add(i + 1, Mirrored(picture));
    });

    LoadDataFromXml thumbnails, pictures;
    ImageList described;
    for (const RegionalView& view : views) {
        thumbnails.HolderPaths.push_back(view.id + ";" + AddressOf(view));
        // Views whose id starts with "01" get a second entry under "C" and their id, which leads
        // to the same picture file.
        if (!view.id.starts_with("01"))
            continue;
        pictures.HolderPaths.push_back("C" + view.id + ";" + AddressOf(view));
        described.Image.push_back({"C" + view.id, "R" + view.id, view.name, RegionsOf(view)});
    }
    const auto add = [&](const char* address, std::string text) {
        // Appending may move the whole vector, so this has to wait until no task writes into it
        // any more.
        assets.push_back({address, "text", "", std::move(text)});
    };
    add("Assets/Icons/RegionalThumbnails.xml", ToXml(thumbnails, "AddressablesPaths", Style));
    add("Assets/Icons/Cadaver.xml", ToXml(pictures, "AddressablesPaths", Style));
    add("Assets/Icons/CadaverImages/PreviewImagesXML.xml", ToXml(described, "Images", Style));
    return assets;
}

} // namespace Content
