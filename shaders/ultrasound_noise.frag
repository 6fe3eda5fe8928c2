// The grain that a probe adds, the stronger the less it is smoothed out.
uniform sampler2D picture;
uniform float _power;
uniform float _offsetX;

in vec2 point;
out vec4 result;

void main() {
    ivec2 size = textureSize(picture, 0);
    float noise = texelFetch(picture, ivec2((point + vec2(_offsetX, 0.0)) * vec2(size)) % size, 0).r;
    result = vec4(vec3(1.0 - _power + 1.2 * _power * noise), 1.0);
}
