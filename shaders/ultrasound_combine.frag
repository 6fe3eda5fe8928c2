// Each tissue with its grain, which is longer across the beams than along them, and with its borders, which shine a
// little to both sides. Lays the shadows over that, tints what is picked, and leaves clear what no beam reaches.
#include "beams.glsl"
#include "blur.glsl"
uniform sampler2D picture; // of the borders and the grain's brightness
uniform sampler2D _NoiseTex;
uniform sampler2D _ShadowTex; // of each beam a column
uniform sampler2D _SelectionTex;
uniform vec2 field; // the outermost beam, and how far the beams reach

void main() {
    vec2 beam = onBeam(point);
    vec2 along = alongBeam(point), across = vec2(along.y / aspect, -along.x * aspect);
    vec2 echoes = blurred(picture, point, (across * 0.8 + along * 0.25) / 400.0).rg;
    float noise = texture(_NoiseTex, beam + vec2(0.5, 0.0)).r;
    float grain = 1.3 * echoes.g * max(0.0, 2.7 * (noise - 0.62) + 0.8);
    float sound = 2.0 * texture(_ShadowTex, beam / field * vec2(0.5, 1.0) + vec2(0.5, 0.0)).r;
    float grey = pow(min(1.0, grain + echoes.r) * sound, 0.7);

    float width = (field.x - abs(beam.x)) * (apex > 0.0 ? beam.y + apex : 1.0);
    float covered = clamp(min(width, field.y - beam.y) * float(textureSize(_SelectionTex, 0).y) + 0.5, 0.0, 1.0);
    float picked = 0.5 * texture(_SelectionTex, point).r;
    result = vec4(mix(vec3(grey), vec3(0.1, 0.85, 0.75) * (0.25 + grey), picked), 1.0) * covered;
}
