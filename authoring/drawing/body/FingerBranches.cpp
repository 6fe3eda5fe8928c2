/*
 * Lays one curve along each requested side of a finger. Points are first found beside the finger's
 * line in the hand's own space, then moved into the body by one fixed matrix. AlongFingers splits
 * the side number into finger and side, and lets two neighbouring fingers share the starting point
 * between them.
 */
#include "authoring/drawing/body/FingerBranches.h"

#include "authoring/drawing/body/Arms.h"
#include "authoring/drawing/body/Hand.h"

namespace Drawing {

namespace {

constexpr int IndexFinger = 1, LittleFinger = 4;

/// `side` is 1 towards the little finger and -1 towards the thumb.
vec3 BesideFinger(int finger, int side, float place, float front) {
    // A second point this little further on gives the finger's direction, whose cross product with
    // the front points sideways.
    constexpr float Step = 0.05f;
    const FingerPlace here = AlongFinger(finger, place);
    const vec3 along = AlongFinger(finger, place + Step).middle - here.middle;
    const vec3 towardsLittle = normalize(cross(along, here.front));
    const float thinning = 1 - 0.12f * place;
    return here.middle + here.front * front * thinning + towardsLittle * (float(side) * 0.75f * thinning);
}

} // namespace

std::vector<Curve> AlongFingers(int firstSide, int lastSide, float front, float radius) {
    static const mat4 toBody = BelowElbow();
    constexpr float Knuckle = 1.1f, Places[] = {1.3f, 1.7f, 2.1f, 2.5f, 2.9f, 3.3f, 3.6f};
    std::vector<Curve> branches;
    for (int each = firstSide; each <= lastSide; ++each) {
        const int finger = each / 2, side = each % 2 == 0 ? -1 : 1;
        vec3 start = BesideFinger(finger, side, Knuckle, front);
        if (finger < IndexFinger) { // both of the thumb's come from its middle
            const FingerPlace thumb = AlongFinger(finger, 0.9f);
            start = thumb.middle + thumb.front * (front > 0 ? 0.95f : -0.95f);
        }
        // Sides 3 and 4 (finger 1, side 1 and finger 2, side -1) both start halfway between their
        // fingers, so the two curves meet there.
        if (const int neighbour = finger + side;
            finger >= IndexFinger && neighbour >= IndexFinger && neighbour <= LittleFinger)
            start = mix(start, BesideFinger(neighbour, -side, Knuckle, front), 0.5f);
        Curve branch{{vec4(vec3(toBody * vec4(start, 1)), radius)}};
        for (const float place : Places) {
            const vec3 p(toBody * vec4(BesideFinger(finger, side, place, front), 1));
            branch.points.push_back(vec4(p, radius * (1.2f - 0.2f * place)));
        }
        branches.push_back(std::move(branch));
    }
    return branches;
}

} // namespace Drawing
