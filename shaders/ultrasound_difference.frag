// What comes back from the borders between tissues.
#include "beams.glsl"
uniform sampler2D picture; // green: impedance

void main() {
    vec2 way = alongBeam(point) * (1.5 / 512.0);
    float before = texture(picture, point - way).g, behind = texture(picture, point + way).g;
    float reflected = abs(behind - before) / (behind + before + 0.02);
    result = vec4(vec3(reflected < 0.004 ? 0.0 : min(1.0, 1.5 * sqrt(reflected))), 1.0);
}
