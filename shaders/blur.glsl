// The mean of what lies along a line, its middle most of all.
vec4 blurred(sampler2D picture, vec2 place, vec2 way) {
    vec4 sum = texture(picture, place) * 0.2270;
    sum += (texture(picture, place + way) + texture(picture, place - way)) * 0.1946;
    sum += (texture(picture, place + way * 2.0) + texture(picture, place - way * 2.0)) * 0.1216;
    sum += (texture(picture, place + way * 3.0) + texture(picture, place - way * 3.0)) * 0.0541;
    sum += (texture(picture, place + way * 4.0) + texture(picture, place - way * 4.0)) * 0.0162;
    return sum;
}
