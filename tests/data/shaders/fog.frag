// A box from 0 to 1 full of fog, as dense as its values say.
uniform sampler3D values;
uniform highp sampler2D solidDepths;
uniform mat4 fromClip;
uniform float rowsAside;
uniform vec4 color;

out vec4 result;

vec2 pixel() { return gl_FragCoord.xy - vec2(0.0, rowsAside); }

vec3 placeAt(float depth) {
    vec2 across = pixel() / vec2(textureSize(solidDepths, 0));
    vec4 place = fromClip * vec4(vec3(across, depth) * 2.0 - 1.0, 1.0);
    return place.xyz / place.w;
}

void main() {
    vec3 eye = placeAt(0.0), ray = placeAt(texelFetch(solidDepths, ivec2(pixel()), 0).r) - eye;
    vec3 sides = -eye / ray, others = (1.0 - eye) / ray;
    vec3 entries = min(sides, others), exits = max(sides, others);
    float from = max(max(entries.x, entries.y), max(entries.z, 0.0));
    float to = min(min(exits.x, exits.y), min(exits.z, 1.0));
    const int Steps = 32;
    float depth = 0.0;
    for (int i = 0; i < Steps && from < to; ++i)
        depth += texture(values, eye + ray * mix(from, to, (float(i) + 0.5) / float(Steps))).r;
    result = color * (1.0 - exp(-2.0 * depth / float(Steps) * (to - from) * length(ray)));
}
