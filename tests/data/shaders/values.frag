// What a 3D texture holds from the left to the right.
#ifdef WHOLE_NUMBERS
uniform usampler3D values;
#else
uniform sampler3D values;
#endif

in vec2 point;
out vec4 result;

void main() {
    result = vec4(texture(values, vec3(point.x, 0.5, 0.5)));
#ifdef WHOLE_NUMBERS
    result /= 255.0;
#endif
    result.a = 1.0;
}
