/*
 * Follows a bent plate of varying thickness with flat triangles. The constructor samples the lines
 * into a grid and bundles its triangles into patches, each with a ball that takes in the thickness
 * too. NearestTo measures to the middle surface, takes off the thickness there and uses the balls
 * to pass over patches. SpokesWithin goes back to the lines themselves and sets spokes around the
 * plate, ring by ring.
 */
#include "authoring/drawing/shapes/Sheet.h"

namespace Drawing {

namespace {

constexpr int PatchSize = 3; // rows and columns of squares

/// Where on the triangle the nearest point lies, as parts of its corners.
vec3 NearestOnTriangle(vec3 p, vec3 a, vec3 b, vec3 c) {
    const vec3 ab = b - a, ac = c - a, ap = p - a, bp = p - b, cp = p - c;
    const float d1 = dot(ab, ap), d2 = dot(ac, ap), d3 = dot(ab, bp), d4 = dot(ac, bp), d5 = dot(ab, cp),
                d6 = dot(ac, cp);
    // The corners come first, then the edges, then the face: each later case relies on the earlier
    // ones having returned. The three parts add up to 1, so callers can blend whatever the corners
    // carry.
    if (d1 <= 0 && d2 <= 0)
        return {1, 0, 0};
    if (d3 >= 0 && d4 <= d3)
        return {0, 1, 0};
    if (d6 >= 0 && d5 <= d6)
        return {0, 0, 1};
    const float alongAb = d1 * d4 - d3 * d2, alongAc = d5 * d2 - d1 * d6, alongBc = d3 * d6 - d5 * d4;
    // The foot of p lies between a and b. With d1 = 3 and d3 = -1 it is three quarters of the way
    // to b, which gives parts 0.25 and 0.75.
    if (alongAb <= 0 && d1 >= 0 && d3 <= 0)
        return {d3 / (d3 - d1), d1 / (d1 - d3), 0};
    if (alongAc <= 0 && d2 >= 0 && d6 <= 0)
        return {d6 / (d6 - d2), 0, d2 / (d2 - d6)};
    if (alongBc <= 0 && d4 >= d3 && d5 >= d6) {
        const float part = (d4 - d3) / (d4 - d3 + d5 - d6);
        return {0, 1 - part, part};
    }
    // Each product belongs to the corner opposite its edge, so `alongBc` weighs a and `alongAb`
    // weighs c.
    return vec3(alongBc, alongAc, alongAb) / (alongAb + alongAc + alongBc);
}

} // namespace

float LongestLine(int lines, int last, const std::function<vec3(int line, int place)>& at) {
    float longest = 0;
    for (int line = 0; line < lines; ++line) {
        // Adds up straight pieces between the places, so a bend between two of them is cut short.
        float passed = 0;
        for (int place = 1; place <= last; ++place)
            passed += length(at(line, place) - at(line, place - 1));
        longest = max(longest, passed);
    }
    return longest;
}

Sheet::Sheet(const std::vector<Curve>& lines, int rows, int columns) : _lines(lines) {
    std::vector<std::vector<vec4>> grid(std::size_t(rows) + 1);
    for (int column = 0; column <= columns; ++column) {
        const Curve across = CurveAcross(lines, column / float(columns));
        for (int row = 0; row <= rows; ++row)
            grid[std::size_t(row)].push_back(across.At(row / float(rows)));
    }
    // Measured across the lines, one column at a time. The triangles below need it for their
    // `across` values.
    _width = LongestLine(columns + 1, rows, [&](int column, int row) { return vec3(grid[row][column]); });
    for (int top = 0; top < rows; top += PatchSize) {
        for (int left = 0; left < columns; left += PatchSize) {
            Patch patch{vec3(0), 0, {}};
            for (int row = top; row < min(top + PatchSize, rows); ++row) {
                for (int column = left; column < min(left + PatchSize, columns); ++column) {
                    const vec4 a = grid[row][column], b = grid[row][column + 1], c = grid[row + 1][column],
                               d = grid[row + 1][column + 1];
                    // How far across the plate the row lies, scaled to the widest column even
                    // where the plate is narrower. With a width of 6 and 12 rows, row 3 goes from
                    // 1.5 to 2.
                    const float above = _width * row / rows, below = _width * (row + 1) / rows;
                    patch.triangles.push_back({a, b, c, {above, above, below}});
                    patch.triangles.push_back({b, d, c, {above, below, below}});
                }
            }
            for (const Triangle& t : patch.triangles)
                patch.middle += vec3(t.a + t.b + t.c) / (3.0f * patch.triangles.size());
            for (const Triangle& t : patch.triangles) {
                for (const vec4& corner : {t.a, t.b, t.c})
                    patch.radius = max(patch.radius, length(vec3(corner) - patch.middle) + corner.w);
            }
            _patches.push_back(std::move(patch));
        }
    }
}

NearPlace Sheet::NearestTo(vec3 p, float limit) const {
    // Begins with the limit as the distance to beat. If nothing is nearer, the limit itself comes
    // back as the distance.
    NearPlace nearest{limit};
    const auto look = [&](const Patch& patch) {
        for (const auto& [a, b, c, across] : patch.triangles) {
            const vec3 part = NearestOnTriangle(p, vec3(a), vec3(b), vec3(c));
            const vec4 there = a * part.x + b * part.y + c * part.z;
            if (const float distance = length(p - vec3(there)) - there.w; distance < nearest.distance)
                nearest = {distance, there.w, dot(across, part)};
        }
    };
    // With the likeliest one first, most others are too far away.
    const auto awayFrom = [p](const Patch& patch) { return dot(p - patch.middle, p - patch.middle); };
    const auto first = std::ranges::min_element(_patches, {}, awayFrom);
    look(*first);
    for (auto patch = _patches.begin(); patch != _patches.end(); ++patch) {
        // No point of a patch is nearer than the way to its middle less its radius. Inside the
        // plate the nearest distance is negative, so `reach` can be too; it is tested first
        // because squaring would hide the sign.
        const float reach = nearest.distance + patch->radius;
        if (patch != first && reach > 0 && awayFrom(*patch) < reach * reach)
            look(*patch);
    }
    return nearest;
}

float Sheet::ShareOf(std::size_t spoke, std::size_t around) {
    // Goes from 0 to 1 and back in one turn, closer together near both edges. Of 12 spokes, number
    // 3 lies at 0.5 on one face and number 9 at 0.5 on the other.
    return 0.5f - 0.5f * std::cos(2 * Pi * float(spoke) / float(around));
}

Spokes Sheet::SpokesWithin(float apart) const {
    constexpr float Step = 0.02f; // to its neighbours
    const float whole = LongestLine(int(_lines.size()), 20, [&](int line, int place) {
        return vec3(_lines[std::size_t(line)].At(float(place) / 20));
    });
    // An even number, so that one spoke meets the far edge exactly and spokes k and `around` - k
    // face each other; Wrap closes its ends by these pairs.
    const int rings = max(int(whole / apart), 8), around = 2 * clamp(int(1.3f * _width / apart), 6, 40);
    Spokes spokes;
    for (int ring = 0; ring <= rings; ++ring) {
        const float t = float(ring) / float(rings);
        // The places before and behind give the direction along the lines. At either end one of
        // them is the ring itself, and the other still gives a direction.
        const Curve here = CurveAcross(_lines, t), before = CurveAcross(_lines, max(t - Step, 0.0f)),
                    behind = CurveAcross(_lines, min(t + Step, 1.0f));
        const float width =
            LongestLine(1, 20, [&](int, int place) { return vec3(here.At(float(place) / 20)); });
        spokes.emplace_back();
        for (int k = 0; k < around; ++k) {
            const float angle = 2 * Pi * float(k) / float(around), share = ShareOf(k, around);
            const float half = here.At(share).w,
                        rim = min(half / max(width, 0.01f), 0.4f); // its edges are round
            // Spokes near an edge all begin on one line, a half thickness inside it, and fan out
            // from there.
            const float inside = clamp(share, rim, 1 - rim);
            const vec3 sideways = here.Direction(inside),
                       up = normalize(cross(sideways, vec3(behind.At(inside) - before.At(inside))));
            // Runs from -1 at one edge to 1 at the other and is 0 between the rims, where the
            // spoke stands upright. With `above` it makes a half circle around each edge; the
            // second half of the turn takes the other face.
            const float beside = (share - inside) / rim, above = std::sqrt(max(1 - beside * beside, 0.0f)) *
                                                                 (std::sin(angle) < 0 ? -1.0f : 1.0f);
            const vec3 from(here.At(inside));
            spokes.back().push_back({from, from + (sideways * beside + up * above) * half});
        }
    }
    return spokes;
}

} // namespace Drawing
