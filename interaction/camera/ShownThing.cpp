/*
 * Measures parts as a camera sees them and keeps the result as a thing with a box in the model, a
 * place in the world, a camera's place and a reach in the picture. `Outlines` collects thinned
 * points and bounds in world space; `ShownThing::Of` sends the points through an `Eye`, drops
 * parts beside the frame, shortens those that run on and boxes the rest. Later methods compare
 * this record with the present model and camera. That works because `place` and `middle` were one
 * point at first, in the world and in the model.
 */
#include "interaction/camera/ShownThing.h"

#include "anatomy/AnatomyDataManager.h"
#include "core/util/Gliding.h"
#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/MeshCollider.h"
#include "interaction/camera/Eye.h"
#include "interaction/camera/PlaceToSee.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <iterator>
#include <limits>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// A part as the eye sees it. What lies beyond the frame stands at its edge.
struct PartSeen {
    std::vector<Vector3> points;
    bool runsOn = false;
};

/// Those in the frame.
std::vector<PartSeen> PartsSeen(const Outlines& parts, const Eye& eye, const Vector2& frame) {
    std::vector<PartSeen> all;
    for (const std::vector<Vector3>& points : parts.Points()) {
        Box seen;
        PartSeen part;
        for (const Vector3& point : points) {
            part.points.push_back(eye.See(point));
            seen.Add(part.points.back());
        }
        // Drops a part only if its box lies wholly past one edge; one that crosses the frame
        // stays.
        if (seen.low.x > frame.x || seen.high.x < -frame.x || seen.low.y > frame.y || seen.high.y < -frame.y)
            continue;
        for (Vector3& point : part.points)
            point = Vector3(glm::clamp(Vector2(point), -frame, frame), point.z);
        // Depth counts too: a part runs on if half its depth is more than half the frame's width
        // at its distance.
        part.runsOn = seen.low.x < -frame.x || seen.high.x > frame.x || seen.low.y < -frame.y ||
                      seen.high.y > frame.y || seen.HalfSize().z > eye.WidthAt(seen.Center().z) * frame.x;
        all.push_back(std::move(part));
    }
    return all;
}

/// A nerve or a leg that runs on belongs to the picture as far before and behind the others as beside them.
void EndBesideOthers(std::vector<PartSeen>& parts, const Eye& eye, const Vector2& frame) {
    Box others, all;
    for (const PartSeen& part : parts) {
        for (const Vector3& point : part.points) {
            all.Add(point);
            if (!part.runsOn)
                others.Add(point);
        }
    }
    // Parts that end within the frame set the middle depth. If all run on, they set it themselves.
    const float middle = (others.IsEmpty() ? all : others).Center().z,
                deepest = eye.WidthAt(middle) * frame.x;
    for (PartSeen& part : parts) {
        for (Vector3& point : part.points) {
            // With a middle of 2 and 0.5 as deepest, a point at 3.4 comes to 2.5.
            if (part.runsOn)
                point.z = std::clamp(point.z, middle - deepest, middle + deepest);
        }
    }
}

/// What a view leaves of a part, up to where it is cut; nothing for a whole one, as a map shows it in its
/// place. A cut of the user's doesn't count: it lies in the model, and he moves it and takes it away again.
std::vector<Vector3> PieceInView(const TriangleTree& surface, const MeshRenderer& renderer,
                                 const Matrix4& toWorld) {
    const CutRef& cut = renderer.Cut();
    std::vector<Vector3> piece;
    // A cut in another space than that of the renderer's solid counts like none: the piece stays
    // empty, and `Add` takes the whole surface.
    if (!cut || cut->space != renderer.Solid().Transform() || !renderer.Object().IsSwitchedOn())
        return piece;
    // Brings the plane into the mesh's space once, so that each position needs only a dot product.
    // The side with 0 or more stays.
    const auto above = [plane = cut->InWorld() * toWorld](const Vector3& position) {
        return glm::dot(plane, Vector4(position, 1));
    };
    const std::vector<Vector3>& positions = surface.Positions();
    std::ranges::copy_if(positions, std::back_inserter(piece),
                         [&](const Vector3& position) { return above(position) >= 0; });
    const std::vector<std::uint32_t> corners = surface.Corners();
    for (std::size_t i = 0; i < corners.size() && !piece.empty(); ++i) {
        // Three corners make a triangle, whose last edge leads back to its first corner: from 5 to
        // 3.
        const Vector3 &from = positions[corners[i]], &to = positions[corners[i % 3 == 2 ? i - 2 : i + 1]];
        const float start = above(from), end = above(to);
        // Heights of 3 and -1 put the crossing at 3 / (3 + 1), three quarters along the edge.
        if (start >= 0 && end < 0) // its neighbour goes the other way
            piece.push_back(glm::mix(from, to, start / (start - end)));
    }
    return piece;
}

