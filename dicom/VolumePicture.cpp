#include "dicom/VolumePicture.h"

#include "core/util/HelperFunctions.h"
#include "engine/SceneObject.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

std::optional<Picture> TakeVolumePicture(Camera& camera, const Transform& volume, const Vector3& size) {
    constexpr int Width = 256;
    const float angle = glm::radians(camera.FieldOfView()) / 2;
    const float distance = 0.5f * size.y + 0.55f * std::max(size.x, size.z) / std::tan(angle);
    Transform& eye = camera.Transform();
    eye.SetPosition(volume.Position() - volume.Rotation() * Vector3(0, distance, 0));
    eye.SetRotation(volume.Rotation() * FromEuler({-90, 0, 180}));
    camera.Object().SetActive(true);
    std::optional<Picture> picture = HelperFunctions::GetScreenShot(camera, Width, Width);
    camera.Object().SetActive(false);
    return picture && picture->width > 0 ? std::move(picture) : std::nullopt;
}

Picture TurnedRight(const Picture& picture) {
    Picture turned{.width = picture.height, .height = picture.width};
    for (int y = 0; y < turned.height; ++y) {
        for (int x = 0; x < turned.width; ++x) {
            const auto pixel =
                picture.pixels.begin() + 4 * (std::ptrdiff_t(picture.height - 1 - x) * picture.width + y);
            turned.pixels.insert(turned.pixels.end(), pixel, pixel + 4);
        }
    }
    return turned;
}
