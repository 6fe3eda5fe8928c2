// Borders between tissues shine a little to both sides, across the beams.
#include "beams.glsl"
#include "blur.glsl"
uniform sampler2D picture;

void main() {
    vec2 along = alongBeam(point), across = vec2(along.y / aspect, -along.x * aspect);
    result = blurred(picture, point, (across * 0.8 + along * 0.25) / 400.0);
}