/// Glass only shows where the others lie.
bool IsSolid(const PartState& part) { return !part._Fade() && !part._PartStateData()->_IsHidden; }

} // namespace

Outlines Outlines::OfSolidParts() {
    Outlines parts;
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        if (IsSolid(*part))
            parts.Add(*part->_PartObject);
    }
    return parts;
}

Outlines Outlines::Of(const std::vector<std::string>& ids) {
    Outlines parts;
    for (const std::string& id : ids) {
        if (const Handle<SceneObject> part = AnatomyDataManager::Instance()->SpawnedObject(id)) {
            // `Add` takes places in the world at once, so a glide has to end first, or the outline
            // would hold a place on the way.
            Gliding::End(part->Transform());
            parts.Add(*part);
        }
    }
    return parts;
}

void Outlines::Add(const SceneObject& part) {
    constexpr std::size_t Enough = 200;
    const Handle<MeshRenderer> renderer = part.Get<MeshRenderer>();
    // Without a mesh the children aren't looked at either.
    if (!renderer || !renderer->Mesh())
        return;
    const MeshPlace place = renderer->Place();
    Box extent = place.extent;
    std::vector<Vector3> points;
    const auto add = [&](const Vector3& point) { points.emplace_back(place.toWorld * Vector4(point, 1)); };
    // Rays know its surface, unless it bends. Many a bone lies aslant in its box.
    const Handle<MeshCollider> surface = place.bones.empty() ? part.Get<MeshCollider>() : nullptr;
    if (surface && surface->Tree()) {
        const std::vector<Vector3>& whole = surface->Tree()->Positions();
        const std::vector<Vector3> piece = PieceInView(*surface->Tree(), *renderer, place.toWorld);
        const std::vector<Vector3>& positions = piece.empty() ? whole : piece;
        // 1000 positions give a step of 6 and 167 points; no mesh gives more than 200. The bounds
        // don't depend on this choice.
        for (std::size_t i = 0; i < positions.size(); i += positions.size() / Enough + 1)
            add(positions[i]);
        // The box of the whole mesh would reach past the cut, so it is built anew from every
        // position of the piece.
        if (!piece.empty())
            extent = {};
        for (const Vector3& position : piece)
            extent.Add(position);
    } else {
        std::ranges::for_each(extent.Corners(), add);
    }
    _bounds.Add(BoundsOf(extent, place.toWorld));
    // One list for each mesh, as `PartsSeen` keeps or drops them one by one.
    _points.push_back(std::move(points));
    for (const Engine::Transform* child : part.Transform().Children()) {
        const SceneObject& subpart = child->Object();
        if (subpart.IsSwitchedOn() && subpart.Tag() != "Poolable") // marks are
            Add(subpart);
    }
}

float Outlines::Height() const { return _bounds.IsEmpty() ? 0 : _bounds.Size().y; }

// The full side is the size here: at 90 degrees a cube of 2 is seen from 0.5 * 2 + 2 = 3 away, and
// its front takes half the picture's height.
Vector3 Outlines::PlaceBefore(const Camera& camera) const {
    const Vector3 size = _bounds.Size();
    return PlaceToSee(camera, _bounds.Center(), std::max({size.x, size.y, size.z}), 0.5f);
}

