// Lays the shadows over the picture, tints what is picked, and leaves what no beam reaches clear.
#include "beams.glsl"
uniform sampler2D picture;
uniform sampler2D _ShadowTex;
uniform sampler2D _SelectionTex;
uniform vec2 field; // half of what the beams cover: an angle, or a width where they run side by side; their depth

float covered() {
    vec2 way = fromApex(point);
    float across = apex > 0.0 ? (field.x - abs(atan(way.x, way.y))) * length(way) : field.x - abs(way.x);
    float below = apex > 0.0 ? apex + field.y - length(way) : field.y - way.y;
    return clamp(min(across, below) * float(textureSize(picture, 0).y) + 0.5, 0.0, 1.0);
}

void main() {
    vec3 grey = pow(texture(picture, point).rgb * 2.0 * texture(_ShadowTex, point).r, vec3(0.7));
    float picked = texture(_SelectionTex, point).a;
    vec3 tint = vec3(0.1, 0.85, 0.75);
    result = vec4(mix(grey, tint * (0.25 + grey), 0.5 * picked), 1.0) * covered();
}
