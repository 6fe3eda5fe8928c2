#include "eyes.glsl"

uniform mat4 toView;

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;

invariant gl_Position; // the mask has the same depths

out vec3 place; // as the camera sees it
out vec3 outward;

void main() {
    vec4 seen = toView * vec4(position, 1.0);
    gl_Position = toPicture(seen);
    place = seen.xyz;
    outward = mat3(toView) * normal;
}
