#include "light.glsl"

uniform vec4 color;      // as authored, like `scatter`
uniform vec4 scatter;    // what shines through where day turns into night
uniform float roughness; // 0 to 1
uniform float smoothness; // how much smoother it is where it is painted
uniform float specular;  // the share of light that is thrown back straight on
uniform float warmth;
uniform float wrap;  // how far light reaches around
uniform float blood; // 1: it colours hollows, and the edge of the shadow
uniform float mottle;
uniform float fibre;
uniform float lobules;            // how many lie side by side in a metre of a lung, with dark lines between them
uniform float spokes;             // how far an iris reaches: its fibres run outwards from the pupil
uniform float lidShade;           // how much light the upper lid takes from the eye
uniform float gleam;              // 1: glass throws light back as if it were solid
uniform float tendonEnds;         // the share of the length that turns into tendon
uniform vec4 along;               // what runs from 0 to 1 along the mesh: a direction and where it begins
uniform float _EnableHighlight;   // 1: selected
uniform float _Fade, _EnableFade; // either 1: glass
uniform vec4 _FadeColor;
uniform vec4 background; // behind the meshes

// What no tissue looks like.
const vec3 selectedColor = vec3(0.216, 0.714, 0.651);
const vec3 tendonColor = vec3(0.867, 0.824, 0.749);

out vec4 result;

#ifdef COUNT
void main() {}
#elif defined(FACE)
#ifdef MASK
void main() { result = vec4(1.0); }
#else
uniform float beneath; // 0: the rim, 1: what is further within
uniform vec4 face;     // where it isn't a lighter and greyer `color`
uniform vec4 core;     // of what is further within, where that is something else

// The same from all sides.
void main() {
    vec3 grey = vec3(dot(color.rgb, vec3(0.2126, 0.7152, 0.0722)));
    vec3 own = mix(mix(color.rgb, grey, 0.25), vec3(0.95, 0.91, 0.87), 0.38);
    own = mix(own, face.rgb, face.a);
    own = mix(own * mix(1.0 - 0.28 * (1.0 - core.a), 1.0, beneath), core.rgb, beneath * core.a);
    result = vec4(mix(own, selectedColor, 0.6 * _EnableHighlight), 1.0);
}
#endif
#else
centroid in vec3 place;
centroid in vec3 outward;
centroid in vec3 inMesh;
centroid in float ao;
centroid in float acrossFibres; // 0: they run along the mesh
centroid in vec4 painted;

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
    float rough = roughness - smoothness * painted.a;
    float a = rough * rough, a2 = a * a;
    float spread = across * across * (a2 - 1.0) + 1.0;
    float k = a * 0.5;
    float shadowing = 4.0 * (toLight * (1.0 - k) + k) * (toViewer * (1.0 - k) + k);
    float turned = 1.0 - saturate(dot(viewer, halfway));
    float turned2 = turned * turned;
    float thrownBack = specular + (1.0 - specular) * turned2 * turned2 * turned;
    return a2 / (spread * spread) * thrownBack * toLight / shadowing;
}

// Turns with a surface that rises by so many metres, but never steeply.
vec3 embossed(vec3 normal, float height) {
    vec3 right = dFdx(place), up = dFdy(place);
    vec3 first = cross(up, normal), second = cross(normal, right);
    float area = dot(right, first);
    vec3 slope = sign(area) * (dFdx(height) * first + dFdy(height) * second) / max(abs(area), 1e-20);
    return normalize(normal - slope * min(1.0, 0.35 / max(length(slope), 1e-6)));
}

// Makes edges shine. On a face that is seen aslant it takes the tissue's colour, or red ones would look grey
// there.
vec3 lightFromBehind(vec3 color, vec3 normal, float edge) {
    vec3 own = color / max(max(color.r, max(color.g, color.b)), 0.001);
    float grazing = edge * edge * edge;
    return rimColor * mix(own, vec3(1.0), grazing * grazing) * (grazing * saturate(dot(normal, rimDirection) * 0.6 + 0.5));
}

// 1 where lobules meet, which are a unit wide.
float lobuleBorder(vec3 at) {
    vec3 first = floor(at - 0.5);
    float near = 9.0, next = 9.0;
    for (int i = 0; i < 8; ++i) {
        vec3 cell = first + vec3(i & 1, (i >> 1) & 1, i >> 2);
        vec3 way = cell + 0.15 + 0.7 * vec3(random(cell), random(cell + 17.0), random(cell + 43.0)) - at;
        float away = dot(way, way);
        next = min(next, max(near, away));
        near = min(near, away);
    }
    return 1.0 - smoothstep(0.0, 0.16, sqrt(next) - sqrt(near));
}

// A dark edge, a warm ring around the pupil, and fibres between them.
vec3 irisColor(vec3 own) {
    float from = length(inMesh.xy), apart = from / spokes;
    vec2 way = inMesh.xy / max(from, 1e-6);
    float strand = 0.6 * noise(vec3(way * 8.0, apart * 2.0)) + 0.5 * noise(vec3(way * 24.0, apart * 4.0));
    own = mix(vec3(0.56, 0.47, 0.31), own * (1.0 + 0.35 * strand), smoothstep(0.36, 0.60, apart + 0.08 * strand));
    return own * mix(1.0, 0.4, smoothstep(0.80, 0.98, apart)) * mix(0.4, 1.0, smoothstep(0.31, 0.38, apart));
}

