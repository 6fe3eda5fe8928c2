/*
 * Takes small square pictures of a volume with a camera that is switched on only for the shot.
 * TakeVolumePicture works out from how far away the whole volume fits into the camera's angle.
 * TakePictureFrom leaves the eye where it is and shoots twice: first all that is in sight, to find
 * the part that isn't background, then just that part. TurnedRight works on finished pictures and
 * needs no camera.
 */
#include "dicom/VolumePicture.h"

#include "core/util/HelperFunctions.h"
#include "engine/SceneObject.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

constexpr int Width = 256;

std::optional<Picture> Shot(Camera& camera) {
    camera.Object().SetActive(true);
    std::optional<Picture> picture = HelperFunctions::GetScreenShot(camera, Width, Width);
    camera.Object().SetActive(false);
    return picture && picture->width > 0 ? std::move(picture) : std::nullopt;
}

Rect SquareAround(const Rect& area) {
    const float side = std::max(area.width, area.height);
    // The shorter side grows evenly both ways: 4 by 2 at (0, 0) becomes 4 by 4 at (0, -1).
    const Vector2 corner = area.Center() - side / 2;
    return {corner.x, corner.y, side, side};
}

/// The camera looks straight on, so what it shows looks as it did before.
std::optional<Picture> ShotOf(Camera& camera, const Rect& square) {
    const float half = square.width / 2;
    // The angle spans the square's width a metre ahead, and the square's place is told in halves
    // of that width. One from 0.2 to 0.6 has a half of 0.2, so it begins at 1, off the axis.
    camera.SetFieldOfView(glm::degrees(2 * std::atan(half)));
    camera.SetSubject({square.x / half, square.y / half, 2, 2});
    return Shot(camera);
}

/// Around all that isn't background, in the measure of the square that the picture shows.
Rect Filled(const Picture& picture, const Color& background, const Rect& square) {
    constexpr int Alike = 8; // of 255, what the eye doesn't tell apart
    const std::uint32_t color = background.Packed();
    // These start inside out, so that the first pixel found sets all four. If none differs, the
    // width comes out negative.
    int left = Width, right = 0, top = Width, bottom = 0;
    for (int y = 0; y < Width; ++y) {
        for (int x = 0; x < Width; ++x) {
            const std::uint8_t* pixel = &picture.pixels[4 * std::size_t(y * Width + x)];
            const auto differs = [&](int channel) {
                return std::abs(pixel[channel] - int(color >> 8 * channel & 255)) > Alike;
            };
            if (!differs(0) && !differs(1) && !differs(2))
                continue;
            left = std::min(left, x), right = std::max(right, x + 1);
            top = std::min(top, y), bottom = std::max(bottom, y + 1);
        }
    }
    const float pixel = square.width / Width;
    // Rows count downwards and y upwards, so the lowest row found gives y.
    return {square.x + pixel * float(left), square.Top() - pixel * float(bottom), pixel * float(right - left),
            pixel * float(bottom - top)};
}

} // namespace

std::optional<Picture> TakeVolumePicture(Camera& camera, const Transform& volume, const Vector3& size) {
    const float angle = glm::radians(camera.FieldOfView()) / 2;
    // The distance is counted from the front face, and 0.55 instead of 0.5 leaves a tenth to
    // spare: 0.4 x 0.3 x 0.5 at 90 degrees gives 0.15 + 0.275 = 0.425.
    const float distance = 0.5f * size.y + 0.55f * std::max(size.x, size.z) / std::tan(angle);
    Transform& eye = camera.Transform();
    eye.SetPosition(volume.Position() - volume.Rotation() * Vector3(0, distance, 0));
    eye.SetRotation(volume.Rotation() * FromEuler({-90, 0, 180}));
    return Shot(camera);
}

std::optional<Picture> TakePictureFrom(Camera& camera, const Pose& eye, const Rect& sight) {
    constexpr float Margin = 1.06f;
    camera.Transform().SetPosition(eye.position);
    camera.Transform().SetRotation(eye.rotation);
    const Rect whole = SquareAround(sight);
    const std::optional<Picture> first = ShotOf(camera, whole);
    if (!first)
        return std::nullopt;
    // The square reaches beyond a sight that isn't square, and what shows out there doesn't count.
    const Rect seen = Filled(*first, camera.Background(), whole).Intersection(sight);
    if (seen.width <= 0 || seen.height <= 0)
        return std::nullopt;
    const Vector2 size = Margin * seen.Size(), corner = seen.Center() - size / 2.0f;
    return ShotOf(camera, SquareAround({corner.x, corner.y, size.x, size.y}));
}

Picture TurnedRight(const Picture& picture) {
    Picture turned{.width = picture.height, .height = picture.width};
    for (int y = 0; y < turned.height; ++y) {
        for (int x = 0; x < turned.width; ++x) {
            // Of a picture 3 wide and 2 high, the first pixel comes from row 1, column 0, and the
            // next from row 0, column 0.
            const auto pixel =
                picture.pixels.begin() + 4 * (std::ptrdiff_t(picture.height - 1 - x) * picture.width + y);
            turned.pixels.insert(turned.pixels.end(), pixel, pixel + 4);
        }
    }
    return turned;
}
