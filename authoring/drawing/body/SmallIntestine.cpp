#include "authoring/drawing/body/SmallIntestine.h"

#include "authoring/drawing/body/Belly.h"
#include "authoring/drawing/body/Colon.h"
#include "authoring/drawing/body/Kidneys.h"
#include "authoring/drawing/body/Liver.h"
#include "authoring/drawing/body/Pancreas.h"
#include "authoring/drawing/body/Stomach.h"
#include "authoring/drawing/shapes/Hose.h"
#include "authoring/drawing/shapes/Noise.h"
#include "authoring/drawing/shapes/Sampled.h"

namespace Drawing {

namespace {

constexpr int Beads = 150;
constexpr float FullLength = 0.95f; // from bead to bead
constexpr uint32_t Seed = 4;        // every number gives other loops; these leave few gaps
constexpr int EndOfJejunum = Beads * 2 / 5;

float RadiusOf(int bead) { return mix(1.14f, 0.98f, smoothstep(0.2f, 0.8f, float(bead) / Beads)); }

/// Negative where the loops have room.
float Taken(vec3 p) {
    static const Sampled taken(
        [](vec3 at) {
            const float bowel = min(ColonSurface(at), DuodenumSurface(at));
            const float above = min(min(StomachSurface(at), PancreasSurface(at)), KidneySurface(at));
            static const Curve vessels{
                {{0.2f, 104, 2.2f, 0.9f}, {3.9f, 98.8f, 1.8f, 1.1f}, {5.2f, 96, 3.0f, 1.1f}}};
            static const Curve rootOfMesentery{
                {{-0.4f, 104.2f, 4.9f, 0.8f}, {-2.3f, 101.7f, 4.5f, 0.7f}, {-4, 100.2f, 4.3f, 0.5f}}};
            // Bladder, uterus and what hangs beside them.
            const float pelvis = Ellipsoid(at - vec3(0, 89, 0.5f), {6.8f, 7.6f, 6.8f});
            // Before the muscles of the back, and between the hip bones.
            const float low = smoothstep(100.0f, 95.5f, at.y);
            const float behind = max(1.2f - at.z, std::abs(at.x) - mix(11.0f, 4.6f, low));
            const float aboveColon = (at.y - 109.0f + 1.5f * (at.z - 3)) * 0.55f; // which hangs before them
            return max(max(BellyRoom(at), max(behind, aboveColon)),
                       -min(min(bowel, GallbladderSurface(at)),
                            min(above, min(pelvis, min(Around(OnLeft(at), vessels, 6),
                                                       Around(at, rootOfMesentery, 6))))));
        },
        {{-12, 90, -5}, {12, 112, 10}}, 0.4f);
    return taken.Distance(p);
}

/// The gut as a chain that grows: as it finds no more room in length, it lays itself into loops.
class Chain {
public:
    Chain() {
        const Curve first{{vec4(EndOfDuodenum, 0),
                           {4.6f, 106.0f, 3.0f, 0},
                           {3.0f, 102.6f, 4.6f, 0},
                           {-1.0f, 100.8f, 4.8f, 0},
                           vec4(IleumMouth, 0)}};
        for (int i = 0; i < Beads; ++i)
            _at[i] = vec3(first.At(float(i) / (Beads - 1)));
        _spacing = 0.08f;
    }

    Curve Grown() {
        constexpr int Growing = 2600, Settling = 900;
        for (int step = 0; step < Growing + Settling; ++step) {
            _spacing = mix(0.08f, FullLength, Saturate(float(step) / Growing));
            Stir(step < Growing ? 0.03f : 0.0f, step);
            KeepApart();
            for (int i = 0; i < 6; ++i)
                KeepTogether();
            KeepInside();
        }
        Soften();
        Curve course;
        for (int i = 0; i < Beads; ++i)
            course.points.push_back(vec4(_at[i], RoomAt(i)));
        // The gut goes on as wide as it comes, and narrows softly.
        constexpr float Widening = 7;
        for (int i = 0; i < int(Widening); ++i)
            course.points[i].w =
                mix(EndRadiusOfDuodenum, course.points[i].w, smoothstep(0.0f, Widening, float(i)));
        for (int pass = 0; pass < 2; ++pass) {
            const std::vector<vec4> points = course.points;
            for (std::size_t i = 1; i + 1 < points.size(); ++i)
                course.points[i].w = (points[i - 1].w + 2 * points[i].w + points[i + 1].w) / 4;
        }
        return course;
    }

private:
    /// Where loops still press on each other or on their neighbours, they are narrower.
    float RoomAt(int bead) const {
        constexpr int Neighbours = 3; // a bend is no narrower than the gut
        constexpr float Widest = 1.3f;
        float room = min(Widest * RadiusOf(bead), -0.02f - Taken(_at[bead]));
        for (int other = 0; other < Beads; ++other) {
            if (std::abs(other - bead) >= Neighbours)
                room = min(room, length(_at[other] - _at[bead]) / 2);
        }
        return max(room, 0.6f * RadiusOf(bead));
    }

