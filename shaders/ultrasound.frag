// What a probe sees of a section through the body: each tissue with its grain, which is longer across the beams than
// along them, and with its borders, which shine a little to both sides. What is picked is tinted, and what no beam
// reaches stays clear. Lengths count in heights of the picture.
uniform sampler2D section; // red: how bright the grain is, green: impedance, blue: picked
uniform sampler2D grain;
uniform sampler2D sound; // of each beam a column: how bright tissue appears, and a haze
uniform float _power;    // of the grain
uniform float _offsetX;
uniform float picked;    // how much tint that gets
uniform float aspect; // the picture's width
uniform float apex;   // how far above the upper edge the beams meet; 0: they run side by side
uniform vec2 field;   // the outermost beam, and how far the beams reach

in vec2 point;
out vec4 result;

// Reading single pixels takes software drivers a third of the time that smooth ones take.
vec3 at(vec2 pixel) {
    return texelFetch(section, clamp(ivec2(pixel), ivec2(0), textureSize(section, 0) - 1), 0).rgb;
}

void main() {
    vec2 fromApex = vec2((point.x - 0.5) * aspect, point.y + apex);
    float away = length(fromApex);
    vec2 onward = apex > 0.0 ? fromApex / away : vec2(0.0, 1.0);
    // Which beam runs here, by its angle or its way from the middle, and how far along it the place is.
    vec2 beam = apex > 0.0 ? vec2(atan(fromApex.x / fromApex.y), away - apex) : fromApex;

    // The mean of five places side by side, each with what lies a little before and behind it.
    vec2 along = onward * 1.5, across = vec2(onward.y, -onward.x) + onward * 0.3;
    vec3 tissue = vec3(0.0);
    float border = 0.0;
    for (int i = -2; i <= 2; ++i) {
        vec2 place = point * vec2(textureSize(section, 0)) + across * float(i);
        vec3 before = at(place - along), behind = at(place + along);
        float reflected = abs(behind.g - before.g) / (behind.g + before.g + 0.02);
        border += reflected < 0.004 ? 0.0 : min(0.2, 0.3 * sqrt(reflected));
        tissue += 0.1 * (before + behind);
    }

    float noise = 1.0 - _power + 1.2 * _power * texture(grain, fract(beam + vec2(0.5 + _offsetX, 0.0))).r;
    float speckle = 1.3 * tissue.r * max(0.0, 2.7 * (noise - 0.62) + 0.8);
    vec2 echo = 255.0 / 160.0 * texture(sound, beam / field * vec2(0.5, 1.0) + vec2(0.5, 0.0)).rg;
    float grey = pow(min(1.0, speckle + border), 0.7) * echo.r + noise * echo.g;

    float width = (field.x - abs(beam.x)) * (apex > 0.0 ? away : 1.0);
    float covered = clamp(min(width, field.y - beam.y) * float(textureSize(section, 0).y) + 0.5, 0.0, 1.0);
    result = vec4(mix(vec3(grey), vec3(0.1, 0.85, 0.75) * (0.25 + grey), picked * tissue.b), 1.0) * covered;
}
