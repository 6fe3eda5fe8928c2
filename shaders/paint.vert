// What a canvas shows: see `PaintVertex`.
uniform mat4 toTarget;

layout(location = 0) in vec3 position;
layout(location = 1) in vec2 textureAt;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec2 fromCenter;
layout(location = 4) in vec4 shape; // half the size, radius, edge

out vec2 place;
out vec2 uv;
out vec2 offset;
flat out vec4 color;
flat out vec4 form;

void main() {
    gl_Position = toTarget * vec4(position, 1.0);
    place = position.xy;
    uv = textureAt;
    offset = fromCenter;
    color = vec4(tint.rgb * tint.a, tint.a);
    form = shape;
}