    /// Rounds the corners that neighbours have pressed into the loops. Each second pass widens what the one
    /// before has drawn together, so that the loops go on filling their room.
    void Soften() {
        constexpr int Passes = 8;
        for (int pass = 0; pass < Passes; ++pass) {
            const float strength = pass % 2 == 0 ? 0.5f : -0.52f;
            const std::vector<vec3> at(_at, _at + Beads);
            for (int i = 3; i + 1 < Beads; ++i)
                _at[i] += strength * ((at[i - 1] + at[i + 1]) / 2.0f - at[i]);
        }
    }

    void Stir(float strength, int step) {
        for (int i = 0; i < Beads; ++i) {
            const int wave = i / 6, time = step / 40;
            _at[i] +=
                (vec3(Random(wave, time, 1, Seed), Random(wave, time, 2, Seed), Random(wave, time, 3, Seed)) -
                 0.5f) *
                strength;
        }
    }

    void KeepApart() {
        const int neighbours = int(3.4f / _spacing);
        for (int i = 0; i < Beads; ++i) {
            for (int k = i + neighbours; k < Beads; ++k) {
                const vec3 way = _at[k] - _at[i];
                const float least = RadiusOf(i) + RadiusOf(k) + 0.06f, square = dot(way, way);
                if (square >= least * least || square < 1e-6f)
                    continue;
                const float away = std::sqrt(square);
                const vec3 push = way * (0.4f * (least - away) / away);
                _at[i] -= push;
                _at[k] += push;
            }
        }
    }

    /// The right length from bead to bead, and no sharper bend than the gut can make.
    void KeepTogether() {
        const auto hold = [&](int i, int k, float goal, float strength) {
            const vec3 way = _at[k] - _at[i];
            const float away = max(length(way), 1e-4f);
            const vec3 pull = way * (strength * (away - goal) / away);
            _at[i] += pull;
            _at[k] -= pull;
        };
        for (int i = 0; i + 1 < Beads; ++i)
            hold(i, i + 1, _spacing, 0.5f);
        const int reach = max(int(2.6f / _spacing), 2);
        for (int i = 0; i + reach < Beads; ++i) {
            if (length(_at[i + reach] - _at[i]) < 2.1f)
                hold(i, i + reach, 2.1f, 0.2f);
        }
        for (int i = 0; i < 4; ++i) // goes on straight
            _at[i] = EndOfDuodenum + DirectionOfDuodenum() * (_spacing * float(i));
        _at[Beads - 1] = IleumMouth;
    }

    void KeepInside() {
        for (int i = 1; i + 1 < Beads; ++i) {
            const int fromEnd = min(i, Beads - 1 - i);
            const float taken = Taken(_at[i]) + (RadiusOf(i) + 0.08f) * Saturate(float(fromEnd) * 0.3f);
            if (taken > 0)
                _at[i] -= SlopeOf(Taken, _at[i]) * min(taken, 0.5f);
        }
    }

    vec3 _at[Beads];
    float _spacing = 0;
};

/// From one bead to another, so that the next piece goes on without a step.
Part Piece(const Curve& course, int from, int to, const char* id) {
    const auto partAt = [](int bead) { return float(bead) / (Beads - 1); };
    return {MakeHose({.path = course,
                      .wall = 0.2f,
                      .rings = 2 * (to - from),
                      .around = 14,
                      .from = partAt(from),
                      .to = partAt(to)}),
            Tissue::Organ, id};
}

} // namespace

Parts MakeSmallIntestine() {
    const Curve course = Chain().Grown();
    return {Piece(course, 0, EndOfJejunum, "11431020"), Piece(course, EndOfJejunum, Beads - 1, "11431030")};
}

} // namespace Drawing
