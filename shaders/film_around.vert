#include "eyes.glsl"

uniform mat4 toView, toWorld;

layout(location = 0) in vec3 position;

out vec3 direction; // in the world, whichever way the sphere is scaled and turned

void main() {
    gl_Position = toPicture(toView * vec4(position, 1.0));
    direction = mat3(toWorld) * position;
}