// With half a side as the size, the same cube is seen from 0.99 + 1 = 1.99 away, and its front
// fills the height.
Vector3 Outlines::PlaceToFill(const Camera& camera) const {
    const Vector3 half = _bounds.HalfSize();
    return PlaceToSee(camera, _bounds.Center(), std::max({half.x, half.y, half.z}), 0.99f);
}

std::optional<Rect> Outlines::AreaFor(const Camera& camera) const {
    const Eye eye(camera, camera.Transform().Position());
    Box seen;
    for (const std::vector<Vector3>& points : _points) {
        for (const Vector3& point : points)
            seen.Add(eye.See(point));
    }
    if (seen.IsEmpty())
        return std::nullopt;
    return Rect{seen.low.x, seen.low.y, seen.Size().x, seen.Size().y};
}

std::optional<ShownThing> ShownThing::Of(const Outlines& parts, Extent extent, const Engine::Transform& model,
                                         const Camera& camera, const Vector3& from) {
    // A frame without limits keeps every part whole: nothing is cut at an edge or runs on.
    const Vector2 frame =
        extent == Extent::Whole ? Vector2(std::numeric_limits<float>::max()) : BetweenWindows;
    const Eye eye(camera, from);
    std::vector<PartSeen> seenParts = PartsSeen(parts, eye, frame);
    if (seenParts.empty())
        return std::nullopt;
    EndBesideOthers(seenParts, eye, frame);
    Box seen;
    for (const PartSeen& part : seenParts) {
        for (const Vector3& point : part.points)
            seen.Add(point);
    }
    ShownThing thing;
    thing.place = eye.PlaceOf(seen.Center());
    thing.middle = model.PointToLocal(thing.place);
    for (const PartSeen& part : seenParts) {
        for (const Vector3& point : part.points)
            thing.halfSize =
                glm::max(thing.halfSize, glm::abs(model.PointToLocal(eye.PlaceOf(point)) - thing.middle));
    }
    thing.camera = from;
    // Reads place, half size and camera, so these must be set before.
    const float sideways = thing.ReachWhen(model.Rotation(), camera).x;
    // At least as wide as it is seen now and at most the frame: 0.4 seen, 1.5 when turned and a
    // frame of 0.9 give 0.9. The inner `max` keeps the upper limit from falling below the lower
    // one, which `std::clamp` requires.
    thing.reach = {std::clamp(sideways, seen.HalfSize().x, std::max(frame.x, seen.HalfSize().x)),
                   seen.HalfSize().y};
    return thing;
}

bool ShownThing::IsSound() const {
    constexpr float Smallest = 1e-4f, Largest = 100;  // metres
    constexpr float Room = 10;                        // metres around the world's middle
    constexpr float Widest = 10, MostEnlarged = 1000; // pictures, and times
    const auto isSize = [](const Vector3& half) {
        const auto [least, most] = std::minmax({half.x, half.y, half.z});
        // Something flat may have sides of 0, but not all three. `minmax` could pass over a NaN,
        // hence `IsFinite`.
        return IsFinite(half) && least >= 0 && most >= Smallest && most <= Largest;
    };
    const auto isWithin = [](float value, float most) { return value > 0 && value < most; };
    // Comparisons with NaN are false, so values that aren't numbers fail here too.
    return glm::length(middle) < Largest && isSize(halfSize) && glm::length(place) < Room &&
           glm::length(camera) < Room && isWithin(reach.x, Widest) && isWithin(reach.y, Widest) &&
           isWithin(scale, MostEnlarged);
}

