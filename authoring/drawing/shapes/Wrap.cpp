/*
 * Makes a closed mesh by stretching a skin over the ends of spokes. Wrap finds how far each spoke
 * runs until it leaves the shape, smooths these lengths, thins them towards the ends if asked, and
 * sets one point on each spoke. Further rings round off both ends, and strips of triangles close
 * them. It needs at least two rings, all with the same even number of spokes.
 */
#include "authoring/drawing/shapes/Wrap.h"

#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

constexpr int EndRings = 4;      // of each rounded end
constexpr float Thinnest = 0.3f; // of what a spoke reaches, where others leave no room

/// How far from the spoke's beginning the surface lies.
float LengthTo(const Shape& shape, const Spoke& spoke, float reach) {
    const vec3 way = spoke.to - spoke.from;
    const float whole = length(way), least = Thinnest * whole;
    if (whole < 1e-5f)
        return 0;
    const vec3 out = way / whole;
    float along = 0, before = 0;
    for (int step = 0; step < 24 && along < whole + reach; ++step) {
        // The depth below the surface serves as the next step, so the steps shorten as the surface
        // comes near.
        const float inside = -shape(spoke.from + out * along);
        if (inside < 0.004f) {
            // Six halvings between the last place inside and the one outside shrink a gap of 0.64
            // to 0.01. A spoke that begins outside has both at 0 and ends up with `least`.
            for (int half = 0; half < 6 && inside < 0; ++half) { // it went too far: some shapes are steeper
                const float middle = (before + along) / 2;
                (shape(spoke.from + out * middle) < 0 ? before : along) = middle;
            }
            return max(along, least);
        }
        before = along;
        along += inside;
    }
    return clamp(along, least, whole + reach);
}

using Lengths = std::vector<std::vector<float>>;

/// More along the rows than from row to row.
void Smooth(Lengths& lengths, int times) {
    const int rings = int(lengths.size()), around = int(lengths.front().size());
    for (int time = 0; time < times; ++time) {
        // Reads from a copy, so that values already smoothed do not flow into their neighbours
        // within the same round.
        const Lengths before = lengths;
        for (int ring = 0; ring < rings; ++ring) {
            for (int i = 0; i < around; ++i) {
                const auto at = [&](int r, int place) {
                    return before[std::size_t(clamp(r, 0, rings - 1))]
                                 [std::size_t((place + around) % around)];
                };
                const float beside = (at(ring, i - 1) + at(ring, i + 1)) / 2,
                            along = (at(ring - 1, i) + at(ring + 1, i)) / 2;
                // The weights add up to 1, so even lengths stay as they are. Neighbours wrap
                // around the ring, while the first and last ring stand in for the ones missing
                // beyond them.
                lengths[std::size_t(ring)][std::size_t(i)] =
                    0.5f * at(ring, i) + 0.4f * along + 0.1f * beside;
            }
        }
    }
}

} // namespace

Mesh Wrap(const Shape& shape, const Spokes& spokes, float reach, int smoothing, vec2 taper) {
    const int rings = int(spokes.size()), around = int(spokes.front().size());
    Lengths lengths(spokes.size(), std::vector<float>(std::size_t(around)));
    Parallel(rings, [&](int ring) {
        for (std::size_t i = 0; i < std::size_t(around); ++i)
            lengths[std::size_t(ring)][i] = LengthTo(shape, spokes[std::size_t(ring)][i], reach);
    });
    Smooth(lengths, smoothing);
    for (int ring = 0; ring < rings && taper.x > 0; ++ring) {
        const float along = float(ring) / float(rings - 1);
        // Rises steeply at the beginning, which looks round, and fades gently at the end. With
        // taper.x = 0.2, a ring at 0.05 gets sqrt(0.25) = 0.5 before the far end's share. A
        // taper.x of 0 turns off both.
        const float fromEnd = std::sqrt(Saturate(along / taper.x)) * smoothstep(0.0f, taper.y, 1 - along);
        for (std::size_t i = 0; i < std::size_t(around); ++i) {
            const Spoke& spoke = spokes[std::size_t(ring)][i];
            float& here = lengths[std::size_t(ring)][i];
            here = mix(min(0.4f * here, length(spoke.to - spoke.from)), here, fromEnd);
        }
    }

    Mesh mesh;
    const auto middleOf = [&](int ring) {
        vec3 sum(0);
        for (const Spoke& spoke : spokes[std::size_t(ring)])
            sum += spoke.from / float(around);
        return sum;
    };
    for (int ring = -EndRings; ring < rings + EndRings; ++ring) {
        // Rings before the first and after the last reuse the spokes of that end; the neighbouring
        // ring tells which way is out.
        const int place = clamp(ring, 0, rings - 1), inwards = place == 0 ? 1 : -1;
        const float beyond = float(std::abs(ring - place)) / EndRings;
        const vec3 outwards = normalize(middleOf(place) - middleOf(place + inwards));
        const std::vector<float>& here = lengths[std::size_t(place)];
        const float thinnest = beyond > 0 ? *std::ranges::min_element(here) : 0;
        for (std::size_t i = 0; i < std::size_t(around); ++i) {
            const auto& [from, to] = spokes[std::size_t(place)][i];
            const vec3 way = to - from;
            const vec3 out = way / max(length(way), 1e-5f);
            // A quarter circle: halfway out the ring keeps 0.87 of its lengths. The last keeps
            // 0.14 instead of shrinking to nothing, and the strips below close what is left.
            // Ordinary rings have `beyond` = 0 and stay unchanged.
            mesh.points.push_back(from + out * here[i] * std::sqrt(max(1 - beyond * beyond, 0.02f)) +
                                  outwards * thinnest * beyond);
        }
    }
    const std::uint32_t row = std::uint32_t(around), last = std::uint32_t(mesh.points.size()) - row;
    const auto add = [&](std::uint32_t a, std::uint32_t b, std::uint32_t c, std::uint32_t d) {
        // Where two corners are the same point, only one triangle of the square remains.
        if (a != b)
            mesh.triangles.push_back({a, b, c});
        if (c != d)
            mesh.triangles.push_back({a, c, d});
    };
    for (std::uint32_t ring = 0; ring < last; ring += row) {
        for (std::uint32_t i = 0; i < row; ++i)
            add(ring + i, ring + (i + 1) % row, ring + row + (i + 1) % row, ring + row + i);
    }
    for (std::uint32_t i = 0; 2 * i < row; ++i) { // between both faces
        // Spoke i faces spoke `row` - i. With 12 spokes the strips run from 0 over the pairs 1 and
        // 11, 2 and 10, to 6, which has no partner.
        const std::uint32_t other = (row - i) % row, next = row - i - 1;
        add(i, other, next, i + 1);
        add(last + i, last + i + 1, last + next, last + other);
    }
    // Six times the signed volume, which is negative when the triangles face inwards. The sign can
    // be trusted only for a closed mesh, so both ends must be in place by now.
    double volume = 0;
    for (const glm::uvec3& t : mesh.triangles)
        volume += double(dot(mesh.points[t.x] - mesh.points[0],
                             cross(mesh.points[t.y] - mesh.points[0], mesh.points[t.z] - mesh.points[0])));
    if (volume < 0) {
        for (glm::uvec3& triangle : mesh.triangles)
            std::swap(triangle.y, triangle.z);
    }
    mesh.SmoothNormals();
    return mesh;
}

} // namespace Drawing
