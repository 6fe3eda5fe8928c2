#include "authoring/drawing/body/Pelvis.h"

#include "authoring/drawing/body/HipBone.h"
#include "authoring/drawing/body/Sacrum.h"

namespace Drawing {

namespace {

constexpr Landmark Horn{"Coccygeal cornu", {0.6f, 91.6f, -8.5f}, {0.72f, 92.35f, -9.2f}, 0.36f};

/// The first piece still has horns and transverse processes. The others are small flat plates that have grown
/// together.
float Coccyx(vec3 p) {
    const vec3 left = OnLeft(p);
    float bone = Ellipsoid(TurnX(p - vec3(0, 91.6f, -8.2f), 32), {1.10f, 0.66f, 0.50f});
    bone = Join(bone, Rod(left, {0.7f, 91.65f, -8.25f}, {1.45f, 91.9f, -8.2f}, 0.32f, 0.18f), 0.25f);
    bone = Join(bone, Rod(left, Horn.from, Horn.to, 0.22f, 0.15f), 0.2f);
    bone = Join(bone, Ellipsoid(TurnX(p - vec3(0, 90.9f, -7.6f), 46), {0.92f, 0.58f, 0.40f}), 0.45f);
    bone = Join(bone, Ellipsoid(TurnX(p - vec3(0, 90.4f, -6.95f), 56), {0.74f, 0.54f, 0.34f}), 0.45f);
    return Join(bone, Ellipsoid(TurnX(p - vec3(0, 90.05f, -6.3f), 62), {0.50f, 0.50f, 0.30f}), 0.3f);
}

} // namespace

Parts MakePelvis(float cell) {
    Mesh hip = Polygonise(HipBone, {{0, 80, -10.5f}, {15.5f, 107, 7}}, cell, 2.0f),
         sacrum = Polygonise(Sacrum, {{-7, 91, -11}, {7, 102.5f, 1}}, min(cell, 0.17f), 2.0f);
    hip.Polish(3);
    sacrum.DropCrumbs();
    sacrum.Polish(2);
    const Mesh coccyx = Polygonise(Coccyx, {{-1.8f, 89.3f, -9.6f}, {1.8f, 93, -5.4f}}, min(cell, 0.12f));
    Parts parts = {{.mesh = sacrum, .id = "01530010", .landmarks = OnBothSides(LandmarksOfSacrum())},
                   {.mesh = coccyx, .id = "01530020", .landmarks = OnBothSides({Horn})}};
    Paint(parts.front(), [](vec3 p) { return vec4(0.28f, 0.20f, 0.14f, 0.75f * ShadeOfSacrum(p)); });
    AppendPair(parts, {.mesh = hip, .id = "01520010", .landmarks = LandmarksOfHipBone()});
    return parts;
}

} // namespace Drawing
