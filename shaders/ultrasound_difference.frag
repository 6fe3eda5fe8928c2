// Red: what comes back from the borders between tissues. Green: how bright their grain is.
#include "beams.glsl"
uniform sampler2D picture; // red: the grain, green: impedance

void main() {
    vec2 way = alongBeam(point) * (1.5 / 512.0);
    vec2 before = texture(picture, point - way).rg, behind = texture(picture, point + way).rg;
    float reflected = abs(behind.g - before.g) / (behind.g + before.g + 0.02);
    result = vec4(reflected < 0.004 ? 0.0 : min(1.0, 1.5 * sqrt(reflected)), 0.5 * (before.r + behind.r), 0.0, 1.0);
}
