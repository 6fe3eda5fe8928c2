// Lays a picture over a target that is kept in strips, with a row of their neighbours at each side.
uniform sampler2D picture;
uniform vec3 strip; // its rows, from where one begins to the next, and the rows of all

in vec2 point;
out vec4 result;

void main() {
    float row = clamp(point.y * strip.z, 0.5, strip.z - 0.5);
    row += floor(row / strip.x) * (strip.y - strip.x) + 1.0;
    result = texture(picture, vec2(point.x, row / float(textureSize(picture, 0).y)));
}
