#include "authoring/drawing/body/Band.h"

#include "authoring/drawing/body/Tendons.h"

#include <span>

namespace Drawing {

namespace {

constexpr float Sunk = 0.07f; // so far its ends reach into the bones

/// From 0 at both ends to 1 where it is this far from them, which is no more than a share of its length.
float FromEnds(const Band& band, float along, float distance, float mostOfLength) {
    const float length = glm::distance(band.course(0.5f, 0), band.course(0.5f, 1));
    return Saturate(min(along, 1 - along) / min(distance / length, mostOfLength));
}

/// 1 at both ends, 0 where it runs as it is told.
float AtEnds(const Band& band, float along) {
    const float away = 1 - FromEnds(band, along, 3, 0.3f);
    return away * away;
}

/// From 0 at both ends to 1 where it has its whole thickness.
float Begun(const Band& band, float along) {
    return FromEnds(band, along, max(1.2f, 5 * band.thickness), 0.25f);
}

/// Over the edges it goes on straight ahead.
vec3 Beyond(const Band& band, float across, float along) {
    constexpr float Step = 0.1f;
    const float edge = Saturate(across), beyond = across - edge;
    const vec3 place = band.course(edge, along);
    if (beyond == 0)
        return place;
    const float inside = beyond < 0 ? edge + Step : edge - Step;
    return place + (place - band.course(inside, along)) * std::abs(beyond) / Step;
}

/// In rows across the fibres, which lie closer to each other near the bones.
struct Rows {
    int count, columns;
    std::vector<float> along, across; // the latter of each point
    std::vector<vec3> points{};

    vec3& At(int row, int column) { return points[std::size_t(row * columns + column)]; }
    const vec3& At(int row, int column) const { return points[std::size_t(row * columns + column)]; }
    float Across(int row, int column) const { return across[std::size_t(row * columns + column)]; }

