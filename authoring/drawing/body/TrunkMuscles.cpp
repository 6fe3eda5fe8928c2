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
        (FigureWithoutArms(p, Sex::Male) < 0 ? inside : outside) = middle;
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

/// Near the skin from one spot to the next, and on to the arm.
Sheet Draped(const std::vector<std::vector<vec4>>& lines) {
    constexpr int Rows = 15, Columns = 21;
    std::vector<Curve> rows;
    for (int row = 0; row <= Rows; ++row) {
        rows.emplace_back();
        for (int column = 0; column <= Columns; ++column) {
            Curve across;
            for (const std::vector<vec4>& line : lines)
                across.points.push_back(Curve{line}.At(float(column) / Columns));
            const vec4 place = across.At(float(row) / Rows);
            const float depth = 0.7f + place.w;
            vec3 at(place);
            for (int i = 0; i < 3; ++i) {
                if (const float below = FigureWithoutArms(at, Sex::Male) + depth; below < 0)
                    at -= SlopeOf([](vec3 p) { return FigureWithoutArms(p, Sex::Male); }, at) * below;
                if (const float above = Skin(at, Sex::Male) + depth; above > 0)
                    at -= OutOfSkin(at) * above;
            }
            rows.back().points.push_back(vec4(at, place.w));
        }
    }
    return Sheet(rows, Rows, Columns);
}

vec4 In(float height, float angle, float depth, float halfThickness) {
    return vec4(InTrunk(height, angle, depth), halfThickness);
}

/// A flat muscle; each line follows its fibres.
struct FlatMuscle {
    const char* id;
    std::vector<std::vector<Spot>> lines;
};

