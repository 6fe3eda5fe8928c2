// Lays the shadows over the picture, tints what is picked, and leaves clear what no beam reaches.
#include "beams.glsl"
uniform sampler2D picture;
uniform sampler2D _ShadowTex; // of each beam a column
uniform sampler2D _SelectionTex;
uniform vec2 field; // the outermost beam, and how far the beams reach

void main() {
    vec2 beam = onBeam(point);
    float across = (field.x - abs(beam.x)) * (apex > 0.0 ? beam.y + apex : 1.0);
    float covered = clamp(min(across, field.y - beam.y) * float(textureSize(picture, 0).y) + 0.5, 0.0, 1.0);
    float sound = 2.0 * texture(_ShadowTex, beam / field * vec2(0.5, 1.0) + vec2(0.5, 0.0)).r;
    float grey = pow(texture(picture, point).r * sound, 0.7);
    float picked = 0.5 * texture(_SelectionTex, point).a;
    result = vec4(mix(vec3(grey), vec3(0.1, 0.85, 0.75) * (0.25 + grey), picked), 1.0) * covered;
}
