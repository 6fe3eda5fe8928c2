// The mean of what lies along a line, its middle most of all: nine places, of which the outer ones are read in
// pairs, from between them.
vec4 blurred(sampler2D picture, vec2 place, vec2 way) {
    return texture(picture, place) * 0.2270 +
           (texture(picture, place + way * 1.3846) + texture(picture, place - way * 1.3846)) * 0.3162 +
           (texture(picture, place + way * 3.2308) + texture(picture, place - way * 3.2308)) * 0.0703;
}
