/*
 * Tests whether a part runs out of the visible picture, and finds a point to turn the model around
 * that lies within it. Both functions build a `Frame` from the camera's current state, so a result
 * holds only for that moment. World points go through its eye into picture coordinates, with the
 * depth in z, and are compared with a frame around the current subject's middle. Where the old
 * point falls outside, rays are sent through the frame from its middle outwards.
 */
#include "interaction/camera/TurningPoint.h"

#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/Eye.h"
#include "interaction/camera/ShownThing.h"

#include <cmath>
#include <numbers>
#include <optional>

using namespace Engine;
using Brantor::Anatomy::Outlines;

namespace {

/// What windows leave of the picture, when the camera has arrived.
class Frame {
public:
    explicit Frame(const CameraController& camera)
        : _place(camera.GetCurrentCameraPosition()), _eye(*camera._CameraRef, _place),
          _frame(BetweenWindows * camera._CameraRef->Widened()) {
        if (const std::optional<Rect>& subject = Subject::Current()->area)
            _middle = subject->Center();
    }

    // Centre offset plus half size gives the farther edge: with the middle at 0.1, a box from 0.2
    // to 0.4 reaches 0.2 + 0.1 = 0.3. Touching the frame already counts as outside. The last test
    // limits half the depth by the frame's width at the depth of the box's centre.
    bool Holds(const Box& seen) const {
        const Vector2 reach = glm::abs(Vector2(seen.Center()) - _middle) + Vector2(seen.HalfSize());
        return reach.x < _frame.x && reach.y < _frame.y &&
               seen.HalfSize().z < _frame.x * _eye.WidthAt(seen.Center().z);
    }
    Vector3 See(const Vector3& point) const { return _eye.See(point); }

    /// Within what a ray through this place of the frame meets first.
    std::optional<Vector3> Meet(const Vector2& share) const {
        constexpr float Behind = 1e-4f;
        const Vector3 way = _eye.PlaceOf({_middle + share * _frame, 1}) - _place;
        const Handle<Picking> picking = Runtime::Current().Single<Picking>();
        const std::optional<PickHit> hit =
            picking->Cast({_place, way}, Picking::AllLayers, Picking::Endless, &MeshRenderer::IsFaded);
        if (!hit)
            return std::nullopt;
        // The second ray starts slightly past the first hit, else it could meet the same surface
        // again. The result is halfway between both hits, or the first hit itself if nothing
        // follows within the picture's width at that distance.
        const std::optional<PickHit> farSide =
            picking->Cast({hit->point + Behind * way, way}, Picking::AllLayers, _eye.WidthAt(hit->distance));
        return farSide ? (hit->point + farSide->point) / 2.0f : hit->point;
    }

private:
    // Must stay declared before `_eye`, which is built from it: members are initialised in the
    // order of declaration.
    Vector3 _place;
    Eye _eye;
    Vector2 _middle{0}, _frame;
};

} // namespace

bool GoesBeyondPicture(const SceneObject& part) {
    const Frame frame(*CameraController::s_Instance());
    Outlines outlines;
    outlines.Add(part);
    Box seen;
    for (const std::vector<Vector3>& points : outlines.Points()) {
        for (const Vector3& point : points)
            seen.Add(frame.See(point));
    }
    // A part without points leaves the box empty and counts as not going beyond.
    return !seen.IsEmpty() && !frame.Holds(seen);
}

Vector3 SeenTurningPoint(const Vector3& before) {
    constexpr int Rings = 10, RaysOfFirst = 6;
    const Frame frame(*CameraController::s_Instance());
    const Vector3 seen = frame.See(before);
    // A box with both corners in one point has no size, so only its position counts. Whether
    // something hides the point isn't tested.
    if (frame.Holds({seen, seen}))
        return before;
    for (int ring = 0; ring <= Rings; ++ring) {
        // Ring 0 is one ray through the middle, ring 1 has 6 and ring 10 has 60, so the rays stay
        // about equally dense.
        const int rays = std::max(ring * RaysOfFirst, 1);
        for (int i = 0; i < rays; ++i) {
            const float turn = 2 * std::numbers::pi_v<float> * float(i) / float(rays);
            const Vector2 way(std::cos(turn), std::sin(turn));
            // Dividing by the larger component turns the circle into a rectangle like the frame:
            // at 45 degrees (0.71, 0.71) becomes (1, 1), which is the frame's corner on the last
            // ring.
            const float toEdge = std::max(std::abs(way.x), std::abs(way.y));
            if (const std::optional<Vector3> met = frame.Meet(way * (float(ring) / Rings / toEdge)))
                return *met;
        }
    }
    return before;
}
