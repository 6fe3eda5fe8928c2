uniform vec4 clip; // left, bottom, right, top in the canvas's space
uniform sampler2D picture;
uniform highp sampler2D solidDepths;

in vec2 place;
in vec2 uv;
in vec2 offset;
flat in vec4 color;
flat in vec4 form;
out vec4 result;

// How much of a pixel lies inside an edge at this distance, in pixels.
float covered(float distance) { return clamp(0.5 - distance, 0.0, 1.0); }

// Below 0 inside a rectangle with round corners.
float fromEdge(float radius) {
    vec2 corner = abs(offset) - form.xy + radius;
    return length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - radius;
}

float shape() {
    float pixel = max(length(vec2(dFdx(offset.x), dFdy(offset.x))), 1e-6);
    if (form.x <= 0.0)
        return 1.0;
    float soft = -form.w;
    if (soft > 0.0) // a blurred corner is rounder than the shape that throws it
        return 1.0 - smoothstep(-soft, soft, fromEdge(min(form.z + 0.6 * soft, min(form.x, form.y))));
    float distance = fromEdge(form.z);
    float rim = form.w > 0.0 ? covered((-form.w - distance) / pixel) : 1.0;
    return covered(distance / pixel) * rim;
}

void main() {
#ifdef IN_ROOM // among things that may stand before it
    if (gl_FragCoord.z > texelFetch(solidDepths, ivec2(gl_FragCoord.xy), 0).r)
        discard;
#endif
    vec2 pixel = fwidth(place);
    vec2 inside = min(place - clip.xy, clip.zw - place) / pixel;
    float share = covered(-min(inside.x, inside.y)) * shape();
#if defined(PICTURE)
    result = texture(picture, uv) * color * share;
#elif defined(COVERAGE)
    result = color * (texture(picture, uv).r * share);
#else
    result = color * share;
#endif
#if !defined(PICTURE)
    if (form.w < 0.0)
#endif
        // Noise of less than a step of the screen's hides the steps.
        result.rgb += (fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5) / 255.0;
}