// Soft, and deepest under the lid, whose edge is an arch.
float lidShadow() {
    vec3 at = inMesh * 100.0;
    return smoothstep(-0.35, 0.1, at.y - max(0.43 - 0.19 * at.x * at.x, 0.0)) * max(smoothstep(-0.3, 0.5, at.z), step(1e-6, spokes));
}

#ifdef CUT
uniform vec4 cuts[2]; // as the camera sees them; nothing is left where one is less than 0

float toCut() {
    vec4 seen = vec4(place * vec3(1.0, 1.0, -1.0), 1.0);
    return min(dot(cuts[0], seen), dot(cuts[1], seen));
}

void cutAway() {
    if (toCut() < 0.0)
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
    openness = max(openness, 0.75 * exp(-toCut() * 45.0)); // light falls into what was opened
#endif
    if (fibre > 0.0) {
        vec3 stretched = acrossFibres > 0.0
            ? inMesh * 0.1 + vec3(acrossFibres * 0.306, 0.0, 0.0) // 255 steps of 1.2 mm
            : inMesh - along.xyz * (dot(inMesh, along.xyz) / dot(along.xyz, along.xyz) * 0.94);
        vec3 finest = fwidth(stretched);
        float pixel = max(finest.x, max(finest.y, finest.z)); // what is finer would flicker, as where fibres meet
        strand = 0.6 * noise(stretched * 300.0) * (1.0 - smoothstep(0.35, 0.9, pixel * 300.0)) +
                 0.4 * noise(stretched * 800.0) * (1.0 - smoothstep(0.35, 0.9, pixel * 800.0));
        if (tendonEnds > 0.0 && painted.a == 0.0) {
            float end = dot(inMesh, along.xyz) - along.w;
            end = min(end, 1.0 - end) + 0.05 * strand;
            own = mix(own, tendonColor, 0.8 * (1.0 - smoothstep(0.0, 0.5 * tendonEnds, end)));
        }
    }
    if (spokes > 0.0)
        own = irisColor(own);
    if (lobules > 0.0)
        own *= 1.0 - vec3(0.08, 0.10, 0.07) * lobuleBorder(inMesh * lobules);
    if (painted.a > 0.0) { // fibres reach into each other where the colour changes
        float cover = saturate(painted.a + 1.5 * strand * painted.a * (1.0 - painted.a));
        own = mix(own, painted.rgb / painted.a, cover);
    }
    if (lidShade > 0.0)
        openness *= 1.0 - lidShade * lidShadow();
    own = mix(own, selectedColor, 0.8 * _EnableHighlight);
    vec3 albedo = toLinear(own) * (1.0 + fibre * strand);
    float relief = fibre * 0.001 * strand;
    if (mottle > 0.0) {
        float spots = noise(inMesh * 90.0) + 0.5 * noise(inMesh * 230.0);
        albedo *= 1.0 + mottle * spots;
        relief += mottle * 0.002 * spots * (1.0 - smoothstep(0.0008, 0.002, max(length(dFdx(place)), length(dFdy(place)))));
    }
    float edge = 1.0 - saturate(dot(normal, viewer)); // of the form, not of its relief
    normal = embossed(normal, relief);

    albedo *= mix(vec3(1.0), vec3(0.95, 0.62, 0.52), blood * (1.0 - openness));

    float key = dot(normal, keyDirection);
    vec3 reach = wrap + blood * vec3(0.16, 0.0, -0.08); // red light comes furthest through the skin
    vec3 day = clamp((key + reach) / (1.0 + reach), 0.0, 1.0);
    float band = exp(-9.0 * key * key) * warmth;
    float fill = saturate((dot(normal, fillDirection) + 0.4) / 1.4);
    vec3 around = mix(groundColor, skyColor, normal.y * 0.5 + 0.5);
    vec3 light = albedo * (keyColor * (day * mix(0.45, 1.0, openness)) + fillColor * (fill * mix(0.3, 1.0, openness)) + around * openness)
        + toLinear(scatter.rgb) * keyColor * (band * 0.16 * openness) + keyColor * (ggx(normal, viewer) * openness)
        + lightFromBehind(toLinear(own), normal, edge) * (openness * openness * openness);
    light += toLinear(selectedColor) * (_EnableHighlight * (0.03 + 0.55 * pow(edge, 2.2)));
    vec3 shown = toAuthored(clamp(light, 0.0, 1.0));

    // Glass is nearly clear where one looks straight through and keeps its edges, lighter or darker than what is behind.
    float glass = max(_Fade, _EnableFade);
    float rim = edge * sqrt(edge) * openness * openness; // what shows in a gap is no edge of the body
    float clearness = _FadeColor.a + 0.18 * _EnableHighlight; // what is selected stands out as glass, too
    float opacity = mix(1.0, mix(clearness, 1.0, 0.5 * rim), glass);
    vec3 edgeColor = mix(vec3(1.0), own * 0.25, step(0.5, dot(background.rgb, vec3(0.2126, 0.7152, 0.0722))));
    shown = mix(shown, mix(_FadeColor.rgb * own, edgeColor, 0.3 + 0.7 * rim), glass * (1.0 - _FadeColor.a));
    vec3 thrownBack = toAuthored(clamp(keyColor * ggx(normal, viewer), 0.0, 1.0)) * (gleam * (1.0 - opacity));
    result = vec4(min(min(shown, 1.0) * opacity + thrownBack, 1.0), opacity);
}
#endif
#endif