    vec3 WayAlong(int row, int column) const {
        return At(min(row + 1, count - 1), column) - At(max(row - 1, 0), column);
    }
    vec3 Normal(int row, int column) const {
        const vec3 aside = At(row, min(column + 1, columns - 1)) - At(row, max(column - 1, 0));
        return normalize(cross(aside, WayAlong(row, column)));
    }
};

/// The edge is a half circle: at these angles lie its points.
constexpr float EdgeAngles[] = {0, 0.65f, 1.57f};
constexpr int EdgePoints = int(std::size(EdgeAngles));

/// From 0 at the very edge to 1.
float RoundnessOf(int column, int columns) {
    const int place = min(column, columns - 1 - column);
    return place < EdgePoints ? std::sin(EdgeAngles[place]) : 1.0f;
}

/// Which share of its length the fibres at an edge end before those in the middle, so that its corners are
/// round.
float ShorterAt(float across, float width, float length) {
    const float radius = 0.5f * width, fromMiddle = std::abs(across - 0.5f) * width;
    return min((radius - std::sqrt(max(radius * radius - fromMiddle * fromMiddle, 0.0f))) / length, 0.2f);
}

Rows Spread(const Band& band) {
    const float length = glm::distance(band.course(0.5f, 0), band.course(0.5f, 1));
    Rows rows{band.alongPieces + 1, 2 * EdgePoints + band.acrossPieces - 1, {}, {}};
    for (int row = 0; row < rows.count; ++row) {
        const float along = 0.5f - 0.5f * std::cos(Pi * float(row) / float(band.alongPieces));
        rows.along.push_back(along);
        const float wider = 1 + band.spread * AtEnds(band, along);
        float width = 0;
        for (int i = 0; i < 8; ++i)
            width +=
                wider * glm::distance(band.course(float(i) / 8, along), band.course(float(i + 1) / 8, along));
        const float edge = min(0.5f * band.thickness / width, 0.4f);
        for (int column = 0; column < rows.columns; ++column) {
            const int fromEdge = min(column, rows.columns - 1 - column);
            float share = edge + (1 - 2 * edge) * float(column - EdgePoints + 1) / float(band.acrossPieces);
            if (fromEdge < EdgePoints)
                share = edge * (1 - std::cos(EdgeAngles[fromEdge]));
            if (fromEdge < EdgePoints && column > fromEdge)
                share = 1 - share;
            rows.across.push_back(share);
            const float shorter = band.spread > 0 ? ShorterAt(share, width, length) : 0;
            rows.points.push_back(
                Beyond(band, 0.5f + (share - 0.5f) * wider, mix(shorter, 1 - shorter, along)));
        }
    }
    return rows;
}

/// How much it lies along the bone where it ends, from 0 to 1.
float LiesOn(const Band& band, const Rows& rows, int row) {
    const int inner = row == 0 ? 1 : row - 1, middle = rows.columns / 2;
    const vec3 way = normalize(rows.At(inner, middle) - rows.At(row, middle));
    return smoothstep(0.9f, 0.4f, std::abs(dot(way, SlopeOf(band.bones, rows.At(row, middle)))));
}

/// So that neighbouring fibres move side by side, also where a bone's edge is near.
void Smooth(std::span<vec3> ways, int times) {
    for (int time = 0; time < times; ++time) {
        const std::vector<vec3> before(ways.begin(), ways.end());
        for (std::size_t i = 0; i < ways.size(); ++i)
            ways[i] = (before[i > 0 ? i - 1 : i] + before[i] + before[min(i + 1, ways.size() - 1)]) / 3.0f;
    }
}

void HoldOn(const Band& band, Rows& rows) {
    for (const int end : {0, rows.count - 1}) {
        const auto toBones = [&](int column) {
            return Onto(band.bones, rows.At(end, column), -Sunk) - rows.At(end, column);
        };
        const auto move = [&](const std::vector<vec3>& ways, float closeness) {
            for (int row = 0; row < rows.count; ++row) {
                const float along = rows.along[std::size_t(row)];
                for (int column = 0; column < rows.columns && (along < 0.5f) == (end == 0); ++column)
                    rows.At(row, column) +=
                        ways[std::size_t(column)] * std::pow(AtEnds(band, along), closeness);
            }
        };
        std::vector<vec3> ways;
        for (int column = 0; column < rows.columns; ++column)
            ways.push_back(toBones(column));
        Smooth(ways, 6);
        move(ways, 1);
        for (int column = 0; column < rows.columns; ++column) // its very end holds on all over
            ways[std::size_t(column)] = toBones(column);
        move(ways, 4);
    }
}

/// What it lies on: near its ends that's the bones alone.
Shape BedAt(const Band& band, float along) {
    if (!band.bed)
        return band.bones;
    const float share = smoothstep(0.0f, 0.25f, min(along, 1 - along));
    return [&band, share](vec3 p) { return mix(band.bones(p), band.bed(p), share); };
}

/// Where a place on its lower face comes to lie.
vec3 Deep(const Band& band, vec3 p) {
    const Shape& below = band.bed ? band.bed : band.bones;
    const float height = below(p) + Sunk;
    return height > 0 ? p - SlopeOf(below, p) * (height * smoothstep(band.deep, 0.7f * band.deep, height))
                      : p;
}

/// It runs over what is below, without the small bumps of that.
void LieOn(const Band& band, Rows& rows) {
    constexpr int Times = 5;
    const Rows straight = rows;
    for (int time = 0; time < Times; ++time) {
        const Rows before = rows;
        for (int row = 1; row + 1 < rows.count; ++row) {
            const float along = rows.along[std::size_t(row)];
            const Shape bed = BedAt(band, along);
            const float height =
                mix(-Sunk, 0.4f * band.thickness, smoothstep(0.0f, 0.7f, Begun(band, along)));
            std::vector<vec3> ways;
            for (int column = 0; column < rows.columns; ++column) {
                vec3 point = rows.At(row, column);
                if (time > 0)
                    point =
                        mix(point, (before.At(row - 1, column) + before.At(row + 1, column)) / 2.0f, 0.3f);
                if (bed(point) < height)
                    point = Onto(bed, point, height);
                ways.push_back(point - straight.At(row, column));
            }
            if (time + 1 < Times)
                Smooth(ways, 2);
            for (int column = 0; column < rows.columns; ++column)
                rows.At(row, column) = straight.At(row, column) + ways[std::size_t(column)];
        }
    }
}

} // namespace

Part MakeBand(std::string id, const Band& band) {
    Rows rows = Spread(band);
    HoldOn(band, rows);
    LieOn(band, rows);
    const float liesOn[] = {LiesOn(band, rows, 0), LiesOn(band, rows, rows.count - 1)};

    Part part{{}, Tissue::Ligament, std::move(id)};
    float widest = 0;
    for (int row = 0; row < rows.count; ++row)
        widest = max(widest, glm::distance(rows.At(row, 0), rows.At(row, rows.columns - 1)));
    const float fineness = clamp(6 / widest, 1.0f, 3.0f); // of its fibres, beside those of a muscle
    const vec3 edge = band.course(0, 0.5f), way = band.course(0.5f, 1) - band.course(0.5f, 0),
               width = band.course(1, 0.5f) - edge;
    const vec3 aside = normalize(width - way * (dot(width, way) / dot(way, way)));
    const auto add = [&](int row, int column, float side) {
        const float along = rows.along[std::size_t(row)], across = rows.Across(row, column);
        const float flat = liesOn[along < 0.5f ? 0 : 1], begun = Begun(band, along);
        const float full = mix(mix(1.2f, 0.1f, flat), 1.0f, smoothstep(0.0f, 0.9f, begun));
        const float half = 0.5f * band.thickness * full * RoundnessOf(column, rows.columns) *
                           (band.fullness ? band.fullness(across, along) : 1);
        vec3 point = rows.At(row, column) + rows.Normal(row, column) * (side * half);
        if (row == 0 || row + 1 == rows.count) // straight down, as another bone may be near
            point -= SlopeOf(band.bones, rows.At(row, column)) *
                     clamp(band.bones(point) + Sunk, 0.0f, band.thickness);
        else if (band.deep > 0 && dot(point - rows.At(row, column), SlopeOf(band.bones, point)) < 0)
            point = Deep(band, point);
        part.mesh.points.push_back(point);
        part.fibres.push_back(fineness * (band.isEven ? dot(point - edge, aside) : widest * across));
        part.paint.push_back(vec4(vec3(FibreColor), mix(0.2f, 0.75f, smoothstep(0.1f, 0.7f, begun))));
    };
    for (int row = 0; row < rows.count; ++row) {
        for (int column = 0; column < rows.columns; ++column)
            add(row, column, 1);
        for (int column = rows.columns - 2; column > 0; --column)
            add(row, column, -1);
    }
    part.mesh.CloseRings(uint32_t(2 * rows.columns - 2));
    return part;
}

} // namespace Drawing
