/*
 * Finds where and how large the model must stand in a headset so that a given picture of it is
 * seen. Now fixes eyes and distance, BesideWindows shifts and enlarges the picture, and PlaceOf
 * turns it into position, rotation and scale. BesideWindows tries its pictures through PlaceOf, so
 * a change there also changes which points stand before windows. The eyes look along their own +z,
 * so a positive way.z lies ahead.
 */
#include "interaction/camera/ModelBeforeUser.h"

#include "engine/drawing/Camera.h"
#include "engine/xr/HeadsetRig.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/headset/StandsBeforeUser.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

const Vector3 Back(0, 0, -1);
const Quaternion Aside = FromEuler({0, -1.5f, 0});  // to the middle between windows
constexpr float WholeBody = 1.7f, Smallest = 0.01f; // metres
constexpr float Beside = 0.33f, Above = 0.6f;       // where windows begin and end, a metre away

/// What it is about stays in it.
ModelPicture WithMiddleOf(const std::vector<Vector3>& points, ModelPicture picture) {
    // Both begin at 0, so the span has the old middle in it: points from 0.1 to 0.3 aside give
    // 0.15, not 0.2.
    float left = 0, right = 0;
    for (const Vector3& point : points) {
        const float aside = (picture.turned * (point - picture.middle)).x;
        left = std::min(left, aside);
        right = std::max(right, aside);
    }
    const float aside = std::clamp((left + right) / 2, -picture.height / 2, picture.height / 2);
    picture.middle += glm::inverse(picture.turned) * Vector3(aside, 0, 0);
    return picture;
}

} // namespace

ModelPicture ModelPicture::Of(const DevelopmentTools::SavedPose& pose) {
    constexpr float Slope = 0.176f; // half the height of what a screen's camera sees, a metre away
    const Vector3 seen(pose.CameraPosition.x, pose.CameraPosition.y, 0);
    // A camera at z 2 sees a height of 2 * 0.176 * 2 = 0.704 at z 0.
    return {glm::inverse(pose.ModelRotation) * (seen - pose.ModelPosition), pose.ModelRotation,
            2 * Slope * pose.CameraPosition.z};
}

ModelPicture ModelPicture::OfAction(const DevelopmentTools::SavedPose& pose) {
    constexpr float Below = 0.2f; // of its height
    ModelPicture picture = Of(pose);
    // Raising the middle by a tenth takes the cut from the bottom alone: a height of 1, from -0.5
    // to 0.5, becomes 0.8, from -0.3 to 0.5. This needs the full height, so it comes first.
    picture.middle += glm::inverse(picture.turned) * Vector3(0, Below / 2 * picture.height, 0);
    picture.height *= 1 - Below;
    return picture;
}

ModelBeforeUser ModelBeforeUser::Now(const Vector3& body) {
    constexpr float EyeLevel = 1.5f; // between those who sit and those who stand
    const HeadsetRig& user = *HeadsetRig::Current();
    const Vector3 floor = user.Transform().Position();
    if (!NetworkManager::Instance()->CheckIfRoom())
        return {body, {user.Eyes()->Transform().Position(), StandsBeforeUser::MiddleFor(user) * Aside}, {}};
    // With the rig at x 3, z 4 and the body at 0, distance is 5 and the eyes stand at z 5.
    const float distance = glm::distance(Vector2(floor.x, floor.z), Vector2(body.x, body.z));
    return {body, {{body.x, floor.y + EyeLevel, body.z + distance}, LookAlong(Back)}, distance};
}

Quaternion ModelBeforeUser::Side() const { return eyes.rotation * glm::inverse(LookAlong(Back)); }

ModelHolderNonVRTransformValues ModelBeforeUser::PlaceOf(const ModelPicture& picture) const {
    constexpr float ArmsLength = 1;                // metres
    constexpr float Height = 0.56f, Below = 0.08f; // a metre away
    const Quaternion turned = glm::normalize(Side() * picture.turned);
    if (picture.height > WholeBody)
        return {body, turned, Vector3(1)};
    // A height of 0.28 fits half a metre away; for somebody alone it goes to one metre and doubles
    // in size. One of 1.12 stays at scale 1, two metres away.
    const float lifeSize = std::max(picture.height, Smallest) / Height; // so far away it fits
    const float away = distance.value_or(std::max(lifeSize, ArmsLength));
    const float scale = std::max(away / lifeSize, 1.0f);
    const Vector3 place = eyes * Vector3(0, -Below * away, away);
    return {place - turned * (scale * picture.middle), turned, Vector3(scale)};
}

/// Those of the anatomy module and the quiz, which stand at both sides of the user, or of anybody around the
/// model.
bool ModelBeforeUser::IsBeforeWindows(const Vector3& point) const {
    constexpr float Away = 1.05f;
    if (distance)
        return glm::distance(Vector2(point.x, point.z), Vector2(body.x, body.z)) > *distance - Away;
    const Vector3 way = glm::inverse(eyes.rotation) * (point - eyes.position);
    return glm::length(way) < Away && std::abs(way.x) > Beside * way.z && std::abs(way.y) < Above * way.z;
}

bool ModelBeforeUser::Sees(const Vector3& point) const {
    const Vector3 way = glm::inverse(eyes.rotation) * (point - eyes.position);
    // Behind the eyes way.z is negative, so both tests fail.
    return std::abs(way.x) < Beside * way.z && std::abs(way.y) < Above * way.z;
}

ModelPicture ModelBeforeUser::BesideWindows(ModelPicture picture, const std::vector<Vector3>& solids) const {
    constexpr float Step = 1.05f, Most = 3;
    picture.height = std::max(picture.height, Smallest); // nothing would grow by steps
    // From below WholeBody / Step, one more step doesn't pass WholeBody, beyond which PlaceOf
    // would go back to the whole body's place.
    const float largest = std::min(picture.height * Most, WholeBody / Step);
    // Holds picture by reference, so each call judges its present state.
    const auto isBefore = [this, &picture, &solids] {
        const ModelHolderNonVRTransformValues place = PlaceOf(picture);
        return std::ranges::any_of(solids, [&](const Vector3& point) {
            return IsBeforeWindows(place._Position + place._Rotation * (place._Scale * point));
        });
    };
    if (isBefore())
        picture = WithMiddleOf(solids, picture);
    while (picture.height < largest && isBefore())
        picture.height *= Step;
    return picture;
}

ModelPicture ModelBeforeUser::PictureOf(const Vector3& middle, const Quaternion& turned, float height) const {
    // Undoes the Side() that PlaceOf puts in front, which gives turned again.
    return {middle, glm::inverse(Side()) * turned, height};
}

} // namespace Brantor::Anatomy
