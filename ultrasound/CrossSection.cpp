/*
 * Cuts meshes with a plane into directed lines, kept in the plane's own coordinates, and turns
 * these into pictures of part numbers. Cut has to come first; after it, Paint can draw any number
 * of areas of that plane from the same lines. Sections are sorted so that later ones may simply
 * paint over earlier ones. For each, Cross notes where its lines meet the pixel rows and Fill
 * turns these crossings into pixels, leaving the rows empty for the next.
 */
#include "ultrasound/CrossSection.h"

#include "engine/Box.h"

#include <glm/gtc/matrix_access.hpp>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numeric>
#include <optional>
#include <ranges>
#include <tuple>

namespace Brantor::Ultrasound {

using namespace Engine;

namespace {

/// Its z axis is the plane's normal.
Matrix4 IntoPlane(const PlaneArea& plane) {
    const Vector3 normal = glm::cross(plane.right, plane.up);
    // The three axes are at right angles and of length 1, so the transpose is the inverse turn.
    // The last column then brings the area's middle to the origin.
    Matrix4 intoPlane = glm::transpose(
        Matrix4(Vector4(plane.right, 0), Vector4(plane.up, 0), Vector4(normal, 0), Vector4(0, 0, 0, 1)));
    intoPlane[3] = Vector4(Vector3(intoPlane * Vector4(-plane.middle, 0)), 1);
    return intoPlane;
}

Box BoundsOf(const PlaneArea& area, const Matrix4& intoPlane) {
    Box bounds;
    for (const float x : {-area.halfSize.x, area.halfSize.x}) {
        for (const float y : {-area.halfSize.y, area.halfSize.y})
            bounds.Add(Vector3(intoPlane * Vector4(area.middle + area.right * x + area.up * y, 1)));
    }
    // Rounding may leave these slightly off 0, and Overlap compares z as well.
    bounds.low.z = bounds.high.z = 0;
    return bounds;
}

/// The first pixel whose middle doesn't lie before this place. Of no number it makes 0.
int FirstBehind(float place, int count) {
    // Pixel n has its middle at n + 0.5: a place of 2.5 gives 2, and 2.6 gives 3. The limit comes
    // before the conversion, as a float too large for an int has no defined result.
    const float behind = place - 0.5f;
    return behind > 0 ? int(std::ceil(std::min(behind, float(count)))) : 0;
}

/// Between a line and the origin.
float TwiceArea(const Vector2& from, const Vector2& to) { return from.x * to.y - from.y * to.x; }

bool Overlap(const Box& a, const Box& b) {
    return glm::all(glm::lessThanEqual(a.low, b.high)) && glm::all(glm::lessThanEqual(b.low, a.high));
}

/// How far an arc that looks there at its ends rises above the middle of its chord.
template <class Vector> Vector RiseBetween(const Vector& chord, const Vector& outwards, const Vector& other) {
    // For directions of length 1 on a circle this is exact: a quarter of a circle of radius 1 has
    // a chord of 1.414 and rises by 0.293. Directions that nearly oppose each other give no clear
    // way up, and a zero one means there is no pipe; both leave the line straight.
    const Vector both = outwards + other;
    const float length = glm::length(both);
    if (length < 0.5f || outwards == Vector(0) || other == Vector(0))
        return Vector(0);
    return both * (glm::dot(chord, other - outwards) / ((4 + 2 * length) * length));
}

/// 0 for a way that is hardly one.
template <class Vector> Vector Direction(const Vector& way) {
    constexpr float Least = 0.1f;
    // What is too short to tell a direction becomes 0, which RiseBetween takes as no pipe.
    const float length = glm::length(way);
    return length > Least ? way / length : Vector(0);
}

/// Of a round pipe that a mesh shows with few sides.
struct PipeSide {
    Vector3 rise; // from a place on an edge
    Vector3 axis, outwards;
};

std::optional<PipeSide> SideOfPipe(const WeldedMesh& mesh, std::uint32_t from, std::uint32_t to,
                                   float share) {
    constexpr float Alike = 0.6f;
    if (mesh.pipes.empty())
        return std::nullopt;
    const WeldedMesh::Pipe &one = mesh.pipes[from], &other = mesh.pipes[to];
    // A vertex without an axis borrows that of the other end.
    Vector3 axis = WeldedMesh::Unpack(one.axis != 0 ? one.axis : other.axis);
    const Vector3 second = WeldedMesh::Unpack(other.axis != 0 ? other.axis : one.axis);
    const float alike = glm::dot(axis, second);
    if (std::abs(alike) < Alike) // also where neither has one
        return std::nullopt;
    // An axis may point either way along the pipe. Opposite ones would cancel out in the sum, so
    // the second is turned to agree with the first.
    axis = glm::normalize(axis + std::copysign(1.0f, alike) * second);
    const auto across = [&axis](const Vector3& way) { return way - axis * glm::dot(axis, way); };
    const Vector3 first = Direction(across(WeldedMesh::Unpack(one.outwards))),
                  last = Direction(across(WeldedMesh::Unpack(other.outwards)));
    const Vector3 chord = across(mesh.positions[to] - mesh.positions[from]);
    // The rise is that of the edge's middle; the factor makes it 0 at both ends, 1 halfway and
    // 0.75 at a quarter.
    return PipeSide{RiseBetween(chord, first, last) * (4 * share * (1 - share)), axis,
                    glm::mix(first, last, share)};
}

/// Tells which boxes a plane comes near.
class NearPlane {
public:
    /// `height` makes a place's distance from the plane. All boxes lie in `extent`.
    NearPlane(const Vector4& height, const Box& extent)
        : _normal(height), _reach(glm::abs(_normal)), _twiceOrigin(2 * height.w) {
        const Vector3 farthest = glm::max(glm::abs(extent.low), glm::abs(extent.high));
        // Grows with the numbers that go into the test, so that rounding makes a box count as near
        // rather than lose it.
        _rounding = 2e-5f * (glm::dot(_reach, farthest) + std::abs(height.w));
    }
    bool Touches(const Box& box) const {
        // All is doubled, which saves halving for the box's middle and half size. For a height of
        // z - 2.5 and a box from z = 1 to 3, |4 - 5| = 1 is within 2, so it touches; for z - 4, |4
        // - 8| = 4 isn't.
        return std::abs(glm::dot(_normal, box.low + box.high) + _twiceOrigin) <=
               glm::dot(_reach, box.high - box.low) + _rounding;
    }

private:
    Vector3 _normal, _reach;
    float _twiceOrigin, _rounding;
};

} // namespace

void CrossSection::Cut(std::span<const CutPart> parts, std::span<const PlaneArea> areas) {
    _lines.clear();
    _sections.clear();
    // There has to be at least one area. The first sets the coordinates for all lines, and Paint
    // converts from these.
    _plane = areas[0];
    const Matrix4 intoPlane = IntoPlane(_plane);
    std::vector<Box> shown;
    for (const PlaneArea& area : areas)
        shown.push_back(BoundsOf(area, intoPlane));
    for (std::size_t i = 0, end = 0; i < parts.size(); i = end) {
        end = i + 1;
        // Further pieces are cut with the part before them, as only together do their lines close.
        while (end < parts.size() && parts[end].isFurtherPiece)
            ++end;
        const std::size_t first = _lines.size();
        Cut(parts.subspan(i, end - i), intoPlane, shown);
        if (_lines.size() == first)
            continue;
        const std::span lines = std::span(_lines).subspan(first);
        if (parts[i].filling != 0)
            MarkCavities(lines);
        // The number has to leave the `Inside` bit free and stay below 0x7fff, which together with
        // that bit would be `None`.
        _sections.push_back({std::uint16_t(i), parts[i].isEnvelope, first, _lines.size(), AreaOf(lines)});
    }
    // Envelopes come first and then the larger areas, so the smallest section is painted last and
    // stays visible.
    std::ranges::stable_sort(_sections, std::greater(), [](const Section& section) {
        return std::pair(section.isEnvelope, section.area);
    });
}

void CrossSection::Cut(std::span<const CutPart> pieces, const Matrix4& intoPlane,
                       std::span<const Box> shown) {
    const Vector4 height = glm::row(intoPlane, 2);
    // The plane is brought into the piece's own space and tested against the corners kept in
    // CutPart, without reading the mesh. If one piece is near, all are cut.
    if (std::ranges::none_of(pieces, [&height](const CutPart& piece) {
            const Box extent{piece.low, piece.high};
            return NearPlane(height * piece.toWorld, extent).Touches(extent);
        }))
        return;
    Box extent;
    for (const CutPart& piece : pieces)
        extent.Add(Engine::BoundsOf(piece.mesh->extent, intoPlane * piece.toWorld));
    // The plane may cross a part far from what any picture shows, so its extent is compared with
    // the areas too.
    if (extent.IsEmpty() ||
        std::ranges::none_of(shown, [&extent](const Box& area) { return Overlap(extent, area); }))
        return;
    for (const CutPart& piece : pieces)
        Cut(*piece.mesh, intoPlane * piece.toWorld);
}

void CrossSection::Cut(const WeldedMesh& mesh, const Matrix4& toPlane) {
    // The plane comes to the part, not the part's vertices to the plane.
    const Vector4 height = glm::row(toPlane, 2), x = glm::row(toPlane, 0), y = glm::row(toPlane, 1);
    struct Corner {
        std::uint32_t vertex;
        float height;
    };
    const auto inPlane = [&](const Vector3& way) {
        return Vector2(glm::dot(Vector3(x), way), glm::dot(Vector3(y), way));
    };
    // Moves a point from the flat side of a mesh out to the round pipe. The rise alone would leave
    // the plane, so the point slides back along the axis until its height is as before. At less
    // than about 9 degrees to the plane that slide would get very long, and the point stays on the
    // flat side.
    const auto round = [&](const PipeSide& side, Met& met) {
        constexpr float Steep = 0.15f;
        const float steepness = glm::dot(Vector3(height), side.axis);
        if (std::abs(steepness) < Steep * glm::length(Vector3(height)))
            return;                                                           // it runs along the plane
        const float along = glm::dot(Vector3(height), side.rise) / steepness; // back into the plane
        met.place += inPlane(side.rise - side.axis * along);
        met.outwards = Direction(inPlane(side.outwards));
    };
    // From the lower vertex, whichever triangle asks: both sides of an edge get the same point.
    const auto meet = [&](const Corner& a, const Corner& b) {
        const auto& [low, high] = a.vertex < b.vertex ? std::tie(a, b) : std::tie(b, a);
        // Heights of 1 and -3 give 1 / 4, a quarter of the way from the low vertex. One is below 0
        // and the other isn't, so the difference is never 0.
        const float share = low.height / (low.height - high.height);
        const Vector4 point(glm::mix(mesh.positions[low.vertex], mesh.positions[high.vertex], share), 1);
        Met met{{glm::dot(x, point), glm::dot(y, point)}};
        if (const std::optional<PipeSide> side = SideOfPipe(mesh, low.vertex, high.vertex, share))
            round(*side, met);
        return met;
    };
    const NearPlane nearPlane(height, mesh.extent);
    constexpr std::size_t InGroup = WeldedMesh::GroupedTriangles * 3;
    for (std::size_t group = 0; group < mesh.groups.size(); ++group) {
        if (!nearPlane.Touches(mesh.groups[group]))
            continue;
        // The last group may have fewer triangles.
        const std::size_t end = std::min(mesh.corners.size(), (group + 1) * InGroup);
        for (std::size_t i = group * InGroup; i < end; i += 3) {
            Corner corner[3];
            for (std::size_t j = 0; j < 3; ++j) {
                const std::uint32_t vertex = mesh.corners[i + j];
                corner[j] = {vertex, glm::dot(Vector3(height), mesh.positions[vertex]) + height.w};
            }
            // No vertex lies in the plane: 0 counts as above.
            const bool above[] = {corner[0].height >= 0, corner[1].height >= 0, corner[2].height >= 0};
            if (above[0] == above[1] && above[1] == above[2])
                continue;
            // One vertex has the other two across the plane from it, and the plane meets just the
            // two edges that start there.
            const std::size_t alone = above[1] == above[2] ? 0 : above[0] == above[2] ? 1 : 2;
            const Met out = meet(corner[alone], corner[(alone + 1) % 3]);
            const Met back = meet(corner[alone], corner[(alone + 2) % 3]);
            // Which side the lone vertex is on decides the order, so that the part lies on the
            // same side of every line. The sums in Fill and the signs in MarkCavities rest on
            // that.
            above[alone] ? AddLine(out, back) : AddLine(back, out);
        }
    }
}

void CrossSection::AddLine(const Met& from, const Met& to) {
    constexpr float Visible = 3e-5f;
    const Vector2 rise = RiseBetween(to.place - from.place, from.outwards, to.outwards);
    // A bend too small to see isn't worth a second line. A bent line keeps its two ends unchanged,
    // so it still meets its neighbours exactly.
    if (glm::dot(rise, rise) < Visible * Visible) {
        _lines.push_back({from.place, to.place});
        return;
    }
    const Vector2 middle = (from.place + to.place) / 2.0f + rise;
    _lines.push_back({from.place, middle});
    _lines.push_back({middle, to.place});
}

void CrossSection::MarkCavities(std::span<Line> lines) {
    // Lines that meet in a point belong to the same outline, which is known by the first of them.
    std::vector<std::uint32_t> outline(lines.size());
    std::iota(outline.begin(), outline.end(), 0u);
    const auto find = [&outline](std::uint32_t line) {
        while (outline[line] != line)
            line = outline[line] = outline[outline[line]];
        return line;
    };
    // Points are compared by their bits. This works because `meet` computes an edge's point the
    // same way for each triangle that shares it.
    std::vector<std::pair<std::uint64_t, std::uint32_t>> ends;
    for (std::uint32_t i = 0; i < lines.size(); ++i) {
        for (const Vector2& end : {lines[i].from, lines[i].to})
            ends.emplace_back(std::bit_cast<std::uint64_t>(std::array{end.x, end.y}), i);
    }
    // Equal points come to stand side by side, so comparing neighbours is enough to join all lines
    // that meet there.
    std::ranges::sort(ends);
    for (std::size_t i = 1; i < ends.size(); ++i) {
        if (ends[i].first == ends[i - 1].first)
            outline[find(ends[i].second)] = find(ends[i - 1].second);
    }
    std::vector<float> areas(lines.size());
    // The area of a closed outline is the same from any origin; a point on the section keeps the
    // numbers small and the rounding low.
    for (std::uint32_t i = 0; i < lines.size(); ++i)
        areas[find(i)] += TwiceArea(lines[i].from - lines[0].from, lines[i].to - lines[0].from);
    const float largest = *std::ranges::max_element(areas, {}, [](float area) { return std::abs(area); });
    // The sign tells which way round an outline runs: with sums of 8 for the outer and -2 for an
    // inner one, the product -16 marks the inner one. Outlines that run like the largest stay
    // unmarked.
    for (std::uint32_t i = 0; i < lines.size(); ++i)
        lines[i].isOfCavity = areas[find(i)] * largest < 0;
}

// Needs at least one line, and the marks of MarkCavities where there is a filling: leaving out the
// cavities' lines makes their area count as the part's own.
float CrossSection::AreaOf(std::span<const Line> lines) {
    float twice = 0;
    for (const Line& line : lines) {
        if (!line.isOfCavity)
            twice += TwiceArea(line.from - lines[0].from, line.to - lines[0].from);
    }
    return std::abs(twice) / 2;
}

void CrossSection::Paint(const PlaneArea& area, PartPicture& picture) {
    picture.parts.assign(std::size_t(picture.width) * picture.height, PartPicture::None);
    _rows.resize(picture.height);
    _firstRow = picture.height;
    _endRow = 0;
    // From the lines' numbers to pixels from the upper left.
    const Vector2 size(picture.width, picture.height);
    // Pixels per metre: 200 pixels for a half width of 0.05 m make 2000. y is negative because
    // rows count downwards.
    const Vector2 scale = Vector2(0.5f, -0.5f) * size / area.halfSize;
    const auto toPixels = [&](const Vector3& way) {
        return Vector2(glm::dot(way, area.right), glm::dot(way, area.up)) * scale;
    };
    const Vector2 x = toPixels(_plane.right), y = toPixels(_plane.up);
    // Where the origin of the lines' numbers falls in this picture. The area may be shifted or
    // turned against the first one, as x and y are converted as well.
    const Vector2 zero = toPixels(_plane.middle - area.middle) + size * 0.5f;
    const auto cross = [&](const Line& line) {
        Cross(zero + x * line.from.x + y * line.from.y, zero + x * line.to.x + y * line.to.y);
    };
    for (const Section& section : _sections) {
        const std::span lines = std::span(_lines).subspan(section.first, section.end - section.first);
        // Cavities run against the outer outline, so inside them the sum comes to 0 and this fill
        // leaves them out. Their lines alone then fill them with the `Inside` number, over
        // whatever was painted there before.
        std::ranges::for_each(lines, cross);
        Fill(section.part, picture);
        std::ranges::for_each(lines | std::views::filter(&Line::isOfCavity), cross);
        Fill(section.part | PartPicture::Inside, picture);
    }
}

void CrossSection::Cross(const Vector2& from, const Vector2& to) {
    // A row runs through the middles of its pixels, and never through a line's end.
    const int count = int(_rows.size()), first = FirstBehind(from.y, count), last = FirstBehind(to.y, count);
    if (first == last)
        return;
    // Not a division by 0: a level line has the same first and last row and has returned already.
    const float slope = (to.x - from.x) / (to.y - from.y);
    for (int row = std::min(first, last); row < std::max(first, last); ++row)
        _rows[row].push_back({from.x + slope * (float(row) + 0.5f - from.y), first < last ? 1 : -1});
    _firstRow = std::min({_firstRow, first, last});
    _endRow = std::max({_endRow, first, last});
}

void CrossSection::Fill(std::uint16_t part, PartPicture& picture) {
    const auto isClosed = [](const std::vector<Crossing>& row) {
        int sum = 0;
        for (const Crossing& crossing : row)
            sum += crossing.direction;
        return sum == 0;
    };
    for (int y = _firstRow; y < _endRow; ++y) {
        std::vector<Crossing>& row = _rows[y];
        // A row whose directions don't add up to 0 would fill on without an end. It takes over the
        // row above, which is sorted already and may itself be such a copy, so a gap is bridged.
        // The first row has none to take and stays empty.
        if (isClosed(row))
            std::ranges::sort(row, {}, &Crossing::x);
        else if (y > _firstRow) // an open mesh
            row = _rows[y - 1];
        else
            row.clear();
        std::uint16_t* pixels = &picture.parts[std::size_t(y) * picture.width];
        int sum = 0;
        for (std::size_t i = 0; i + 1 < row.size(); ++i) {
            // Counts how many outlines surround the pixels up to the next crossing. Directions 1,
            // 1, -1, -1 at 2, 4, 6 and 8 give 1, 2 and 1, so shells that overlap are filled from 2
            // to 8 without a hole.
            sum += row[i].direction;
            if (sum != 0)
                std::fill(pixels + FirstBehind(row[i].x, picture.width),
                          pixels + FirstBehind(row[i + 1].x, picture.width), part);
        }
    }
    for (int y = _firstRow; y < _endRow; ++y)
        _rows[y].clear();
    // An empty range, from which the next Cross can widen it with min and max. A fill without any
    // crossings, as for a part without cavities, then does nothing.
    _firstRow = int(_rows.size());
    _endRow = 0;
}

} // namespace Brantor::Ultrasound
