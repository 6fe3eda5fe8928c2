#include "authoring/body/BodyPictures.h"

#include "anatomy/ContentLists.h"
#include "authoring/body/Surfaces.h"
#include "authoring/body/ViewPainter.h"
#include "authoring/drawing/shapes/Parallel.h"
#include "engine/Xml.h"

using namespace Engine;

namespace {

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

constexpr int Size = 480; // pixels
constexpr XmlStyle Style{.indent = 1};

std::vector<PaintedPart> PartsOf(const RegionalView& view, const BodySource& source, const BodyShapes& shapes,
                                 const Surfaces& surfaces) {
    std::vector<PaintedPart> parts;
    for (const std::string& entry : view.content.Parts) { // "N01710190,False"
        const std::string id = entry.substr(1, 8);
        const auto surface = surfaces.find(SurfaceOf(*source.Find(id)));
        const std::string_view stem = std::string_view(id).substr(0, 7); // subparts differ in the last digit
        for (auto shape = shapes.find(id); shape != shapes.end() && shape->first.starts_with(stem); ++shape)
            parts.push_back({shape->second, surface == surfaces.end() ? nullptr : &surface->second,
                             entry.ends_with("True")});
    }
    return parts;
}

std::string AddressOf(const RegionalView& view) { return "Assets/Icons/Regional/" + view.id + ".png"; }

} // namespace

std::vector<BodyAsset> MakeBodyPictures(const BodySource& source, const std::vector<RegionalView>& views,
                                        const BodyShapes& shapes, const Surfaces& surfaces,
                                        Progress& progress) {
    std::vector<BodyAsset> assets(views.size());
    Drawing::Parallel(int(views.size()), [&](int i) {
        const RegionalView& view = views[std::size_t(i)];
        const Vector3 eye = view.content.CameraPosition - Vector3(0, BodyOffset, 0);
        const Picture picture = PaintView(PartsOf(view, source, shapes, surfaces), eye, Size);
        assets[std::size_t(i)] = {AddressOf(view), "sprite", "", ToPng(picture)};
        progress.Add(1);
    });

    LoadDataFromXml thumbnails, pictures;
    ImageList described;
    for (const RegionalView& view : views) {
        thumbnails.HolderPaths.push_back(view.id + ";" + AddressOf(view));
        if (!view.id.starts_with("01"))
            continue;
        pictures.HolderPaths.push_back("C" + view.id + ";" + AddressOf(view));
        described.Image.push_back({"C" + view.id, "R" + view.id, view.name, view.id.substr(0, 8)});
    }
    const auto add = [&](const char* address, std::string text) {
        assets.push_back({address, "text", "", std::move(text)});
    };
    add("Assets/Icons/RegionalThumbnails.xml", ToXml(thumbnails, "AddressablesPaths", Style));
    add("Assets/Icons/Cadaver.xml", ToXml(pictures, "AddressablesPaths", Style));
    add("Assets/Icons/CadaverImages/PreviewImagesXML.xml", ToXml(described, "Images", Style));
    return assets;
}

} // namespace Content
