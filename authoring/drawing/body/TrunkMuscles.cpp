#include "authoring/drawing/body/TrunkMuscles.h"

#include "authoring/drawing/body/ChestWall.h"
#include "authoring/drawing/body/Skin.h"
#include "authoring/drawing/shapes/Leaf.h"

namespace Drawing {

namespace {

vec3 Outwards(float angle) { return {std::sin(glm::radians(angle)), 0, std::cos(glm::radians(angle))}; }

/// From the middle of the trunk to its skin. Angles run from the front over the left side to the back.
float ToSkin(float height, float angle) {
    float inside = 0, outside = 24;
    for (int i = 0; i < 14; ++i) {
        const float middle = (inside + outside) / 2;
        const vec3 p = vec3(0, height, 0) + Outwards(angle) * middle;
        (max(FigureWithoutArms(p, Sex::Male), FigureWithoutArms(p, Sex::Female)) < 0 ? inside : outside) =
            middle;
    }
    return inside;
}

vec3 InTrunk(float height, float angle, float depth) {
    return vec3(0, height, 0) + Outwards(angle) * (ToSkin(height, angle) - depth);
}

struct Spot {
    float height, angle, depth, halfThickness; // below the trunk's skin
};

/// Follows the trunk's skin between the spots.
Sheet Wrapped(const std::vector<std::vector<Spot>>& lines) {
    constexpr int Columns = 15;
    const int rowCount = max(12, 2 * int(lines.size()) - 2);
    std::vector<Curve> rows;
    for (int row = 0; row <= rowCount; ++row) {
        rows.emplace_back();
        for (int column = 0; column <= Columns; ++column) {
            Curve across;
            for (const std::vector<Spot>& line : lines) {
                Curve along;
                for (const Spot& spot : line)
                    along.points.push_back({spot.height, spot.angle, spot.depth, spot.halfThickness});
                across.points.push_back(along.At(float(column) / Columns));
            }
            const vec4 spot = across.At(float(row) / float(rowCount));
            rows.back().points.push_back(vec4(InTrunk(spot.x, spot.y, spot.z), max(spot.w, 0.15f)));
        }
    }
    return Sheet(rows, rowCount, Columns);
}

/// A flat muscle; each line follows its fibres.
struct FlatMuscle {
    const char* id;
    std::vector<std::vector<Spot>> lines;
};

const FlatMuscle FlatMuscles[] = {
    {"03420030", // internal oblique
     {{{121.0f, 34, 1.9f, 0.25f},
       {112.0f, 34, 1.9f, 0.25f},
       {102.0f, 28, 1.9f, 0.25f},
       {93.5f, 18, 1.9f, 0.2f}},
      {{116.5f, 58, 2.0f, 0.25f},
       {111.0f, 58, 2.0f, 0.3f},
       {104.5f, 54, 2.0f, 0.3f},
       {97.0f, 44, 2.0f, 0.2f}},
      {{114.5f, 86, 2.0f, 0.25f},
       {111.0f, 86, 2.0f, 0.3f},
       {107.0f, 84, 2.0f, 0.3f},
       {103.0f, 80, 2.0f, 0.25f}},
      {{113.5f, 122, 2.1f, 0.25f},
       {111.0f, 122, 2.1f, 0.3f},
       {108.0f, 120, 2.1f, 0.3f},
       {105.0f, 116, 2.1f, 0.25f}}}},
    {"03420040", // transversus abdominis
     {{{122.0f, 24, 2.7f, 0.22f},
       {113.0f, 30, 2.7f, 0.22f},
       {103.0f, 26, 2.7f, 0.22f},
       {94.0f, 16, 2.7f, 0.22f}},
      {{116.0f, 52, 2.7f, 0.22f},
       {111.0f, 56, 2.7f, 0.25f},
       {104.0f, 52, 2.7f, 0.25f},
       {97.0f, 42, 2.7f, 0.22f}},
      {{114.0f, 86, 2.7f, 0.22f},
       {111.0f, 88, 2.7f, 0.25f},
       {107.0f, 86, 2.7f, 0.25f},
       {103.0f, 80, 2.7f, 0.22f}},
      {{113.5f, 130, 2.9f, 0.22f},
       {111.0f, 130, 2.9f, 0.22f},
       {108.0f, 130, 2.9f, 0.22f},
       {105.0f, 126, 2.9f, 0.22f}}}},
};

struct DeepMuscle {
    const char* id;
    std::vector<std::vector<Section>> strands;
    float lead = 0; // as of `Muscle`
};

const DeepMuscle DeepMuscles[] = {
    {"03320070", // subclavius
     {{{{4.4f, 142.4f, 5.8f}, {0, 0, 1}, 0.4f, 0.3f},
       {{9.0f, 143.2f, 5.0f}, {0, 0, 1}, 0.6f, 0.5f},
       {{14.0f, 144.2f, 1.8f}, {0, 0, 1}, 0.4f, 0.3f}}}},
    {"03420050", // quadratus lumborum
     {{{{5.4f, 117.6f, -6.6f}, {0.2f, 0, -1}, 1.4f, 0.5f},
       {{7.2f, 111.0f, -6.0f}, {0.3f, 0, -1}, 2.0f, 0.7f},
       {{9.0f, 105.0f, -6.4f}, {0.3f, 0, -1}, 2.4f, 0.6f}}}},
};

/// Along the inguinal ligament and the crest of the hip bone: angles and heights.
const Curve LowerEdge{{{13, 90.2f, 0, 0},
                       {30, 91.8f, 0, 0},
                       {48, 94.3f, 0, 0},
                       {64, 98.6f, 0, 0},
                       {82, 103.4f, 0, 0},
                       {99, 105.2f, 0, 0},
                       {116, 104.8f, 0, 0}}};

/// Its teeth reach in between those of the serratus.
Muscle ExternalOblique() {
    std::vector<std::vector<Spot>> lines;
    constexpr int Lines = 17;
    for (int i = 0; i < Lines; ++i) {
        const float t = float(i) / (Lines - 1), tooth = i % 2 ? 1.6f : -1.4f, belly = std::sin(t * Pi);
        const float top = mix(126.5f, 115.0f, t * t) + (t > 0.15f ? tooth : 0);
        const vec4 edge = LowerEdge.At(t);
        const float depth = 1.1f + 0.5f * smoothstep(0.75f, 1.0f, t); // behind, others lie over it
        lines.push_back({{top, mix(31.0f, 126.0f, t), depth, 0.25f},
                         {mix(118.0f, 112.5f, t), mix(33.0f, 125.0f, t), depth, 0.25f + 0.12f * belly},
                         {mix(108.0f, 109.0f, t), mix(32.0f, 122.0f, t), depth, 0.25f + 0.12f * belly},
                         {mix(98.0f, 107.0f, t), mix(24.0f, 119.0f, t), depth, 0.25f + 0.1f * belly},
                         {edge.y, edge.x, depth + 0.1f, 0.2f}});
    }
    return {
        .id = "03420020", .sheets = {Wrapped(lines)}, .spread = 0.15f, .lead = 0.2f, .bones = &ChestWall()};
}

/// The rectus from above, with the bands across that divide it.
constexpr struct {
    float height, halfThickness;
} RectusLevels[] = {{127.5f, 0.25f}, {125, 0.55f},   {122.6f, 0.55f}, {121.2f, 0.2f},
                    {119.8f, 0.6f},  {117, 0.7f},    {114.8f, 0.6f},  {113.6f, 0.2f},
                    {112.2f, 0.6f},  {109.6f, 0.7f}, {107.2f, 0.6f},  {106, 0.2f},
                    {104.4f, 0.6f},  {100, 0.7f},    {95, 0.6f},      {90.5f, 0.3f}};

float HalfRectus(float height) { return mix(1.6f, 6.0f, smoothstep(88.0f, 106.0f, height)); }

/// Between the linea alba and the outer edge.
Muscle RectusAbdominis() {
    std::vector<Curve> lines(4);
    for (const auto& [height, halfThickness] : RectusLevels) {
        for (int i = 0; i < 4; ++i) {
            const float across = mix(0.7f, HalfRectus(height), float(i) / 3);
            const float angle = glm::degrees(std::atan(across / 10.5f));
            const float thickness = i % 3 ? halfThickness : halfThickness * 0.6f;
            lines[std::size_t(i)].points.push_back(vec4(InTrunk(height, angle, 1.3f), thickness));
        }
    }
    return {.id = "03420010", .sheets = {Sheet(lines, 8, 60)}, .spread = 0.1f, .cover = 0.82f};
}

Muscle LineaAlba() {
    std::vector<Section> sections;
    for (const float height : {126.0f, 118.0f, 110.0f, 102.0f, 95.0f, 90.0f})
        sections.push_back({InTrunk(height, 0, 1.25f), Outwards(0),
                            mix(0.45f, 0.8f, smoothstep(95.0f, 115.0f, height)), 0.2f});
    return {.id = "03430010", .strands = {Strand(sections)}, .spread = 0.1f};
}

/// A small triangle before the rectus, just above the pubis.
Muscle Pyramidalis() {
    std::vector<Section> sections;
    constexpr struct {
        float height, angle, halfWidth;
    } Places[] = {{90.2f, 6.5f, 0.95f}, {92.5f, 5.2f, 0.75f}, {95.0f, 4.0f, 0.45f}, {97.5f, 3.0f, 0.15f}};
    for (const auto& [height, angle, halfWidth] : Places)
        sections.push_back({InTrunk(height, angle, 1.0f), Outwards(angle), halfWidth, 0.22f});
    return {.id = "03420060", .strands = {Strand(sections)}, .spread = 0.1f, .lead = 0.6f};
}

/// The tendons of the muscles at the side, spread over the rectus, whose bands show through.
Mesh RectusSheath() {
    Curve relief;
    for (const auto& [height, halfThickness] : RectusLevels)
        relief.points.push_back({0, height, 0, halfThickness});
    const auto surface = [&](vec2 at) {
        const vec4 level = relief.At(at.y);
        const float across = mix(0.05f, HalfRectus(level.y) + 1.0f, at.x);
        const float depth = 0.56f + 0.12f * (0.7f - level.w) * std::sin(at.x * Pi);
        return InTrunk(level.y, glm::degrees(std::atan(across / 10.5f)), depth);
    };
    return Leaf(surface, 0.1f, 8, 45);
}

} // namespace

Parts MakeRectusSheath() {
    Parts parts;
    AppendPair(parts, {RectusSheath(), Tissue::Muscle, "03420070"});
    return parts;
}

std::vector<Muscle> MusclesOfTrunk() {
    std::vector<Muscle> muscles = {
        ExternalOblique(),
        RectusAbdominis(),
        Pyramidalis(),
        LineaAlba(),
    };
    for (const FlatMuscle& muscle : FlatMuscles) {
        muscles.push_back({.id = muscle.id,
                           .sheets = {Wrapped(muscle.lines)},
                           .spread = 0.1f,
                           .lead = 0.25f,
                           .bones = &ChestWall()});
    }
    for (const DeepMuscle& muscle : DeepMuscles) {
        muscles.push_back(
            {.id = muscle.id, .spread = 0.5f, .lead = muscle.lead, .bones = &ChestWallWithSerratus()});
        for (const std::vector<Section>& strand : muscle.strands)
            muscles.back().strands.push_back(BelowSkin(strand));
    }
    return muscles;
}

} // namespace Drawing
