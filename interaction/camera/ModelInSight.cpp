/*
 * Estimates how much of the model a user can see by scattering sample points over the meshes,
 * giving each a share of its mesh's area, and projecting them to the screen. Names are first
 * sorted into parts and a view; the samples are then gathered from the renderers and, for a view,
 * trimmed to what its saved pose frames. A grid of screen squares, built from the open canvases,
 * tells which samples lie under a window and how large a free rectangle is left. The results are
 * ratios of summed areas, so the samples need consistent areas rather than exact ones. No result
 * is kept between calls.
 */
#include "interaction/camera/ModelInSight.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/RegionalManager.h"
#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Parts.h"
#include "engine/ui/Sight.h"
#include "interaction/camera/CameraController.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Engine;
using namespace Brantor::Anatomy;
using Brantor::DevelopmentTools::Precon;
using Brantor::DevelopmentTools::SavedPose;

namespace {

struct Piece {
    // Samples are placed in world space, so those of different meshes can be compared and
    // projected alike.
    Vector3 place; // in the world
    float area;    // for which it stands
};
using Surface = std::vector<Piece>;

// One of each pair of opposite faces: 2 x 3 x 4 gives 6 + 12 + 8 = 26. A flat box of 2 x 3 x 0
// still gives 6. The missing factor of two cancels out, as Measure divides areas by areas.
float HalfAreaOf(const Box& box) {
    const Vector3 size = box.Size();
    return size.x * size.y + size.y * size.z + size.z * size.x;
}

/// Spread over what just fits into the box.
std::vector<Vector3> RoundedForm(const Box& box, std::size_t count) {
    std::vector<Vector3> places;
    // An empty box yields no places, and a count of zero ends the loop before anything is divided
    // by it.
    for (std::size_t i = 0; i < count && !box.IsEmpty(); ++i) {
        // Equal steps in height cut a sphere into bands of equal area, so the points are spread
        // evenly. With a count of 4, y runs through 0.75, 0.25, -0.25 and -0.75, and so stays off
        // the poles.
        const float y = 1 - (2 * float(i) + 1) / float(count), radius = std::sqrt(1 - y * y);
        // The golden angle, about 137.5 degrees, keeps successive points from lining up in
        // columns.
        const float turn = float(i) * std::numbers::pi_v<float> * (3 - std::sqrt(5.0f));
        places.push_back(box.Center() +
                         box.HalfSize() * Vector3(radius * std::cos(turn), y, radius * std::sin(turn)));
    }
    return places;
}

void Add(const std::vector<Vector3>& places, const Matrix4& toWorld, const CutRef& cut, std::size_t most,
         Surface& surface) {
    // Thins the places out evenly and keeps the samples within the limit: 10,000 places with a
    // limit of 4000 give a step of 3 and 3334 samples.
    const std::size_t step = places.size() / most + 1;
    Box bounds;
    Surface added;
    for (std::size_t i = 0; i < places.size(); i += step) {
        const Vector3 place(toWorld * Vector4(places[i], 1));
        // The bounds also take in places that the cut removes. Otherwise the area of the remaining
        // ones would be reckoned from a smaller box.
        bounds.Add(place);
        if (!cut || cut->Leaves(place))
            added.push_back({place, 0});
    }
    for (Piece& piece : added) {
        // Shared among the samples taken before the cut, so a mesh that loses half of them also
        // loses about half of its area. This has to wait until the bounds are complete.
        piece.area = HalfAreaOf(bounds) / float(places.size() / step + 1);
        surface.push_back(piece);
    }
}

/// Only the graphics device still has the vertices of a mesh that has been drawn. Rays know those of all
/// parts but the moving ones, of which each bone's share is taken as a rounded form.
void Add(const MeshRenderer& renderer, std::size_t most, Surface& surface) {
    const MeshPlace place = renderer.Place();
    const Handle<MeshCollider> collider = renderer.Object().Get<MeshCollider>();
    if (!place.bones.empty()) {
        // Each bone has its own matrix and its own limit, so a mesh with many bones may add
        // several times as many samples as another.
        for (std::size_t bone = 0; bone < place.bones.size(); ++bone)
            Add(RoundedForm(renderer.Mesh()->ExtentOf(bone), most), place.bones[bone], nullptr, most,
                surface);
    } else if (collider && collider->Tree()) {
        Add(collider->Tree()->Positions(), place.toWorld, renderer.Cut(), most, surface);
    } else {
        // Without a collision tree, the mesh's extent has to stand for its shape.
        Add(RoundedForm(place.extent, most), place.toWorld, renderer.Cut(), most, surface);
    }
}

bool IsSolid(const MeshRenderer& renderer) {
    return !renderer.IsFaded() && renderer.Material() && renderer.Material()->Pass() == DrawingPass::Solid;
}

Surface SurfaceOf(const std::vector<Handle<SceneObject>>& parts) {
    // The total is divided among the renderers: 100 of them get 400 samples each, 5 would get 8000
    // and are held to 4000, and 2000 would get 20 and are raised to 50. The lower limit may thus
    // exceed the total.
    constexpr std::size_t Most = 40'000, MostOfOne = 4000, LeastOfOne = 50;
    const Transform& model = *AnatomyDataManager::Instance()->_ModelHolder();
    std::vector<const MeshRenderer*> renderers;
    for (const MeshRenderer* renderer : MeshRenderer::All()) {
        const Transform& place = renderer->Transform();
        const auto holds = [&](const Handle<SceneObject>& part) {
            return part && place.IsWithin(part->Transform());
        };
        // Faded or transparent meshes are left out only when no parts were asked for; a part that
        // is named counts in either state. Null parts match nothing, but still keep the list from
        // being empty.
        if (renderer->Mesh() && place.IsWithin(model) &&
            (parts.empty() ? IsSolid(*renderer) : std::ranges::any_of(parts, holds)))
            renderers.push_back(renderer);
    }
    // The renderers are collected beforehand because the limit depends on their number. With none,
    // the loop doesn't run and nothing is divided by zero.
    Surface surface;
    for (const MeshRenderer* renderer : renderers)
        Add(*renderer, std::clamp(Most / renderers.size(), LeastOfOne, MostOfOne), surface);
    return surface;
}

/// Of the document with this name, which a region or an action has.
std::optional<SavedPose> PoseOf(const std::string& view) {
    const std::vector<TextAsset>& regions = RegionalManager::Instance()->_regionalXmlFiles;
    // Regions come first, so one of them hides an action with the same name.
    const auto region = std::ranges::find(regions, view, &TextAsset::name);
    const std::string* text =
        region == regions.end() ? ActionsManager::Instance()->ActionXmlFiles().Find(view) : &region->text;
    Precon document;
    return text && document.LoadXMLFromTextAsset(*text) ? std::optional<SavedPose>(document) : std::nullopt;
}

/// Leaves what the view shows between the windows when it opens, and no deeper than that is wide: it may be
/// seen from all sides.
void KeepWhatIsAbout(const std::string& view, const Camera& camera, Surface& surface) {
    constexpr Vector2 BetweenWindows(0.57f, 0.85f); // in halves of the picture's height
    const std::optional<SavedPose> pose = PoseOf(view);
    // An unknown name or an unreadable document leaves no samples, and Measure then returns
    // nothing.
    if (!pose)
        return surface.clear();
    // Sideways reach for each unit of distance from the camera: at a field of view of 60 degrees,
    // tan 30 is 0.577, which gives about 0.33 across and 0.49 upwards.
    const Vector2 reach = BetweenWindows * std::tan(glm::radians(camera.FieldOfView()) / 2);
    // Takes the model's present pose out of the samples, so that the saved one can be put in its
    // place.
    const Matrix4 toModel = glm::inverse(AnatomyDataManager::Instance()->_ModelHolder()->WorldMatrix());
    std::erase_if(surface, [&](const Piece& piece) {
        const Vector3 inModel(toModel * Vector4(piece.place, 1));
        const Vector3 place = pose->ModelPosition + pose->ModelRotation * inModel;
        // The saved camera is taken to look along the negative z axis, so way.z is the distance in
        // front of it. Behind it way.z is negative, and the first comparison drops the sample. In
        // depth, a camera at z = 2 with a reach of 0.33 keeps what lies within 0.66 of z = 0.
        const Vector3 way = pose->CameraPosition - place;
        return std::abs(way.x) > reach.x * way.z || std::abs(way.y) > reach.y * way.z ||
               std::abs(place.z) > reach.x * pose->CameraPosition.z;
    });
}

/// The screen in squares, of which each is free or covered.
class FreeRoom {
public:
    // Squares that would be cut off at the edge are dropped: 1920 x 1083 pixels give 240 columns
    // and 135 rows. All canvases must be entered before the sums are built from them.
    FreeRoom()
        : _columns(int(Runtime::Current().Screen().Size().x) / Side),
          _rows(int(Runtime::Current().Screen().Size().y) / Side), _isCovered(std::size_t(_columns * _rows)) {
        for (const Handle<Canvas>& canvas : Canvas::All(Runtime::Current().Scene()))
            Cover(canvas->Transform(), true);
        CountCovered();
    }

