// How the beams of an ultrasound probe run through its picture, whose upper edge lies on the probe. Lengths count
// in heights of the picture.
uniform float aspect; // the picture's width
uniform float apex;   // how far above the upper edge the beams meet; 0: they run side by side

in vec2 point;
out vec4 result;

vec2 fromApex(vec2 place) { return vec2((place.x - 0.5) * aspect, place.y + apex); }

// Which beam runs there, by its angle or its way from the middle, and how far along it the place is.
vec2 onBeam(vec2 place) {
    vec2 way = fromApex(place);
    return apex > 0.0 ? vec2(atan(way.x / way.y), length(way) - apex) : way;
}

// The step away from the probe that is as long as the picture is high.
vec2 alongBeam(vec2 place) {
    vec2 way = apex > 0.0 ? normalize(fromApex(place)) : vec2(0.0, 1.0);
    return way / vec2(aspect, 1.0);
}
