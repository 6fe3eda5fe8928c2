/*
 * Fits canvases to a screen or a camera, paints what is in them into a kept list and finds what an
 * aim points at. LayOut fits an outermost canvas and then lays out what is below it; inner
 * canvases take scale, space and camera from the one around them. Painted makes its list anew when
 * the look has changed or the groups above have another opacity. HitsAt meets the canvas's plane
 * and goes down the tree in the reverse order of painting. Both walks leave out inner canvases,
 * which are painted and hit through calls of their own.
 */
#include "engine/ui/Canvas.h"

#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/FingerRoom.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Parts.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {

namespace {

// Canvases are in here from OnEnabled to OnDisabled, in the order of enabling. A handle may have
// become empty, so readers check it.
std::vector<Handle<Canvas>>& ActiveCanvases() {
    static std::vector<Handle<Canvas>> canvases;
    return canvases;
}

bool IsPlain(const Transform& transform) {
    return transform.LocalRotation() == Quaternion(1, 0, 0, 0) && transform.LocalScale() == Vector3(1);
}

/// In the plane of what it is in.
bool LiesFlat(const Transform& element) {
    const Quaternion& rotation = element.LocalRotation();
    // With x and y at 0 the rotation is around z alone, which doesn't leave the plane.
    return element.LocalPosition().z == 0 && rotation.x == 0 && rotation.y == 0;
}

/// From an element's space into that of its canvas. Most elements are only moved.
Matrix4 SpaceBelow(const Matrix4& space, const Transform& element) {
    if (!IsPlain(element))
        return space * element.LocalMatrix();
    Matrix4 moved = space;
    // A pure move changes just the last column, so this equals the product above without
    // multiplying whole matrices.
    moved[3] = space * Vector4(element.LocalPosition(), 1);
    return moved;
}

void PaintBelow(const Transform& element, const Matrix4& space, float opacity, Painter& painter) {
    const std::vector<Component*>& components = element.Object().Components();
    bool masks = false, isFirst = true;
    // Fades and masks are gathered before anything is painted, so they count wherever they stand
    // among the components.
    for (const Component* component : components) {
        const Part part = PartOf(*component);
        if (part == Part::None || !component->IsAlive() || !component->IsEnabled())
            continue;
        if (part == Part::Fade)
            opacity *= static_cast<const GroupFade*>(component)->Alpha();
        masks |= part == Part::Mask;
    }
    if (opacity <= 0)
        return;
    for (const Component* component : components) {
        if (PartOf(*component) != Part::Graphic || !component->IsAlive() || !component->IsEnabled())
            continue;
        if (std::exchange(isFirst, false)) {
            painter.SetSpace(space);
            painter.SetOpacity(opacity);
        }
        try {
            static_cast<const Graphic*>(component)->Paint(painter);
        } catch (...) {
            Log::Exception("\"" + element.Object().Name() + "\" can't be painted", component);
        }
    }
    // The clip comes after the element's own graphics, so it cuts off its children but not the
    // element itself.
    masks = masks && element.IsRect();
    if (masks)
        painter.PushClip(BoundsOf(static_cast<const AnchoredRect&>(element).LocalRect(), space));
    for (const Transform* child : element.Children()) {
        if (child->Object().IsSwitchedOn() && !FindPart<Canvas>(child->Object(), Part::Canvas))
            PaintBelow(*child, SpaceBelow(space, *child), opacity, painter);
    }
    if (masks)
        painter.PopClip();
}

// Adds what is hit, frontmost first: children from last to first, since later ones are painted
// over earlier ones, and then the element. The point is in the element's own space.
void HitsBelow(const Transform& element, Vector2 point, const Aim& aim, std::vector<Pointing::Hit>& hits) {
    const FingerRoom& fingers = FingerRoom::Current();
    const AnchoredRect* area = element.IsRect() ? static_cast<const AnchoredRect*>(&element) : nullptr;
    bool isInside = area && area->LocalRect().Contains(point);
    bool takesRays = false, isControl = false;
    const GroupFade* fade = nullptr;
    // Where the hits of this element and those below it begin, so that a group that is open at the
    // aim can take them back.
    const std::size_t before = hits.size();
    for (const Component* component : element.Object().Components()) {
        const Part part = PartOf(*component);
        if (part == Part::None || !component->IsAlive() || !component->IsEnabled())
            continue;
        if (part == Part::Fade) {
            fade = static_cast<const GroupFade*>(component);
            if (!fade->BlocksRays())
                return;
        }
        if (part == Part::Mask && !isInside)
            return;
        takesRays |= part == Part::Graphic && static_cast<const Graphic*>(component)->TakesRays();
        isControl |= part == Part::Control;
    }
    if (isControl && area && !isInside && fingers.size > 0) {
        // The children are searched with this point too.
        point = fingers.PointOn(area->LocalRect(), point);
        isInside = area->LocalRect().Contains(point);
    }
    const std::vector<Transform*>& children = element.Children();
    for (auto child = children.rbegin(); child != children.rend(); ++child) {
        const Transform& below = **child;
        if (!below.Object().IsSwitchedOn() || FindPart<Canvas>(below.Object(), Part::Canvas))
            continue;
        // The way back from SpaceBelow; for a plain element a subtraction does instead of an
        // inverse.
        const Vector2 inside = IsPlain(below)
                                   ? point - Vector2(below.LocalPosition())
                                   : Vector2(glm::inverse(below.LocalMatrix()) * Vector4(point, 0, 1));
        HitsBelow(below, inside, aim, hits);
    }
    if (takesRays && isInside)
        hits.push_back({element.Object(), point});
    if (fade && hits.size() > before && fade->IsOpenAt && fade->IsOpenAt(aim))
        hits.erase(hits.begin() + std::ptrdiff_t(before), hits.end());
}

/// What is switched off keeps its news until it is switched on.
void ForgetLook(Transform& element) {
    // Children without this news are left out with what is below them. Inner canvases forget
    // theirs in their own Painted.
    element.Forget(News::Look);
    for (Transform* child : element.Children()) {
        if (child->Has(News::Look) && child->Object().IsSwitchedOn() &&
            !FindPart<Canvas>(child->Object(), Part::Canvas))
            ForgetLook(*child);
    }
}

/// Of the groups above an element.
float OpacityAround(const Transform& element) {
    float opacity = 1;
    // Begins at the parent, since PaintBelow multiplies by the element's own fade. Two groups at
    // 0.5 give 0.25.
    for (const Transform* at = element.Parent(); at; at = at->Parent()) {
        if (const GroupFade* fade = FindPart<GroupFade>(at->Object(), Part::Fade))
            opacity *= fade->Alpha();
    }
    return opacity;
}

bool TakesRaysAround(const Transform& element) {
    // HitsBelow starts at the canvas and doesn't see the groups above it, so they are asked here.
    for (const Transform* at = element.Parent(); at; at = at->Parent()) {
        const GroupFade* fade = FindPart<GroupFade>(at->Object(), Part::Fade);
        if (fade && !fade->BlocksRays())
            return false;
    }
    return true;
}

/// As the user wants it, as long as menus have room.
float Enlarged(float scale, const Screen& screen) {
    // The largest scale at which the screen still holds 900 by 510 units. On 1170 by 663 pixels
    // that is 1.3, so a scale of 1 with an enlargement of 1.5 ends at 1.3. The result is never
    // below the scale given.
    const Vector2 most = screen.Size() / Vector2(900, 510);
    return std::max(scale, std::min({scale * screen.Enlargement(), most.x, most.y}));
}

/// Where something is pointed at in the plane in which it lies, and how far away that is.
std::optional<Vector3> MeetPlane(const Transform& plane, const Canvas& canvas, const Aim& aim) {
    const Vector2* pixel = std::get_if<Vector2>(&aim);
    // Fit places an overlay so that a world unit is a pixel, and the pixel itself serves as the
    // point. A ray doesn't meet overlays.
    if (canvas.Space() == CanvasSpace::Overlay)
        return pixel ? std::optional(Vector3(Vector2(plane.PointToLocal({*pixel, 0})), 0)) : std::nullopt;
    const Handle<Camera> camera = pixel ? canvas.EventCamera() : nullptr;
    if (pixel && !camera)
        return std::nullopt;
    const Ray ray = pixel ? camera->ScreenToRay(*pixel) : std::get<Ray>(aim);
    const Matrix4 inside = glm::inverse(plane.WorldMatrix());
    const Vector3 origin = inside * Vector4(ray.origin, 1), direction = inside * Vector4(ray.direction, 0);
    // In its own space the plane is z = 0. From z -10 with a direction of z 2 it is met after 5
    // lengths of the direction, and the same holds in the world, as the matrix keeps such ratios.
    // A parallel ray divides by 0; the check below drops that, and planes behind the origin.
    const float distance = -origin.z / direction.z;
    if (!std::isfinite(distance) || distance <= 0)
        return std::nullopt;
    return Vector3(Vector2(origin + direction * distance), distance);
}

} // namespace