Vector2 ShownThing::ReachWhen(const Quaternion& turned, const Camera& camera) const {
    const Quaternion toView = glm::conjugate(camera.Transform().Rotation());
    const float distance = (toView * (place - this->camera)).z,
                slope = std::tan(glm::radians(camera.FieldOfView()) / 2);
    const Quaternion aQuarter = glm::angleAxis(glm::half_pi<float>(), Vector3(0, 1, 0));
    Vector2 reach(0);
    // Takes the box as it stands and after a quarter turn around its own y axis, so that its side
    // view has room as well.
    for (const Quaternion& around : {turned, turned * aQuarter}) {
        for (const Vector3& corner : Box{-halfSize, halfSize}.Corners()) {
            const Vector3 way = toView * around * corner;
            // Nearer corners look larger. At a distance of 2, a corner 1.8 nearer counts at a
            // depth of 1, not 0.2, so that it doesn't blow up the reach.
            reach =
                glm::max(reach, glm::abs(Vector2(way)) / (slope * std::max(distance + way.z, distance / 2)));
        }
    }
    return reach;
}

std::optional<ShownThing> ShownThing::With(const Outlines& parts, const Engine::Transform& model,
                                           const Camera& camera) const {
    constexpr float Furthest = 2; // at least half as large as before
    constexpr float Margin = 1.1f;
    Box all = Bounds();
    for (const std::vector<Vector3>& points : parts.Points()) {
        for (const Vector3& point : points)
            all.Add(model.PointToLocal(point));
    }
    ShownThing both = *this;
    both.middle = all.Center();
    both.halfSize = all.HalfSize();
    both.place = place + model.Rotation() * (both.middle - middle);
    const Vector3 seen = both.HalfSizeWhen(model.Rotation(), camera); // it may lie along the view
    const float distance = this->camera.z - place.z, size = std::max(seen.x, seen.y);
    // Margin times size is just `seen.z`, so the camera stays before the front: half sizes of 1,
    // 0.5 and 3 at 90 degrees need 3 + 1 = 4.
    both.camera = PlaceToSee(camera, both.place, size, seen.z / size);
    both.camera.z = std::max(both.camera.z, both.place.z + distance);
    both.reach = Margin * both.ReachWhen(model.Rotation(), camera);
    const bool isNear = both.camera.z - both.place.z < Furthest * distance;
    // From a distance of 1 the camera may go back to just under 2. Further is accepted only while
    // it is nearer than a view of the added parts alone would be.
    return isNear || both.camera.z < parts.PlaceBefore(camera).z ? std::optional(both) : std::nullopt;
}

Vector3 ShownThing::HalfSizeWhen(const Quaternion& turned, const Camera& camera) const {
    const Quaternion toView = glm::conjugate(camera.Transform().Rotation());
    // Turned or not, the box is the same on both sides of 0, so its upper corner is the half size.
    return BoundsOf(Box{-halfSize, halfSize}, glm::mat4_cast(toView * turned)).high;
}

void ShownThing::Turn(const Quaternion& turned, const Camera& camera) {
    const float distance = (glm::conjugate(camera.Transform().Rotation()) * (place - this->camera)).z;
    const Vector2 size = Vector2(HalfSizeWhen(turned, camera)) / Eye(camera, this->camera).WidthAt(distance);
    // `size` leaves out nearer corners and the quarter turn. The larger of it and the frame limits
    // the reach, on each axis by itself.
    reach = glm::min(ReachWhen(turned, camera), glm::max(size, BetweenWindows));
}

Vector3 ShownThing::WayBack(const Vector3& eye, float way, const std::optional<Vector3>& whole) const {
    constexpr float Least = 0.01f;           // what comes from elsewhere may stand beside the camera
    const Vector3 toCamera = camera - place; // along the world's z axis
    // A way with `part` as its z, on the line from the thing to its camera: if that line is (1, 0,
    // 2), a part of 1 gives (0.5, 0, 1).
    const auto along = [&](float part) {
        return toCamera.z < Least ? Vector3(0, 0, part) : toCamera * (part / toCamera.z);
    };
    if (!whole || whole->z - camera.z < Least)
        return along(way);
    // What of the way lies behind the thing's camera: from z = 1 by 3, with the camera at 2, it is
    // 2, and 1 is near. Coming back from 4 by -3, it is -2, and -1 is near.
    const float beyond = std::max(eye.z + way - camera.z, 0.0f) - std::max(eye.z - camera.z, 0.0f);
    const Vector3 near = along(way - beyond), from = way > 0 ? eye + near : eye,
                  rest = (way > 0 ? *whole : camera) - from;
    // The sideways move keeps step with z: half of it for 2 of 4, all of it once the goal is
    // reached or passed.
    const float share = std::abs(rest.z) > std::abs(beyond) ? beyond / rest.z : 1;
    // z adds up to `way`. With nothing beyond and a `rest.z` of 0 the share is 1, which would push
    // the eye aside.
    return near + (beyond == 0 ? Vector3(0) : Vector3(share * Vector2(rest), beyond));
}

