// A colour with a faint glow in the middle and darker corners.
uniform vec4 color;
uniform vec2 size; // of the target, in pixels
uniform float glow;

in vec2 point;
out vec4 result;

void main() {
    vec2 fromCenter = (point - 0.5) * size;
    float distance2 = dot(fromCenter, fromCenter) * 4.0 / dot(size, size); // 1 in the corners
    // A light wall becomes white rather than lighter, and its corners stay light.
    float day = smoothstep(0.4, 0.6, dot(color.rgb, vec3(0.2126, 0.7152, 0.0722)));
    vec3 lighter = mix(vec3(0.05), 0.45 * (1.0 - color.rgb), day);
    vec3 lit = color.rgb * (1.0 - mix(0.34, 0.1, day) * glow * distance2) + lighter * glow * exp(-6.5 * distance2);
    // Less than a step of the screen's, different for each pixel, so that the steps can't be seen.
    float noise = fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5;
    result = vec4(lit + noise / 255.0 * glow, 1.0) * color.a;
}
