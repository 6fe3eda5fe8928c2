#include "blur.glsl"
uniform sampler2D picture;
uniform float radius;
uniform float resolution;
uniform float hstep;
uniform float vstep;

in vec2 point;
out vec4 result;

void main() { result = blurred(picture, point, vec2(hstep, vstep) * (radius / resolution / 10.0)); }
