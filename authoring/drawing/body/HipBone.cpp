/*
 * Models one hip bone as a distance formula, negative inside, and names the landmarks on it. Alone
 * joins the wing, the cup around the socket, the ischium and the pubic bars with soft seams.
 * HipBone then adds the joint with the sacrum, and only after that hollows out the socket and cuts
 * the bone off near the body's middle. Landmarks take their places from the same points and
 * constants that shape the bone, so moving one of these moves both.
 */
#include "authoring/drawing/body/HipBone.h"

#include "authoring/drawing/body/Pelvis.h"
#include "authoring/drawing/body/Sacrum.h"
#include "authoring/drawing/shapes/Sampled.h"
#include "authoring/drawing/shapes/Sheet.h"
#include "authoring/drawing/shapes/Strand.h"

namespace Drawing {

namespace {

/// The wing of the ilium, from its crest down to the roof of the socket. Each line runs from the spines
/// behind to those in front; the crest is thickest at its tubercle, the wing thinnest in the middle.
const std::vector<Curve> WingLines{{{{4.3f, 99.9f, -9.2f, 0.66f},
                                     {5.5f, 102.0f, -8.2f, 0.72f},
                                     {7.5f, 104.2f, -6.4f, 0.60f},
                                     {10.0f, 105.5f, -4.0f, 0.48f},
                                     {12.6f, 105.1f, -1.0f, 0.62f},
                                     {13.9f, 103.7f, 1.5f, 0.85f},
                                     {13.6f, 101.4f, 3.8f, 0.52f},
                                     {12.6f, 99.0f, 5.3f, 0.62f}}},
                                   {{{4.6f, 98.2f, -8.4f, 0.72f},
                                     {5.2f, 100.5f, -7.8f, 0.98f},
                                     {7.2f, 102.2f, -6.0f, 0.52f},
                                     {9.6f, 102.9f, -3.7f, 0.26f},
                                     {12.0f, 102.7f, -1.0f, 0.28f},
                                     {13.1f, 101.6f, 1.4f, 0.42f},
                                     {12.9f, 99.9f, 3.6f, 0.36f},
                                     {12.4f, 98.2f, 4.9f, 0.48f}}},
                                   {{{4.8f, 96.9f, -7.5f, 0.72f},
                                     {5.4f, 98.4f, -7.0f, 1.00f},
                                     {7.0f, 99.4f, -5.3f, 0.72f},
                                     {8.9f, 99.7f, -3.2f, 0.28f},
                                     {10.9f, 99.5f, -0.8f, 0.22f},
                                     {12.0f, 98.8f, 1.2f, 0.34f},
                                     {12.2f, 97.8f, 2.9f, 0.40f},
                                     {11.75f, 96.9f, 4.15f, 0.50f}}},
                                   {{{4.9f, 95.3f, -7.3f, 0.60f},
                                     {5.6f, 96.2f, -6.3f, 0.85f},
                                     {6.9f, 96.8f, -4.7f, 0.95f},
                                     {8.3f, 97.0f, -2.9f, 0.70f},
                                     {9.6f, 96.8f, -0.9f, 0.58f},
                                     {10.5f, 96.3f, 0.8f, 0.62f},
                                     {10.9f, 95.7f, 2.4f, 0.60f},
                                     {10.9f, 95.0f, 3.7f, 0.74f}}},
                                   {{{6.5f, 94.9f, -4.5f, 0.55f},
                                     {6.7f, 94.8f, -4.0f, 0.75f},
                                     {7.1f, 94.6f, -3.2f, 1.00f},
                                     {7.7f, 94.4f, -2.2f, 1.15f},
                                     {8.4f, 94.2f, -1.0f, 1.20f},
                                     {9.0f, 94.1f, 0.3f, 1.15f},
                                     {9.6f, 94.0f, 1.6f, 1.00f},
                                     {10.1f, 93.9f, 2.8f, 0.70f}}}};

// Built once at the first call. HipBone's shape and the course of the gluteal lines both rest on
// it.
const Sheet& Wing() {
    static const Sheet wing(WingLines, 16, 28);
    return wing;
}

/// Faint ridges on the outer face, between the origins of the gluteal muscles.
float GlutealLines(vec3 p) {
    // The guides lie only roughly along the wing, so their points are first moved onto it. This is
    // done once, at the first call.
    static const std::vector<Wire> lines = [] {
        constexpr float HalfWidth = 0.12f, Sunk = 0.085f;
        const std::vector<std::vector<vec3>> guides = {
            {{7.6f, 103.6f, -7.2f}, {6.7f, 101.0f, -8.4f}, {6.3f, 98.6f, -8.2f}, {6.4f, 96.6f, -7.2f}},
            {{14.4f, 103.0f, 1.6f},
             {13.0f, 103.2f, -1.0f},
             {10.8f, 102.4f, -3.8f},
             {8.8f, 99.8f, -5.4f},
             {7.6f, 97.0f, -5.6f}},
            {{12.9f, 97.4f, 3.6f}, {12.2f, 98.2f, 1.0f}, {10.6f, 97.8f, -1.6f}, {8.6f, 96.0f, -4.0f}}};
        const auto wing = [](vec3 at) { return Wing().Distance(at); };
        std::vector<Wire> laid;
        for (const std::vector<vec3>& guide : guides) {
            Curve line;
            // The line's middle lies 0.085 below the surface and its half width is 0.12, so about
            // 0.035 stands out as a ridge.
            for (const vec3& place : guide)
                line.points.push_back(vec4(Onto(wing, place, -Sunk), HalfWidth));
            laid.emplace_back(line, 16);
        }
        return laid;
    }();
    float nearest = 1e9f;
    for (const Wire& line : lines)
        nearest = min(nearest, line.Distance(p));
    return nearest;
}

// Of length one, so that BeyondSacrum gives a true distance. It points towards the middle of the
// body.
const vec3 ToSacrum = normalize(vec3(-0.92f, 0.18f, 0.39f));

// Bars builds its rod between these same two ends, so the label stays on the bone.
constexpr Landmark PubicTubercle{"Pubic tubercle", {2.3f, 90.5f, 5.6f}, {3.0f, 90.9f, 5.5f}, 0.6f};
// Used for both the shape in Ischium and the landmarks.
constexpr vec3 IschialSpine(5.1f, 89.5f, -5.3f), IschialTuberosity(7.0f, 86.0f, -3.4f);

/// Flat bars; their sections' thickness points to the foramen between them or away from it.
float Bars(vec3 p) {
    static const Strand upper({{{7.0f, 92.8f, 1.6f}, {0.4f, 1, 0.5f}, 1.50f, 1.25f},
                               {{5.0f, 91.5f, 3.9f}, {0.3f, 1, 0.5f}, 0.95f, 0.80f},
                               {{3.0f, 90.4f, 5.1f}, {0.3f, 1, 0.4f}, 0.95f, 0.80f},
                               {{1.6f, 89.6f, 5.2f}, {0.2f, 1, 0.3f}, 0.80f, 0.90f}});
    // Runs from the pubic body back to about 1.0 from the lowest section of the ischium. Joined
    // there in Alone, it closes the ring around the foramen.
    static const Strand lower({{{1.7f, 87.3f, 4.3f}, {0.8f, 0, 0.6f}, 1.00f, 0.55f},
                               {{3.0f, 85.9f, 2.5f}, {0.8f, 0, 0.6f}, 1.00f, 0.48f},
                               {{4.5f, 84.9f, 0.3f}, {0.8f, 0, 0.6f}, 1.20f, 0.58f},
                               {{5.9f, 84.9f, -2.0f}, {0.8f, 0, 0.6f}, 1.60f, 0.95f}});
    const float body = Ellipsoid(TurnX(p - vec3(1.3f, 88.6f, 4.85f), -14), {2.0f, 2.35f, 0.95f});
    const float tubercle = Rod(p, PubicTubercle.from, PubicTubercle.to, 0.42f, 0.30f);
    const float eminence = Ellipsoid(p - vec3(7.5f, 93.2f, 2.1f), {1.4f, 0.9f, 1.2f});
    // The upper bar, the eminence and the body melt together widely, while the tubercle gets a
    // narrower seam so that it still stands out.
    const float pubis =
        Join(Join(Join(upper.NearestTo(p).distance, eminence, 0.9f), body, 0.9f), tubercle, 0.5f);
    return Join(pubis, lower.NearestTo(p).distance, 0.7f);
}

// A thick column behind the socket, with a flat wall on its inner side, the tuberosity low down
// and the spine as a rod that tapers from 0.92 to 0.24.
float Ischium(vec3 p) {
    static const Strand body({{{7.9f, 90.0f, -2.6f}, {0, 0, -1}, 1.70f, 1.50f},
                              {{7.5f, 87.8f, -3.2f}, {0, 0, -1}, 1.45f, 1.50f},
                              {{7.0f, 86.0f, -3.4f}, {0.3f, -0.2f, -1}, 1.40f, 1.45f},
                              {{6.4f, 84.5f, -2.8f}, {0.3f, -0.6f, -1}, 1.35f, 1.25f}});
    // Flat towards the pelvis, from the joint down to the tuberosity.
    static const Strand innerWall({{{6.7f, 94.0f, -2.0f}, {-1, 0, -0.3f}, 1.60f, 0.70f},
                                   {{6.5f, 91.6f, -1.8f}, {-1, 0, -0.2f}, 2.30f, 0.65f},
                                   {{6.8f, 88.8f, -2.6f}, {-1, 0, -0.1f}, 1.70f, 0.70f}});
    const float tuberosity = Ellipsoid(TurnX(p - IschialTuberosity, 12), {1.50f, 2.50f, 1.55f});
    const float spine = Rod(p, {6.6f, 90.1f, -3.8f}, IschialSpine, 0.92f, 0.24f);
    const float wall = Join(body.NearestTo(p).distance, innerWall.NearestTo(p).distance, 0.9f);
    return Join(Join(wall, tuberosity, 0.7f), spine, 0.8f);
}

/// Along the socket's mouth.
vec3 DownInSocket() {
    // Takes a mostly downward direction and removes its share along OutOfSocket, which leaves it
    // at right angles to the socket's axis. This holds as long as OutOfSocket has length one.
    return normalize(vec3(0.1f, -1, 0.1f) + OutOfSocket * dot(OutOfSocket, vec3(-0.1f, 1, -0.1f)));
}

/// Its floor is deeper in the middle and open below, where no cartilage covers it.
float Socket(vec3 fromMiddle) {
    const vec3 down = DownInSocket();
    // A ball of radius 2.72 whose deepest part is cut flat at 2.6 from the middle.
    const float round = max(Ball(fromMiddle, 2.72f), -dot(fromMiddle, OutOfSocket) - 2.6f);
    // Reaches 2.1 + 0.85 = 2.95 deep, so the fossa lies 0.35 below the flat bottom.
    const float floor =
        Rod(fromMiddle, OutOfSocket * -2.1f + down * 0.2f, OutOfSocket * -1.3f + down * 1.9f, 0.85f);
    // Goes on from the floor's lower end and out past the rim. Its far end is about 3.5 from the
    // middle, beyond the cup's 3.3, so the rim is left open below.
    const float gate =
        Rod(fromMiddle, OutOfSocket * -1.3f + down * 1.9f, OutOfSocket * 0.9f + down * 3.4f, 0.9f);
    return Join(round, Join(floor, gate, 0.3f), 0.15f);
}

/// The hip bone without its joint with the sacrum.
float Alone(vec3 p) {
    // The solid bone, with the socket still filled. HipBone carves it last, as joining anything
    // later could close it again.
    const vec3 q = p - HipJoint;
    // The ball's middle is set back by 0.3, so the cup reaches 3.6 deep and leaves 1.0 of bone
    // behind the socket's flat bottom. The plane at 0.7 forms the mouth.
    const float cup = Overlap(Ball(q + OutOfSocket * 0.3f, 3.3f), dot(q, OutOfSocket) - 0.7f, 0.4f);
    float bone = Join(Wing().Distance(p), cup, 1.4f);
    // The ischium and the bars come after the cup because they start around it and meet each other
    // below.
    bone = Join(Join(bone, Ischium(p), 0.9f), Bars(p), 0.7f);

    // The edge of the small pelvis runs on to the pubic tubercle.
    static const Curve edge{{{6.25f, 97.0f, -3.9f, 0.48f},
                             {6.35f, 95.6f, -2.3f, 0.44f},
                             {6.3f, 93.7f, 0.6f, 0.38f},
                             {5.1f, 92.2f, 3.2f, 0.32f},
                             {3.2f, 91.0f, 4.9f, 0.28f}}};
    // The ridges come last, so that the wide seams before them do not swallow them.
    return Join(Join(bone, Around(p, edge, 12), 0.8f), GlutealLines(p), 0.45f);
}

} // namespace

/// The edge between the wing's hollow and the lesser pelvis.
const Curve Brim{{{6.3f, 97.0f, -2.7f, 0},
                  {5.95f, 95.7f, -2.2f, 0},
                  {5.95f, 94.9f, -1.0f, 0},
                  {5.9f, 94.2f, 0.1f, 0},
                  {5.6f, 93.6f, 1.1f, 0},
                  {5.2f, 93.0f, 1.9f, 0}}};

std::vector<Landmark> LandmarksOfHipBone() {
    // The line counts from the crest downwards, the place from the hind end at 0 to the front at
    // 7. Adding or reordering points in WingLines would move these labels.
    const auto onWing = [](std::size_t line, std::size_t place) {
        return vec3(WingLines[line].points[place]);
    };
    // The tuberosity is long, so its landmark stretches by this much to both sides of its middle.
    const vec3 along(0, 1, 0.3f), down = DownInSocket();
    std::vector<Landmark> landmarks = {
        {"Anterior superior iliac spine", onWing(0, 7), onWing(0, 7), 1.1f},
        {"Anterior inferior iliac spine", onWing(3, 7), onWing(3, 7), 1.1f},
        {"Posterior superior iliac spine", onWing(0, 0), onWing(0, 0), 1.1f},
        {"Posterior inferior iliac spine", onWing(3, 0), onWing(3, 0), 1.0f},
        {"Lunate surface", HipJoint, HipJoint, 2.9f},
        {"Acetabular fossa", HipJoint - 2.1f * OutOfSocket + 0.2f * down,
         HipJoint - 1.3f * OutOfSocket + 1.9f * down, 1.0f},
        {"Ischial spine", IschialSpine, IschialSpine, 1.0f},
        {"Ischial tuberosity", IschialTuberosity - along, IschialTuberosity + along, 1.95f},
        PubicTubercle};
    // Together with down it spans the plane of the socket's mouth, in which the loop goes round.
    const vec3 across = cross(OutOfSocket, down);
    for (int i = 0; i < 8; ++i) { // the socket's wall
        // Eight steps of 45 degrees make a full circle.
        const float angle = Pi * float(i) / 4;
        const vec3 inwards =
            normalize(down * std::cos(angle) + across * std::sin(angle) + 0.4f * OutOfSocket);
        // Adding 0.4 of the axis tilts the direction, so the place lies about 2.5 to the side of
        // the joint's middle and 1.0 deep, just inside the carved radius of 2.72. The landmark
        // also gets the direction from there back to the middle.
        const vec3 wall = HipJoint - 2.7f * inwards;
        landmarks.push_back({"Acetabulum", wall, wall, 1.9f, inwards});
    }
    Append(landmarks, Along(Brim, 0, Brim.points.size() - 1, "Arcuate line", 0.3f, {-0.7f, 0.5f, 0}));
    return landmarks;
}

// Distance from the plane of the joint: positive on the hip bone's side, negative on the sacrum's.
// One unit further out in x from the plane's point gives about 0.9.
float BeyondSacrum(vec3 p) { return -dot(p - vec3(6.2f, 98, -2.9f), ToSacrum); }

float HipBone(vec3 p) {
    float bone = Alone(p);
    // It takes up the sacrum's wing, which would reach into it.
    static constexpr Bounds Place{{3, 93, -10}, {10, 103, 0}};
    // The sacrum's shape is sampled for this box alone, so it must not be asked elsewhere. The box
    // has to enclose the whole joint, or the added bone would end at its side.
    if (IsIn(p, Place)) {
        static const Sampled wing(BodiesAndWings, Place, 0.2f);
        const float beyond = BeyondSacrum(p);
        // The seam is narrow at the joint's face and widens away from it: 0.4 up to -0.1, 1.2 at
        // 0.45, and 2.0 from 1.0 on.
        const float both = Join(bone, wing.Distance(p), mix(0.4f, 2.0f, smoothstep(-0.1f, 1.0f, beyond)));
        // Keeps what lies on the hip bone's side of the plane and above a height of 94.8, so that
        // the sacrum itself is not taken along.
        const float joint = Overlap(Overlap(both, -beyond, 0.18f), 94.8f - p.y, 1.0f);
        // Joined to the bone as it was, so the plane trims the added piece and takes nothing from
        // the wing.
        bone = Join(bone, joint, 0.1f);
    }
    // After the joint, so that neither the wing's wide seams nor the sacrum can fill the socket.
    bone = Carve(bone, Socket(p - HipJoint), 0.2f);
    // The pubic body reaches past the middle, from 1.3 to about -0.7, so it has to be cut. Ending
    // at 0.34 leaves a gap before the middle plane.
    return Overlap(bone, 0.34f - p.x, 0.2f); // the joint with the other side
}

} // namespace Drawing
