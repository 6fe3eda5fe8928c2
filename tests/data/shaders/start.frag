// As bright as the share of a step by which the rays of this picture begin later.
uniform float rayStart;

out vec4 result;

void main() { result = vec4(vec3(rayStart), 1.0); }
