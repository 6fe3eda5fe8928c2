// A colour with a faint glow in the middle and darker corners.
uniform vec4 color;
uniform vec2 size; // of the target, in pixels
uniform float glow;

in vec2 point;
out vec4 result;

void main() {
    vec2 fromCenter = (point - 0.5) * size;
    float distance2 = dot(fromCenter, fromCenter) * 4.0 / dot(size, size); // 1 in the corners
    vec3 lit = color.rgb * (1.0 - 0.34 * glow * distance2) + 0.05 * glow * exp(-6.5 * distance2);
    // Less than a step of the screen's, different for each pixel, so that the steps can't be seen.
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5;
    result = vec4(lit + noise / 255.0 * glow, 1.0) * color.a;
}
