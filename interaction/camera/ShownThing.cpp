#include "interaction/camera/ShownThing.h"

#include "engine/SceneObject.h"
#include "engine/drawing/MeshRenderer.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

/// Looks as the camera does, from another place.
class Eye {
public:
    Eye(const Camera& camera, const Vector3& place)
        : _place(place), _turn(camera.Transform().Rotation()),
          _slope(std::tan(glm::radians(camera.FieldOfView()) / 2)) {}

    /// In the picture, in halves of its height, and how far away.
    Vector3 See(const Vector3& point) const {
        constexpr float Nearest = 0.01f;
        const Vector3 way = glm::conjugate(_turn) * (point - _place);
        const float distance = std::max(way.z, Nearest);
        return {Vector2(way) / (_slope * distance), distance};
    }
    Vector3 PlaceOf(const Vector3& seen) const {
        return _place + _turn * Vector3(Vector2(seen) * _slope * seen.z, seen.z);
    }

private:
    Vector3 _place;
    Quaternion _turn;
    float _slope;
};

/// As the eye sees the corners around each part. What of them lies beyond the frame is left out.
std::vector<Vector3> CornersSeen(const Outlines& parts, const Eye& eye, const Vector2& frame) {
    std::vector<Vector3> all;
    for (auto corners : parts.Corners()) {
        Box seen;
        for (Vector3& corner : corners) {
            corner = eye.See(corner);
            seen.Add(corner);
        }
        if (seen.low.x > frame.x || seen.high.x < -frame.x || seen.low.y > frame.y || seen.high.y < -frame.y)
            continue;
        for (const Vector3& corner : corners)
            all.emplace_back(glm::clamp(Vector2(corner), -frame, frame), corner.z);
    }
    return all;
}

std::optional<ShownThing> Measure(const Outlines& parts, const Engine::Transform& model, const Camera& camera,
                                  const Vector3& from, const Vector2& frame) {
    const Eye eye(camera, from);
    const std::vector<Vector3> corners = CornersSeen(parts, eye, frame);
    if (corners.empty())
        return std::nullopt;
    Box seen;
    for (const Vector3& corner : corners)
        seen.Add(corner);
    ShownThing thing;
    thing.place = eye.PlaceOf(seen.Center());
    thing.middle = model.PointToLocal(thing.place);
    for (const Vector3& corner : corners)
        thing.halfSize =
            glm::max(thing.halfSize, glm::abs(model.PointToLocal(eye.PlaceOf(corner)) - thing.middle));
    thing.camera = from;
    // As wide as it may become when a hand turns it.
    const float sideways = thing.ReachWhen(model.Rotation(), camera).x;
    thing.reach = {std::clamp(sideways, seen.HalfSize().x, std::max(frame.x, seen.HalfSize().x)),
                   seen.HalfSize().y};
    return thing;
}

} // namespace

void Outlines::Add(const SceneObject& part) {
    const Handle<MeshRenderer> renderer = part.Get<MeshRenderer>();
    if (!renderer || !renderer->Mesh())
        return;
    const MeshPlace place = renderer->Place();
    std::array<Vector3, 8> corners = place.extent.Corners();
    for (Vector3& corner : corners)
        corner = Vector3(place.toWorld * Vector4(corner, 1));
    _corners.push_back(corners);
}

std::optional<Rect> Outlines::AreaFor(const Camera& camera) const {
    const Eye eye(camera, camera.Transform().Position());
    Box seen;
    for (const auto& corners : _corners) {
        for (const Vector3& corner : corners)
            seen.Add(eye.See(corner));
    }
    if (seen.IsEmpty())
        return std::nullopt;
    return Rect{seen.low.x, seen.low.y, seen.Size().x, seen.Size().y};
}

std::optional<ShownThing> ShownThing::All(const Outlines& parts, const Engine::Transform& model,
                                          const Camera& camera, const Vector3& eye) {
    return Measure(parts, model, camera, eye, Vector2(std::numeric_limits<float>::max()));
}

std::optional<ShownThing> ShownThing::Within(const Outlines& parts, const Engine::Transform& model,
                                             const Camera& camera, const Vector3& eye) {
    constexpr Vector2 BetweenWindows{0.56f, 1};
    return Measure(parts, model, camera, eye, BetweenWindows);
}

Vector2 ShownThing::ReachWhen(const Quaternion& turned, const Camera& camera) const {
    const Quaternion toView = glm::conjugate(camera.Transform().Rotation());
    const float distance = (toView * (place - this->camera)).z,
                slope = std::tan(glm::radians(camera.FieldOfView()) / 2);
    Vector2 reach(0);
    for (const Vector3& corner : Box{-halfSize, halfSize}.Corners()) {
        const Vector3 way = toView * turned * corner;
        const float size = 1 / (slope * std::max(distance + way.z, distance / 2));
        reach = glm::max(reach, Vector2(std::max(std::abs(way.x), std::abs(way.z)), std::abs(way.y)) * size);
    }
    return reach;
}

Rect ShownThing::Area(const Camera& view) const {
    const Vector2 seen = Vector2(Eye(view, camera).See(place));
    return {seen.x - reach.x, seen.y - reach.y, 2 * reach.x, 2 * reach.y};
}

} // namespace Brantor::Anatomy
