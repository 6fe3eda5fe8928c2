uniform mat4 toView;
uniform mat4 projection;
uniform mat4 toWorld;
uniform mat4 _parentInverseMat; // from the world into the volume

layout(location = 0) in vec3 position;

out vec3 inVolume;

void main() {
    gl_Position = projection * toView * vec4(position, 1.0);
    inVolume = (_parentInverseMat * toWorld * vec4(position, 1.0)).xyz;
}
