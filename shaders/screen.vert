// One triangle over the whole target; `point` runs from 0 at the upper left to 1.
out vec2 point;

void main() {
    point = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(point * 2.0 - 1.0, 0.0, 1.0);
}
