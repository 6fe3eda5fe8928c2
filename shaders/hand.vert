#include "eyes.glsl"

uniform mat4 toView;
#ifdef BONES
uniform mat3x4 bones[64]; // each as `toView`, whose rows are the columns here
layout(location = 3) in vec4 bone;
layout(location = 4) in vec4 share;
#endif

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;

invariant gl_Position; // the mask has the same depths

out vec3 place; // as the camera sees it
out vec3 outward;

void main() {
#ifdef BONES
    mat3x4 rows = bones[int(bone.x)];
    mat4 toView = transpose(mat4(rows[0], rows[1], rows[2], vec4(0.0, 0.0, 0.0, 1.0)));
#endif
    vec4 seen = toView * vec4(position, 1.0);
    gl_Position = toPicture(seen);
    place = seen.xyz;
    outward = mat3(toView) * normal;
}