    bool IsFree(const Vector2& pixel) const {
        const int column = int(std::floor(pixel.x / Side)), row = int(std::floor(pixel.y / Side));
        // Clamping gives the strip beyond the last whole square, and any pixel off the screen, the
        // state of the nearest square.
        return !_isCovered[std::size_t(std::clamp(row, 0, _rows - 1) * _columns +
                                       std::clamp(column, 0, _columns - 1))];
    }

    /// How many times as large something of this size would just fit somewhere.
    float LargestScale(const Vector2& size) const {
        // Halves the gap between a scale that fits and one that doesn't. On a free screen of 1920
        // x 1080, a size of 400 x 300 starts with 7.5 as too large; 3.75 fails, since it needs
        // 1125 pixels in height, and 1.875 fits. Twelve steps narrow the gap to 7.5 / 4096. The
        // lower bound of 1 avoids a division by zero for a single point.
        float fits = 0, tooLarge = float(Side * (_columns + _rows)) / std::max({size.x, size.y, 1.0f});
        for (int step = 0; step < 12; ++step) {
            const float scale = (fits + tooLarge) / 2;
            (Fits(size * scale) ? fits : tooLarge) = scale;
        }
        return fits;
    }

private:
    static constexpr int Side = 8; // pixels

    /// What lets the pointer through, or is hardly seen, is no window.
    void Cover(const Transform& element, bool isCanvas) {
        constexpr float LeastOpacity = 0.3f;
        const SceneObject& object = element.Object();
        // An inactive element hides its children as well. A canvas inside another is skipped here,
        // as the constructor goes through the canvases themselves.
        if (!object.IsActive() || (!isCanvas && FindPart<Canvas>(object, Part::Canvas)))
            return;
        const Graphic* graphic = FindPart<Graphic>(object, Part::Graphic);
        if (graphic && graphic->TakesRays() && object.Layer() == InterfaceLayer) {
            const std::optional<Sight> sight = SightOf(object);
            if (sight && sight->opacity >= LeastOpacity)
                Cover(sight->area);
        }
        // Children are visited even if the element itself doesn't count, since a clear container
        // may hold solid buttons.
        for (const Transform* child : element.Children())
            Cover(*child, false);
    }
    void Cover(const Rect& area) {
        // Edges go to the nearest border between squares: 3 to 21 pixels cover columns 0 to 2,
        // while 9 to 11 cover none. Whatever lies beyond the screen is cut off.
        const auto first = [](float edge) { return std::max(int(std::round(edge / Side)), 0); };
        for (int row = first(area.y); row < std::min(first(area.Top()), _rows); ++row) {
            for (int column = first(area.x); column < std::min(first(area.Right()), _columns); ++column)
                _isCovered[std::size_t(row * _columns + column)] = true;
        }
    }

