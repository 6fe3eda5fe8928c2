#include "core/util/ViewDrag.h"

#include "engine/Camera.h"
#include "engine/Input.h"
#include "engine/Runtime.h"

using namespace Engine;

namespace {

/// `depth` is measured along the view.
Vector3 ScreenToWorld(const Camera& camera, const Vector2& pixel, float depth) {
    const Ray ray = camera.ScreenToRay(pixel);
    const Vector3 forward = camera.Transform().Rotation() * Vector3(0, 0, 1);
    return ray.origin + ray.direction * (depth / glm::dot(ray.direction, forward));
}

} // namespace

void ViewDrag::OnUpdate(float) {
    const Input& input = Runtime::Current().Input();
    const Handle<Camera> camera = Scene().FindComponent<Camera>();
    const bool wasDragging = std::exchange(_isDragging, camera && input.IsDown(MouseButton::Left));
    if (!_isDragging)
        return;
    if (!wasDragging) {
        hit_position = input.PointerPosition();
        camera_position = Transform().Position();
    }
    const float depth = camera_position.y;
    Vector3 way =
        ScreenToWorld(*camera, input.PointerPosition(), depth) - ScreenToWorld(*camera, hit_position, depth);
    if (invert)
        way = -way;
    Transform().SetPosition(camera_position + speed * (yBecomesZ ? Vector3(way.x, 0, way.y) : way));
}
