// A quiet, even shape with a lighter edge: the user's hands, what they hold, and the rays.
uniform vec4 color;
uniform float shaded; // 0: the same from all sides

in vec3 place;
in vec3 outward;
out vec4 result;

void main() {
    vec3 normal = normalize(outward);
    float edge = 1.0 - abs(dot(normal, normalize(place)));
    float light = 0.62 + 0.38 * dot(normal, vec3(-0.36, 0.62, -0.70));
    result = vec4(color.rgb * mix(1.0, light, shaded) + shaded * 0.22 * edge * edge * edge, 1.0);
}