Rect ShownThing::Area(const Camera& view) const {
    constexpr Vector2 Margin{1.07f, 1};
    const Vector2 seen = Vector2(Eye(view, camera).See(place)), around = reach * Margin;
    return {seen.x - around.x, seen.y - around.y, 2 * around.x, 2 * around.y};
}

std::optional<Rect> ShownThing::AreaAround(const Outlines& parts, const Engine::Transform& model,
                                           const Camera& view) const {
    const Eye eye(view, camera);
    const Vector3 moved = place - model.PointToWorld(middle); // by the user since then
    Box all;
    for (const std::vector<Vector3>& points : parts.Points()) {
        for (const Vector3& point : points)
            all.Add(Vector3(Vector2(eye.See(point + moved)) / view.Widened(), 0));
    }
    // The reach from the picture's middle to the further side: a box from -0.3 to 0.8 gives 0.8.
    // Beyond the usual frame there is no area.
    const Vector2 furthest = glm::max(-Vector2(all.low), Vector2(all.high));
    if (all.IsEmpty() || glm::any(glm::greaterThan(furthest, Subject::UsualFrame)))
        return std::nullopt;
    return Rect{all.low.x, all.low.y, all.Size().x, all.Size().y};
}

Rect ShownThing::AreaApart(const Engine::Transform& model, const Camera& view) const {
    constexpr Vector2 Widest = Subject::UsualFrame;
    const Eye eye(view, camera);
    const auto see = [&](const Vector3& inModel) { // wherever the user has moved the model meanwhile
        return Vector2(eye.See(place + model.Rotation() * (model.LocalScale() * (inModel - middle))));
    };
    Box apart;
    for (const auto& [id, part] : AnatomyDataManager::Instance()->_SpawnedParts) {
        if (!IsSolid(*part))
            continue;
        Outlines outlines;
        outlines.Add(*part->_PartObject);
        for (const std::vector<Vector3>& points : outlines.Points()) {
            Box before, now;
            for (const Vector3& point : points) {
                const Vector3 inModel = model.PointToLocal(point);
                // Where the point would be seen if the part hadn't been spread.
                const Vector2 from = see(inModel - part->Spread());
                before.Add(Vector3(glm::clamp(from, -BetweenWindows, BetweenWindows), 0));
                // Holds the start within the frame and adds the way of the spreading: with an edge
                // at 1, a point going from 5 to 5.3 counts as 1.3. So a long part doesn't stretch
                // the area by all its length.
                now.Add(Vector3(glm::clamp(from, -Widest, Widest) + see(inModel) - from, 0) / view.Widened());
            }
            if (before.low.x < before.high.x &&
                before.low.y < before.high.y) { // else it was beside the frame
                apart.Add(now.low);
                apart.Add(now.high);
            }
        }
    }
    return apart.IsEmpty() ? Area(view) : Rect{apart.low.x, apart.low.y, apart.Size().x, apart.Size().y};
}

Subject::Move ShownThing::MovedWith(const Engine::Transform& model, const Camera& view) const {
    const Vector3 before = Eye(view, camera).See(place),
                  now = Eye(view, view.Transform().Position()).See(model.PointToWorld(middle));
    // Half as deep looks twice as large.
    const float size = before.z / now.z;
    // What enlarging around the picture's middle doesn't explain: if x was 0.2 and is 0.5 at twice
    // the size, the way is 0.5 - 2 * 0.2 = 0.1.
    return {size, Vector2(now) - size * Vector2(before)};
}

} // namespace Brantor::Anatomy
