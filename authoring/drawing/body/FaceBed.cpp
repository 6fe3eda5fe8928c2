#include "authoring/drawing/body/FaceBed.h"

#include "authoring/drawing/body/Skull.h"

namespace Drawing {

namespace {

float SolidNose(vec3 p) {
    const vec3 left = OnLeft(p);
    const float bridge = Rod(p, {0, -4.6f, 9.1f}, {0, -6.35f, 10.65f}, 0.40f, 0.46f);
    const float side = Rod(left, {0.55f, -5.2f, 8.8f}, {0.75f, -6.3f, 9.6f}, 0.34f, 0.43f);
    const float wing = Ellipsoid(TurnY(left - vec3(0.95f, -6.95f, 9.3f), 24), {0.42f, 0.50f, 0.95f});
    const float tip = Ball(left - vec3(0.26f, -6.6f, 10.6f), 0.42f);
    return Join(Join(Join(bridge, side, 0.7f), tip, 0.4f), wing, 0.35f);
}

} // namespace

float NoseCartilage(vec3 p) {
    const vec3 left = OnLeft(p);
    const float nostril = Rod(left, {0.46f, -7.9f, 9.7f}, {0.42f, -6.5f, 9.75f}, 0.30f, 0.24f);
    const float inside = Rod(left, {0.44f, -6.6f, 9.6f}, {0.5f, -5.9f, 8.0f}, 0.3f);
    const float behindBone = max(ClosedSkull(p), -left.y - 7.4f);
    return Carve(Carve(SolidNose(p), min(nostril, inside), 0.12f), behindBone, 0.06f);
}

float MouthBed(vec3 p) {
    const float teeth = Ellipsoid(p - vec3(0, -9.4f, 5.6f), {3.45f, 2.6f, 3.85f});
    return Join(Join(ClosedSkull(p), Jaw(p), 0.6f), teeth, 0.6f);
}

float FaceBed(vec3 p) {
    const vec3 left = OnLeft(p);
    float face = MouthBed(p);
    const float socket = Ellipsoid(TurnY(left - vec3(3.2f, -3.7f, 6.45f), -24), {2.1f, 1.95f, 1.35f});
    face = Join(face, min(socket, Ball(left - EyeAt, 1.32f)), 0.8f);
    face = Join(face, SolidNose(p), 0.5f);
    const float cheek = Ellipsoid(TurnX(left - vec3(3.55f, -7.9f, 5.7f), -12), {1.45f, 2.3f, 1.9f});
    face = Join(face, Rod(p, {0, -7.2f, 9.2f}, {0, -8.6f, 8.9f}, 0.34f, 0.5f), 0.8f); // below the nose
    const float bridge = min(Rod(p, {0, -2.4f, 8.22f}, {0, -5.0f, 9.12f}, 0.86f, 0.70f),
                             Rod(left, {0.95f, -2.8f, 8.30f}, {1.0f, -5.0f, 8.10f}, 0.46f));
    face = Join(face, bridge, 0.3f); // of the nose's bones
    const float besideNose = Rod(left, {1.5f, -6.0f, 7.9f}, {2.0f, -7.6f, 7.9f}, 0.7f);
    return Join(Join(face, cheek, 1.2f), besideNose, 0.8f);
}

} // namespace Drawing
