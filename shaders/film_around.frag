// A film of all that was around a viewer, from the middle of a sphere.
uniform sampler2D film;
uniform float ahead; // where the film's middle is seen, in turns to the right
uniform float shown; // 0: nothing yet

in vec3 direction;
out vec4 result;

void main() {
    const float Pi = 3.14159265;
    vec3 to = normalize(direction);
    vec2 at = vec2(fract(0.5 + atan(to.x, to.z) / (2.0 * Pi) - ahead), 0.5 - asin(clamp(to.y, -1.0, 1.0)) / Pi);
    result = vec4(mix(vec3(0.02, 0.03, 0.04), textureLod(film, at, 0.0).rgb, shown), 1.0);
}