std::vector<Handle<Canvas>> Canvas::All(const Engine::Scene& scene) {
    using Place = std::pair<bool, int>;
    std::vector<std::pair<Place, Handle<Canvas>>> placed;
    for (const Handle<Canvas>& canvas : ActiveCanvases()) {
        if (canvas && &canvas->Scene() == &scene)
            placed.emplace_back(Place(canvas->Space() == CanvasSpace::Overlay, canvas->_order), canvas);
    }
    // false sorts before true, so overlays come last. Canvases of equal order stay in the order of
    // enabling.
    std::ranges::stable_sort(placed, {}, &std::pair<Place, Handle<Canvas>>::first);
    std::vector<Handle<Canvas>> all;
    for (const auto& [place, canvas] : placed)
        all.push_back(canvas);
    return all;
}

Handle<Canvas> Canvas::Of(const Engine::Transform& element) {
    for (const Engine::Transform* at = &element; at; at = at->Parent()) {
        if (Canvas* canvas = FindPart<Canvas>(at->Object(), Part::Canvas))
            return canvas;
    }
    return nullptr;
}

void Canvas::LayOutAll(const Engine::Scene& scene) {
    Label::TakeNewFonts(scene);
    // All gives a list of its own, so canvases can be enabled and disabled while layouts run.
    for (const Handle<Canvas>& canvas : All(scene)) {
        if (canvas) // layouts run code of elements
            canvas->LayOut();
    }
}

