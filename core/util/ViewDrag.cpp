/*
 * Moves its object by the way the pointer has gone since the button went down. Each update starts
 * again from the two places kept then, so rounding doesn't add up.
 */
#include "core/util/ViewDrag.h"

#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/input/Input.h"

using namespace Engine;

namespace {

Vector3 PointAt(const Camera& camera, const Vector2& pixel, float depth) {
    const Ray ray = camera.ScreenToRay(pixel);
    const Vector3 ahead = camera.Transform().Rotation() * Vector3(0, 0, 1);
    const float begins = glm::dot(ray.origin - camera.Transform().Position(), ahead);
    // Depth counts from the camera along its view, but the ray may begin further ahead and run
    // aslant; dividing by the cosine turns depth into length along the ray.
    return ray.At((depth - begins) / glm::dot(ray.direction, ahead));
}

} // namespace

void ViewDrag::OnUpdate(float) {
    const Input& input = Runtime::Current().Input();
    const Handle<Camera> camera = Brantor::Session::Current().PlayerCamera();
    const bool wasDragging = _isDragging;
    _isDragging = camera && input.IsDown(MouseButton::Left);
    if (!_isDragging)
        return;
    if (!wasDragging) {
        hit_position = input.PointerPosition();
        camera_position = Transform().Position();
    }
    const float depth = camera_position.y;
    const Vector3 way =
        PointAt(*camera, input.PointerPosition(), depth) - PointAt(*camera, hit_position, depth);
    const Vector3 along = yBecomesZ ? Vector3(way.x, 0, way.y) : way;
    Transform().SetPosition(camera_position + (invert ? -speed : speed) * along);
}