const FlatMuscle FlatMuscles[] = {
    {"03320060", // rhomboids
     {{{146.0f, 176, 1.5f, 0.25f}, {145.0f, 165, 1.6f, 0.35f}, {142.6f, 152, 1.6f, 0.3f}},
      {{139.6f, 176, 1.6f, 0.25f}, {137.6f, 166, 1.6f, 0.35f}, {135.0f, 154, 1.6f, 0.3f}},
      {{134.4f, 176, 1.5f, 0.25f}, {131.6f, 166, 1.5f, 0.35f}, {128.4f, 156, 1.5f, 0.25f}}}},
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

/// These leave the trunk for shoulder and arm.
struct DrapedMuscle {
    const char* id;
    std::vector<std::vector<vec4>> lines;
};

std::vector<DrapedMuscle> DrapedMuscles() {
    return {
        {"03320010", // pectoralis major
         {{In(142.4f, 12, 1.0f, 0.25f),
           In(142.2f, 42, 1.2f, 0.5f),
           In(141.6f, 60, 1.3f, 0.7f),
           {18.6f, 138.0f, 3.2f, 0.6f},
           {21.0f, 132.0f, 0.0f, 0.4f}},
          {In(139.2f, 8, 1.0f, 0.3f),
           In(138.6f, 32, 1.2f, 0.65f),
           In(138.0f, 52, 1.6f, 0.7f),
           {18.2f, 136.8f, 3.0f, 0.7f},
           {20.9f, 133.6f, -0.1f, 0.4f}},
          {In(133.6f, 7, 1.0f, 0.3f),
           In(132.6f, 28, 1.5f, 0.7f),
           In(134.0f, 48, 1.7f, 0.75f),
           {17.6f, 135.4f, 2.6f, 0.7f},
           {20.7f, 135.0f, -0.1f, 0.4f}},
          {In(130.2f, 7, 1.0f, 0.25f),
           In(128.4f, 28, 1.2f, 0.5f),
           In(129.8f, 46, 1.2f, 0.65f),
           {16.8f, 133.6f, 2.0f, 0.6f},
           {20.5f, 136.4f, -0.1f, 0.4f}}}},
        {"03320030", // latissimus dorsi
         {{In(128.0f, 178, 1.1f, 0.25f),
           In(127.6f, 160, 1.2f, 0.4f),
           In(129.0f, 140, 1.2f, 0.7f),
           {16.0f, 133.4f, -6.8f, 0.7f},
           {19.2f, 135.2f, -3.0f, 0.4f},
           {20.0f, 136.0f, -0.4f, 0.3f}},
          {In(119.0f, 170, 1.1f, 0.25f),
           In(119.5f, 156, 1.1f, 0.4f),
           In(123.0f, 134, 1.2f, 0.7f),
           {16.8f, 130.6f, -6.0f, 0.7f},
           {18.9f, 133.8f, -3.0f, 0.4f},
           {20.0f, 135.0f, -0.4f, 0.3f}},
          {In(111.0f, 157, 1.1f, 0.25f),
           In(112.0f, 144, 1.1f, 0.35f),
           In(116.5f, 126, 1.1f, 0.6f),
           {17.0f, 127.6f, -4.8f, 0.6f},
           {18.6f, 132.2f, -3.0f, 0.4f},
           {20.0f, 134.0f, -0.4f, 0.3f}},
          {In(105.6f, 142, 1.1f, 0.25f),
           In(108.6f, 130, 1.1f, 0.3f),
           In(113.5f, 116, 1.1f, 0.4f),
           {16.8f, 124.6f, -3.4f, 0.4f},
           {18.2f, 130.4f, -2.8f, 0.35f},
           {20.0f, 133.2f, -0.4f, 0.3f}}}},
        {"03320050", // trapezius
         {{{0.5f, 157.4f, -4.6f, 0.25f},
           {2.4f, 156.0f, -5.2f, 0.4f},
           {4.6f, 152.6f, -4.2f, 0.5f},
           {8.6f, 148.2f, -3.2f, 0.6f},
           {13.6f, 146.8f, -0.6f, 0.35f}},
          {{0.5f, 153.0f, -6.0f, 0.25f},
           {3.4f, 150.4f, -6.6f, 0.5f},
           {7.6f, 148.4f, -6.0f, 0.6f},
           {12.4f, 147.2f, -5.2f, 0.5f},
           {17.2f, 147.0f, -3.4f, 0.3f}},
          {In(144.8f, 178, 0.8f, 0.25f),
           In(144.6f, 160, 0.9f, 0.5f),
           In(144.4f, 140, 1.0f, 0.6f),
           In(145.2f, 126, 0.9f, 0.4f),
           {16.8f, 146.2f, -6.0f, 0.3f}},
          {In(137.0f, 178, 0.7f, 0.2f), In(137.5f, 168, 0.8f, 0.4f), In(139.0f, 156, 0.9f, 0.5f),
           In(141.0f, 144, 0.9f, 0.4f), In(143.2f, 134, 0.8f, 0.3f)},
          {In(128.0f, 178, 0.7f, 0.2f), In(129.0f, 173, 0.8f, 0.35f), In(132.0f, 166, 0.8f, 0.4f),
           In(136.0f, 157, 0.8f, 0.35f), In(141.2f, 146, 0.8f, 0.25f)},
          {In(117.5f, 178, 0.7f, 0.2f), In(118.5f, 176, 0.7f, 0.25f), In(124.0f, 171, 0.7f, 0.3f),
           In(131.0f, 163, 0.7f, 0.3f), In(140.2f, 149, 0.7f, 0.2f)}}},
    };
}

struct DeepMuscle {
    const char* id;
    std::vector<std::vector<Section>> strands;
    float lead = 0; // as of `Muscle`
};

const DeepMuscle DeepMuscles[] = {
    {"03320020", // pectoralis minor
     {{{{8.0f, 129.6f, 11.0f}, {0.3f, 0, 1}, 2.2f, 0.35f},
       {{11.8f, 136.8f, 7.8f}, {0.6f, 0, 1}, 1.7f, 0.5f},
       {{14.8f, 142.6f, 1.0f}, {0.6f, 0, 1}, 0.5f, 0.35f}}},
     0.45f},
    {"03320070", // subclavius
     {{{{4.4f, 142.4f, 5.8f}, {0, 0, 1}, 0.4f, 0.3f},
       {{9.0f, 143.2f, 5.0f}, {0, 0, 1}, 0.6f, 0.5f},
       {{14.0f, 144.2f, 1.8f}, {0, 0, 1}, 0.4f, 0.3f}}}},
    {"03320080", // supraspinatus
     {{{{7.6f, 144.2f, -10.2f}, {0, 1, -0.4f}, 1.0f, 0.6f},
       {{12.6f, 145.0f, -7.4f}, {0, 1, -0.4f}, 1.2f, 0.9f},
       {{19.6f, 144.2f, -2.2f}, {0.3f, 1, 0}, 0.6f, 0.4f}}}},
    {"03320090", // infraspinatus
     {{{{7.1f, 135.6f, -12.1f}, {0, 0, -1}, 5.0f, 0.55f},
       {{13.0f, 138.4f, -10.6f}, {0.3f, 0, -1}, 3.2f, 1.1f},
       {{20.6f, 142.0f, -4.2f}, {0.8f, 0, -1}, 0.9f, 0.5f}}}},
    {"03320190", // teres minor
     {{{{11.6f, 132.8f, -10.6f}, {0.3f, 0, -1}, 0.9f, 0.5f},
       {{15.6f, 136.0f, -8.4f}, {0.5f, 0, -1}, 1.0f, 0.8f},
       {{20.6f, 139.6f, -4.0f}, {0.8f, 0, -1}, 0.6f, 0.4f}}}},
    {"03320110", // teres major
     {{{{10.8f, 129.0f, -11.0f}, {0.3f, 0, -1}, 1.5f, 0.7f},
       {{15.2f, 131.6f, -8.0f}, {0.5f, 0, -1}, 1.6f, 1.2f},
       {{19.6f, 134.2f, -1.4f}, {0, 0, -1}, 1.2f, 0.4f}}}},
    {"03320120", // subscapularis
     {{{{8.4f, 136.0f, -9.4f}, {-0.3f, 0, 1}, 4.2f, 0.5f},
       {{13.0f, 138.4f, -6.4f}, {-0.4f, 0, 1}, 3.0f, 0.9f},
       {{18.6f, 140.6f, -0.2f}, {0, 0, 1}, 0.8f, 0.4f}}}},
    {"03420050", // quadratus lumborum
     {{{{5.4f, 117.6f, -6.6f}, {0.2f, 0, -1}, 1.4f, 0.5f},
       {{7.2f, 111.0f, -6.0f}, {0.3f, 0, -1}, 2.0f, 0.7f},
       {{9.0f, 105.0f, -6.4f}, {0.3f, 0, -1}, 2.4f, 0.6f}}}},
};

/// Its teeth reach in between those of the serratus.
Muscle ExternalOblique() {
    std::vector<std::vector<Spot>> lines;
    constexpr int Lines = 17;
    for (int i = 0; i < Lines; ++i) {
        const float t = float(i) / (Lines - 1), tooth = i % 2 ? 1.6f : -1.4f, belly = std::sin(t * Pi);
        const float top = mix(126.5f, 115.0f, t * t) + (t > 0.15f ? tooth : 0);
        lines.push_back({{top, mix(31.0f, 114.0f, t), 1.1f, 0.25f},
                         {mix(118.0f, 112.5f, t), mix(33.0f, 113.0f, t), 1.1f, 0.25f + 0.12f * belly},
                         {mix(108.0f, 109.0f, t), mix(32.0f, 110.0f, t), 1.1f, 0.25f + 0.12f * belly},
                         {mix(98.0f, 107.0f, t), mix(24.0f, 107.0f, t), 1.1f, 0.25f + 0.1f * belly},
                         {mix(91.5f, 104.6f, std::pow(t, 0.7f)), mix(13.0f, 104.0f, t), 1.2f, 0.2f}});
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

/// The sheet of tendon over the lower back.
Muscle ThoracolumbarFascia() {
    return {
        .id = "03330020",
        .sheets = {Wrapped(
            {{{124, 180, 0.9f, 0.2f}, {114, 180, 1.0f, 0.2f}, {105, 180, 1.0f, 0.2f}, {96, 180, 1.0f, 0.2f}},
             {{123, 177, 0.9f, 0.2f}, {114, 168, 1.0f, 0.2f}, {105, 160, 1.0f, 0.2f}, {97, 170, 1.0f, 0.2f}},
             {{122, 174, 0.9f, 0.2f},
              {113, 158, 1.0f, 0.2f},
              {105.5f, 142, 1.0f, 0.2f},
              {99, 162, 1.0f, 0.2f}}})},
        .spread = 0.2f,
        .lead = 1.0f};
}

/// The tendons of the muscles at the side, spread over the rectus, whose bands show through.
Mesh RectusSheath() {
    Curve relief;
    for (const auto& [height, halfThickness] : RectusLevels)
        relief.points.push_back({0, height, 0, halfThickness});
    const auto surface = [&](vec2 at) {
        const vec4 level = relief.At(at.y);
        const float across = mix(0.05f, HalfRectus(level.y) + 1.0f, at.x);
        const float depth = 0.60f + 0.10f * at.x + 0.12f * (0.7f - level.w) * std::sin(at.x * Pi);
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
    std::vector<Muscle> muscles = {ExternalOblique(), RectusAbdominis(), Pyramidalis(), LineaAlba(),
                                   ThoracolumbarFascia()};
    for (const FlatMuscle& muscle : FlatMuscles) {
        muscles.push_back({.id = muscle.id,
                           .sheets = {Wrapped(muscle.lines)},
                           .spread = 0.1f,
                           .lead = 0.25f,
                           .bones = &ChestWall()});
    }
    for (const DrapedMuscle& muscle : DrapedMuscles())
        muscles.push_back({.id = muscle.id,
                           .sheets = {Draped(muscle.lines)},
                           .spread = 0.35f,
                           .lead = 0.6f,
                           .bones = &ChestWallWithSerratus()});
    for (const DeepMuscle& muscle : DeepMuscles) {
        muscles.push_back(
            {.id = muscle.id, .spread = 0.5f, .lead = muscle.lead, .bones = &ChestWallWithSerratus()});
        for (const std::vector<Section>& strand : muscle.strands)
            muscles.back().strands.push_back(BelowSkin(strand));
    }
    return muscles;
}

} // namespace Drawing
