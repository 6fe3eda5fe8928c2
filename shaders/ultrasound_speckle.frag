// Each tissue with its grain, which is longer across the beams than along them.
#include "beams.glsl"
uniform sampler2D picture;
uniform sampler2D _NoiseTex;

void main() {
    vec2 way = fromApex(point);
    // Finer than the noise: of two readings that repeat in different places.
    vec2 grain = apex > 0.0 ? vec2(atan(way.x, way.y), length(way)) : point;
    float noise = 0.5 * (texture(_NoiseTex, grain * 2.1).r + texture(_NoiseTex, grain.xy * vec2(1.7, 2.6) + 0.37).r);
    result = vec4(vec3(1.3 * texture(picture, point).r * max(0.0, 6.0 * (noise - 0.62) + 0.8)), 1.0);
}
