/*
 * Divides a mesh into one mesh for each region. Each vertex gets a number per region that says how
 * far outside of it the vertex lies, and the region with the lowest number has it. Cutting does
 * the preparation in its constructor: places that face a side are laid on the surface first, then
 * the vertices are measured against them, then edges near borders are halved round by round.
 * Divide only reads the result: it hands whole triangles to the Piece of their region and clips
 * those that a border crosses.
 */
#include "authoring/body/RegionCut.h"

#include "authoring/body/PartModel.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <limits>
#include <map>
#include <unordered_map>
#include <utility>

using namespace Engine;

namespace Content {

namespace {

// Triangles at a border: a share of the part's longest side, and no finer than these metres.
constexpr float Finest = 0.01f, FinestLength = 0.0015f;
constexpr int MostRounds = 12; // of halving; no mesh needs as many

float LongestSide(const Mesh& mesh) {
    const Vector3 size = mesh.Extent().Size();
    return std::max({size.x, size.y, size.z});
}

/// How much further away a surface counts that looks another way.
float Aside(const Vector3& facing, const Vector3& normal) {
    // Up to about 66 degrees between the two directions nothing is added. At a right angle it's
    // 0.5 * 0.4 = 0.2 of the longest side, and on the opposite side 0.5 * 1.4 = 0.7.
    constexpr float StillThere = 0.4f, Share = 0.5f; // the first is a cosine
    return glm::length(facing) > 0
               ? Share * std::max(StillThere - glm::dot(glm::normalize(facing), normal), 0.0f)
               : 0;
}

/// It begins where the others end, and where two of them come closer to each other than the gap.
float OutsideOfRest(const std::vector<float>& outside, const std::vector<float>& steepness, float gap) {
    // Both start at 0, so `next` ends as the second lowest number, or 0 unless two regions are
    // below it. With a gap of 0.05 and steepness 1, numbers of -0.10 and -0.08 give -0.13, which
    // is lower than both, so the rest has the vertex. With -0.10 and -0.02 it gives -0.07, and the
    // first region keeps it.
    float nearest = 0, next = 0;
    for (std::size_t i = 0; i < outside.size() && gap > 0; ++i) {
        const float beyond = outside[i] - gap * steepness[i];
        next = std::min(next, std::max(nearest, beyond));
        nearest = std::min(nearest, beyond);
    }
    return next;
}

/// A vertex with how far it lies outside of each region. The lowest one has it.
struct Corner {
    MeshVertex vertex;
    std::vector<float> outside;
    float toBorder; // at least; 0 for those that are added while cutting

    // On a tie this is the region that was listed first.
    std::size_t Region() const { return std::size_t(std::ranges::min_element(outside) - outside.begin()); }
};

// Indices in _triangles point into _corners. That list only grows, so an index stays right through
// the rounds.
class Cutting {
public:
    Cutting(const Mesh& mesh, std::vector<CutRegion> regions)
        : _regions(std::move(regions)), _scale(LongestSide(mesh)), _triangles(mesh.Levels().front().corners) {
        // The old list is taken out first, as the pieces go into the same member. A region with
        // places gets at least one piece back, so it can't turn into a rest, which is known by its
        // empty list.
        for (CutRegion& region : _regions) {
            for (const RegionPlace& place : std::exchange(region.places, {}))
                std::ranges::move(OnSurface(place, mesh), std::back_inserter(region.places));
        }
        // In the mesh's own order, since _triangles already holds the mesh's indices. These must
        // all be in before Refine adds new ones behind them.
        for (const MeshVertex& vertex : mesh.Vertices())
            Add(vertex);
        for (int round = 0; round < MostRounds && Refine(); ++round) {
        }
    }

    std::vector<MeshRef> Divide() const;

private:
    using Edge = std::pair<std::uint32_t, std::uint32_t>;

    std::uint32_t Add(const MeshVertex& vertex) {
        _corners.push_back(Measure(vertex));
        return std::uint32_t(_corners.size() - 1);
    }
    Corner Measure(const MeshVertex& vertex) const;
    float Outside(const RegionPlace& place, const MeshVertex& vertex) const;
    /// Bodies differ, and bones are bent, so what faces a side is laid on the surface there.
    std::vector<RegionPlace> OnSurface(const RegionPlace& place, const Mesh& mesh) const;
    /// Halves the long edges near borders. False when there are none.
    bool Refine();
    bool IsCoarse(const Edge& edge) const;