    /// Below and to the left of each corner, so that a rectangle is judged by four numbers.
    void CountCovered() {
        // The extra row and column of zeros spare the sums a special case at the edges. Each entry
        // needs those below and to the left of it, hence the order of the loops.
        _covered.assign(std::size_t((_columns + 1) * (_rows + 1)), 0);
        for (int row = 0; row < _rows; ++row) {
            for (int column = 0; column < _columns; ++column)
                _covered[CornerAt(column + 1, row + 1)] =
                    int(_isCovered[std::size_t(row * _columns + column)]) +
                    _covered[CornerAt(column, row + 1)] + _covered[CornerAt(column + 1, row)] -
                    _covered[CornerAt(column, row)];
        }
    }
    std::size_t CornerAt(int column, int row) const { return std::size_t(row * (_columns + 1) + column); }

    bool Fits(const Vector2& size) const {
        // Rounded up, so that 20 x 10 pixels ask for 3 x 2 squares and no room is found that is
        // too small.
        const int width = int(std::ceil(size.x / Side)), height = int(std::ceil(size.y / Side));
        for (int row = 0; row + height <= _rows; ++row) {
            for (int column = 0; column + width <= _columns; ++column) {
                // The covered squares in a rectangle number upper right plus lower left, minus the
                // other two corners. Equal sums therefore mean that none is covered.
                if (_covered[CornerAt(column + width, row + height)] + _covered[CornerAt(column, row)] ==
                    _covered[CornerAt(column, row + height)] + _covered[CornerAt(column + width, row)])
                    return true;
            }
        }
        return false;
    }

