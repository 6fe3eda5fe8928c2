uniform mat4 toView;
uniform mat4 projection;

layout(location = 0) in vec3 position;

void main() { gl_Position = projection * (toView * vec4(position, 1.0)); }
