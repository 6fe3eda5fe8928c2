// Grain and borders.
in vec2 point;
out vec4 result;
uniform sampler2D picture;
uniform sampler2D _ReflectionTex;

void main() {
    result = vec4(texture(picture, point).rgb + 1.0 * texture(_ReflectionTex, point).rgb, 1.0);
}
