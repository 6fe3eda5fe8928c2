uniform vec4 _Color;

out vec4 result;

void main() { result = vec4(_Color.rgb, 1.0); }
