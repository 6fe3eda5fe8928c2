#include "authoring/drawing/body/Pelvis.h"

#include "authoring/drawing/body/HipBone.h"
#include "authoring/drawing/body/Sacrum.h"

namespace Drawing {

namespace {

constexpr Landmark Horn{"Coccygeal cornu", {0.6f, 88.2f, -7.8f}, {0.72f, 89.2f, -8.3f}, 0.36f};

/// The first piece still has horns and transverse processes. The others are small flat plates that have grown
/// together.
float Coccyx(vec3 p) {
    const vec3 left = OnLeft(p);
    float bone = Ellipsoid(TurnX(p - vec3(0, 88.15f, -7.45f), 20), {1.10f, 0.72f, 0.52f});
    bone = Join(bone, Rod(left, {0.7f, 88.2f, -7.5f}, {1.45f, 88.4f, -7.4f}, 0.32f, 0.18f), 0.25f);
    bone = Join(bone, Rod(left, Horn.from, Horn.to, 0.22f, 0.15f), 0.2f);
    bone = Join(bone, Ellipsoid(TurnX(p - vec3(0, 87.15f, -6.95f), 30), {0.95f, 0.66f, 0.40f}), 0.45f);
    bone = Join(bone, Ellipsoid(TurnX(p - vec3(0, 86.35f, -6.35f), 38), {0.74f, 0.62f, 0.34f}), 0.45f);
    return Join(bone, Ellipsoid(TurnX(p - vec3(0, 85.7f, -5.7f), 45), {0.50f, 0.56f, 0.30f}), 0.3f);
}

} // namespace

Parts MakePelvis(float cell) {
    Mesh hip = Polygonise(HipBone, {{0, 80, -10.5f}, {15.5f, 107, 7}}, cell, 2.0f),
         sacrum = Polygonise(Sacrum, {{-7, 87, -11}, {7, 102.5f, 1}}, min(cell, 0.17f), 2.0f);
    hip.Polish(3);
    sacrum.DropCrumbs();
    sacrum.Polish(2);
    const Mesh coccyx = Polygonise(Coccyx, {{-1.8f, 84.9f, -8.8f}, {1.8f, 89.6f, -5}}, min(cell, 0.12f));
    Parts parts = {{.mesh = sacrum, .id = "01530010", .landmarks = OnBothSides(LandmarksOfSacrum())},
                   {.mesh = coccyx, .id = "01530020", .landmarks = OnBothSides({Horn})}};
    Paint(parts.front(), [](vec3 p) { return vec4(0.28f, 0.20f, 0.14f, 0.75f * ShadeOfSacrum(p)); });
    AppendPair(parts, {.mesh = hip, .id = "01520010", .landmarks = LandmarksOfHipBone()});
    return parts;
}

} // namespace Drawing
