// Lines as wide as two units of the interface, whatever their distance.
uniform mat4 toView;
uniform mat4 projection;

layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;     // along the line
layout(location = 2) in float openness; // 0 or 1: on which side of the line

void main() {
    const float width = 0.000685; // at a distance of 1, with the usual angle of view
    vec3 seen = (toView * vec4(position, 1.0)).xyz;
    vec3 across = cross(mat3(toView) * normal, seen);
    float length = length(across);
    if (length > 0.0)
        seen += across / length * (openness - 0.5) * width * abs(seen.z);
    gl_Position = projection * vec4(seen, 1.0);
}
