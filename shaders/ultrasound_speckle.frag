// Each tissue with its grain, which is longer across the beams than along them.
#include "beams.glsl"
uniform sampler2D picture; // red: how bright the grain is
uniform sampler2D _NoiseTex;

void main() {
    float noise = texture(_NoiseTex, onBeam(point) + vec2(0.5, 0.0)).r;
    result = vec4(vec3(1.3 * texture(picture, point).r * max(0.0, 2.7 * (noise - 0.62) + 0.8)), 1.0);
}