Handle<Canvas> Canvas::Outer() const {
    const Engine::Transform* parent = Transform().Parent();
    return parent ? Of(*parent) : nullptr;
}

const Canvas& Canvas::Outermost() const {
    const Handle<Canvas> outer = Outer();
    return outer ? outer->Outermost() : *this;
}

const Canvas& Canvas::Surface() const {
    const Canvas* surface = this;
    // Climbs as long as each element lies flat in the one above, and keeps the last canvas met.
    // The first that is tilted or raised ends the shared plane.
    for (const Engine::Transform* at = &Transform(); at->Parent() && LiesFlat(*at); at = at->Parent()) {
        if (const Canvas* outer = FindPart<Canvas>(at->Parent()->Object(), Part::Canvas))
            surface = outer;
    }
    return *surface;
}

CanvasSpace Canvas::Space() const { return Outermost()._space; }

void Canvas::SetOrder(int order) {
    _order = order;
    Scene().MarkVisibleChange();
}

float Canvas::Scale() const {
    if (const Handle<Canvas> outer = Outer())
        return outer->Scale();
    // Pixels for one world length at the canvas's distance, times the world length of a unit: 1000
    // pixels over a height of 5 with a _unit of 0.01 make 2. The local scale in FitToCamera then
    // comes out as _unit itself.
    if (_space == CanvasSpace::Camera && _unit > 0) {
        const Handle<Engine::Camera> camera = EventCamera();
        return camera ? camera->PixelSize().y / HeightBefore(*camera) * _unit : _scale;
    }
    if (_scaling == CanvasScaling::Constant || _space == CanvasSpace::World || !Runtime::Exists())
        return _scale;
    const Screen& screen = Runtime::Current().Screen();
    const Vector2 size = screen.Size();
    // Letters stay readable on small screens and modest on large ones.
    constexpr float Smallest = 0.7f, Largest = 1.8f;
    // A height of 1080 gives 0.98; 600 would give 0.5 and is held at 0.7, and 2160 is held at 1.8.
    const float byHeight = std::clamp(size.y / 1000 - 0.1f, Smallest, Largest);
    if (_reference == Vector2(0))
        return _scale * Enlarged(byHeight, screen);
    // The shorter side decides here: 1920 by 1080 with a reference of 540 gives 2.
    if (_reference.x == 0)
        return _scale * std::min(size.x, size.y) / _reference.y;
    // byHeight is at least Smallest, as clamp requires of its upper bound. On a screen 1080 high,
    // a width of 800 with a reference of 1000 gives 0.8.
    if (_reference.y == 0)
        return _scale * Enlarged(std::clamp(size.x / _reference.x, Smallest, byHeight), screen);
    // A _match of 0 follows the width and 1 the height; scales of 2 and 1 with 0.5 give 1.5. A
    // reference below 1 counts as 1.
    const Vector2 scales = size / glm::max(_reference, Vector2(1));
    return _scale * (scales.x + (scales.y - scales.x) * _match);
}

