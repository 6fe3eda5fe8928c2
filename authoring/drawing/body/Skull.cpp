#include "authoring/drawing/body/Skull.h"

#include "authoring/drawing/body/SkullBase.h"
#include "authoring/drawing/body/Teeth.h"
#include "authoring/drawing/shapes/Strand.h"

namespace Drawing {

namespace {

/// Around the eye socket, from the nose over the brow to the cheekbone and back.
const Curve SocketRim{{{1.35f, -2.75f, 7.15f, 0.30f},
                       {2.1f, -2.0f, 8.25f, 0.34f},
                       {3.3f, -1.7f, 8.1f, 0.34f},
                       {4.45f, -2.0f, 7.2f, 0.34f},
                       {5.05f, -3.0f, 6.2f, 0.32f},
                       {5.0f, -4.3f, 5.75f, 0.34f},
                       {4.45f, -5.4f, 6.2f, 0.36f},
                       {3.2f, -5.75f, 7.2f, 0.34f},
                       {1.9f, -5.25f, 7.5f, 0.30f},
                       {1.45f, -4.1f, 7.0f, 0.26f},
                       {1.35f, -2.75f, 7.15f, 0.30f}}};

/// Nearly a rectangle in front, narrower towards the back. Beyond `wider` lies its bony wall.
float EyeSocket(vec3 left, float wider = 0) {
    const vec3 q = TurnZ(TurnY(left - vec3(3.2f, -3.7f, 7.4f), -20), 8);
    const float depth = Saturate((1.2f - q.z) / 5.8f);
    const vec2 radii = vec2(1.92f, 1.72f) * (1 - 0.80f * depth * depth) + wider;
    const float x = std::pow(std::abs(q.x / radii.x), 2.5f), y = std::pow(std::abs(q.y / radii.y), 2.5f);
    return max((std::pow(x + y, 1 / 2.5f) - 1) * radii.y, -(q.z + 4.5f + wider));
}

/// From which the temporal muscle springs: from the brow over the side of the head to the root of the arch.
float TemporalLine(vec3 left) {
    static const Wire line = [] {
        Curve drawn{{{5.05f, -2.3f, 6.3f, 0.30f},
                     {5.3f, -1.0f, 5.9f, 0.26f},
                     {5.9f, 1.7f, 4.9f, 0.20f},
                     {6.4f, 3.7f, 2.3f, 0.16f},
                     {6.7f, 3.6f, -1.1f, 0.15f},
                     {6.9f, 1.6f, -4.2f, 0.15f},
                     {6.9f, -1.4f, -5.0f, 0.18f},
                     {6.7f, -3.6f, -3.4f, 0.24f},
                     {6.5f, -4.4f, -1.2f, 0.28f}}};
        for (std::size_t i = 1; i < drawn.points.size(); ++i) {
            vec4& point = drawn.points[i];
            point = vec4(Onto(Braincase, vec3(point), -0.19f - 0.2f * point.w), point.w);
        }
        return Wire(drawn, 32);
    }();
    return line.Distance(left);
}

constexpr Landmark BrowArch{
    "Superciliary arch", {1.0f, -1.25f, 8.15f}, {3.0f, -0.95f, 7.95f}, 0.48f, {0, 0, 1}};
constexpr vec3 GlabellaAt(0, -1.35f, 7.95f), GlabellaSize(1.5f, 0.95f, 0.66f);

float Brow(float skull, vec3 p, vec3 left) {
    if (skull < 1)
        skull = Join(skull, TemporalLine(left), 0.5f);
    skull = Join(skull, Rod(left, BrowArch.from, BrowArch.to, 0.46f, 0.32f), 1.4f);
    return Join(skull, Ellipsoid(p - GlabellaAt, GlabellaSize), 0.9f);
}

/// What the upper teeth stand in, with the ridges of their roots.
float ToothRidge(vec3 left) {
    float ridge = 1e9f, roots = 1e9f;
    vec3 before(0, -8.55f, 8.65f);
    for (int i = 0; i < TeethOfOneSide; ++i) {
        const vec3 neck = NeckOfTooth(i, TeethRow::Upper), out = normalize(vec3(neck.x, 0, neck.z - 5));
        const vec3 middle = vec3(neck.x, -8.55f, neck.z) - out * 0.12f;
        ridge = min(ridge, Rod(left, before, middle, 0.52f));
        before = middle;
        const float height = i == 2 ? 1.7f : 1.0f;
        roots =
            min(roots, Rod(left, neck + out * 0.10f, neck + vec3(0, height, 0) + out * 0.02f, 0.32f, 0.2f));
    }
    return Join(ridge, roots, 0.22f);
}

float UpperJaw(vec3 p, vec3 left) {
    float jaw = Ellipsoid(left - vec3(2.2f, -6.5f, 5.9f), {1.75f, 2.0f, 2.0f});
    jaw = Join(jaw, Rod(left, {0.98f, -2.1f, 7.5f}, {1.65f, -7.0f, 7.8f}, 0.34f, 0.55f), 0.7f);
    jaw = Join(jaw, Ellipsoid(p - vec3(0, -8.0f, 6.2f), {2.7f, 0.75f, 2.7f}), 0.7f); // palate
    jaw = Join(jaw, ToothRidge(left), 0.55f);
    const float fossa = Ball(left - vec3(2.6f, -6.95f, 8.95f), 0.95f); // beside the root of the canine
    const float vault = Ellipsoid(p - vec3(0, -9.4f, 5.6f), {2.1f, 1.42f, 3.4f}); // over the tongue
    return Carve(Carve(jaw, fossa, 0.5f), vault, 0.4f);
}

/// A flat band from the cheek to the front of the ear.
float CheekArch(vec3 left) {
    static const Strand arch({{{4.75f, -5.75f, 5.6f}, {0.75f, 0, 0.65f}, 0.82f, 0.30f},
                              {{5.75f, -5.60f, 4.3f}, {0.95f, 0, 0.35f}, 0.74f, 0.25f},
                              {{6.35f, -5.30f, 2.8f}, {1, 0, 0.1f}, 0.66f, 0.23f},
                              {{6.5f, -5.05f, 1.2f}, {1, -0.1f, 0}, 0.62f, 0.24f},
                              {{6.2f, -4.75f, -0.4f}, {0.8f, -0.5f, 0}, 0.50f, 0.36f}});
    return arch.NearestTo(left).distance;
}

/// Its body faces forwards and outwards; one limb climbs beside the eye, one runs down to the teeth.
float Cheekbone(vec3 left) {
    float cheek = Ellipsoid(TurnY(left - vec3(4.35f, -6.05f, 5.75f), 44), {1.30f, 0.98f, 0.50f});
    cheek = Join(cheek, Rod(left, {5.4f, -6.0f, 4.7f}, {4.35f, -6.5f, 5.5f}, 0.26f, 0.26f), 0.6f);
    cheek = Join(cheek, Rod(left, {4.2f, -5.9f, 6.0f}, {3.1f, -6.3f, 6.9f}, 0.45f, 0.5f), 0.6f);
    cheek = Join(cheek, Rod(left, {3.9f, -6.4f, 5.9f}, {2.9f, -7.2f, 6.6f}, 0.45f, 0.5f), 0.8f);
    cheek = Join(cheek, Rod(left, {4.2f, -6.35f, 5.5f}, {3.0f, -8.0f, 5.4f}, 0.40f, 0.5f), 0.9f);
    return Join(cheek, CheekArch(left), 0.5f);
}

constexpr Landmark TearGutter{"Lacrimal groove", {1.66f, -2.95f, 7.0f}, {1.46f, -4.65f, 7.0f}, 0.28f},
    TearCrest{"Posterior lacrimal crest", {1.30f, -3.1f, 6.72f}, {1.26f, -4.5f, 6.72f}, 0.14f};

/// The gutter for the tears in the socket's inner wall, which leads down to the nose, and the crest behind
/// it.
float WithTearGutter(float skull, vec3 left) {
    const float gutter = min(Rod(left, TearGutter.from, TearGutter.to, 0.20f),
                             Rod(left, TearGutter.to, {1.0f, -5.9f, 6.9f}, 0.13f));
    const float crest = Rod(left, TearCrest.from, TearCrest.to, 0.07f);
    return Carve(Join(skull, crest, 0.12f), gutter, 0.08f);
}

/// The shape of a pear.
float NoseOpening(vec3 left) {
    const float halfWidth = mix(1.08f, 0.50f, smoothstep(-6.7f, -4.9f, left.y));
    const float upper = max(max(left.x - halfWidth, left.y + 4.7f), -6.8f - left.y);
    const float lower = length(vec2(left.x - 0.52f, left.y + 6.72f)) - 0.60f;
    return max(min(upper, lower), 2.6f - left.z);
}

/// A leaf that springs from the side wall and rolls in below itself.
float Concha(vec3 left, vec2 middle, float radius, vec2 fromBackToFront) {
    const vec2 from = vec2(left) - middle;
    const float leaf = std::abs(length(from) - radius) - 0.08f;
    const float opening = max(-from.x - 0.08f, from.y);
    const float ends = max(fromBackToFront.x - left.z, left.z - fromBackToFront.y);
    return Plate(max(ends, -opening), leaf, 0.06f);
}

float LowerConcha(vec3 left) {
    const float back = Saturate((7.3f - left.z) / 3.4f);
    return Concha(left, {0.95f, -6.38f + 0.12f * back}, mix(0.35f, 0.24f, back * back), {3.95f, 7.35f});
}

float NasalHalfWidth(vec3 left) { return max(1.15f - 0.14f * (left.y + 2.3f), 0.1f); }

/// The roof of the nose: narrow at its root, it juts out above the opening.
float NasalRoof(vec3 left) {
    const float down = -2.3f - left.y, ridge = 8.45f + 0.40f * down - 0.025f * down * down;
    return ridge - (ridge - 7.75f) * std::pow(left.x / NasalHalfWidth(left), 1.75f);
}

float NasalBones(vec3 left) {
    // Beside the opening it ends higher and higher.
    const float lower = -5.25f + 0.3f * left.x + 1.6f * max(left.x - 0.5f, 0.0f);
    const float edge = max(left.x / NasalHalfWidth(left) - 1.3f, max(lower - left.y, left.y + 1.5f));
    const float foot =
        Rod(left, {0.74f, -2.1f, 7.78f}, {1.12f, -4.9f, 7.80f}, 0.36f, 0.40f); // towards the upper jaw
    return Join(Plate(edge, std::abs(left.z - NasalRoof(left)) * 0.72f - 0.15f, 0.1f), foot, 0.9f);
}

/// Beside the upper septum: a cleft up to the sieve, and what the upper two conchae hang over.
float UpperNose(vec3 left) {
    const float belowRoof = max(left.z - NasalRoof(left) + 0.45f, left.y + 2.85f);
    const float halfWidth = 0.5f + 0.3f * smoothstep(6.85f, 7.2f, left.z) * smoothstep(-5.1f, -4.5f, left.y);
    const float cleft = max(max(left.x - halfWidth, belowRoof), max(-5.4f - left.y, 3.7f - left.z));
    const float belowUpperConcha = Rod(left, {0.60f, -3.95f, 3.6f}, {0.60f, -3.70f, 5.4f}, 0.17f, 0.13f);
    const float belowMiddleConcha = Box(left - vec3(0.78f, -4.95f, 5.4f), {0.32f, 0.42f, 1.68f}, 0.1f);
    return min(cleft, min(belowUpperConcha, belowMiddleConcha));
}

/// The air cells between nose and eye socket. The bones around them close them.
float AirCells(vec3 left) {
    float cells = 1e9f;
    for (const vec2& ends : {vec2(3.75f, 4.45f), vec2(4.55f, 5.25f), vec2(5.35f, 6.0f), vec2(6.1f, 7.2f)}) {
        const vec3 middle(1.02f, -3.4f, (ends.x + ends.y) / 2);
        cells = min(cells, Box(left - middle, {0.36f, 0.95f, (ends.y - ends.x) / 2}, 0.15f));
    }
    const float gutter = Rod(left, TearGutter.from, TearGutter.to, 0.20f);
    return max(cells, 0.12f - min(EyeSocket(left), gutter));
}

/// It hangs from the wall of the air cells.
float MiddleConcha(vec3 left) {
    const float fromMiddle = (left.z - 5.5f) / 1.45f, narrower = fromMiddle * fromMiddle;
    const vec2 middle(0.77f, -4.82f + 0.10f * narrower);
    return max(Concha(left, middle, 0.29f - 0.07f * narrower, {4.05f, 6.95f}), left.x - 0.85f);
}

/// The wall in its middle. In front it would go on in cartilage.
float Septum(vec3 left) {
    const float cartilage = min(left.z - 7.6f, (left.z - left.y - 12.8f) * 0.7f);
    const float front = max(left.z - NasalRoof(left) + 0.1f, cartilage);
    return Plate(max(max(front, 3.2f - left.z), std::abs(left.y + 5.1f) - 2.5f), left.x - 0.12f, 0.06f);
}

float InsideNose(float skull, vec3 p, vec3 left) {
    skull = Carve(skull, min(UpperNose(left), AirCells(left)), 0.06f);
    skull = min(min(skull, Septum(left)), min(LowerConcha(left), MiddleConcha(left)));
    return Join(skull, Rod(p, {0, -7.45f, 7.9f}, {0, -7.3f, 8.95f}, 0.22f, 0.10f), 0.3f); // its spine
}

constexpr vec3 MastoidRoot(5.45f, -4.7f, -2.1f), MastoidTip(5.25f, -6.85f, -1.05f);
constexpr Landmark Styloid{
    "Styloid process of temporal bone", {4.5f, -5.9f, -0.05f}, {3.9f, -8.9f, 1.3f}, 0.4f},
    JawSocket{"Mandibular fossa", {4.6f, -5.0f, 0.95f}, {5.6f, -5.0f, 0.95f}, 0.55f},
    EarCanal{"External acoustic opening", {4.78f, -4.93f, -0.52f}, {8, -5.3f, -0.4f}, 0.45f};

float Ear(float skull, vec3 left) {
    const float mastoid = Rod(left, MastoidRoot, MastoidTip, 1.40f, 0.62f);
    const float drum = Ellipsoid(left - vec3(5.1f, -5.5f, -0.2f), {1.2f, 0.65f, 0.7f}); // around the canal
    skull = Join(Join(skull, mastoid, 0.9f), drum, 0.4f);
    skull = Join(skull, Rod(left, Styloid.from, Styloid.to, 0.25f, 0.11f), 0.25f);
    // The jaw's socket has a roof, and a rounded knob before it.
    skull = Join(skull, Ellipsoid(left - vec3(5.0f, -4.75f, 1.1f), {1.45f, 0.50f, 1.35f}), 0.5f);
    skull = Join(skull, Rod(left, {4.3f, -4.95f, 1.95f}, {6.2f, -5.0f, 1.75f}, 0.36f), 0.6f);
    const float canal = Rod(left, EarCanal.from, EarCanal.to, 0.32f);
    const float joint = Ellipsoid(TurnY(left - vec3(5.1f, -5.50f, 0.8f), 14), {1.10f, 0.70f, 0.88f});
    return Carve(Carve(skull, Overlap(joint, 0.32f - canal, 0.4f), 0.3f), canal, 0.2f);
}

} // namespace

float Braincase(vec3 p) {
    const vec3 left = OnLeft(p);
    const float vault = Ellipsoid(p - vec3(0, 0.6f, -1.2f), {7.1f, 6.9f, 8.2f});
    const float forehead = Ellipsoid(p - vec3(0, 1.0f, 2.6f), {5.9f, 5.6f, 6.2f});
    const vec3 rounded(std::sqrt(p.x * p.x + 1.5f), p.y, p.z); // without an edge in the middle
    const float back = Ellipsoid(rounded - vec3(3.0f, -1.4f, -4.2f), {4.0f, 4.6f, 5.0f});
    const float temple = Ellipsoid(left - vec3(9.5f, -2.6f, 5.0f), {4.0f, 4.6f, 4.4f});
    return Carve(Join(Join(vault, forehead, 3.0f), back, 3.0f), temple, 2.0f);
}

float ClosedSkull(vec3 p) {
    const vec3 left = OnLeft(p);
    float skull = Join(Brow(Braincase(p), p, left), UpperJaw(p, left), 0.5f);
    skull = Join(skull, Cheekbone(left), 0.5f);
    skull = Join(skull, max(EyeSocket(left, 0.34f), left.z - 8.0f + 0.42f * (left.x - 1.2f)), 0.3f);
    static const Wire rim(SocketRim, 30);
    skull = Join(skull, rim.Distance(left), 0.9f);
    const float nose = Rod(p, {0, -2.6f, 7.6f}, {0, -6.4f, 7.2f}, 0.9f, 1.2f);
    return Join(Join(skull, nose, 0.3f), NasalBones(left), 0.85f);
}

float Skull(vec3 p) {
    const vec3 left = OnLeft(p);
    if (const float braincase = Braincase(p); braincase > 7 || (braincase > 1.5f && p.y > 1))
        return braincase - 0.5f;
    float skull = WithBase(ClosedSkull(p), p);
    skull = WithTearGutter(Carve(skull, EyeSocket(left), 0.25f), left);
    skull = Carve(skull, NoseOpening(left), 0.3f);
    skull = Carve(skull, Rod(left, {0.55f, -6.98f, 6.6f}, {0.55f, -7.0f, 2.6f}, 0.56f), 0.15f); // its floor
    skull = Ear(InsideNose(Join(skull, NasalBones(left), 0.85f), p, left), left);
    return WithForamina(skull, p);
}

std::vector<Landmark> LandmarksOfSkull(std::string_view bone) {
    std::vector<Landmark> landmarks = LandmarksOfBase(bone);
    const auto add = [&](const Landmark& landmark) { landmarks.push_back(landmark); };
    if (bone == "01120020") {
        const vec3 neck = mix(MastoidRoot, MastoidTip, 0.5f), behind(0, 0, -1.1f);
        add({"Mastoid process", neck, MastoidTip, 1.15f});
        add({"Longissimus (insertion)",
             neck + behind,
             mix(neck, MastoidTip, 0.5f) + behind,
             0.25f,
             {0, 0, -1}});
        add({"Splenius (insertion)",
             MastoidRoot + vec3(0.6f, -0.6f, -1),
             MastoidRoot + vec3(-0.4f, -0.6f, -2),
             0.35f,
             {0.4f, -0.3f, -0.8f}});
        add(Styloid);
        add(JawSocket);
        add(EarCanal);
    }
    if (bone == "01120060") {
        add(TearGutter);
        add(TearCrest);
    }
    if (bone == "01130050") {
        for (int row = 0; row < 6; ++row) {
            const float y = -3.0f - 0.5f * float(row);
            add({"Perpendicular plate of ethmoid bone", {0, y, 3.9f}, {0, y, 7.9f}, 0.3f});
        }
        add({"Cribriform plate", {0.35f, -2.7f, 4.0f}, {0.35f, -2.7f, 6.8f}, 0.35f});
        add({"Crista galli", {0, -2.3f, 4.4f}, {0, -1.8f, 6.2f}, 0.45f});
        add({"Crista galli", {0, -1.8f, 6.2f}, {0, -2.0f, 6.9f}, 0.45f});
        for (const float y : {-3.0f, -3.6f, -4.2f})
            add({"Orbital plate of ethmoid bone", {1.35f, y, 4.1f}, {1.35f, y, 6.1f}, 0.4f, {1, 0, 0}});
    }
    if (bone == "01130020") {
        Append(landmarks, Along(SocketRim, 1, 4, "Supraorbital margin", 0.45f)); // above the eye
        add(BrowArch);
        const vec3 glabella = GlabellaAt + vec3(0, 0, GlabellaSize.z);
        add({"Glabella", glabella, glabella, 0.68f, {0, 0, 1}});
    }
    return landmarks;
}

} // namespace Drawing
