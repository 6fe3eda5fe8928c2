/*
 * Turns a camera's settings into view and projection matrices, and pixels into rays and back.
 * Setters that alter the drawn picture go through `Change`, which marks the scene so that it is
 * drawn again. Eyes, once set, take precedence: projection, pixels and rays then come from them
 * and not from the camera's own values. Enabled cameras of all scenes stand in one shared list,
 * from which `All` picks and sorts those of one scene.
 */
#include "engine/drawing/Camera.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"

#include <glm/gtc/matrix_transform.hpp>

#include <iterator>

namespace Engine {

namespace {

/// As large as usual, if it has room.
ViewPlace PlaceInPicture(const Rect& subject, const Vector2& size) {
    // Shrinks the picture until the subject fits, never enlarges it, and moves the subject to the
    // middle. In a picture of 500 by 1000, half as wide as high, a subject 2 wide, 1 high and
    // centred at 0.5, 0 has a reach of 1, 0.5: `fits` is 0.5 and the axis goes to -0.5, 0.
    if (!(subject.width > 0 && subject.height > 0))
        return {};
    const Vector2 picture(size.x / size.y, 1), reach = subject.Size() / 2.0f;
    const float fits = std::min({1.0f, picture.x / reach.x, picture.y / reach.y});
    return {-subject.Center() * fits / picture, fits};
}

/// Of all scenes.
std::vector<const Camera*>& ActiveCameras() {
    static std::vector<const Camera*> active;
    return active;
}

} // namespace

// Takes the pointer out of the shared list in any case; erasing one that is already gone does
// nothing.
Camera::~Camera() { Camera::OnDisabled(); }

void Camera::OnEnabled() { ActiveCameras().push_back(this); }
void Camera::OnDisabled() { std::erase(ActiveCameras(), this); }

std::vector<const Camera*> Camera::All(const Engine::Scene& scene) {
    std::vector<const Camera*> all;
    std::ranges::copy_if(ActiveCameras(), std::back_inserter(all), [&scene](const Camera* camera) {
        return camera->IsActive() && &camera->Scene() == &scene;
    });
    std::ranges::sort(all, [](const Camera* a, const Camera* b) {
        return a->Order() != b->Order() ? a->Order() < b->Order() : a->Transform().IsBefore(b->Transform());
    });
    return all;
}

void Camera::SetBackground(const Color& color) { Change(_background, color); }
void Camera::SetGlow(float glow) { Change(_glow, glow); }
void Camera::SetOutline(const Color& color) { Change(_outline, color); }
void Camera::SetLayers(std::uint32_t mask) { Change(_layers, int(mask)); }
void Camera::SetFieldOfView(float degrees) { Change(_fieldOfView, degrees); }
void Camera::SetNear(float distance) { Change(_near, distance); }
void Camera::SetPlace(const ViewPlace& place) { Change(_place, place); }
// `PictureView` alone computes with it here, so the camera's own picture stays the same and no
// change is marked.
void Camera::SetSubject(const Rect& subject) { _subject = subject; }
void Camera::SetWidened(float times) { Change(_widened, times); }
void Camera::SetTarget(TextureRef target) { Change(_target, std::move(target)); }

void Camera::SetOrthographic(bool orthographic, float halfHeight) {
    Change(_orthographic, orthographic);
    Change(_halfHeight, halfHeight);
}

// The inverse of rotation and position: a camera at 0, 0, -5 that isn't turned sees the world's
// origin at 0, 0, 5.
Matrix4 Camera::ViewMatrix() const {
    // Without the scale of the objects above.
    const Quaternion toView = glm::conjugate(Transform().Rotation());
    Matrix4 view = glm::mat4_cast(toView);
    view[3] = Vector4(toView * -Transform().Position(), 1);
    return view;
}

Vector2 CameraView::TargetSize() const {
    return target ? Vector2(target->Width(), target->Height()) : Runtime::Current().Screen().Size();
}

Rect CameraView::Pixels() const {
    const Vector2 all = TargetSize();
    // Rounds the edges and not the size, so that neighbouring shares neither overlap nor leave a
    // gap: in a target 1000 wide, two that meet at a third both have 333 there.
    const Vector2 low = glm::round(share.Position() * all),
                  high = glm::round(Vector2(share.Right(), share.Top()) * all);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

void Camera::SetEyes(std::vector<CameraView> eyes) { Change(_eyes, std::move(eyes)); }

std::vector<CameraView> Camera::Views() const {
    return _eyes.empty() ? std::vector{CameraView{ProjectionMatrix(), _target}} : _eyes;
}

CameraView Camera::PictureView(TextureRef target) const {
    const Vector2 size(target->Width(), target->Height());
    return {ProjectionInto(size, PlaceInPicture(_subject, size)), std::move(target)};
}

Matrix4 Camera::ProjectionMatrix() const {
    return _eyes.empty() ? ProjectionInto(PixelSize(), _place) : _eyes.front().projection;
}

Matrix4 Camera::ProjectionInto(const Vector2& size, const ViewPlace& place) const {
    const float aspect = size.x / size.y;
    const Matrix4 centred = _orthographic
                                ? glm::orthoLH_NO(-_halfHeight * aspect, _halfHeight * aspect, -_halfHeight,
                                                  _halfHeight, _near, _far)
                                : glm::perspectiveLH_NO(glm::radians(_fieldOfView), aspect, _near, _far);
    const Matrix4 placed = glm::translate(Matrix4(1), Vector3(place.axis, 0));
    // Applied after the projection, so the shift is multiplied by w and is the same at any depth.
    // A widening of 2 halves all sizes, which shows twice as much.
    return glm::scale(placed, Vector3(Vector2(place.size / _widened), 1)) * centred;
}

Rect Camera::Pixels() const {
    return _eyes.empty() ? CameraView{.target = _target}.Pixels() : _eyes.front().Pixels();
}

Vector3 Camera::WorldToScreen(const Vector3& point) const {
    const Vector4 inView = ViewMatrix() * Vector4(point, 1);
    const Vector4 projected = ProjectionMatrix() * inView;
    const Rect pixels = Pixels();
    // In perspective, w is negative behind the camera and x and y come out mirrored, so look at z
    // before using them.
    return {pixels.Position() + (Vector2(projected) / projected.w * 0.5f + 0.5f) * pixels.Size(), inView.z};
}

/// From an eye, which may be beside the camera.
Ray Camera::RayFrom(const CameraView& eye, const Vector2& pixel) const {
    const Matrix4 toCamera = glm::inverse(eye.projection);
    // Perspective gives the eye's own position a w of 0, so going back from there finds it, even
    // beside the camera.
    const Vector4 origin = toCamera * Vector4(0, 0, 1, 0); // where all lines of sight meet
    const Rect pixels = eye.Pixels();
    const Vector4 seen = toCamera * Vector4((pixel - pixels.Position()) / pixels.Size() * 2.0f - 1.0f, -1, 1);
    const Vector3 place = Vector3(origin) / origin.w, way = Vector3(seen) / seen.w - place;
    const Quaternion& rotation = Transform().Rotation();
    return {Transform().Position() + rotation * place, glm::normalize(rotation * way)};
}

Ray Camera::ScreenToRay(const Vector2& pixel) const {
    const auto eye =
        std::ranges::find_if(_eyes, [&pixel](const CameraView& one) { return one.Pixels().Contains(pixel); });
    if (!_eyes.empty())
        return RayFrom(eye == _eyes.end() ? _eyes.front() : *eye, pixel);
    const Matrix4 projection = ProjectionMatrix();
    // Undoes `ProjectionInto`: first the shift, then the scale on the matrix's diagonal. With a
    // field of view of 90 degrees and the usual place, the top edge gives 1 / 1, which is 45
    // degrees upwards.
    const Vector2 fromMiddle = pixel / PixelSize() * 2.0f - 1.0f - _place.axis;
    const Vector2 place = fromMiddle / Vector2(projection[0][0], projection[1][1]);
    const Quaternion& rotation = Transform().Rotation();
    const Vector3 position = Transform().Position();
    if (_orthographic)
        return {position + rotation * Vector3(place, 0), rotation * Vector3(0, 0, 1)};
    const Vector3 way = rotation * Vector3(place, 1);
    // `way` is still 1 long along the view here, so this starts at the near distance for any
    // pixel.
    return {position + _near * way, glm::normalize(way)};
}

template <class T> void Camera::Change(T& member, T value) {
    // A value that is set again unchanged causes no new frame.
    if (member == value)
        return;
    member = std::move(value);
    Scene().MarkVisibleChange();
}

} // namespace Engine
