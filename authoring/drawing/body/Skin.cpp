#include "authoring/drawing/body/Skin.h"

#include "authoring/drawing/body/ReproductiveOrgans.h"
#include "authoring/drawing/body/Skull.h"

namespace Drawing {

namespace {

float Nose(vec3 p, vec3 left) {
    const float bridge = Rod(p, {0, -2.4f, 8.6f}, {0, -5.6f, 10.5f}, 0.55f, 0.85f);
    const float wings = Ellipsoid(left - vec3(0.95f, -6.2f, 9.6f), {0.75f, 0.65f, 0.95f});
    const float nose = Join(Join(bridge, Ball(p - vec3(0, -5.9f, 10.7f), 0.85f), 0.6f), wings, 0.45f);
    return Carve(nose, Ellipsoid(left - vec3(0.5f, -6.8f, 10.1f), {0.3f, 0.45f, 0.5f}), 0.2f);
}

/// Closed lips with the line between them.
float Mouth(vec3 left) {
    const Curve upperLip{
        {{0, -8.65f, 10.0f, 0.48f}, {1.0f, -8.6f, 9.75f, 0.46f}, {2.4f, -8.95f, 8.75f, 0.20f}}};
    const Curve lowerLip{{{0, -9.6f, 9.8f, 0.58f}, {1.1f, -9.55f, 9.5f, 0.50f}, {2.3f, -9.1f, 8.75f, 0.20f}}};
    return Join(Around(left, upperLip, 8), Around(left, lowerLip, 8), 0.12f);
}

/// The closed lids over the eyeball.
float Eye(vec3 left) {
    const vec3 q = left - vec3(3.15f, -3.05f, 6.45f);
    const float line = Rod(q, {-1.35f, -0.35f, 0.9f}, {1.4f, -0.25f, 0.5f}, 0.07f);
    return Carve(Ball(q, 1.38f), line - 0.02f, 0.15f);
}

float Ear(vec3 left) {
    const vec3 q = TurnX(TurnY(left - vec3(7.35f, -3.7f, -0.8f), 24), -10);
    const float shell = Ellipsoid(q, {0.78f, 2.75f, 1.65f});
    const float hollow = Ellipsoid(q - vec3(0.95f, 0.3f, 0.15f), {0.60f, 1.8f, 0.95f});
    return Carve(shell, hollow, 0.4f);
}

} // namespace

float HeadSkin(vec3 p) {
    const vec3 left = OnLeft(p);
    float head = Braincase(p) - 0.75f;
    head = Join(head, Ellipsoid(p - vec3(0, -4.5f, 3.2f), {6.4f, 6.4f, 6.0f}), 2.0f);
    const float jaw = Ellipsoid(p - vec3(0, -8.4f, 3.4f), {7.0f, 4.9f, 6.0f});
    const float chin = Ellipsoid(p - vec3(0, -12.0f, 8.0f), {2.6f, 1.6f, 1.8f});
    head = Join(Join(head, jaw, 2.6f), chin, 2.2f);
    const float cheek = Ellipsoid(left - vec3(4.7f, -5.2f, 5.7f), {2.8f, 2.5f, 2.3f});
    const float muzzle = Ellipsoid(p - vec3(0, -8.7f, 7.0f), {3.2f, 2.8f, 2.6f});
    const float brow = Rod(left, {1.2f, -1.0f, 8.5f}, {4.6f, -1.1f, 7.0f}, 0.7f);
    head = Join(Join(Join(head, cheek, 2.0f), muzzle, 1.6f), brow, 1.6f);
    head = Carve(head, Ellipsoid(left - vec3(2.9f, -3.0f, 9.0f), {1.9f, 1.0f, 1.3f}), 1.3f);
    head = Join(Join(head, Eye(left), 0.5f), Nose(p, left), 1.0f);
    return Join(Join(head, Mouth(left), 0.5f), Ear(left), 1.0f);
}

float HeadAndNeckSkin(vec3 p) {
    return Join(HeadSkin(p), Rod(p, {0, -8, -1.5f}, {0, -24, -3}, 5.6f, 6.0f), 2.2f);
}

float Skin(vec3 p, Sex sex) {
    float figure = Figure(p, sex);
    if (sex == Sex::Male && p.y > 70 && p.y < 95)
        figure = Join(figure, MaleGenitalSkin(p), 1.2f);
    return p.y < 145 ? figure : Join(HeadSkin(p - HeadAt), figure, 2.2f);
}

vec3 OutOfSkin(vec3 p) {
    return SlopeOf([](vec3 at) { return Skin(at, Sex::Male); }, p);
}

vec3 MovedBelowSkin(vec3 p, float depth) {
    for (int i = 0; i < 6; ++i) {
        if (const float above = Skin(p, Sex::Male) + depth; above > 0)
            p -= OutOfSkin(p) * above;
    }
    return p;
}

Mesh MakeSkin(float cell, Sex sex) {
    Mesh mesh =
        Polygonise([sex](vec3 p) { return Skin(p, sex); }, {{-42, -1.5f, -17}, {42, 178, 20}}, cell, 3.0f);
    mesh.Polish(4);
    return mesh;
}

} // namespace Drawing
