/*
 * Works out what of an interface element is visible on screen and where a pointer could reach it.
 * AreaOnScreen gives the bare rectangle, UnmaskedArea cuts it by the masks above, and SightOf adds
 * the picture's edges and the opacity. CollectSeen gathers this for a whole branch, and ReachOf
 * tries points on what was gathered against the pointer's hits until one belongs to the element.
 * SightOf and IsSeen ignore things lying in front; only ReachOf looks for those.
 */
#include "engine/ui/Sight.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Parts.h"
#include "engine/ui/RectMask.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <vector>

namespace Engine {

namespace {

constexpr float LeastOpacity = 0.02f; // fainter things nobody sees
constexpr float Sliver = 0.01f;       // of a pixel, which rounding leaves of what has slid off the screen

/// Who would be pressed there.
const SceneObject* ReceiverOf(const SceneObject& object) {
    // The nearest handler upwards counts, the object itself included, so a label within a button
    // leads to the button.
    for (const Transform* at = &object.Transform(); at; at = at->Parent()) {
        for (const Component* component : at->Object().Components()) {
            if (dynamic_cast<const PointerDownHandler*>(component) ||
                dynamic_cast<const ClickHandler*>(component))
                return &at->Object();
        }
    }
    return nullptr;
}

/// Whether a pointer at this point is the element's. Otherwise `cover` receives what has it.
bool Gets(const SceneObject& element, const Vector2& point, Handle<SceneObject>& cover) {
    const SceneObject* receiver = ReceiverOf(element);
    const std::vector<Pointing::Hit> hits = Runtime::Current().Pointing().HitsAt(point);
    // Where nothing is hit, the point still counts for an element without a receiver, since no
    // press was expected to arrive.
    if (hits.empty())
        return !receiver;
    const SceneObject& front = *hits.front().object;
    // A hit on the element, on something below it, or on a part with the same receiver has the
    // same effect as a direct one.
    if (front.Transform().IsWithin(element.Transform()) || (receiver && receiver == ReceiverOf(front)))
        return true;
    if (LiesBefore(front, element)) {
        cover = hits.front().object;
        return false;
    }
    // The foremost hit lies behind the element, so the pointer went through it. That is a miss
    // only if the element has a receiver.
    return !receiver;
}

Rect UnmaskedArea(const SceneObject& element) {
    Rect area = AreaOnScreen(element);
    for (const Transform* at = element.Transform().Parent(); at; at = at->Parent()) {
        if (FindPart<RectMask>(at->Object(), Part::Mask))
            area = area.Intersection(AreaOnScreen(at->Object()));
    }
    return area;
}

void CollectSeen(const SceneObject& element, std::vector<Rect>& areas) {
    // An inactive object ends its whole branch, whereas one that is merely clear doesn't keep its
    // children from being looked at.
    if (!element.IsActive())
        return;
    if (FindPart<Graphic>(element, Part::Graphic)) {
        if (const std::optional<Sight> sight = SightOf(element))
            areas.push_back(sight->area);
    }
    for (const Transform* child : element.Transform().Children())
        CollectSeen(child->Object(), areas);
}

} // namespace

Rect AreaOnScreen(const SceneObject& element) {
    const AnchoredRect* rect = AsRect(&element.Transform());
    const Handle<Canvas> canvas = rect ? Canvas::Of(*rect) : nullptr;
    if (!canvas)
        return {};
    const Handle<Camera> camera = canvas->EventCamera();
    const Rect local = rect->LocalRect();
    // Starting from infinity, the first corner sets both ends. The result is the upright box
    // around the four corners, larger than the element itself if that is rotated.
    Vector2 low(INFINITY), high(-INFINITY);
    for (const Vector2& corner : local.Corners()) {
        const Vector3 place = rect->PointToWorld({corner, 0});
        const Vector3 pixel = camera ? camera->WorldToScreen(place) : place; // overlays stand in pixels
        if (camera && pixel.z <= 0)
            return {}; // behind who looks
        low = glm::min(low, Vector2(pixel));
        high = glm::max(high, Vector2(pixel));
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::optional<Sight> SightOf(const SceneObject& element) {
    if (!element.IsActive())
        return std::nullopt;
    const Handle<Canvas> canvas = Canvas::Of(element.Transform());
    const Handle<Camera> camera = canvas ? canvas->EventCamera() : nullptr;
    const Vector2 screen = Runtime::Current().Screen().Size();
    const Rect picture = camera ? camera->Pixels() : Rect{0, 0, screen.x, screen.y};
    // An element without a graphic starts with full opacity and can still count as seen by its
    // area.
    Sight sight{UnmaskedArea(element).Intersection(picture), 1};
    if (const Graphic* graphic = FindPart<Graphic>(element, Part::Graphic))
        sight.opacity = graphic->ShownColor().a;
    for (const Transform* at = &element.Transform(); at; at = at->Parent()) {
        // Groups multiply: a graphic at 0.5 below two groups at 0.5 comes to 0.125.
        if (const GroupFade* fade = FindPart<GroupFade>(at->Object(), Part::Fade))
            sight.opacity *= fade->Alpha();
    }
    const bool isSeen =
        std::min(sight.area.width, sight.area.height) > Sliver && sight.opacity >= LeastOpacity;
    return isSeen ? std::optional(sight) : std::nullopt;
}

bool IsSeen(const SceneObject& element) {
    std::vector<Rect> seen;
    CollectSeen(element, seen);
    return !seen.empty();
}

bool LiesBefore(const SceneObject& first, const SceneObject& second) {
    const Handle<Canvas> canvas = Canvas::Of(first.Transform()), other = Canvas::Of(second.Transform());
    if (canvas != other) {
        // This relies on the canvases being listed from back to front: whichever of the two comes
        // up first is the one behind. Within one canvas, what comes later in the tree is painted
        // over what comes earlier.
        for (const Handle<Canvas>& behind : Canvas::All(first.Scene())) {
            if (behind == canvas || behind == other)
                return behind == other;
        }
    }
    return second.Transform().IsBefore(first.Transform());
}

Reach ReachOf(const SceneObject& element) {
    std::vector<Rect> seen;
    CollectSeen(element, seen);
    std::vector<Vector2> points;
    if (const std::optional<Sight> sight = SightOf(element)) {
        // The shares make a grid of 25 points. For an area at (100, 200) sized 200 by 100, the
        // first is (200, 250) and the next (120, 250).
        constexpr float Shares[] = {0.5f, 0.1f, 0.9f, 0.3f, 0.7f}; // the middle first
        for (const float y : Shares) {
            for (const float x : Shares)
                points.push_back(sight->area.Position() + sight->area.Size() * Vector2(x, y));
        }
        // An element without a graphic may have gaps between its children, and a point in a gap
        // shows nothing of it.
        std::erase_if(points, [&](const Vector2& point) {
            return std::none_of(seen.begin(), seen.end(),
                                [&](const Rect& area) { return area.Contains(point); });
        });
    } else { // a mere holder of what can be seen
        std::transform(seen.begin(), seen.end(), std::back_inserter(points), std::mem_fn(&Rect::Center));
    }
    Reach reach{{}, nullptr, !points.empty()};
    Rect covered; // no point in there needs to be tried
    for (const Vector2& point : points) {
        if (covered.Contains(point))
            continue;
        Handle<SceneObject> cover;
        if (Gets(element, point, cover))
            return {point, nullptr, true};
        // The pointer went through here without anything in the way, so there is no area to rule
        // out.
        if (!cover)
            continue;
        // Just the latest cover's area is kept. It spares hit tests on points that the same cover
        // would take as well.
        covered = UnmaskedArea(*cover);
        reach.cover = std::move(cover);
    }
    return reach;
}

} // namespace Engine