    // Declared before the grid, whose size the constructor works out from them.
    int _columns, _rows;
    std::vector<bool> _isCovered;
    std::vector<int> _covered;
};

} // namespace

std::optional<ModelInSight> ModelInSight::Measure(const std::vector<std::string>& partsOrView) {
    const Handle<AnatomyDataManager> data = AnatomyDataManager::Instance();
    const Handle<CameraController> controller = CameraController::s_Instance();
    if (!controller || !data->_ModelHolder())
        return std::nullopt;
    const Camera& camera = *controller->_CameraRef;
    std::vector<Handle<SceneObject>> parts;
    std::string view;
    for (const std::string& name : partsOrView) {
        // Names of parts may come without their prefix: "12" is looked up as "N12". What isn't a
        // spawned object is taken for a view, and the last such name counts.
        const std::string id = name.starts_with('N') ? name : "N" + name;
        if (data->SpawnedObject(id))
            parts.push_back(data->ShownObject(id));
        else
            view = name;
    }
    Surface surface = SurfaceOf(parts);
    if (!view.empty())
        KeepWhatIsAbout(view, camera, surface);
    // Without samples, the shares below would be zero divided by zero.
    if (surface.empty())
        return std::nullopt;

    const Vector2 screen = Runtime::Current().Screen().Size();
    const FreeRoom room;
    float all = 0, onScreen = 0, free = 0;
    Box around, pixels;
    for (const Piece& piece : surface) {
        const Vector3 pixel = camera.WorldToScreen(piece.place);
        all += piece.area;
        around.Add(piece.place);
        // Behind the camera a projection means nothing. Such a sample still counts in the whole,
        // and so lowers both shares.
        if (pixel.z <= 0)
            continue;
        // Taken before the test against the screen, so the size includes what reaches beyond its
        // edges.
        pixels.Add(pixel);
        if (!Rect{0, 0, screen.x, screen.y}.Contains(Vector2(pixel)))
            continue;
        onScreen += piece.area;
        free += room.IsFree(Vector2(pixel)) ? piece.area : 0;
    }
    // One world unit to the camera's right, so that it isn't foreshortened. If that spans 300
    // pixels and the holder's scale is 2, a metre of the body spans 600.
    const Vector3 aside = camera.Transform().Rotation() * Vector3(1, 0, 0);
    const float scale = glm::length(Vector3(data->_ModelHolder()->WorldMatrix()[0]));
    // If the picture could grow 1.25 times, its size is 0.8. The small floor keeps the value
    // finite when no square is free.
    return ModelInSight{onScreen / all, free / all,
                        pixels.IsEmpty() ? 0 : 1 / std::max(room.LargestScale(Vector2(pixels.Size())), 1e-6f),
                        scale * glm::distance(Vector2(camera.WorldToScreen(around.Center())),
                                              Vector2(camera.WorldToScreen(around.Center() + aside))),
                        controller->GetCurrentCameraPosition()};
}
