/*
 * Lays a thin muscle on a shape below it and gives it two faces. `GridOn` puts the points of the
 * course onto the bed, smooths them, lifts sunken ones out and at last fastens the beginning to
 * the bones; `WithEdges` then adds lines near the rims. `LayOn` raises the outer face from this
 * grid by a thickness that fades towards the rims, sinks the inner face a little, and derives from
 * both the room on which other muscles can lie. The grid keeps one order of rows and columns
 * throughout, which all indices rely on.
 */
#include "authoring/drawing/body/MuscleSheet.h"

#include "authoring/drawing/body/Skeleton.h"
#include "authoring/drawing/shapes/Parallel.h"

namespace Drawing {

namespace {

// How deep the inner face lies under the grid; the outer face goes down to the same depth at the
// rims, so that the two meet there.
constexpr float Sunk = 0.05f;
constexpr float NearEdge = 0.16f; // of a piece

/// 1 in the middle, 0 at both ends.
float Dome(float share, float steepness) { return 1 - std::pow(std::abs(2 * share - 1), steepness); }

/// Points on what is below, in rows across the fibres.
struct Grid {
    std::vector<float> across, along; // the shares of columns and rows
    std::vector<vec3> points{};

    // Points are stored row by row, a row having one point for each share in `across`. Neither
    // index is checked, so callers wrap or clamp them first.
    std::size_t Place(int row, int column) const {
        return std::size_t(row) * across.size() + std::size_t(column);
    }
};

std::vector<float> Shares(int pieces, bool isRing) {
    std::vector<float> shares;
    // A ring leaves out the share 1, which would be the same place as 0: 20 pieces give 20 shares
    // up to 0.95, an open muscle gets 21 up to 1.
    for (int i = 0; i < pieces + (isRing ? 0 : 1); ++i)
        shares.push_back(float(i) / float(pieces));
    return shares;
}

/// Without small bumps of what is below, where the muscle would lie over them.
void Smooth(Grid& grid, bool isRing) {
    const int rows = int(grid.along.size()), columns = int(grid.across.size());
    // Neighbours are read from this copy, so the result does not depend on the order in which the
    // points are visited.
    const std::vector<vec3> before = grid.points;
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const auto at = [&](int r, int c) { return before[grid.Place((r + rows) % rows, c)]; };
            vec3& point = grid.points[grid.Place(row, column)];
            // The end rows of an open muscle are not smoothed along the fibres, nor the edge
            // columns across them, so the sheet does not shrink away from its outline and its four
            // corners stay put.
            if (isRing || (row > 0 && row + 1 < rows))
                point = mix(point, (at(row - 1, column) + at(row + 1, column)) / 2.0f, 0.5f);
            // This starts from the point that the step above has already mixed. Where both steps
            // apply, a point keeps a quarter of itself, takes an eighth from each neighbour along
            // and a quarter from each one across.
            if (column > 0 && column + 1 < columns)
                point = mix(point, (at(row, column - 1) + at(row, column + 1)) / 2.0f, 0.5f);
        }
    }
}

/// Where it begins at the middle of the back, it holds on to the line over the spinous processes; in the neck
/// it comes from a ligament behind them. Further out it comes from rib or hip bone.
void HoldOn(Grid& grid, const MuscleSheet& sheet) {
    constexpr float Near = 1.4f;
    constexpr float BesideSpine = 1, HalfTip = 0.25f, Nape = 148.5f, FarOut = 7;
    const float length = glm::distance(sheet.course(0.5f, 0), sheet.course(0.5f, 1));
    // The hold reaches over `descent`, but over no more than 0.08 of the length: a descent of 2.8
    // on a length of 70 gives 0.04, on a length of 20 it is cut to 0.08.
    const float share = min(0.08f, sheet.descent / length);
    for (std::size_t i = 0; i < grid.points.size(); ++i) {
        // Full at the very beginning and gone at `share`. With a share of 0.08 and 20 pieces, the
        // row at 0.05 is held by about 0.32 and the one at 0.1 not at all.
        const float held = smoothstep(share, 0.0f, grid.along[i / grid.across.size()]);
        const vec3 begin = sheet.course(grid.across[i % grid.across.size()], 0);
        vec3& point = grid.points[i];
        vec3 end = point;
        // What a column holds on to depends on where its course begins, not on the point itself,
        // so that a whole column decides alike about the spine. Columns that begin between
        // `BesideSpine` and `FarOut` stay where the bed has put them.
        if (held > 0 && std::abs(begin.x) < BesideSpine) {
            const vec3 onSpine(clamp(begin.x, -HalfTip, HalfTip), begin.y,
                               BehindSpine(begin.y) - sheet.overBones + sheet.beforeTips);
            // Up to a height of 148.5 the spine holds the muscle fully; from 150.5 on the point
            // stays as it was laid.
            end = mix(point, onSpine, smoothstep(Nape + 2, Nape, begin.y));
        } else if (held > 0 && std::abs(begin.x) > FarOut && FromBones(point) < Near) {
            end = Onto(FromBones, point, sheet.overBones);
        }
        point = mix(point, end, held);
    }
}

