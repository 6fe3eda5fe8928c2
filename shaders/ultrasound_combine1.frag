// Grain and borders.
uniform sampler2D picture;
uniform sampler2D _ReflectionTex;

in vec2 point;
out vec4 result;

void main() { result = vec4(vec3(texture(picture, point).r + texture(_ReflectionTex, point).r), 1.0); }
