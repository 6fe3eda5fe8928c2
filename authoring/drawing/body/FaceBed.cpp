#include "authoring/drawing/body/FaceBed.h"

#include "authoring/drawing/body/Nose.h"
#include "authoring/drawing/body/Skull.h"

namespace Drawing {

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
