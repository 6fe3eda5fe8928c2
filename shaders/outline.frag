// A body's outline: clear where one looks straight through, brightest at its edge.
uniform vec4 _OutlineColor;
uniform vec4 _EdgeLightColor;

in vec3 place;
in vec3 outward;
out vec4 result;

void main() {
    float edge = 1.0 - abs(dot(normalize(outward), normalize(place)));
    float edge3 = edge * edge * edge;
    float surface = _OutlineColor.a * (0.15 + 0.85 * edge), line = 0.7 * _EdgeLightColor.a * edge3;
    float opacity = surface + line - surface * line;
    result = vec4(_OutlineColor.rgb * surface * (1.0 - line) + _EdgeLightColor.rgb * line, opacity);
}
