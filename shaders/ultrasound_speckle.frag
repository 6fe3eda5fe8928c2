// Each tissue with its grain, which is longer across the beams than along them.
#include "beams.glsl"
uniform sampler2D picture; // red: how bright the grain is
uniform sampler2D _NoiseTex;

void main() {
    // Of two readings, which repeat in different places.
    vec2 grain = onBeam(point) + 0.5;
    float noise = 0.5 * (texture(_NoiseTex, grain * vec2(2.7, 0.95)).r + texture(_NoiseTex, grain * vec2(2.2, 1.15) + 0.37).r);
    result = vec4(vec3(1.3 * texture(picture, point).r * max(0.0, 6.0 * (noise - 0.62) + 0.8)), 1.0);
}
