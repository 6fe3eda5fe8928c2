// An area with a border as wide as two units of the interface, before everything else.
uniform mat4 toView;
uniform mat4 projection;

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;     // along the border
layout(location = 2) in float openness; // 0 or 1: on which side of the line; within the area half

invariant gl_Position; // the mask has the same depths

out float line;

void main() {
    const float width = 0.000685; // at a distance of 1, with the usual angle of view
    vec3 seen = (toView * vec4(position, 1.0)).xyz;
    vec3 across = cross(mat3(toView) * normal, seen);
    float length = length(across);
    line = abs(openness - 0.5) > 0.25 ? 1.0 : 0.0;
    if (line > 0.0 && length > 0.0)
        seen += across / length * (openness - 0.5) * width * abs(seen.z);
    gl_Position = projection * vec4(seen, 1.0);
    gl_Position.z = -0.99 * gl_Position.w;
}
