// A body's outline: clear where one looks straight through, brightest at its edge.
uniform vec4 _OutlineColor;
uniform vec4 _EdgeLightColor;

in vec3 place;
in vec3 outward;
out vec4 result;

void main() {
    float edge = 1.0 - abs(dot(normalize(outward), normalize(place)));
    float edge2 = edge * edge;
    float opacity = mix(0.05, 0.6, edge2 * edge) * _OutlineColor.a;
    result = vec4(mix(_OutlineColor.rgb, _EdgeLightColor.rgb, edge2) * opacity, opacity);
}