void Canvas::SetScale(float scale) {
    // With another scaling, Scale could multiply the number by what the screen asks for.
    _scaling = CanvasScaling::Constant;
    _scale = scale;
    Fit();
}

Handle<Camera> Canvas::EventCamera() const {
    if (const Handle<Canvas> outer = Outer())
        return outer->EventCamera();
    if (_space == CanvasSpace::Overlay)
        return nullptr;
    return Scene().FindComponent<Engine::Camera>();
}

Vector2 Canvas::ScreenToCanvas(const Vector2& pixel) const {
    return Vector2(MeetPlane(Transform(), *this, pixel).value_or(Vector3(0)));
}

float Canvas::DistanceAlong(const Aim& aim) const {
    const Canvas& surface = Surface(); // so those in one plane are equally far away
    const std::optional<Vector3> place = MeetPlane(surface.Transform(), surface, aim);
    // A miss counts as farther than anything that is met, and an overlay under the pixel is at 0.
    return place ? place->z : std::numeric_limits<float>::infinity();
}

std::vector<Pointing::Hit> Canvas::HitsAt(const Aim& aim) const {
    std::vector<Pointing::Hit> hits;
    const bool takesRays = _takesRays && TakesRaysAround(Transform());
    if (const auto place = takesRays ? MeetPlane(Transform(), *this, aim) : std::nullopt)
        HitsBelow(Transform(), Vector2(*place), aim, hits);
    return hits;
}

void Canvas::LayOut() {
    if (Outer())
        return; // its layouts are part of those around it
    // Fit goes first, since the layouts work within the size that it sets.
    Fit();
    LayOutBelow(Area());
    if (Transform().Has(News::Look))
        Scene().MarkVisibleChange();
}

const PaintList& Canvas::Painted() {
    // PaintBelow doesn't walk the groups above, so their opacity is compared by itself and a
    // change repaints even without news in this canvas.
    const float opacity = OpacityAround(Transform());
    if (!Transform().Has(News::Look) && opacity == _paintedOpacity)
        return _painted;
    _paintedOpacity = opacity;
    LayOut();
    // Stands after LayOut, whose changes go into the new list anyway, and before painting, so that
    // news from a Paint is kept for the next time.
    ForgetLook(Transform());
    _painted.Clear();
    Painter painter(_painted, Scale(), -Area().LocalRect().Position() * Scale());
    PaintBelow(Transform(), Matrix4(1), opacity, painter);
    return _painted;
}

