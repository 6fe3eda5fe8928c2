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

/// From the brow over the top of the head to the nape: `aside` and `over` are angles around its middle.
vec3 OnVault(float aside, float over) {
    const float a = glm::radians(aside), o = glm::radians(over);
    return 9.2f * vec3(std::sin(a), std::cos(a) * std::sin(o), std::cos(a) * std::cos(o));
}

vec3 Aponeurosis(float across, float along) {
    const float aside = mix(-46.0f, 46.0f, across), side = std::abs(aside) / 46;
    return OnVault(aside, mix(30 + 12 * side * side, 172 - 6 * side, along));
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
          .edge = 2},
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
        {"03120030", // buccinator
         MouthBed,
         {.course = Through(Lines{
              {{3.4f, -8.1f, 3.4f}, {3.7f, -8.3f, 5.4f}, {3.0f, -9.0f, 7.6f}, {2.5f, -9.2f, 8.3f}},
              {{3.5f, -9.3f, 3.2f}, {3.9f, -9.4f, 5.4f}, {3.1f, -9.6f, 7.6f}, {2.5f, -9.7f, 8.3f}},
              {{3.7f, -10.6f, 3.9f}, {3.7f, -10.7f, 5.4f}, {2.9f, -10.3f, 7.4f}, {2.4f, -10.1f, 8.2f}}}),
          .thickness = 0.25f}},
        {"03120010", // masseter
         MouthBed,
         {.course = Through(Lines{{{4.75f, -6.1f, 6.0f}, {4.7f, -8.3f, 5.0f}, {4.35f, -11.3f, 3.9f}},
                                  {{5.5f, -5.55f, 4.9f}, {5.15f, -8.1f, 4.0f}, {4.75f, -11.3f, 2.8f}},
                                  {{5.95f, -5.3f, 3.4f}, {5.4f, -8.0f, 2.8f}, {5.05f, -10.9f, 1.9f}},
                                  {{5.95f, -5.1f, 2.0f}, {5.4f, -7.6f, 1.6f}, {5.2f, -10.0f, 1.1f}}}),
          .thickness = 0.55f,
          .free = 1000,
          .edge = 3,
          .roomAcross = 8,
          .roomAlong = 20},
         false,
         {0.24f, 0.16f}},
        {"03120110", // mentalis
         MouthBed,
         {.course = Through(Lines{{{0.1f, -11.2f, 9}, {0.15f, -12.9f, 9.2f}},
                                  {{0.7f, -11.2f, 8.8f}, {0.9f, -13.0f, 9.0f}},
                                  {{1.1f, -11.3f, 8.6f}, {1.5f, -12.7f, 8.7f}}}),
          .thickness = 0.25f}},
        {"03130020",
         Braincase,
         {.course = Aponeurosis, .thickness = 0.09f, .acrossPieces = 16, .alongPieces = 24}},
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
         {0.01f, 0.26f}},
        {"03130030", // procerus
         FaceBed,
         {.course = Through(Lines{{{-0.5f, -3.7f, 9.1f}, {-0.4f, -2.8f, 8.7f}, {-0.75f, -0.9f, 8.9f}},
                                  {{0, -3.9f, 9.4f}, {0, -2.8f, 8.9f}, {0, -0.6f, 9.0f}},
                                  {{0.5f, -3.7f, 9.1f}, {0.4f, -2.8f, 8.7f}, {0.75f, -0.9f, 8.9f}}}),
          .thickness = 0.25f},
         false,
         {0.34f, 0.001f}},
        {"03120090", // nasalis
         FaceBed,
         {.course = Through(
              Lines{{{0.06f, -4.6f, 9.6f}, {0.8f, -5.0f, 9.0f}, {1.5f, -6.2f, 8.4f}, {1.5f, -7.5f, 8.4f}},
                    {{0.06f, -5.1f, 10}, {0.8f, -5.5f, 9.2f}, {1.4f, -6.5f, 8.7f}, {1.25f, -7.6f, 8.7f}},
                    {{0.06f, -5.7f, 10.4f}, {0.8f, -6.0f, 9.5f}, {1.3f, -6.8f, 9.0f}, {1.0f, -7.7f, 8.9f}}}),
          .thickness = 0.15f}},
        {"03120130", // levator anguli oris
         FaceBed,
         {.course = Through(Lines{{{2.2f, -6.7f, 8.2f}, {2.5f, -8.2f, 8.6f}, {2.7f, -9.5f, 8.4f}},
                                  {{3.1f, -6.8f, 7.7f}, {3.1f, -8.2f, 8.1f}, {3.0f, -9.5f, 8.2f}}}),
          .thickness = 0.14f}},
        {"03120150", // depressor labii inferioris
         FaceBed,
         {.course = Through(Lines{{{1.2f, -12.8f, 8.8f}, {0.9f, -11.5f, 9.0f}, {0.5f, -10.15f, 9.5f}},
                                  {{2.7f, -12.7f, 7.4f}, {2.2f, -11.4f, 8.2f}, {1.7f, -10.15f, 9.1f}}}),
          .thickness = 0.13f}},
        {"03130010", // orbicularis oris
         FaceBed,
         {.course = RingAround({0, -9.62f, 9.6f}, {2.35f, 0.03f}, {3.25f, 1.85f}, {0, 0.18f}, {0, -0.16f}),
          .thickness = 0.15f,
          .isRing = true,
          .edge = 2,
          .thickest = 0.3f,
          .alongPieces = 48},
         true},
        {"03120040", // orbicularis oculi
         FaceBed,
         {.course = RingAround({3.15f, -3.72f, 8.7f}, {1.42f, 0.46f}, {2.75f, 2.75f}, {0.3f, -0.02f},
                               {-0.35f, -0.06f}),
          .thickness = 0.15f,
          .isRing = true,
          .edge = 3,
          .thickest = 0.4f,
          .acrossPieces = 12,
          .alongPieces = 40},
         true},
        {"03120080", // levator labii superioris
         FaceBed,
         {.course = Through(Lines{{{2.0f, -5.7f, 8.3f}, {1.75f, -7.2f, 8.7f}, {1.4f, -8.9f, 9.5f}},
                                  {{3.4f, -6.0f, 7.8f}, {2.8f, -7.4f, 8.4f}, {2.2f, -9.0f, 9.1f}}}),
          .thickness = 0.13f}},
        {"03120120", // levator labii superioris alaeque nasi
         FaceBed,
         {.course = Through(
              Lines{{{1.0f, -3.1f, 8.7f}, {1.15f, -5.0f, 8.8f}, {1.35f, -7.0f, 9.2f}, {1.0f, -8.8f, 9.7f}},
                    {{1.35f, -3.1f, 8.4f}, {1.65f, -5.0f, 8.4f}, {1.95f, -7.0f, 8.8f}, {1.6f, -8.9f, 9.4f}}}),
          .thickness = 0.12f}},
        {"03120070", // zygomaticus minor and major
         FaceBed,
         {.course = Through(Lines{{{3.6f, -6.0f, 7.6f}, {2.85f, -7.5f, 8.4f}, {2.0f, -8.9f, 9.2f}},
                                  {{4.5f, -6.1f, 7.2f}, {3.6f, -7.8f, 8.0f}, {2.35f, -9.2f, 8.95f}}}),
          .thickness = 0.13f}},
        {"03120070",
         FaceBed,
         {.course = Through(Lines{{{4.75f, -6.0f, 7.0f}, {3.9f, -7.8f, 7.7f}, {2.5f, -9.4f, 8.9f}},
                                  {{5.8f, -5.9f, 6.0f}, {4.95f, -8.1f, 6.8f}, {2.75f, -9.95f, 8.6f}}}),
          .thickness = 0.15f}},
        {"03120140", // risorius
         FaceBed,
         {.course = Through(Lines{{{6.6f, -7.5f, 2.6f}, {5.6f, -8.6f, 5.4f}, {2.8f, -9.55f, 8.6f}},
                                  {{6.6f, -8.5f, 2.3f}, {5.6f, -9.2f, 5.3f}, {2.8f, -9.75f, 8.6f}},
                                  {{6.4f, -9.6f, 2.5f}, {5.4f, -9.9f, 5.2f}, {2.8f, -9.95f, 8.5f}}}),
          .thickness = 0.12f,
          .edge = 3},
         false,
         {0.30f, 0.001f}}, // from the fascia before the ear
        {"03120190",       // depressor anguli oris
         FaceBed,
         {.course = Through(Lines{{{1.9f, -13.0f, 8.2f}, {2.4f, -11.3f, 8.5f}, {2.45f, -9.7f, 8.8f}},
                                  {{3.8f, -12.5f, 5.9f}, {3.5f, -11.1f, 7.4f}, {2.85f, -9.65f, 8.5f}}}),
          .thickness = 0.14f}},
    };
    return muscles;
}

} // namespace

