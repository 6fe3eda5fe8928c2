uniform vec4 _Color;

in float line;
out vec4 result;

void main() {
    float opacity = line > 0.5 ? 0.95 : 0.16;
    result = vec4(_Color.rgb * opacity, opacity);
}
