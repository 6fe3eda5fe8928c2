// From the camera's space into the picture. With both eyes side by side in one, each mesh is drawn twice at once.
#ifdef EYES
layout(std140) uniform Eyes { mat4 projections[2]; }; // what each mesh has of its own is less to pass on then

vec4 toPicture(vec4 seen) {
    vec4 point = projections[gl_InstanceID] * seen;
    gl_ClipDistance[0] = gl_InstanceID == 0 ? -point.x : point.x; // nothing reaches into the other's half
    return point;
}
#else
uniform mat4 projection;

vec4 toPicture(vec4 seen) { return projection * seen; }
#endif
