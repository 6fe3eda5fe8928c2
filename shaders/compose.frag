// Lays a picture over a target, whatever their sizes.
uniform sampler2D picture;

in vec2 point;
out vec4 result;

void main() { result = texture(picture, point); }
