// A triangle over all that the beams reach, with a narrow border around it, so that nothing is drawn far beside them.
// Beams that run side by side meet far away here.
uniform float aspect;
uniform float apex;
uniform vec2 field; // the outermost beam, and how far the beams reach

out vec2 point;

void main() {
    const float border = 0.03, farAway = 10.0;
    float slope = apex > 0.0 ? tan(field.x) : field.x / farAway;
    float above = (apex > 0.0 ? apex : farAway) + border / slope, halfWidth = slope * (above + field.y);
    vec2 corner = gl_VertexID == 0   ? vec2(0.0, -above)
                  : gl_VertexID == 1 ? vec2(-halfWidth, field.y)
                                     : vec2(halfWidth, field.y);
    point = vec2(0.5 + corner.x / aspect, corner.y);
    gl_Position = vec4(point * 2.0 - 1.0, 0.0, 1.0);
}
