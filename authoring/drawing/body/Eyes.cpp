#include "authoring/drawing/body/Eyes.h"

#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Noise.h"

namespace Drawing {

namespace {

// From the middle of the eyeball, which looks to the front.
constexpr float Radius = 1.2f, Wall = 0.09f;
constexpr float CorneaRadius = 0.78f, CorneaAt = 0.57f;
constexpr vec3 SocketEnd(-1.45f, 0.1f, -3.95f);

const vec3 Middle = HeadAt + EyeAt;
constexpr vec4 Black(0.04f, 0.04f, 0.05f, 1);

constexpr struct {
    float radius;
    vec4 color;
} IrisRings[] = {{0, Black},
                 {0.19f, Black},
                 {0.21f, {0.36f, 0.31f, 0.22f, 1}},
                 {0.31f, {0.45f, 0.47f, 0.42f, 1}},
                 {0.42f, {0.36f, 0.50f, 0.58f, 1}},
                 {0.50f, {0.31f, 0.45f, 0.53f, 1}},
                 {0.56f, {0.14f, 0.20f, 0.24f, 1}},
                 {0.6f, {0.46f, 0.49f, 0.49f, 1}}};

/// Of the ring that lies nearest to this distance from the eye's axis.
vec4 IrisColor(float away) {
    return std::ranges::min(IrisRings, {}, [&](const auto& ring) { return std::abs(ring.radius - away); })
        .color;
}

/// An arc in the plane of the eye's axis: x is the distance from it, y runs to the front.
void AddArc(std::vector<vec2>& outline, vec2 middle, vec2 radii, float fromDegrees, float toDegrees,
            int pieces) {
    for (int i = 0; i <= pieces; ++i) {
        const float angle = glm::radians(mix(fromDegrees, toDegrees, float(i) / float(pieces)));
        outline.push_back(middle + radii * vec2(std::sin(angle), std::cos(angle)));
    }
}

/// The outline, turned around the eye's axis. It runs from the front outwards to the back, and either begins
/// and ends on the axis or closes to a ring.
Mesh TurnedAround(const std::vector<vec2>& outline) {
    constexpr uint32_t Around = 64;
    const bool isRing = outline.front().x > 1e-4f;
    Mesh mesh;
    std::vector<uint32_t> firsts;
    for (const vec2& point : outline) {
        firsts.push_back(uint32_t(mesh.points.size()));
        for (uint32_t i = 0; i < (point.x > 1e-4f ? Around : 1); ++i) {
            const float angle = 2 * Pi * float(i) / Around;
            mesh.points.push_back(Middle +
                                  vec3(point.x * std::cos(angle), point.x * std::sin(angle), point.y));
        }
    }
    const auto at = [&](std::size_t ring, uint32_t i) {
        return firsts[ring] + (outline[ring].x > 1e-4f ? i % Around : 0);
    };
    for (std::size_t ring = 0; ring + (isRing ? 0 : 1) < outline.size(); ++ring) {
        const std::size_t next = (ring + 1) % outline.size();
        for (uint32_t i = 0; i < Around; ++i) {
            const glm::uvec4 square(at(ring, i), at(next, i), at(next, i + 1), at(ring, i + 1));
            if (square.y != square.z)
                mesh.triangles.push_back({square.x, square.y, square.z});
            if (square.x != square.w)
                mesh.triangles.push_back({square.x, square.z, square.w});
        }
    }
    mesh.SmoothNormals();
    return mesh;
}

/// A hollow ball with a window in front, as far as these degrees from the axis outside and inside.
Mesh Bowl(float radius, float wall, vec2 window, int pieces) {
    std::vector<vec2> outline;
    AddArc(outline, {0, 0}, vec2(radius), window.x, 180, pieces);
    AddArc(outline, {0, 0}, vec2(radius - wall), 180, window.y, pieces);
    std::ranges::rotate(outline, outline.begin() + pieces + 1); // begins and ends on the axis
    return TurnedAround(outline);
}

/// A clear dome over the window.
Mesh Cornea() {
    std::vector<vec2> outline;
    AddArc(outline, {0, CorneaAt}, vec2(CorneaRadius), 0, 53, 6);
    AddArc(outline, {0, CorneaAt}, vec2(CorneaRadius - 0.06f), 53, 0, 6);
    return TurnedAround(outline);
}

/// A disc around the pupil.
Mesh Iris() {
    return TurnedAround({{0.19f, 0.95f},
                         {0.22f, 0.97f},
                         {0.32f, 0.985f},
                         {0.46f, 0.96f},
                         {0.61f, 0.93f},
                         {0.60f, 0.89f},
                         {0.20f, 0.91f}});
}

/// The dark within the eye, as one sees it through the iris.
Mesh Pupil() { return TurnedAround({{0, 0.925f}, {0.205f, 0.92f}, {0, 0.915f}}); }

Mesh Lens() {
    std::vector<vec2> outline;
    AddArc(outline, {0, 0.70f}, {0.46f, 0.20f}, 0, 180, 10);
    return TurnedAround(outline);
}

/// Lines the eyeball as far as the ciliary body.
Part Retina() {
    Part retina{Bowl(Radius - Wall - 0.005f, 0.035f, {62, 62}, 12), Tissue::Organ, "14120080"};
    Paint(retina, [](vec3 p) {
        constexpr vec3 Red(0.80f, 0.43f, 0.28f), Pale(0.95f, 0.80f, 0.52f), Dark(0.55f, 0.22f, 0.15f);
        const vec3 way = normalize(p - Middle);
        const float toDisc = length(way - normalize(vec3(-0.28f, 0, -1.14f)));
        const float toSpot = length(way - normalize(vec3(0.04f, -0.02f, -1)));
        const vec3 ground = mix(Red, Dark, 0.7f * smoothstep(0.16f, 0.04f, toSpot));
        return vec4(mix(ground, Pale, smoothstep(0.19f, 0.13f, toDisc)), 1);
    });
    return retina;
}

/// A ring between iris and retina, whose folds reach towards the lens.
Part CiliaryBody() {
    Part body{TurnedAround({{0.63f, 0.89f},
                            {0.80f, 0.755f},
                            {0.97f, 0.515f},
                            {0.86f, 0.57f},
                            {0.70f, 0.68f},
                            {0.56f, 0.76f}}),
              Tissue::Organ, "14120090"};
    constexpr float Folds = 32;
    const auto fold = [](vec3 q) { return 0.5f + 0.5f * std::cos(Folds * std::atan2(q.y, q.x)); };
    for (vec3& point : body.mesh.points) {
        const vec3 q = point - Middle;
        const float inner = smoothstep(0.78f, 0.60f, length(vec2(q)));
        point += vec3(vec2(q) * 0.10f * inner * (1 - fold(q)), 0);
    }
    body.mesh.SmoothNormals();
    Paint(body, [&](vec3 p) {
        return vec4(mix(vec3(0.30f, 0.17f, 0.13f), vec3(0.62f, 0.42f, 0.33f), fold(p - Middle)), 1);
    });
    return body;
}

/// A lens of small lobes between the eyeball and the roof of its socket, which reaches into the upper lid.
float LacrimalGland(vec3 p) {
    const vec3 q = p - Middle, towards = normalize(vec3(0.86f, 1.0f, -0.30f));
    const vec3 along = normalize(cross(towards, vec3(0, 0, 1))), across = cross(towards, along);
    const vec3 way = normalize(q);
    const vec2 at(dot(way, along) / 0.52f, dot(way, across) / 0.34f);
    const float outline = length(at), lens = 0.20f * std::sqrt(max(1 - outline * outline, 0.0f));
    const float faces = std::abs(length(q) - 1.50f) - lens + 0.055f * Furrows(p, 0.24f);
    return max(faces, (outline - 1) * 0.33f) * 0.8f;
}

/// A knob on the cushion that fills the inner corner behind the lids, and the fold that lies on the eyeball.
float Caruncle(vec3 p) {
    const vec3 q = p - Middle;
    const float cushion = Ellipsoid(TurnY(q - vec3(-1.34f, -0.02f, 0.68f), -24), {0.46f, 0.38f, 0.22f}),
                knob = Ellipsoid(q - vec3(-1.25f, -0.07f, 0.86f), {0.18f, 0.13f, 0.14f}),
                fold = min(Rod(q, {-1.05f, -0.02f, 0.64f}, {-1.00f, 0.30f, 0.64f}, 0.09f, 0.05f),
                           Rod(q, {-1.05f, -0.02f, 0.64f}, {-1.00f, -0.34f, 0.64f}, 0.09f, 0.05f));
    return Join(Join(cushion, knob, 0.1f), fold, 0.15f);
}

/// From an opening on each lid to the sac in the bone's gutter, and down through the bone into the nose.
float TearDucts(vec3 p) {
    static const Curve upper{{{2.20f, -3.35f, 8.20f, 0.045f},
                              {2.12f, -3.18f, 8.12f, 0.045f},
                              {1.90f, -3.28f, 7.82f, 0.045f},
                              {1.64f, -3.50f, 7.16f, 0.060f}}},
        lower{{{2.24f, -4.08f, 8.14f, 0.045f},
               {2.16f, -4.25f, 8.06f, 0.045f},
               {1.90f, -4.00f, 7.76f, 0.045f},
               {1.62f, -3.62f, 7.16f, 0.060f}}},
        toNose{{{1.66f, -3.05f, 7.02f, 0.13f},
                {1.60f, -3.55f, 7.02f, 0.19f},
                {1.52f, -4.20f, 7.02f, 0.18f},
                {1.42f, -4.80f, 6.99f, 0.13f},
                {1.20f, -5.40f, 6.93f, 0.12f},
                {0.98f, -5.95f, 6.88f, 0.12f}}};
    const vec3 q = p - HeadAt;
    return Join(min(Around(q, upper, 10), Around(q, lower, 10)), Around(q, toNose, 16), 0.08f);
}

/// From the end of the eye socket to the eyeball. `w` is half the width; `flat` is where the muscle is thin.
struct EyeMuscle {
    const char* id;
    Curve course;
    vec3 flat;
    float onEye = 0.6f;     // the share of its length from which it lies on the eyeball
    float lyingOn = Radius; // its tendon follows a ball of this size
    bool isStraight = false;
};

/// A straight muscle runs free until it touches the eyeball, and around it from there on.
EyeMuscle Straight(const char* id, vec3 side, float above = 0) {
    constexpr int Free = 4, Wrapped = 4; // pieces
    const vec3 back = SocketEnd + side * 0.22f, end = normalize(side * 1.10f + vec3(0, 0, 0.46f));
    const float radius = Radius + 0.07f + above, away = length(back);
    const vec3 from = back / away, up = normalize(end - from * dot(end, from));
    const float touch = std::acos(radius / away), last = std::acos(dot(from, end));
    const auto onEye = [&](float angle) { return (from * std::cos(angle) + up * std::sin(angle)) * radius; };
    EyeMuscle muscle{id, {}, side, float(Free) / (Free + Wrapped), Radius + above, true};
    for (int i = 0; i < Free; ++i) {
        const float part = float(i) / Free;
        muscle.course.points.push_back(
            vec4(mix(back, onEye(touch), part), 0.10f + 0.34f * std::sin(0.5f * Pi * std::sqrt(part))));
    }
    for (int i = 0; i <= Wrapped; ++i) {
        const float part = float(i) / Wrapped;
        muscle.course.points.push_back(vec4(onEye(mix(touch, last, part)), 0.44f + 0.07f * part));
    }
    return muscle;
}

const EyeMuscle EyeMuscles[] = {
    Straight("03120210", {0, 1, 0}, 0.05f),
    Straight("03120220", {0, -1, 0}),
    Straight("03120230", {-1, 0, 0}),
    Straight("03120240", {1, 0, 0}),
    // From the floor in front, below the eyeball to its outer side.
    {"03120260",
     {{{-1.30f, -1.25f, 0.5f, 0.16f},
       {-0.3f, -1.46f, 0.2f, 0.28f},
       {0.8f, -1.1f, -0.2f, 0.30f},
       {1.2f, -0.3f, -0.45f, 0.26f}}},
     {0.3f, -1, 0}},
    // It lifts the upper lid.
    {"03120270",
     {{{-1.45f, 0.45f, -3.2f, 0.12f},
       {-0.6f, 1.35f, -1.4f, 0.30f},
       {0, 1.58f, -0.1f, 0.48f},
       {0, 1.32f, 0.66f, 0.70f}}},
     {0, 1, 0},
     0.6f,
     1.44f},
};

/// Its belly ends before the pulley at the nose's side. From there the tendon runs back over the eyeball,
/// below the straight muscle, and spreads.
constexpr vec3 PulleyAt(-1.42f, 1.22f, 0.72f);
const EyeMuscle ObliqueBelly{"03120250",
                             {{{-1.55f, 0.42f, -3.2f, 0.08f},
                               {-1.62f, 0.75f, -2.0f, 0.20f},
                               {-1.58f, 1.02f, -0.7f, 0.20f},
                               {-1.49f, 1.16f, 0.15f, 0.09f},
                               vec4(PulleyAt, 0.06f)}},
                             {1, 0.3f, 0}},
    ObliqueTendon{"03120250",
                  {{vec4(PulleyAt, 0.06f),
                    {-0.95f, 1.22f, 0.45f, 0.07f},
                    {-0.45f, 1.20f, 0.12f, 0.11f},
                    {0.10f, 1.22f, -0.20f, 0.20f},
                    {0.66f, 0.98f, -0.44f, 0.30f}}},
                  {0.2f, 1, 0}};

/// A ring of cartilage, open towards the bone that holds it.
Mesh Pulley() {
    Curve ring;
    for (int i = 0; i <= 10; ++i) {
        const float angle = glm::radians(mix(-150.0f, 150.0f, float(i) / 10));
        const vec3 aside = 0.19f * vec3(std::cos(angle), 0, 0) + 0.19f * vec3(0, std::sin(angle), 0);
        ring.points.push_back(vec4(Middle + PulleyAt + TurnZ(aside, 35), 0.075f));
    }
    return Tube(ring, 24, 8);
}

Curve InBody(const EyeMuscle& muscle) {
    Curve course;
    for (const vec4& point : muscle.course.points)
        course.points.push_back(point + vec4(Middle, 0));
    return course;
}

constexpr vec4 White(1, 0.945f, 0.90f, 1); // like the eyeball

/// Towards its end it becomes a thin tendon, which spreads on the eyeball and merges with it.
Part TendonOnEye(const EyeMuscle& muscle, float thickness = 0.13f) {
    constexpr int Rings = 30, Around = 16;
    const Curve course = InBody(muscle);
    const float onEye = muscle.onEye, tendonFrom = mix(onEye, 1.0f, 0.3f);
    const auto thicknessAt = [&](float t) {
        return thickness * (0.6f + 0.4f * std::sin(Pi * Saturate(t / onEye))) *
               mix(1.0f, 0.20f, smoothstep(onEye - 0.05f, 0.90f, t));
    };
    const auto size = [&](float t) {
        const float corner = max(t - 0.80f, 0.0f) / 0.20f; // the line where it ends is an arc
        return vec2(course.At(t).w * std::sqrt(1 - 0.92f * corner * corner * corner), thicknessAt(t));
    };
    const auto width = [&](float t) { return normalize(cross(course.Direction(t), muscle.flat)); };
    Part part{Sweep(course, {.halfSize = size, .widthTowards = width, .rings = Rings, .around = Around}),
              Tissue::Muscle, muscle.id};
    const int count = int(part.mesh.points.size()) / Around, ends = (count - Rings - 1) / 2;
    for (int i = 0; i < int(part.mesh.points.size()); ++i) {
        const float t = Saturate(float(i / Around - ends) / Rings);
        const float wrapped = smoothstep(onEye - 0.12f, onEye + 0.08f, t);
        const float half = thicknessAt(t), angle = 2 * Pi * float(i % Around) / Around;
        vec3& point = part.mesh.points[std::size_t(i)];
        const vec3 out = normalize(point - Middle), middle = vec3(course.At(t));
        const float side = dot(cross(course.Direction(t), width(t)), middle - Middle) < 0 ? -1.0f : 1.0f;
        const float over = side * std::sin(angle); // its edges lie on the eyeball, and its end sinks in
        const float sunk = mix(0.012f, 0.045f, smoothstep(0.965f, 1.0f, t));
        point = mix(point, Middle + out * (muscle.lyingOn + 2 * half * std::sqrt(max(over, 0.0f)) - sunk),
                    wrapped);
        // Flesh and tendon grip into each other like fingers.
        const float fringe = 0.035f * std::cos(5 * Pi * std::cos(angle));
        const float tendon =
            max(smoothstep(tendonFrom - 0.10f, tendonFrom + 0.10f, t + fringe), smoothstep(0.10f, 0.02f, t));
        part.paint.push_back(mix(TendonColor(tendon), White, smoothstep(tendonFrom, 0.96f, t)));
    }
    part.mesh.SmoothNormals();
    for (std::size_t i = 0; i < part.mesh.points.size(); ++i) { // the tendon takes the eyeball's light
        const float t = Saturate(float(int(i) / Around - ends) / Rings);
        const vec3 out = normalize(part.mesh.points[i] - Middle);
        vec3& normal = part.mesh.normals[i];
        if (dot(normal, out) > -0.2f)
            normal = normalize(mix(normal, out, 0.9f * smoothstep(onEye, tendonFrom + 0.1f, t)));
    }
    return part;
}

/// The straight muscles spring from a ring around the optic nerve, of which each has a quarter.
Part QuarterOfRing(vec3 side) {
    const vec3 axis = normalize(SocketEnd), up = normalize(side - axis * dot(side, axis)),
               aside = cross(axis, up);
    Curve arc;
    for (int i = 0; i <= 6; ++i) {
        const float angle = glm::radians(mix(-48.0f, 48.0f, float(i) / 6));
        arc.points.push_back(
            vec4(Middle + SocketEnd + 0.25f * (up * std::cos(angle) + aside * std::sin(angle)), 0.065f));
    }
    Part part{Tube(arc, 10, 8), Tissue::Muscle};
    part.paint.assign(part.mesh.points.size(), TendonColor(1));
    return part;
}

Mesh Belly(const EyeMuscle& muscle) {
    const Curve course = InBody(muscle);
    const auto size = [&](float t) { return vec2(course.At(t).w, mix(0.11f, 0.05f, t * t)); };
    const auto width = [&](float t) { return normalize(cross(course.Direction(t), muscle.flat)); };
    return Sweep(course, {.halfSize = size, .widthTowards = width, .rings = 18, .around = 10});
}

Part ObliqueMuscle() {
    Part muscle{Belly(ObliqueBelly), Tissue::Muscle, ObliqueBelly.id};
    Paint(muscle, [](vec3 p) { return TendonColor(smoothstep(-0.35f, 0.1f, (p - Middle).z)); });
    Part tendon = TendonOnEye(ObliqueTendon, 0.08f);
    Paint(tendon, [](vec3 p) {
        return mix(TendonColor(1), White, smoothstep(Radius + 0.15f, Radius + 0.05f, length(p - Middle)));
    });
    Append(muscle, tendon);
    return muscle;
}

} // namespace

Part MakePaintedEyes() {
    constexpr float Inside = 1.13f, PupilAt = 0.87f, IrisRadius = 0.6f; // behind the true iris
    std::vector<vec2> outline;
    for (const auto& ring : IrisRings)
        outline.push_back({ring.radius, PupilAt - 0.25f * ring.radius * ring.radius});
    AddArc(outline, {0, 0}, vec2(Inside), 34, 100, 10);
    outline.push_back({0, -0.2f});

    Part eyes{TurnedAround(outline), Tissue::Skin};
    for (std::size_t i = 0; i < eyes.mesh.points.size(); ++i) {
        const vec2 aside(eyes.mesh.points[i] - Middle);
        if (length(aside) < IrisRadius + 0.01f) // light falls on the cornea before it
            eyes.mesh.normals[i] =
                vec3(aside, std::sqrt(CorneaRadius * CorneaRadius - dot(aside, aside))) / CorneaRadius;
    }
    eyes.mesh.Append(eyes.mesh.Mirrored());
    Paint(eyes, [&](vec3 p) {
        const vec3 q = OnLeft(p) - Middle;
        const float away = length(vec2(q));
        vec4 color(0.90f, 0.86f, 0.82f, 1);
        if (away < IrisRadius + 0.01f)
            color = IrisColor(away);
        else
            color = mix(color, vec4(0.84f, 0.70f, 0.64f, 1), smoothstep(0.75f, 1.2f, std::abs(q.x)));
        const float shade = 0.45f * smoothstep(-0.05f, 0.45f, q.y + 0.12f * q.x * q.x); // of the upper lid
        return vec4(vec3(color) * (1 - shade), 1);
    });
    return eyes;
}

Parts MakeEyes(float cell) {
    Parts parts;
    const auto add = [&](const Mesh& mesh, const char* id) { AppendPair(parts, {mesh, Tissue::Organ, id}); };
    add(Bowl(Radius, Wall, {31, 33}, 14), "14120010");
    add(Cornea(), "14120020");
    Part iris{Iris(), Tissue::Organ, "14120030"};
    Paint(iris, [](vec3) { return vec4(0); }); // its surface has fibres
    Part pupil{Pupil(), Tissue::Organ};
    Paint(pupil, [](vec3) { return vec4(0, 0, 0, 1); }); // else light from behind would make it grey
    Append(iris, pupil);
    AppendPair(parts, iris);
    Part lens{Lens(), Tissue::Organ, "14120040"};
    Paint(lens, [](vec3) { return vec4(0.83f, 0.81f, 0.70f, 1); });
    AppendPair(parts, lens);
    AppendPair(parts, Retina());
    AppendPair(parts, CiliaryBody());
    add(Polygonise(LacrimalGland, {Middle + vec3(0.2f, 0.2f, -1.5f), Middle + vec3(2.1f, 2.3f, 0.3f)},
                   min(cell, 0.1f)),
        "14120060");
    add(Polygonise(Caruncle, {Middle + vec3(-2.0f, -0.6f, 0.2f), Middle + vec3(-0.8f, 0.6f, 1.3f)},
                   min(cell, 0.04f)),
        "14120070");
    add(Polygonise(TearDucts, {HeadAt + vec3(0.8f, -6.2f, 6.6f), HeadAt + vec3(2.4f, -2.8f, 8.4f)},
                   min(cell, 0.05f)),
        "14120170");
    for (const EyeMuscle& muscle : EyeMuscles) {
        Part part = TendonOnEye(muscle);
        if (muscle.isStraight)
            Append(part, QuarterOfRing(muscle.flat));
        AppendPair(parts, part);
    }
    AppendPair(parts, ObliqueMuscle());
    AppendPair(parts, {Pulley(), Tissue::Cartilage, "03120280"});
    const Curve nerve{{vec4(Middle + vec3(-0.28f, 0, -1.14f), 0.17f),
                       vec4(Middle + vec3(-0.8f, 0.05f, -2.3f), 0.17f), vec4(Middle + SocketEnd, 0.17f),
                       vec4(HeadAt + vec3(0.55f, -2.69f, 2.05f), 0.18f)}};
    add(Tube(nerve, 14, 8), "14120050");
    return parts;
}

} // namespace Drawing
