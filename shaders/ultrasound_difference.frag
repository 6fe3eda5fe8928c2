// What comes back from borders between tissues, or what is lost on the way through them.
#include "beams.glsl"
uniform sampler2D picture; // red: grain, green: impedance, blue: absorption
uniform float _Multi;      // 1: what comes back; 0: what is lost, at borders (red) and within tissues (green)

void main() {
    vec2 way = alongBeam(point) * (1.5 / 512.0);
    float before = texture(picture, point - way).g, behind = texture(picture, point + way).g;
    float reflected = abs(behind - before) / (behind + before + 0.02);
    float back = reflected < 0.004 ? 0.0 : min(1.0, 1.5 * sqrt(reflected));
    vec2 lost = vec2(min(1.0, 0.6 * reflected * reflected), texture(picture, point).b);
    result = _Multi > 0.5 ? vec4(vec3(back), 1.0) : vec4(lost, 0.0, 1.0);
}