Parts MakeFaceMuscles() {
    Parts parts;
    std::vector<Sheet> below;
    for (const FaceMuscle& muscle : FaceMuscles()) {
        const auto bed = [&](vec3 p) {
            const vec3 left = OnLeft(p);
            float nearest = muscle.bed(p);
            for (const Sheet& sheet : muscle.isAlone ? std::span<const Sheet>() : below)
                nearest = Join(nearest, sheet.NearestTo(left, 0.5f + max(nearest, 0.0f)).distance, 0.15f);
            return nearest;
        };
        MuscleSheet sheet = muscle.sheet;
        sheet.ends = sheet.thickness >= 0.25f ? 2.5f : 4; // thinner ones would sink in
        LaidMuscle laid = LayOn(bed, sheet);
        if (!muscle.isAlone)
            below.push_back(std::move(laid.room));
        laid.mesh = laid.mesh.Transformed(glm::translate(mat4(1), HeadAt));
        Parallel(int(laid.mesh.points.size()), [&](int i) {
            vec3& point = laid.mesh.points[std::size_t(i)];
            const vec3 eye = glm::abs(OnLeft(point - HeadAt) - EyeAt);
            if (eye.x > 2 || eye.y > 1.3f) // the lids are open
                point = MovedBelowSkin(point, 0.04f);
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
