// All around the eye, half as high as wide, made of six square pictures. What is ahead is in the middle.
uniform sampler2D ahead, right, behind, left, above, below;

in vec2 point;
out vec4 result;

// In the space of the picture's own camera; the first row is the upper one.
vec4 Seen(sampler2D picture, vec3 direction) {
    return texture(picture, vec2(0.5, 0.5) + vec2(0.5, -0.5) * direction.xy / direction.z);
}

void main() {
    const float Pi = 3.14159265;
    float aside = (point.x - 0.5) * 2.0 * Pi, up = (0.5 - point.y) * Pi;
    vec3 to = vec3(sin(aside) * cos(up), sin(up), cos(aside) * cos(up)), size = abs(to);
    if (size.y > max(size.x, size.z))
        result = to.y > 0.0 ? Seen(above, vec3(to.x, -to.z, to.y)) : Seen(below, vec3(to.x, to.z, -to.y));
    else if (size.x > size.z)
        result = to.x > 0.0 ? Seen(right, vec3(-to.z, to.y, to.x)) : Seen(left, vec3(to.z, to.y, -to.x));
    else
        result = to.z > 0.0 ? Seen(ahead, to) : Seen(behind, vec3(-to.x, to.y, -to.z));
}
