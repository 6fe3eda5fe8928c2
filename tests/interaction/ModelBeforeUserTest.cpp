/*
 * Checks how a model is placed before a user's eyes so that a picture of it, given by a middle, a
 * turn and a height, looks as it would on a screen. PlaceOf makes position, rotation and scale of
 * a picture, PictureOf goes the other way, and BesideWindows first adapts a picture to bones that
 * run on beyond it. The last test checks which sizes and camera places ShownThing accepts as
 * sound.
 */
#include "interaction/camera/ModelBeforeUser.h"

#include "interaction/camera/ShownThing.h"

#include <gtest/gtest.h>

#include <limits>

using namespace Brantor::Anatomy;
using namespace Engine;

namespace {

const Vector3 Body(0, 0.9f, 0);
const Pose Eyes{{0, 1.6f, 2.8f}, LookAlong({0, 0, -1})}, EyesAside{{2.8f, 1.2f, 0}, LookAlong({-1, 0, 0})};
const Quaternion FromBehind = FromEuler({0, 180, 0}), FromBelow = FromEuler({-90, 0, 0});

} // namespace

TEST(ModelBeforeUser, ShowsAPictureAtAGlance) {
    constexpr float AtAGlance = 0.56f; // as high, a metre away
    // Size and distance belong together: 0.28 m at scale 2, seen from 1 m, gives 0.56, and so does
    // 1.12 m in life size from 2 m. In a room the distance is fixed at 2.8 m, so the scale has to
    // be 0.56 * 2.8 / 0.28 = 5.6.
    const struct {
        const char* what;
        ModelBeforeUser user;
        ModelPicture picture;
        float distance, scale;
    } cases[] = {
        {"a skull", {Body, Eyes, {}}, {{0, 0.75f, 0}, FromBehind, 0.28f}, 1, 2},
        {"its base, seen from aside", {Body, EyesAside, {}}, {{0, 0.75f, 0}, FromBelow, 0.28f}, 1, 2},
        {"a leg in life size", {Body, Eyes, {}}, {{0.1f, -0.4f, 0}, {1, 0, 0, 0}, 1.12f}, 2, 1},
        {"in a room", {Body, Eyes, 2.8f}, {{0, 0.75f, 0}, FromBehind, 0.28f}, 2.8f, 5.6f},
    };
    for (const auto& [what, user, picture, distance, scale] : cases) {
        const auto model = user.PlaceOf(picture);
        const auto inWorld = [&](const Vector3& point) {
            return model._Position + model._Rotation * (model._Scale * point);
        };
        // In the frame of the eyes z points forwards, so z is the distance, while x and y tell how
        // far the middle is off the line of sight.
        const Vector3 way = glm::inverse(user.eyes.rotation) * (inWorld(picture.middle) - user.eyes.position);
        EXPECT_NEAR(way.x, 0, 1e-4f) << what;
        EXPECT_NEAR(way.y / way.z, 0, 0.1f) << what;
        EXPECT_NEAR(way.z, distance, 1e-4f) << what;
        EXPECT_NEAR(model._Scale.x, scale, 1e-3f) << what;
        EXPECT_NEAR(picture.height * model._Scale.x / way.z, AtAGlance, 1e-3f) << what;
        // What a screen's camera has before it, the user has too.
        const Vector3 front = picture.middle + glm::inverse(picture.turned) * Vector3(0, 0, 0.1f);
        // A point in front of the picture's middle has to come nearer to the eyes by the scaled
        // 0.1 m, hence the minus.
        const Vector3 nearer = glm::inverse(user.eyes.rotation) * (inWorld(front) - inWorld(picture.middle));
        EXPECT_NEAR(nearer.z, -0.1f * model._Scale.x, 1e-4f) << what;

        const ModelPicture seen = user.PictureOf(picture.middle, model._Rotation, picture.height);
        // A quaternion and its negative are the same rotation, so the dot product may be 1 or -1.
        EXPECT_NEAR(std::abs(glm::dot(seen.turned, picture.turned)), 1, 1e-5f) << what;
    }
}

