#include "engine/Camera.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"

#include <glm/gtc/matrix_transform.hpp>

namespace Engine {

void Camera::SetBackground(const Color& color) { Change(_background, color); }
void Camera::SetGlow(float glow) { Change(_glow, glow); }
void Camera::SetOutline(const Color& color) { Change(_outline, color); }
void Camera::SetLayers(std::uint32_t mask) { Change(_layers, int(mask)); }
void Camera::SetFieldOfView(float degrees) { Change(_fieldOfView, degrees); }
void Camera::SetMiddle(float middle) { Change(_middle, middle); }
void Camera::SetCovered(float share) { Change(_covered, share); }
void Camera::SetFilled(float share) { Change(_filled, share); }
void Camera::SetTarget(TextureRef target) { Change(_target, std::move(target)); }

void Camera::SetOrthographic(bool orthographic, float halfHeight) {
    Change(_orthographic, orthographic);
    Change(_halfHeight, halfHeight);
}

Matrix4 Camera::ViewMatrix() const {
    // Without the scale of the objects above.
    const Quaternion toView = glm::conjugate(Transform().Rotation());
    Matrix4 view = glm::mat4_cast(toView);
    view[3] = Vector4(toView * -Transform().Position(), 1);
    return view;
}

Matrix4 Camera::ProjectionMatrix() const {
    const Vector2 size = PixelSize();
    const float aspect = size.x / size.y;
    const Matrix4 centred = _orthographic
                                ? glm::orthoLH_NO(-_halfHeight * aspect, _halfHeight * aspect, -_halfHeight,
                                                  _halfHeight, _near, _far)
                                : glm::perspectiveLH_NO(glm::radians(_fieldOfView), aspect, _near, _far);
    const Matrix4 placed = glm::translate(Matrix4(1), Vector3(Axis(), 0));
    return glm::scale(placed, Vector3(Vector2(Shrinking()), 1)) * centred;
}

Vector2 Camera::PixelSize() const {
    return _target ? Vector2(_target->Width(), _target->Height()) : Runtime::Current().Screen().Size();
}

Vector3 Camera::WorldToScreen(const Vector3& point) const {
    const Vector4 inView = ViewMatrix() * Vector4(point, 1);
    const Vector4 projected = ProjectionMatrix() * inView;
    return {(Vector2(projected) / projected.w * 0.5f + 0.5f) * PixelSize(), inView.z};
}

Ray Camera::ScreenToRay(const Vector2& pixel) const {
    const Matrix4 projection = ProjectionMatrix();
    const Vector2 fromMiddle = pixel / PixelSize() * 2.0f - 1.0f - Axis();
    const Vector2 place = fromMiddle / Vector2(projection[0][0], projection[1][1]);
    const Quaternion& rotation = Transform().Rotation();
    const Vector3 position = Transform().Position();
    if (_orthographic)
        return {position + rotation * Vector3(place, 0), rotation * Vector3(0, 0, 1)};
    return {position, glm::normalize(rotation * Vector3(place, 1))};
}

template <class T> void Camera::Change(T& member, T value) {
    if (member == value)
        return;
    member = std::move(value);
    Scene().MarkVisibleChange();
}

} // namespace Engine
