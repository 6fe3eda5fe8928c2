// Borders between tissues shine a little to both sides, across the beams.
#include "beams.glsl"
#include "blur.glsl"
uniform sampler2D picture;

void main() {
    vec2 way = (acrossBeams(point) * 0.8 + alongBeam(point) * 0.25) / 400.0;
    result = blurred(picture, point, way);
}
