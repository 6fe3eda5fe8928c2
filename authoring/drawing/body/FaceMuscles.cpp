#include "authoring/drawing/body/FaceMuscles.h"

#include "authoring/drawing/body/FaceBed.h"
#include "authoring/drawing/body/MuscleSheet.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/body/Skull.h"
#include "authoring/drawing/shapes/Parallel.h"

#include <glm/gtc/matrix_transform.hpp>

#include <span>

namespace Drawing {

namespace {

using Lines = std::vector<std::vector<vec3>>;

struct FaceMuscle {
    const char* id;
    float (*bed)(vec3);
    MuscleSheet sheet;
    bool isAlone = false;        // the ends of others run into it
    vec2 tendons{0.08f, 0.001f}; // their shares of its length, where it begins and where it ends
    vec2 arcs{0.10f, 0.07f};     // how much of its length its edges lack at both ends, which are round
    float cover = 0.04f;         // of skin, and of what runs over it
};

/// A ring around an opening, from its edge outwards. `radii` belong to the opening and to the outer edge.
std::function<vec3(float, float)> RingAround(vec3 middle, vec2 opening, vec2 outer, vec2 shift, vec2 slope) {
    return [=](float across, float along) { // the guide runs before the face
        const float angle = 2 * Pi * along;
        const vec2 radii = mix(opening, outer, across);
        const vec2 at = radii * vec2(std::cos(angle), std::sin(angle)) + shift * across;
        return middle + vec3(at, slope.x * at.x + slope.y * at.x * at.x);
    };
}

/// With edges that begin later and end sooner than the fibres between them.
std::function<vec3(float, float)> WithArcs(const std::function<vec3(float, float)>& course, vec2 arcs) {
    return [=](float across, float along) {
        const float edge = (2 * across - 1) * (2 * across - 1);
        return course(across, mix(arcs.x * edge, 1 - arcs.y * edge, along));
    };
}

/// From the brow over the top of the head to the nape: `aside` and `over` are angles around its middle.
vec3 OnVault(float aside, float over) {
    const float a = glm::radians(aside), o = glm::radians(over);
    return 9.2f * vec3(std::sin(a), std::cos(a) * std::sin(o), std::cos(a) * std::cos(o));
}

vec3 Aponeurosis(float across, float along) {
    const float aside = mix(-46.0f, 46.0f, across), side = std::abs(aside) / 46;
    const float nape = 206 - 20 * smoothstep(0.1f, 0.4f, side) - 14 * smoothstep(0.7f, 1.0f, side);
    return OnVault(aside, mix(30 + 12 * side * side, nape, along));
}

/// From the deepest to the outermost: each lies on those before it.
const std::vector<FaceMuscle>& FaceMuscles() {
    static const std::vector<FaceMuscle> muscles = {
        {"03120020", // temporalis
         Braincase,
         {.course = Through(Lines{
              {{5.3f, -1.6f, 5.9f}, {5.5f, -2.8f, 5.2f}, {5.2f, -4.6f, 4.4f}, {4.5f, -6.9f, 3.7f}},
              {{5.9f, 1.6f, 4.8f}, {6.1f, -0.6f, 4.4f}, {5.6f, -3.6f, 3.9f}, {4.5f, -6.5f, 3.5f}},
              {{6.5f, 3.4f, 2.2f}, {6.8f, 0.8f, 2.6f}, {6.1f, -2.9f, 3.1f}, {4.5f, -6.3f, 3.2f}},
              {{6.8f, 3.2f, -1.0f}, {7.2f, 0.4f, 0.6f}, {6.3f, -2.9f, 2.3f}, {4.55f, -6.3f, 2.9f}},
              {{6.8f, 1.2f, -3.8f}, {7.2f, -1.2f, -1.0f}, {6.4f, -3.2f, 1.6f}, {4.6f, -6.5f, 2.7f}},
              {{6.8f, -1.6f, -4.2f}, {7.1f, -2.4f, -1.7f}, {6.45f, -3.5f, 0.9f}, {4.65f, -6.8f, 2.5f}}}),
          .thickness = 0.46f,
          .free = 0.4f,
          .edge = 2,
          .acrossPieces = 16},
         false,
         {0.05f, 0.30f}},
        {"03120160", // lateral pterygoid
         MouthBed,
         {.course = Through(Lines{{{2.3f, -5.2f, 3.7f}, {3.7f, -5.3f, 2.3f}, {4.8f, -5.7f, 1.0f}},
                                  {{2.2f, -6.1f, 3.4f}, {3.7f, -6.0f, 2.2f}, {4.8f, -6.0f, 0.9f}},
                                  {{2.2f, -7.0f, 3.2f}, {3.6f, -6.7f, 2.0f}, {4.8f, -6.3f, 0.8f}}}),
          .thickness = 0.55f,
          .free = 1000,
          .edge = 2},
         true},
        {"03120170", // medial pterygoid
         MouthBed,
         {.course = Through(Lines{{{1.7f, -6.6f, 3.5f}, {2.8f, -8.6f, 3.0f}, {4.1f, -11.0f, 2.6f}},
                                  {{1.7f, -7.0f, 3.0f}, {2.9f, -8.8f, 2.4f}, {4.35f, -10.9f, 2.0f}},
                                  {{1.7f, -7.3f, 2.5f}, {3.0f, -8.8f, 1.8f}, {4.55f, -10.6f, 1.4f}}}),
          .thickness = 0.5f,
          .free = 1000,
          .edge = 2},
         true},
        {"03120170", // its small head from behind the upper teeth
         MouthBed,
         {.course = Through(Lines{{{2.4f, -7.3f, 4.15f}, {2.9f, -8.9f, 3.5f}, {3.8f, -10.7f, 2.8f}},
                                  {{2.6f, -7.8f, 4.15f}, {3.1f, -9.2f, 3.4f}, {3.95f, -10.8f, 2.4f}}}),
          .thickness = 0.2f,
          .free = 1000,
          .edge = 2},
         true},
        {"03120030", // buccinator
         MouthBed,
         {.course = Through(Lines{
              {{3.4f, -8.1f, 3.4f}, {3.7f, -8.3f, 5.4f}, {3.0f, -9.0f, 7.6f}, {2.5f, -9.2f, 8.3f}},
              {{3.5f, -9.3f, 3.2f}, {3.9f, -9.4f, 5.4f}, {3.1f, -9.6f, 7.6f}, {2.5f, -9.7f, 8.3f}},
              {{3.7f, -10.6f, 3.9f}, {3.7f, -10.7f, 5.4f}, {2.9f, -10.3f, 7.4f}, {2.4f, -10.1f, 8.2f}}}),
          .thickness = 0.25f}},
        {"03120010", // masseter
         MouthBed,
         {.course = Through(Lines{{{4.75f, -6.1f, 6.0f}, {4.7f, -8.3f, 5.0f}, {4.05f, -11.3f, 3.9f}},
                                  {{5.5f, -5.55f, 4.9f}, {5.15f, -8.1f, 4.0f}, {4.40f, -11.4f, 2.8f}},
                                  {{5.95f, -5.3f, 3.4f}, {5.4f, -8.0f, 2.8f}, {4.70f, -11.1f, 1.9f}},
                                  {{5.95f, -5.1f, 2.0f}, {5.4f, -7.6f, 1.6f}, {4.9f, -10.2f, 1.1f}}}),
          .thickness = 0.55f,
          .free = 1000,
          .edge = 3,
          .roomAcross = 8,
          .roomAlong = 20},
         false,
         {0.24f, 0.07f},
         {0.10f, 0.07f},
         0.42f},
        {"03120110", // mentalis
         MouthBed,
         {.course = Through(Lines{{{0.02f, -10.7f, 9}, {0.02f, -12.0f, 9.1f}, {0.03f, -12.9f, 9.2f}},
                                  {{0.50f, -10.7f, 8.8f}, {0.65f, -12.0f, 8.9f}, {0.80f, -13.2f, 9.0f}},
                                  {{0.95f, -10.7f, 8.6f}, {1.3f, -11.9f, 8.7f}, {1.6f, -12.8f, 8.7f}}}),
          .thickness = 0.12f},
         false,
         {0.001f, 0.001f},
         {0.05f, 0.16f}},
        {"03130020",
         Braincase,
         {.course = Aponeurosis, .thickness = 0.09f, .edge = 12, .acrossPieces = 16, .alongPieces = 24},
         false,
         {0.08f, 0.001f},
         {0, 0}},
        {"03120060", // occipital belly
         ClosedSkull,
         {.course = Through(Lines{{{0.7f, -3.1f, -9}, {0.8f, -0.6f, -9.6f}, {0.9f, 1.8f, -9.4f}},
                                  {{2.4f, -3.2f, -8.6f}, {2.6f, -0.6f, -9.2f}, {2.7f, 2.0f, -9.0f}},
                                  {{4.0f, -3.3f, -7.6f}, {4.3f, -0.8f, -8.2f}, {4.4f, 1.5f, -8.2f}},
                                  {{5.3f, -3.3f, -6.2f}, {5.7f, -1.4f, -6.6f}, {5.7f, 0.4f, -6.8f}}}),
          .thickness = 0.18f},
         false,
         {0.08f, 0.30f}},
        {"03120050", // frontal belly
         FaceBed,
         {.course = Through(
              Lines{{{0.15f, -2.6f, 8.7f}, {0.08f, 0.6f, 9.2f}, {0.25f, 3.0f, 8.7f}, {1.0f, 5.6f, 7.4f}},
                    {{2.0f, -2.1f, 8.9f}, {1.9f, 0.8f, 8.9f}, {2.0f, 3.4f, 8.2f}, {2.2f, 6.0f, 6.6f}},
                    {{3.5f, -1.75f, 8.5f}, {3.6f, 0.9f, 8.2f}, {3.7f, 3.2f, 7.4f}, {3.6f, 5.6f, 6.0f}},
                    {{5.1f, -2.2f, 7.0f}, {5.2f, 0.5f, 6.6f}, {5.1f, 2.4f, 6.0f}, {4.7f, 4.6f, 5.0f}}}),
          .thickness = 0.2f,
          .edge = 9},
         false,
         {0.01f, 0.26f},
         {0, 0.07f}},
        {"03130030", // procerus
         FaceBed,
         {.course = Through(Lines{{{-0.75f, -4.8f, 9.5f}, {-0.62f, -2.9f, 9.2f}, {-1.10f, -1.0f, 9.1f}},
                                  {{0, -5.1f, 10.0f}, {0, -2.9f, 9.5f}, {0, -0.1f, 9.2f}},
                                  {{0.75f, -4.8f, 9.5f}, {0.62f, -2.9f, 9.2f}, {1.10f, -1.0f, 9.1f}}}),
          .thickness = 0.12f},
         false,
         {0.30f, 0.001f},
         {0.05f, 0.12f}},
        {"03120090", // nasalis
         FaceBed,
         {.course = Through(Lines{
              {{-0.45f, -4.5f, 9.9f}, {0.9f, -4.9f, 9.4f}, {1.7f, -6.2f, 8.8f}, {1.5f, -8.0f, 8.75f}},
              {{-0.45f, -5.2f, 10.4f}, {0.9f, -5.6f, 9.8f}, {1.6f, -6.5f, 9.2f}, {1.25f, -8.2f, 9.0f}},
              {{-0.45f, -5.9f, 10.9f}, {0.8f, -6.2f, 10.4f}, {1.5f, -6.8f, 9.7f}, {0.95f, -8.4f, 9.2f}}}),
          .thickness = 0.12f,
          .free = 0.3f}}, // down to the bone
        {"03120130",      // levator anguli oris
         FaceBed,
         {.course = Through(Lines{{{2.2f, -6.7f, 8.2f}, {2.5f, -8.2f, 8.6f}, {2.7f, -9.5f, 8.4f}},
                                  {{3.1f, -6.8f, 7.7f}, {3.1f, -8.2f, 8.1f}, {3.0f, -9.5f, 8.2f}}}),
          .thickness = 0.14f}},
        {"03120150", // depressor labii inferioris
         FaceBed,
         {.course = Through(Lines{{{0.95f, -12.8f, 8.8f}, {0.60f, -11.6f, 9.0f}, {0.12f, -10.4f, 9.5f}},
                                  {{2.0f, -12.8f, 8.2f}, {1.6f, -11.6f, 8.7f}, {1.0f, -10.4f, 9.3f}},
                                  {{3.0f, -12.5f, 7.2f}, {2.4f, -11.4f, 8.1f}, {1.9f, -10.4f, 9.0f}}}),
          .thickness = 0.10f},
         false,
         {0.16f, 0.001f},
         {0, 0}},
        {"03120080", // levator labii superioris
         FaceBed,
         {.course = Through(Lines{{{1.8f, -5.6f, 8.3f}, {1.55f, -7.2f, 8.7f}, {1.05f, -8.7f, 9.4f}},
                                  {{2.7f, -5.7f, 8.1f}, {2.3f, -7.3f, 8.6f}, {1.7f, -8.8f, 9.3f}},
                                  {{3.7f, -5.9f, 7.7f}, {3.05f, -7.4f, 8.3f}, {2.35f, -8.9f, 9.0f}}}),
          .thickness = 0.07f}},
        {"03120120", // levator labii superioris alaeque nasi
         FaceBed,
         {.course = Through(
              Lines{{{1.0f, -3.1f, 8.7f}, {1.15f, -5.0f, 8.8f}, {1.35f, -7.0f, 9.2f}, {0.8f, -8.5f, 9.7f}},
                    {{1.35f, -3.1f, 8.4f}, {1.65f, -5.0f, 8.4f}, {1.95f, -7.0f, 8.8f}, {1.6f, -8.5f, 9.3f}}}),
          .thickness = 0.08f}},
        {"03120070", // zygomaticus minor and major
         FaceBed,
         {.course = Through(Lines{{{3.5f, -5.8f, 7.6f}, {2.85f, -7.5f, 8.4f}, {2.00f, -8.8f, 9.0f}},
                                  {{4.7f, -5.9f, 7.1f}, {3.75f, -7.8f, 8.0f}, {2.60f, -9.1f, 8.8f}}}),
          .thickness = 0.07f}},
        {"03120070",
         FaceBed,
         {.course = Through(Lines{{{4.6f, -5.8f, 7.0f}, {3.7f, -7.8f, 7.8f}, {2.4f, -9.2f, 8.9f}},
                                  {{5.9f, -5.7f, 6.0f}, {5.0f, -8.0f, 6.8f}, {2.7f, -9.9f, 8.6f}}}),
          .thickness = 0.08f}},
        {"03120040", // orbicularis oculi
         FaceBed,
         {.course = RingAround({3.15f, -3.72f, 8.7f}, {1.42f, 0.46f}, {2.75f, 2.75f}, {0.3f, -0.02f},
                               {-0.35f, -0.06f}),
          .thickness = 0.15f,
          .isRing = true,
          .edge = 3,
          .thickest = 0.4f,
          .acrossPieces = 12,
          .alongPieces = 40}},
        {"03120040", // its part on the lacrimal bone, which forks to both lids
         FaceBed,
         {.course = Through(Lines{{{1.36f, -3.3f, 6.72f}, {1.68f, -3.3f, 7.4f}, {1.85f, -3.24f, 8.4f}},
                                  {{1.35f, -3.6f, 6.72f}, {1.66f, -3.6f, 7.3f}, {1.76f, -3.6f, 7.75f}},
                                  {{1.34f, -3.9f, 6.72f}, {1.68f, -3.9f, 7.4f}, {1.85f, -4.02f, 8.4f}}}),
          .thickness = 0.08f,
          .free = 1000},
         true},
        {"03120140", // risorius
         FaceBed,
         {.course = Through(Lines{{{5.9f, -7.9f, 4.3f}, {5.1f, -8.5f, 5.8f}, {2.7f, -9.5f, 8.6f}},
                                  {{6.4f, -7.8f, 2.9f}, {5.2f, -8.7f, 5.7f}, {2.7f, -9.55f, 8.6f}},
                                  {{6.2f, -8.5f, 3.9f}, {5.3f, -8.9f, 5.6f}, {2.7f, -9.65f, 8.6f}},
                                  {{6.4f, -8.9f, 2.5f}, {5.3f, -9.2f, 5.6f}, {2.7f, -9.75f, 8.6f}},
                                  {{6.1f, -9.3f, 3.7f}, {5.2f, -9.4f, 5.5f}, {2.7f, -9.85f, 8.6f}},
                                  {{6.1f, -9.9f, 2.7f}, {5.1f, -9.65f, 5.5f}, {2.7f, -9.9f, 8.5f}},
                                  {{5.7f, -10.1f, 4.1f}, {4.9f, -9.8f, 5.5f}, {2.7f, -10.0f, 8.5f}}}),
          .thickness = 0.07f,
          .fullness = [](float, float along) { return smoothstep(-0.1f, 0.45f, along); },
          .acrossPieces = 18},
         false,
         {0.05f, 0.001f}}, // its fibres lose themselves in the fascia over the masseter
        {"03120190",       // depressor anguli oris
         FaceBed,
         {.course = Through(Lines{{{1.9f, -13.0f, 8.2f}, {2.4f, -11.3f, 8.5f}, {2.45f, -9.7f, 8.8f}},
                                  {{3.8f, -12.5f, 5.9f}, {3.5f, -11.1f, 7.4f}, {2.85f, -9.65f, 8.5f}}}),
          .thickness = 0.10f}},
        {"03130010", // orbicularis oris
         FaceBed,
         {.course = RingAround({0, -9.62f, 9.6f}, {2.35f, 0.01f}, {3.1f, 1.95f}, {0, 0.34f}, {0, -0.16f}),
          .thickness = 0.08f,
          .isRing = true,
          .edge = 2,
          .thickest = 0.2f,
          .acrossPieces = 14,
          .alongPieces = 48}},
    };
    return muscles;
}

/// Thin muscles are flat: they take most of their light from the face that they lie in.
void Flatten(LaidMuscle& laid) {
    Parallel(int(laid.mesh.points.size()), [&](int i) {
        vec3& normal = laid.mesh.normals[std::size_t(i)];
        const vec3 out = SlopeOf([](vec3 p) { return HeadSkin(p); }, laid.mesh.points[std::size_t(i)]);
        if (dot(normal, out) > 0)
            normal = normalize(mix(normal, out, 0.55f));
    });
}

/// Beside the mouth's opening the ring swells to the lips, the lower one more than the upper.
void ShapeLips(LaidMuscle& laid) {
    Mesh& mesh = laid.mesh;
    const std::vector<vec3> flat = mesh.normals;
    for (std::size_t i = 0; i < mesh.points.size(); ++i) {
        const vec2 place = laid.places[i];
        const float below = smoothstep(0.1f, -0.1f, std::sin(2 * Pi * place.y));
        const float lip = Hill(place.x, 0.12f, mix(0.13f, 0.17f, below)) *
                          smoothstep(2.5f, 0.8f, std::abs(mesh.points[i].x));
        mesh.points[i].z += mix(0.26f, 0.38f, below) * lip;
    }
    mesh.SmoothNormals();
    for (std::size_t i = 0; i < flat.size(); ++i)
        mesh.normals[i] = normalize(mix(flat[i], mesh.normals[i], smoothstep(0.95f, 0.6f, laid.places[i].x)));
}

} // namespace

Parts MakeFaceMuscles() {
    Parts parts;
    struct Below {
        Sheet room;
        float cover;
    };
    std::vector<Below> below;
    for (const FaceMuscle& muscle : FaceMuscles()) {
        const auto bed = [&](vec3 p) {
            const vec3 left = OnLeft(p);
            float nearest = muscle.bed(p);
            for (const Below& other : muscle.isAlone ? std::span<const Below>() : below) {
                float room = other.room.NearestTo(left, 0.5f + max(nearest, 0.0f)).distance;
                if (other.cover > muscle.cover && room < nearest + 0.15f) // the skin has pressed it in
                    room = max(room, SkinOfBoth(left + HeadAt) + other.cover);
                nearest = Join(nearest, room, 0.15f);
            }
            return nearest;
        };
        MuscleSheet sheet = muscle.sheet;
        if (!sheet.isRing)
            sheet.course = WithArcs(sheet.course, muscle.arcs);
        const float length = distance(sheet.course(0.5f, 0), sheet.course(0.5f, 1));
        sheet.ends = sheet.thickness >= 0.25f ? 2.5f : max(4.0f, 0.8f * length); // thinner ones would sink in
        LaidMuscle laid = LayOn(bed, sheet);
        if (!muscle.isAlone)
            below.push_back({std::move(laid.room), muscle.cover});
        if (sheet.thickness < 0.2f)
            Flatten(laid);
        laid.mesh = laid.mesh.Transformed(glm::translate(mat4(1), HeadAt));
        if (sheet.isRing && muscle.id[3] == '3')
            ShapeLips(laid);
        Parallel(int(laid.mesh.points.size()), [&](int i) {
            vec3& point = laid.mesh.points[std::size_t(i)];
            const vec3 eye = glm::abs(OnLeft(point - HeadAt) - EyeAt);
            if (eye.x > 2 || eye.y > 1.3f) // the lids are open
                point = MovedBelowSkin(point, muscle.cover);
        });
        if (parts.empty() || parts.back().id != muscle.id)
            parts.push_back({{}, Tissue::Muscle, muscle.id});
        Part& part = parts.back();
        part.mesh.Append(laid.mesh);
        part.fibres.insert(part.fibres.end(), laid.fibres.begin(), laid.fibres.end());
        for (const vec2& place : laid.places) {
            const float toFlesh = min(place.y / muscle.tendons.x, (1 - place.y) / muscle.tendons.y);
            part.paint.push_back(TendonColor(sheet.isRing ? 0 : smoothstep(1.4f, 0.5f, toFlesh)));
        }
    }
    Parts both;
    for (const Part& part : parts) {
        if (part.id[3] == '3')
            both.push_back(part);
        else
            AppendPair(both, part);
    }
    return both;
}

} // namespace Drawing