    std::vector<CutRegion> _regions;
    // In metres. Distances are divided by it, so that they compare with the reach and the gap,
    // which are shares.
    float _scale;
    std::vector<Corner> _corners;
    std::vector<std::uint32_t> _triangles;
};

Vector3 NearestInTriangle(const Vector3& point, const Vector3& a, const Vector3& b, const Vector3& c) {
    // Not of unit length. Dividing by its product with itself below makes up for that, so the
    // point is moved straight onto the triangle's plane.
    const Vector3 normal = glm::cross(b - a, c - a);
    const auto isInside = [&](const Vector3& from, const Vector3& to) {
        return glm::dot(glm::cross(to - from, point - from), normal) >= 0;
    };
    if (isInside(a, b) && isInside(b, c) && isInside(c, a))
        return point - normal * (glm::dot(point - a, normal) / std::max(glm::dot(normal, normal), 1e-20f));
    // Beside the triangle, the nearest point lies on one of its sides.
    const std::array<Vector3, 3> onSides = {NearestOnLine(point, a, b), NearestOnLine(point, b, c),
                                            NearestOnLine(point, c, a)};
    return *std::ranges::min_element(onSides, {},
                                     [&](const Vector3& found) { return glm::distance(found, point); });
}

float Cutting::Outside(const RegionPlace& place, const MeshVertex& vertex) const {
    // Below 0 within the reach. A vertex 0.1 away that looks the right way has -0.15 at a reach of
    // 0.25; one on the opposite side has 0.1 + 0.7 - 0.25 = 0.55.
    const Vector3 nearest = NearestOnLine(vertex.position, place.from, place.to);
    const float distance = glm::distance(nearest, vertex.position) / _scale;
    return distance + Aside(place.facing, vertex.Normal()) - place.reach;
}

std::vector<RegionPlace> Cutting::OnSurface(const RegionPlace& place, const Mesh& mesh) const {
    constexpr float LongestPiece = 0.15f;
    if (glm::length(place.facing) <= 0)
        return {place};
    const auto bring = [&](const Vector3& point) {
        Vector3 nearest = point;
        float least = std::numeric_limits<float>::max();
        for (std::size_t i = 0; i + 2 < _triangles.size(); i += 3) {
            const std::array<const MeshVertex*, 3> corners = {&mesh.Vertices()[_triangles[i]],
                                                              &mesh.Vertices()[_triangles[i + 1]],
                                                              &mesh.Vertices()[_triangles[i + 2]]};
            // No point of the triangle is further from its first corner than the longer of the two
            // sides there. What remains beyond that is more than the least distance so far, and
            // Aside can only add to it, so the triangle can't win.
            const float beyond = glm::distance(point, corners[0]->position) - least * _scale;
            if (beyond > 0 && beyond > std::max(glm::distance(corners[0]->position, corners[1]->position),
                                                glm::distance(corners[0]->position, corners[2]->position)))
                continue; // all of it is further away
            const Vector3 found =
                NearestInTriangle(point, corners[0]->position, corners[1]->position, corners[2]->position);
            const Vector3 normal = corners[0]->Normal() + corners[1]->Normal() + corners[2]->Normal();
            // Aside counts here too, so that a point settles on the surface that looks its way,
            // even if the other side of a thin part is a little nearer.
            const float distance =
                glm::distance(point, found) / _scale + Aside(place.facing, glm::normalize(normal));
            if (distance < least) {
                least = distance;
                nearest = found;
            }
        }
        return nearest;
    };
    // A straight line would run through a bent part, so it is laid down in pieces shorter than
    // LongestPiece: a line of 0.4 makes 1 + 2 = 3 of them, a single point makes one.
    const int count = 1 + int(glm::distance(place.from, place.to) / (LongestPiece * _scale));
    std::vector<RegionPlace> pieces;
    Vector3 from = bring(place.from);
    for (int i = 1; i <= count; ++i) {
        const Vector3 to = bring(glm::mix(place.from, place.to, float(i) / float(count)));
        // The initializers are evaluated from left to right: the old end is the piece's beginning,
        // and `from` moves on to the new one.
        pieces.push_back({std::exchange(from, to), to, place.reach, place.facing});
    }
    return pieces;
}

Corner Cutting::Measure(const MeshVertex& vertex) const {
    constexpr float Nowhere = std::numeric_limits<float>::max();
    Corner corner{vertex, std::vector<float>(_regions.size(), Nowhere), Nowhere};
    std::vector<float> steepness(_regions.size(), 1);
    for (std::size_t i = 0; i < _regions.size(); ++i) {
        for (const RegionPlace& place : _regions[i].places) {
            const float distance = Outside(place, vertex);
            // Within its reach, a small region lies above a large one.
            const float steep = place.reach > 0 ? 1 / (place.reach * place.reach) : 1;
            // Of several places, the one with the lowest number stands for the region. In its
            // middle a reach of 0.1 gives -0.1 * 100 = -10, and one of 0.5 gives -0.5 * 4 = -2, so
            // the small region shows on the large one. The factor doesn't move the rim, where the
            // number is 0.
            if (distance * steep < corner.outside[i]) {
                corner.outside[i] = distance * steep;
                steepness[i] = steep;
            }
            // The rim of a place is where a rest may begin. Without a reach there is no rim, and
            // regions meet half way.
            if (place.reach > 0)
                corner.toBorder = std::min(corner.toBorder, std::abs(distance));
        }
    }
    // Taken before the rests are filled in, while their numbers are still the largest there are.
    const std::size_t own = corner.Region();
    for (std::size_t i = 0; i < _regions.size(); ++i) {
        // On the way to the border one number rises and the other falls, each by its steepness. So
        // 0.1 and 0.5 at steepness 1 are 0.4 / 2 = 0.2 apart from where they meet.
        if (i != own)
            corner.toBorder = std::min(corner.toBorder, (corner.outside[i] - corner.outside[own]) /
                                                            (steepness[i] + steepness[own]));
    }
    // Last, as a rest is measured by the numbers of the others.
    for (std::size_t i = 0; i < _regions.size(); ++i) {
        if (_regions[i].places.empty())
            corner.outside[i] = OutsideOfRest(corner.outside, steepness, _regions[i].gap);
    }
    return corner;
}

// In a part of 0.4 m, edges down to 0.01 of it, 4 mm, can be halved; in one of 0.05 m the other
// limit holds, 1.5 mm. Two ends in the same region aren't enough to leave an edge whole, as a
// border may pass between them or close by.
bool Cutting::IsCoarse(const Edge& edge) const {
    const Corner &a = _corners[edge.first], &b = _corners[edge.second];
    const float length = glm::distance(a.vertex.position, b.vertex.position) / _scale;
    return length > std::max(Finest, FinestLength / _scale) &&
           (a.Region() != b.Region() || std::min(a.toBorder, b.toBorder) < length / 2);
}

bool Cutting::Refine() {
    // Both triangles at an edge share its new vertex; 0 for one that stays whole.
    std::unordered_map<std::uint64_t, std::uint32_t> middles;
    const auto middleOf = [&](std::uint32_t a, std::uint32_t b) {
        const Edge edge = std::minmax(a, b);
        // The smaller index comes first, so both triangles find the same entry. It is made even
        // for an edge that stays whole; thus the two can't decide differently, which would tear
        // the mesh open. Index 0 is free as a mark because it belongs to a vertex of the mesh
        // itself.
        const auto [known, isNew] = middles.try_emplace(std::uint64_t(edge.first) << 32 | edge.second, 0);
        if (isNew && IsCoarse(edge))
            known->second = Add(Between(_corners[edge.first].vertex, _corners[edge.second].vertex, 0.5f));
        return known->second;
    };
    std::vector<std::uint32_t> finer;
    for (std::size_t i = 0; i + 2 < _triangles.size(); i += 3) {
        std::array<std::uint32_t, 3> corner = {_triangles[i], _triangles[i + 1], _triangles[i + 2]}, middle;
        for (std::size_t side = 0; side < 3; ++side)
            middle[side] = middleOf(corner[side], corner[(side + 1) % 3]);
        const auto halved = std::ranges::count_if(middle, [](std::uint32_t vertex) { return vertex > 0; });
        // So that the first side is halved, and the last one only with all others.
        while (halved == 1 || halved == 2) {
            if (middle[0] > 0 && middle[2] == 0)
                break;
            // Corners and middles turn together, so middle[i] stays between corner i and the next
            // one, and the triangle keeps its winding. Two turns are enough at most.
            std::ranges::rotate(corner, corner.begin() + 1);
            std::ranges::rotate(middle, middle.begin() + 1);
        }
        const auto [a, b, c] = corner;
        const auto [ab, bc, ca] = middle;
        if (halved == 0)
            finer.insert(finer.end(), {a, b, c});
        else if (halved == 1)
            finer.insert(finer.end(), {a, ab, c, ab, b, c});
        else if (halved == 2)
            finer.insert(finer.end(), {ab, b, bc, a, ab, bc, a, bc, c});
        else
            finer.insert(finer.end(), {a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca});
    }
    // Each pattern but the first yields more triangles than it took, so an equal number means that
    // no edge was halved.
    const bool hasChanged = finer.size() > _triangles.size();
    _triangles = std::move(finer);
    return hasChanged;
}

/// What one region has of a triangle.
std::vector<Corner> Clip(std::vector<Corner> polygon, std::size_t region) {
    // Cuts the polygon once for each other region and keeps the side where this one's number is
    // lower. What remains is convex, which Piece relies on.
    for (std::size_t other = 0; other < polygon.front().outside.size(); ++other) {
        const auto beyond = [&](const Corner& corner) {
            return corner.outside[region] - corner.outside[other];
        };
        std::vector<Corner> inside;
        for (std::size_t i = 0; i < polygon.size() && other != region; ++i) {
            const Corner &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
            const float atA = beyond(a), atB = beyond(b);
            // A corner right on the border is kept by both regions. The strict signs below then
            // keep it from being added a second time as a cut.
            if (atA <= 0)
                inside.push_back(a);
            if ((atA < 0 && atB > 0) || (atA > 0 && atB < 0)) {
                const float share = atA / (atA - atB);
                Corner cut{Between(a.vertex, b.vertex, share), a.outside, 0};
                // The numbers of the other regions are mixed as well, since the cuts that follow
                // compare them at this new corner. With -0.1 at one end and 0.3 at the other, the
                // share is 0.25.
                for (std::size_t j = 0; j < cut.outside.size(); ++j)
                    cut.outside[j] = glm::mix(a.outside[j], b.outside[j], share);
                cut.outside[region] = cut.outside[other];
                inside.push_back(std::move(cut));
            }
        }
        if (other != region)
            polygon = std::move(inside);
        // This must leave before the loop's condition asks for the front of an empty polygon.
        if (polygon.size() < 3)
            return {};
    }
    return polygon;
}

/// Collects the triangles of one region.
class Piece {
public:
    void Add(const std::vector<Corner>& polygon) {
        // A fan around the first corner.
        for (std::size_t i = 1; i + 1 < polygon.size(); ++i) {
            const std::array<std::uint32_t, 3> triangle = {Place(polygon[0].vertex), Place(polygon[i].vertex),
                                                           Place(polygon[i + 1].vertex)};
            // Corners that fell together in Place leave a triangle without an area.
            if (triangle[0] != triangle[1] && triangle[1] != triangle[2] && triangle[2] != triangle[0])
                _corners.insert(_corners.end(), triangle.begin(), triangle.end());
        }
    }
    MeshRef Finish() const {
        return _corners.empty() ? nullptr : std::make_shared<const Mesh>(_vertices, _corners);
    }

private:
    std::uint32_t Place(const MeshVertex& vertex) {
        // Neighbouring triangles each work out the cut on their common edge. Rounding brings these
        // together as one vertex, so the piece hangs together. The first vertex at a place stands
        // for those that follow, with its normal.
        constexpr float SamePlace = 1e-6f; // metres
        const auto rounded = [&](int axis) { return std::lround(vertex.position[axis] / SamePlace); };
        const auto [known, isNew] =
            _places.try_emplace({rounded(0), rounded(1), rounded(2)}, std::uint32_t(_vertices.size()));
        if (isNew)
            _vertices.push_back(vertex);
        return known->second;
    }