TEST(ModelBeforeUser, WhatRunsOnStandsBeforeNoWindow) {
    const ModelPicture ankle{{0, 0, 0}, {1, 0, 0, 0}, 0.15f};
    const struct {
        const char* what;
        Vector3 end; // of a bone
        std::optional<float> distance;
        float least, most; // of the size without it
    } cases[] = {
        {"a leg, upwards", {0, 0.4f, 0}, {}, 1, 1},
        {"toes, to the side", {-0.13f, 0, 0}, {}, 1, 1},
        {"longer and nearer ones", {-0.2f, 0, 0.15f}, {}, 0.3f, 0.7f},
        {"far behind the windows", {-0.15f, 0, -0.3f}, {}, 1, 1},
        {"towards the others in a room", {0, 0, 0.3f}, 2.8f, 0.4f, 0.8f},
        {"among them", {0.05f, 0, 0.05f}, 2.8f, 1, 1},
    };
    for (const auto& [what, end, distance, least, most] : cases) {
        const ModelBeforeUser user{{0, 0.9f, 0}, {{0, 1.5f, 2.8f}, LookAlong({0, 0, -1})}, distance};
        const ModelPicture fits = user.BesideWindows(ankle, {end});
        // The quotient is 1 where nothing had to shrink. In the room, 0.15 m would be shown at a
        // scale of 0.56 * 2.8 / 0.15, about 10.5, so an end 0.3 m in front would reach 3.1 m
        // towards eyes that are 2.8 m away.
        const float size = user.PlaceOf(fits)._Scale.x / user.PlaceOf(ankle)._Scale.x;
        EXPECT_GE(size, least - 1e-4f) << what;
        EXPECT_LE(size, most + 1e-4f) << what;
    }
}

TEST(ModelBeforeUser, AWholeBodyTurnsInItsPlace) {
    for (const std::optional<float> distance : {std::optional<float>(), std::optional(2.8f)}) {
        // A picture as high as the body keeps its place and life size, instead of being fitted to
        // 0.56 of the distance.
        const auto model = ModelBeforeUser{Body, Eyes, distance}.PlaceOf({{0, 0, 0}, FromBehind, 1.9f});
        EXPECT_EQ(model._Position, Body);
        EXPECT_EQ(model._Scale, Vector3(1));
        EXPECT_NEAR(std::abs(glm::dot(model._Rotation, FromBehind)), 1, 1e-5f);
    }
}

TEST(ModelBeforeUser, ASavedPoseTellsWhatItsCameraSees) {
    const ModelPicture picture = ModelPicture::Of({{0, -0.7f, 0}, FromBehind, {0.1f, 0, 1}});
    // The offset of -0.7 is undone to 0.7, and the half turn about y makes the camera's 0.1 a -0.1
    // on the model.
    EXPECT_LT(glm::distance(picture.middle, Vector3(-0.1f, 0.7f, 0)), 1e-4f);
    EXPECT_NEAR(picture.height, 0.352f, 1e-3f);
    // The picture of an action has about 0.8 of the height and the same top, so what it loses is
    // at the bottom.
    const ModelPicture action = ModelPicture::OfAction({{0, -0.7f, 0}, FromBehind, {0.1f, 0, 1}});
    EXPECT_NEAR(action.height, 0.282f, 1e-3f);
    EXPECT_NEAR(action.middle.y + action.height / 2, picture.middle.y + picture.height / 2, 1e-4f)
        << "its top";
}

TEST(ModelBeforeUser, NoSizeOfAPictureHoldsItUp) {
    const ModelBeforeUser user{Body, Eyes, 2.8f};
    // Dividing by zero or by the smallest denormal would give infinity, and an end at 9 m asks for
    // much shrinking; the scale has to stay finite nevertheless.
    for (const float height : {std::numeric_limits<float>::denorm_min(), 1e-30f, 0.0f, -1.0f, 1e30f}) {
        const ModelPicture fits = user.BesideWindows({{0, 0, 0}, {1, 0, 0, 0}, height}, {{0, 0, 9}});
        EXPECT_TRUE(IsFinite(user.PlaceOf(fits)._Scale)) << height;
    }
}

TEST(ShownThing, HasASizeThatCanBeSeen) {
    const struct {
        Vector3 halfSize;
        bool isSound;
    } cases[] = {
        {{0.1f, 0.2f, 0.1f}, true},   {{0.002f, 0.001f, 0.001f}, true}, {{0.1f, 0, 0.1f}, true},
        {{0, 0, 0}, false},           {{1e-40f, 1e-40f, 0}, false},     {{0.1f, -0.2f, 0.1f}, false},
        {{1e20f, 0.1f, 0.1f}, false}, {{0.1f, NAN, 0.1f}, false},
    };
    // One flat axis is sound, but zero on all three is not, nor is a negative, NaN, denormal or
    // enormous half size.
    for (const auto& [halfSize, isSound] : cases) {
        const ShownThing thing{.halfSize = halfSize, .camera = {0, 0, 1}, .reach = {1, 1}};
        EXPECT_EQ(thing.IsSound(), isSound) << halfSize.x << ' ' << halfSize.y << ' ' << halfSize.z;
    }
    const ShownThing hand{.halfSize = Vector3(0.1f), .camera = {0, 0, 1}, .reach = {1, 1}};
    // Each copy differs from the sound hand in a single field, so its refusal can have just that
    // cause.
    ShownThing away = hand, behind = hand, small = hand;
    away.place = {1000, 0, 0};
    behind.camera = {0, 0, -50};
    small.reach = {1e30f, 1e30f};
    for (const ShownThing& thing : {away, behind, small})
        EXPECT_FALSE(thing.IsSound());
}
