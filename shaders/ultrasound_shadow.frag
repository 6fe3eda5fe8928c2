// How much of the sound comes as far as here, by all that is lost between the probe and this place. The machine
// makes up for what usual tissue takes, so it is brighter behind what takes less: 0.5 is as much as there was.
#include "beams.glsl"
uniform sampler2D picture; // red: lost at borders, green: within tissues
uniform float _ShadowIntensity;
uniform float _Height; // of the picture, in metres

void main() {
    vec2 way = alongBeam(point) / vec2(textureSize(picture, 0)).y;
    int steps = int(point.y / way.y);
    vec2 lost = vec2(0.0);
    vec2 place = point;
    for (int i = 0; i < steps; ++i) {
        place -= way;
        vec2 here = texture(picture, place).rg;
        lost += vec2(here.r, here.g * here.g * 4.0 + here.g - 0.1);
    }
    float sum = lost.r + 0.02 * lost.g * _Height / 0.18;
    result = vec4(vec3(0.5 * exp(-_ShadowIntensity * sum)), 1.0);
}