Grid GridOn(const Shape& bed, const MuscleSheet& sheet) {
    Grid grid{Shares(sheet.acrossPieces, false), Shares(sheet.alongPieces, sheet.isRing)};
    grid.points.resize(grid.across.size() * grid.along.size());
    // 0 where the muscle lies on the bed, rising to 1 at the far end. With `free` at 0.25 and 20
    // pieces, the rows up to 0.7 give exactly 0, while the row at 0.75 is already a trace above
    // it.
    const auto freedom = [&](float along) {
        return sheet.free > 0 ? smoothstep(1 - sheet.free, 1.0f, along + 0.001f) : 0.0f;
    };
    // The points are resized beforehand and each row writes only to its own, so rows do not depend
    // on each other.
    Parallel(int(grid.along.size()), [&](int row) {
        const float along = grid.along[std::size_t(row)], free = freedom(along);
        for (int column = 0; column < int(grid.across.size()); ++column) {
            const vec3 guide = sheet.course(grid.across[std::size_t(column)], along);
            grid.points[grid.Place(row, column)] = free < 1 ? mix(Onto(bed, guide, 0), guide, free) : guide;
        }
    });
    for (int time = 0; time < 4; ++time)
        Smooth(grid, sheet.isRing);
    for (int row = 0; row < int(grid.along.size()); ++row) { // what that has drowned comes up again
        // Rows with any freedom are left out, as pulling them onto the bed would undo their free
        // run.
        for (int column = 0; column < int(grid.across.size()) && freedom(grid.along[std::size_t(row)]) == 0;
             ++column) {
            vec3& point = grid.points[grid.Place(row, column)];
            if (bed(point) < 0)
                point = Onto(bed, point, 0);
        }
    }
    // This has to come after the smoothing, which would draw the beginning off the bones again.
    if (sheet.overBones > 0)
        HoldOn(grid, sheet);
    return grid;
}

/// With a further line close to each edge, so that the edges are steep.
Grid WithEdges(const Grid& grid, bool isRing) {
    // Places are counted in pieces and stay in rising order: 3 lines with ends become 0, 0.16, 1,
    // 1.84 and 2. A ring has no ends along its fibres, so its rows keep whole numbers.
    const auto places = [](std::size_t count, bool hasEnds) {
        std::vector<float> all;
        for (std::size_t i = 0; i < count; ++i) {
            if (hasEnds && i + 1 == count)
                all.push_back(float(i) - NearEdge);
            all.push_back(float(i));
            if (hasEnds && i == 0)
                all.push_back(NearEdge);
        }
        return all;
    };
    // A place between two lines gets a share between theirs: with 8 pieces, place 0.16 has the
    // share 0.02. On the last line the next one is clamped to the line itself.
    const auto share = [](const std::vector<float>& shares, float place) {
        const std::size_t i = std::size_t(place), next = min(i + 1, shares.size() - 1);
        return mix(shares[i], shares[next], place - float(i));
    };
    const std::vector<float> columns = places(grid.across.size(), true),
                             rows = places(grid.along.size(), !isRing);
    Grid result;
    for (const float column : columns)
        result.across.push_back(share(grid.across, column));
    for (const float row : rows) {
        result.along.push_back(share(grid.along, row));
        const int r = int(row), nextRow = min(r + 1, int(grid.along.size()) - 1);
        for (const float column : columns) {
            const int c = int(column), next = min(c + 1, int(grid.across.size()) - 1);
            const auto at = [&](int line) {
                return mix(grid.points[grid.Place(line, c)], grid.points[grid.Place(line, next)],
                           column - float(c));
            };
            result.points.push_back(mix(at(r), at(nextRow), row - float(r)));
        }
    }
    return result;
}

} // namespace

std::function<vec3(float across, float along)> Through(std::vector<std::vector<vec3>> lines) {
    std::vector<Curve> curves;
    for (const std::vector<vec3>& line : lines) {
        curves.emplace_back();
        for (const vec3& point : line)
            curves.back().points.push_back(vec4(point, 0));
    }
    // The curves are captured by value, so the function can outlive the lines it was made from.
    return [curves](float across, float along) { return vec3(CurveAcross(curves, along).At(across)); };
}

