#include "content/drawing/body/Skin.h"

#include "content/drawing/body/Skull.h"

namespace Drawing {

namespace {

float Chest(vec3 p, vec3 left) {
    float chest = Ellipsoid(p - vec3(0, 132.5f, 0.6f), {17.0f, 17.0f, 11.6f});
    chest = Join(chest, Ellipsoid(left - vec3(7.4f, 134.5f, 6.2f), {8.6f, 6.6f, 5.0f}), 5.0f);
    chest = Join(chest, Ellipsoid(p - vec3(0, 112, 0.5f), {14.4f, 18.0f, 10.2f}), 5.0f);
    return Join(chest, Ellipsoid(left - vec3(10, 134, -5), {7.5f, 12.0f, 6.5f}), 3.5f);
}

float Arm(vec3 left) {
    const vec3 middle(24.4f, 104.0f, 0.8f);
    const float upper = Rod(left, {19.8f, 139.0f, -1.4f}, {22.2f, 118.0f, -1.2f}, 4.9f, 4.3f);
    const float arm = Join(upper, Rod(left, {22.6f, 116.0f, -1.4f}, middle, 4.3f, 4.2f), 3.0f);
    return Join(arm, Rod(left, middle, {28.0f, 87.0f, 3.6f}, 4.1f, 2.6f), 2.0f);
}

float Body(vec3 p) {
    const vec3 left = OnLeft(p);
    const float neck = Rod(p, {0, 156.5f, 1.2f}, {0, 145.5f, -0.8f}, 5.7f, 6.3f);
    const float slope = Rod(left, {2.6f, 151.0f, -2.2f}, {13.5f, 144.4f, -3.0f}, 3.4f, 3.3f);
    const float shoulder = Ellipsoid(left - vec3(19.2f, 140.4f, -1.4f), {5.3f, 6.6f, 5.6f});
    const float trunk = Join(Join(neck, slope, 4.5f), Chest(p, left), 5.0f);
    return Join(Join(trunk, shoulder, 4.0f), Arm(left), 2.6f);
}

} // namespace

float HeadSkin(vec3 p) {
    const vec3 left = OnLeft(p);
    float head = Braincase(p) - 0.75f;
    head = Join(head, Ellipsoid(p - vec3(0, -3.5f, 3.4f), {6.3f, 5.6f, 6.2f}), 2.0f);
    const float jaw = Ellipsoid(p - vec3(0, -8.6f, 3.6f), {5.1f, 4.4f, 5.4f});
    const float chin = Ellipsoid(p - vec3(0, -12.0f, 7.4f), {2.2f, 1.5f, 1.7f});
    head = Join(Join(head, jaw, 2.4f), chin, 1.8f);
    const float cheek = Ellipsoid(left - vec3(4.3f, -4.9f, 5.9f), {2.2f, 1.9f, 2.0f});
    const float brow = Rod(left, {1.0f, -1.1f, 8.6f}, {4.4f, -1.3f, 7.3f}, 0.75f);
    head = Join(Join(head, cheek, 1.8f), brow, 1.4f);
    const float nose = Rod(p, {0, -2.2f, 8.5f}, {0, -5.5f, 10.2f}, 0.55f, 0.95f);
    const float lips = Rod(left, {0, -8.9f, 8.9f}, {1.4f, -8.9f, 8.4f}, 0.9f);
    head = Join(Join(head, nose, 2.6f), lips, 1.8f);
    const vec3 ear = TurnX(TurnY(left - vec3(7.25f, -3.6f, -0.5f), 20), -8);
    return Join(head, Ellipsoid(ear, {0.75f, 2.7f, 1.6f}), 1.3f);
}

float HeadAndNeckSkin(vec3 p) {
    return Join(HeadSkin(p), Rod(p, {0, -8, -1.5f}, {0, -24, -3}, 5.6f, 6.0f), 2.2f);
}

Mesh MakeSkin(float cell) {
    const auto skin = [](vec3 p) { return Join(HeadSkin(p - HeadAt), Body(p), 2.2f); };
    return Polygonise(skin, {{-33, 84, -16}, {33, 178, 18}}, cell, 3.0f);
}

} // namespace Drawing