    std::vector<MeshVertex> _vertices;
    std::vector<std::uint32_t> _corners;
    std::map<std::array<long, 3>, std::uint32_t> _places;
};

std::vector<MeshRef> Cutting::Divide() const {
    std::vector<Piece> pieces(_regions.size());
    for (std::size_t i = 0; i + 2 < _triangles.size(); i += 3) {
        const std::vector<Corner> triangle = {_corners[_triangles[i]], _corners[_triangles[i + 1]],
                                              _corners[_triangles[i + 2]]};
        const std::size_t region = triangle[0].Region();
        if (region == triangle[1].Region() && region == triangle[2].Region()) {
            pieces[region].Add(triangle);
            continue;
        }
        // Each region is tried, even one that has none of the three corners: it can still be the
        // lowest somewhere in the middle.
        for (std::size_t part = 0; part < pieces.size(); ++part) {
            const std::vector<Corner> own = Clip(triangle, part);
            if (!own.empty())
                pieces[part].Add(own);
        }
    }
    std::vector<MeshRef> meshes;
    // Empty pieces stay in the list as null, so that the index of a mesh is that of its region.
    for (const Piece& piece : pieces)
        meshes.push_back(piece.Finish());
    return meshes;
}

} // namespace

Vector3 NearestOnLine(const Vector3& point, const Vector3& from, const Vector3& to) {
    const Vector3 way = to - from;
    // If both ends are the same, the way is zero and `from` comes back; the lower limit only
    // prevents a division by zero. The clamp keeps the point between the ends: for a line from 0
    // to 2, a point at 3 gives 6 / 4 = 1.5, which becomes 1, the far end.
    const float length = std::max(glm::dot(way, way), 1e-12f);
    return from + way * glm::clamp(glm::dot(point - from, way) / length, 0.0f, 1.0f);
}

std::vector<MeshRef> CutIntoRegions(const Mesh& mesh, const std::vector<CutRegion>& regions) {
    return Cutting(mesh, regions).Divide();
}

} // namespace Content
