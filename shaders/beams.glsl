// How the beams of an ultrasound probe run through its picture, whose upper edge lies on the probe.
uniform float aspect; // the picture's width, in its heights; all lengths here count in them
uniform float apex;   // how far above the upper edge the beams meet; 0: they run side by side

in vec2 point;
out vec4 result;

vec2 fromApex(vec2 place) { return vec2((place.x - 0.5) * aspect, place.y + apex); }

// The step away from the probe that is as long as the picture is high.
vec2 alongBeam(vec2 place) {
    vec2 way = apex > 0.0 ? normalize(fromApex(place)) : vec2(0.0, 1.0);
    return way / vec2(aspect, 1.0);
}

// The same to the right, from one beam to the next.
vec2 acrossBeams(vec2 place) {
    vec2 way = apex > 0.0 ? normalize(fromApex(place)) : vec2(0.0, 1.0);
    return vec2(way.y / aspect, -way.x);
}