LaidMuscle LayOn(const Shape& bed, const MuscleSheet& sheet) {
    const Grid grid = WithEdges(GridOn(bed, sheet), sheet.isRing);
    const int rows = int(grid.along.size()), columns = int(grid.across.size());
    const auto at = [&](int row, int column) {
        // A ring goes on from its last row to its first, while open sides repeat their outermost
        // line, which makes the differences there one-sided.
        const int inside = sheet.isRing ? (row + rows) % rows : clamp(row, 0, rows - 1);
        return grid.points[grid.Place(inside, clamp(column, 0, columns - 1))];
    };
    const vec3 middle = at(rows / 2, columns / 2);
    const vec3 way = cross(at(rows / 2, columns / 2 + 1) - middle, at(rows / 2 + 1, columns / 2) - middle);
    // Depending on how the course runs, the cross product points into the bed or out of it. One
    // sign, found in the middle, then serves for the whole sheet and also sets the turn of the
    // triangles.
    const float side = dot(way, SlopeOf(bed, middle)) < 0 ? -1.0f : 1.0f;
    // Raising a share to this power brings `thickest` to 0.5, where `Dome` is highest, while 0 and
    // 1 stay in place. For 0.25 the power is 0.5, and the root of 0.25 is 0.5. `thickest` must lie
    // between 0 and 1, without either.
    const float shift = std::log(0.5f) / std::log(sheet.thickest);

    Mesh mesh; // the outer face, then the inner one
    const std::size_t count = grid.points.size();
    mesh.points.resize(2 * count);
    std::vector<vec2> places(2 * count);
    for (int row = 0; row < rows; ++row) {
        for (int column = 0; column < columns; ++column) {
            const std::size_t place = grid.Place(row, column);
            const vec3 out = side * normalize(cross(at(row, column + 1) - at(row, column - 1),
                                                    at(row + 1, column) - at(row - 1, column)));
            const float across = grid.across[std::size_t(column)], along = grid.along[std::size_t(row)];
            const float share = Dome(std::pow(across, shift), sheet.edge) *
                                (sheet.isRing ? 1 : Dome(along, sheet.ends)) *
                                (sheet.fullness ? sheet.fullness(across, along) : 1);
            // At a share of 0 the outer face lies `Sunk` below the grid, just where the inner one
            // is; at 1 it has its full thickness above the grid.
            mesh.points[place] = grid.points[place] + out * mix(-Sunk, sheet.thickness, share);
            mesh.points[place + count] = grid.points[place] - out * Sunk;
            places[place] = places[place + count] = {across, along};
        }
    }
    // The remainder leads the last strip of a ring back to row 0; in an open muscle the row never
    // gets that far.
    const auto outer = [&](int row, int column) { return uint32_t(grid.Place(row % rows, column)); };
    const auto inner = [&](int row, int column) { // along the edge both faces share their points
        const bool isEdge =
            column == 0 || column + 1 == columns || (!sheet.isRing && (row == 0 || row + 1 == rows));
        return outer(row, column) + uint32_t(isEdge ? 0 : count);
    };
    const auto add = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        mesh.triangles.push_back({a, b, c});
        mesh.triangles.push_back({a, c, d});
    };
    for (int row = 0; row + (sheet.isRing ? 0 : 1) < rows; ++row) {
        for (int column = 0; column + 1 < columns; ++column) {
            const auto face = [&](const auto& corner, int first, int second) {
                add(corner(row, first), corner(row, second), corner(row + 1, second), corner(row + 1, first));
            };
            // The two faces take their columns in opposite order, so that their triangles turn
            // opposite ways and both look outwards; `side` swaps both.
            face(outer, column + (side < 0), column + (side > 0));
            face(inner, column + (side > 0), column + (side < 0));
        }
    }
    mesh.SmoothNormals();

    std::vector<Curve> lines;
    for (int line = 0; line <= sheet.roomAcross; ++line) {
        lines.emplace_back();
        for (int piece = 0; piece <= sheet.roomAlong; ++piece) {
            // Whole-number division picks rows that exist: 23 rows and 10 pieces give 0, 2, 4, 6,
            // 8, 11 and so on up to 22. In a ring the last piece returns to row 0 and closes the
            // line.
            const int row = piece * (sheet.isRing ? rows : rows - 1) / sheet.roomAlong % rows;
            const std::size_t place = grid.Place(row, line * (columns - 1) / sheet.roomAcross);
            const vec3 above = mesh.points[place], below = mesh.points[place + count];
            // The room runs midway between the faces, with half the distance between them as `w`.
            lines.back().points.push_back(vec4(mix(above, below, 0.5f), length(above - below) / 2));
        }
    }
    const float widest = LongestLine(rows, columns - 1, at);
    std::vector<float> fibres;
    for (const vec2& place : places)
        fibres.push_back(widest * place.x);
    return {std::move(mesh), Sheet(lines, sheet.roomAcross, sheet.roomAlong), std::move(places),
            std::move(fibres)};
}

} // namespace Drawing