void Canvas::MarkChanged() {
    Transform().Announce(News::Look);
    Scene().MarkVisibleChange();
}

void Canvas::OnCreated() { Fit(); }

void Canvas::OnEnabled() {
    Fit(); // one that stands in no rectangle fails here, and isn't shown
    ActiveCanvases().push_back(this);
}

void Canvas::OnDisabled() {
    std::erase_if(ActiveCanvases(),
                  [this](const Handle<Canvas>& canvas) { return !canvas || canvas == this; });
}

AnchoredRect& Canvas::Area() const {
    AnchoredRect* area = AsRect(&Transform());
    Require(area != nullptr, "A canvas stands in a rectangle");
    return *area;
}

void Canvas::Fit() {
    // Asked for before the return, so a canvas in the world needs a rectangle too.
    AnchoredRect& area = Area();
    if (_space == CanvasSpace::World || !Runtime::Exists() || Outer())
        return;
    const Handle<Engine::Camera> camera = EventCamera(); // a headset's picture is another than the screen's
    const Vector2 pixels = camera ? camera->PixelSize() : Runtime::Current().Screen().Size();
    const float scale = Scale();
    // With both anchors at one point, the size delta set below is the whole size.
    area.SetAnchors(Vector2(0.5f), Vector2(0.5f));
    area.SetPivot(Vector2(0.5f));
    // Each eye sees a little more at its own side.
    const float beyond = _unit > 0 && camera && !camera->Eyes().empty() ? 1.25f : 1.0f;
    // 1920 by 1080 pixels at a scale of 1.5 are 1280 by 720 units.
    area.SetSizeDelta(pixels / scale * beyond);
    if (_space == CanvasSpace::Overlay) {
        area.SetPosition({pixels / 2.0f, 0});
        area.SetRotation({1, 0, 0, 0}); // it may hang on a camera that looks elsewhere
        area.SetLocalScale(Vector3(scale));
    } else if (camera) {
        FitToCamera(*camera);
    }
}

/// Wherever a camera's picture stands and however large, what lies before it goes along.
float Canvas::HeightBefore(const Engine::Camera& camera) const {
    const Matrix4 projection = camera.ProjectionMatrix();
    // A flat projection shows the same height at any distance, so _distance counts just with
    // perspective. There [1][1] is 1 / tan of half the angle: 90 degrees, at distance 5 and with
    // shown at 1, give a height of 10.
    const bool isFlat = projection[3][3] == 1;
    const float shown = camera.Eyes().empty() ? camera.Place().size / camera.Widened() : 1;
    return 2 * shown / projection[1][1] * (isFlat ? 1 : _distance);
}

void Canvas::FitToCamera(const Engine::Camera& camera) {
    const Vector2 pixels = camera.PixelSize();
    // A pose in _view goes before the camera's own.
    const Pose view = _view.value_or(Pose{camera.Transform().Position(), camera.Transform().Rotation()});
    AnchoredRect& area = Area();
    area.SetPosition(view * Vector3(0, 0, _distance));
    area.SetRotation(view.rotation);
    // World height of a pixel times pixels of a unit: a height of 10 over 1000 pixels at a scale
    // of 2 gives 0.02.
    area.SetLocalScale(Vector3(HeightBefore(camera) / pixels.y * Scale()));
}

std::optional<Vector2> PointOn(const AnchoredRect& element, const Aim& aim) {
    // The plane met is the element's own, which may be tilted against its canvas; the canvas tells
    // the space and the camera. Without a canvas there is no point.
    const Handle<Canvas> canvas = Canvas::Of(element);
    const std::optional<Vector3> place = canvas ? MeetPlane(element, *canvas, aim) : std::nullopt;
    return place ? std::optional(Vector2(*place)) : std::nullopt;
}

} // namespace Engine
