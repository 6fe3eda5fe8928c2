#include "eyes.glsl"

uniform mat4 toView;
#ifdef BONES
uniform mat3x4 bones[64]; // each as `toView`, whose rows are the columns here
layout(location = 3) in vec4 bone;
layout(location = 4) in vec4 share;
#endif

#ifdef FACE
uniform vec2 corners[5]; // of an area that may hold the face of a cut
uniform vec3 plane;      // its depth there

invariant gl_Position;

void main() {
    vec2 corner = corners[gl_VertexID];
    gl_Position = vec4(corner, dot(plane, vec3(corner, 1.0)), 1.0);
}
#else
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in float openness;
layout(location = 5) in vec4 paint;
layout(location = 6) in float fibreAt;

#ifdef COUNT
uniform vec4 cut;
uniform vec3 aside[4]; // to where each copy moves, along the cut
uniform vec4 lengthwise; // from -1 at one end of the mesh to 1 at the other
uniform float atEnds;    // how much of that way copies move there
const vec4 goesOn = vec4(244.0, 237.0, 226.0, 255.0) / 255.0; // painted so, the solid doesn't end there
#endif

invariant gl_Position; // the mask has the same depths

// At the middle of what is covered, or edges would take their light from beyond the mesh.
centroid out vec3 place; // as the camera sees it: x right, y up, z towards the viewer
centroid out vec3 outward;
centroid out vec3 inMesh;
centroid out float ao;
centroid out float acrossFibres;
centroid out vec4 painted; // its colour counts as much as it covers

void main() {
#ifdef BONES
    mat3x4 rows = bones[int(bone.x)] * share.x + bones[int(bone.y)] * share.y + bones[int(bone.z)] * share.z +
                  bones[int(bone.w)] * share.w;
    mat4 toView = transpose(mat4(rows[0], rows[1], rows[2], vec4(0.0, 0.0, 0.0, 1.0)));
#endif
    vec4 seen = toView * vec4(position, 1.0);
#ifdef COUNT
    float toEnd = smoothstep(0.45, 0.85, abs(dot(lengthwise, vec4(position, 1.0))));
    seen.xyz += aside[gl_InstanceID] * mix(1.0, atEnds, toEnd);
    if (distance(paint, goesOn) < 0.002)
        seen.xyz += 1.5 * length(aside[0]) * normalize(mat3(toView) * normal);
#endif
    gl_Position = toPicture(seen);
#ifdef COUNT
    gl_Position.z = 0.1 * dot(cut, seen) - gl_Position.w; // nothing before the cut
#endif
    place = seen.xyz * vec3(1.0, 1.0, -1.0);
    outward = mat3(toView) * normal * vec3(1.0, 1.0, -1.0);
    inMesh = position;
    ao = openness;
    acrossFibres = fibreAt;
    painted = vec4(paint.rgb * paint.a, paint.a);
}
#endif
