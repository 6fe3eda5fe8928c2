// A line of 2 pixels around what a mask holds, which itself becomes a little lighter.
uniform sampler2D picture;
uniform vec4 color;
uniform vec2 columns; // the first and last one of the eye whose picture it is

out vec4 result;

void main() {
    ivec2 at = ivec2(gl_FragCoord.xy), first = ivec2(columns.x, 0);
    ivec2 last = ivec2(columns.y, textureSize(picture, 0).y - 1);
    float inside = texelFetch(picture, at, 0).r, near = 0.0;
    for (int y = -2; y <= 2; ++y) {
        for (int x = -2; x <= 2; ++x) {
            float reach = clamp(3.0 - length(vec2(x, y)), 0.0, 1.0);
            near = max(near, reach * texelFetch(picture, clamp(at + ivec2(x, y), first, last), 0).r);
        }
    }
    float line = near * (1.0 - inside) * color.a;
    result = vec4(color.rgb * line + 0.06 * inside, line);
}
