#include "light.glsl"

uniform vec4 color;      // as authored, like `scatter`
uniform vec4 scatter;    // what shines through where day turns into night
uniform float roughness; // 0 to 1
uniform float specular;  // the share of light that is thrown back straight on
uniform float warmth;
uniform float wrap; // how far light reaches around
uniform float mottle;
uniform float fibre;
uniform float tendonEnds; // the share of the length that turns into tendon
uniform vec4 along;       // what runs from 0 to 1 along the mesh: a direction and where it begins
uniform float _EnableHighlight; // 1: selected
uniform float _Fade, _EnableFade; // either 1: glass
uniform vec4 _FadeColor;
uniform vec4 background; // behind the meshes

// What no tissue looks like.
const vec3 selectedColor = vec3(0.216, 0.714, 0.651);
const vec3 tendonColor = vec3(0.867, 0.824, 0.749);

centroid in vec3 place;
centroid in vec3 outward;
centroid in vec3 inMesh;
centroid in float ao;
out vec4 result;

float saturate(float value) { return clamp(value, 0.0, 1.0); }

vec3 toLinear(vec3 authored) {
    return authored * (authored * (authored * 0.305306011 + 0.682171111) + 0.012522878);
}

vec3 toAuthored(vec3 linear) {
    return mix(linear * 12.92, 1.055 * pow(linear, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, linear));
}

float random(vec3 cell) {
    cell = fract(cell * 0.1031);
    cell += dot(cell, cell.zyx + 31.32);
    return fract((cell.x + cell.y) * cell.z);
}

// Soft, from -1 to 1.
float noise(vec3 at) {
    vec3 cell = floor(at), inside = at - cell;
    inside *= inside * (3.0 - 2.0 * inside);
    vec2 next = vec2(0.0, 1.0);
    vec4 near = vec4(random(cell), random(cell + next.yxx), random(cell + next.xyx), random(cell + next.yyx));
    vec4 far = vec4(random(cell + next.xxy), random(cell + next.yxy), random(cell + next.xyy), random(cell + next.yyy));
    vec4 layer = mix(near, far, inside.z);
    vec2 row = mix(layer.xz, layer.yw, inside.x);
    return mix(row.x, row.y, inside.y) * 2.0 - 1.0;
}

// The highlight of a rough surface.
float ggx(vec3 normal, vec3 viewer) {
    vec3 halfway = normalize(keyDirection + viewer);
    float toLight = saturate(dot(normal, keyDirection)), toViewer = saturate(dot(normal, viewer));
    float across = saturate(dot(normal, halfway));
    float a = roughness * roughness, a2 = a * a;
    float spread = across * across * (a2 - 1.0) + 1.0;
    float k = a * 0.5;
    float shadowing = 4.0 * (toLight * (1.0 - k) + k) * (toViewer * (1.0 - k) + k);
    float turned = 1.0 - saturate(dot(viewer, halfway));
    float turned2 = turned * turned;
    float thrownBack = specular + (1.0 - specular) * turned2 * turned2 * turned;
    return a2 / (spread * spread) * thrownBack * toLight / shadowing;
}

#ifdef CUT
uniform vec4 cut; // as the camera sees it; nothing is left where it is less than 0

void cutAway() {
    const float fringe = 0.01; // of the surface; what is under it ends evenly
    float left = dot(cut.xyz, place * vec3(1.0, 1.0, -1.0)) + cut.w;
    if (left < 0.0 || (gl_FrontFacing && left < fringe && left < fringe * (0.4 + 0.6 * noise(inMesh * 140.0))))
        discard;
}
#else
void cutAway() {}
#endif

#ifdef MASK
void main() {
    cutAway();
    result = vec4(1.0);
}
#else
void main() {
    cutAway();
    vec3 normal = normalize(outward);
    vec3 viewer = normalize(-place);
    vec3 own = color.rgb;
    float strand = 0.0, openness = ao;
#ifdef CUT
    // The far side of a solid part, seen through the cut, looks like the cut itself.
    if (!gl_FrontFacing) {
        normal = -normalize(cut.xyz) * vec3(1.0, 1.0, -1.0);
        own *= 0.9;
        openness = 0.85;
    }
#endif
    if (fibre > 0.0) {
        vec3 stretched = inMesh - along.xyz * (dot(inMesh, along.xyz) / dot(along.xyz, along.xyz) * 0.94);
        strand = 0.6 * noise(stretched * 420.0) + 0.4 * noise(stretched * 1100.0);
        if (tendonEnds > 0.0) {
            float end = dot(inMesh, along.xyz) - along.w;
            end = min(end, 1.0 - end) + 0.05 * strand;
            own = mix(own, tendonColor, 0.8 * (1.0 - smoothstep(0.0, 0.5 * tendonEnds, end)));
        }
    }
    vec3 albedo = toLinear(mix(own, selectedColor, 0.8 * _EnableHighlight)) * (1.0 + fibre * strand);
    if (mottle > 0.0)
        albedo *= 1.0 + mottle * (noise(inMesh * 90.0) + 0.5 * noise(inMesh * 230.0));

    float key = dot(normal, keyDirection);
    float day = saturate((key + wrap) / (1.0 + wrap));
    float band = exp(-9.0 * key * key) * warmth;
    float fill = saturate((dot(normal, fillDirection) + 0.4) / 1.4);
    vec3 around = mix(groundColor, skyColor, normal.y * 0.5 + 0.5);
    float edge = 1.0 - saturate(dot(normal, viewer));
    vec3 light = albedo * (keyColor * (day * mix(0.45, 1.0, openness)) + fillColor * (fill * mix(0.3, 1.0, openness)) + around * openness)
        + toLinear(scatter.rgb) * keyColor * (band * 0.16 * openness) + keyColor * (ggx(normal, viewer) * openness)
        + rimColor * (edge * edge * edge * saturate(dot(normal, rimDirection) * 0.6 + 0.5) * openness * openness * openness);
    light += toLinear(selectedColor) * (_EnableHighlight * (0.03 + 0.55 * pow(edge, 2.2)));
    vec3 shown = toAuthored(clamp(light, 0.0, 1.0));

    // Glass is nearly clear where one looks straight through and keeps its edges, lighter or darker than what is behind.
    float glass = max(_Fade, _EnableFade);
    float rim = edge * edge * sqrt(edge);
    float opacity = mix(1.0, mix(_FadeColor.a, 1.0, 0.28 * rim), glass);
    vec3 edgeColor = mix(vec3(1.0), own * 0.25, step(0.5, dot(background.rgb, vec3(0.2126, 0.7152, 0.0722))));
    shown = mix(shown, mix(_FadeColor.rgb * own, edgeColor, 0.3 + 0.7 * rim), glass * (1.0 - _FadeColor.a));
    result = vec4(min(shown, 1.0) * opacity, opacity);
}
#endif
