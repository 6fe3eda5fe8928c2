// How much of the sound comes as far as here, of each beam a column. There is more than usual behind a tissue that
// takes little, so 0.5 stands for all of it.
#include "blur.glsl"
uniform sampler2D picture; // what is lost on the way, in two bytes, as `SoundLoss` writes it
uniform float _ShadowIntensity;

in vec2 point;
out vec4 result;

void main() {
    vec2 bytes = blurred(picture, point, vec2(0.001)).rg * 255.0;
    float lost = dot(bytes, vec2(256.0, 1.0) / 65535.0) * 16.0 - 1.0;
    result = vec4(vec3(0.5 * exp(-_ShadowIntensity * lost)), 1.0);
}
