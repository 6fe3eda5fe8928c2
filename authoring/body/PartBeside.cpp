/*
 * Cuts a part at a plane, keeps one side and closes the opening with a painted face. The mesh is
 * first turned and moved so that the plane becomes x = 0, which makes the cutting a matter of
 * signs. Clipping the triangles gives both the kept surface and the outline of the cut. The
 * outline is filled on a grid of small squares, which become the face, and at the end all pieces
 * are moved back to where the part was.
 */
#include "authoring/body/PartBeside.h"

#include "authoring/body/PartModel.h"

#include <glm/gtx/quaternion.hpp>

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace Content {

namespace {

// Halving this makes four times as many squares, each with four vertices of its own.
constexpr float Step = 0.00025f; // of the face's squares, in metres

/// Where the surface crosses the plane in which x is 0: places with z and y.
struct Crossing {
    Vector2 from, to;
};

/// Squares of this plane that lie within the part.
class Face {
public:
    // Fills the outline row by row: it notes where crossings pass the middle line of each row,
    // then counts them from the left. Crossings may come in any order, as they needn't be joined
    // into loops.
    Face(const std::vector<Crossing>& outline, const Box& extent)
        : _corner(extent.low.z, extent.low.y), _columns(int(extent.Size().z / Step) + 1),
          _rows(int(extent.Size().y / Step) + 1), _isIn(std::size_t(_columns * _rows)) {
        std::vector<std::vector<float>> crossed{std::size_t(_rows)};
        for (const auto& [from, to] : outline) {
            const auto [low, high] = std::minmax(from.y, to.y);
            // The lower end counts and the upper one doesn't, so where two crossings meet, a row
            // is not counted twice. A level crossing covers no row, which also keeps the division
            // below from being one by zero.
            for (int row = std::max(RowAbove(low), 0); row < std::min(RowAbove(high), _rows); ++row) {
                const float share = (Middle(0, row).y - from.y) / (to.y - from.y);
                crossed[std::size_t(row)].push_back(std::lerp(from.x, to.x, share));
            }
        }
        for (int row = 0; row < _rows; ++row) {
            std::vector<float>& places = crossed[std::size_t(row)];
            std::ranges::sort(places);
            for (int column = 0; column < _columns; ++column) {
                // An odd number of crossings before the middle means inside. With crossings at 1,
                // 4, 6 and 9, a middle at 7 has three before it and is in, while one at 5 has two
                // and lies in a hollow.
                const auto before = std::ranges::lower_bound(places, Middle(column, row).x) - places.begin();
                _isIn[std::size_t(row * _columns + column)] = before % 2 != 0;
            }
        }
    }

    /// In the colours of the rim and of what is further within than `rind`.
    MeshRef Painted(const Vector3& rim, const Vector3& core, float rind) const {
        // In squares: a rind of 1 mm reaches 4 of them. With 0 the loop below doesn't run and
        // everything is core.
        const int reach = int(std::lround(rind / Step));
        std::vector<MeshVertex> vertices;
        std::vector<std::uint32_t> corners;
        for (int row = 0; row < _rows; ++row) {
            for (int column = 0; column < _columns; ++column) {
                if (!IsIn(column, row))
                    continue;
                bool isCore = true; // with nothing free as near as that, not even a narrow cleft
                // Looks along the four directions of the grid, square by square. What lies off the
                // grid counts as free.
                for (int away = 1; away <= reach && isCore; ++away)
                    isCore = IsIn(column - away, row) && IsIn(column + away, row) &&
                             IsIn(column, row - away) && IsIn(column, row + away);
                const Vector3 color = 255.0f * (isCore ? core : rim);
                const std::uint32_t first = std::uint32_t(vertices.size());
                // Squares share no vertices, because each has one flat colour and neighbours may
                // differ.
                for (const Vector2& aside : {Vector2(0, 0), Vector2(1, 0), Vector2(1, 1), Vector2(0, 1)}) {
                    const Vector2 at = Middle(column, row) + (aside - 0.5f) * Step;
                    MeshVertex vertex{Vector3(0, at.y, at.x)};
                    // The kept half lies where x is positive, so the face looks the other way, out
                    // of the cut. The order of corners below agrees with that.
                    vertex.SetNormal(Vector3(-1, 0, 0));
                    vertex.paint = {std::uint8_t(color.r), std::uint8_t(color.g), std::uint8_t(color.b), 255};
                    vertices.push_back(vertex);
                }
                for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u})
                    corners.push_back(first + corner);
            }
        }
        // Null where the plane misses the part; HalfOf then adds no face.
        return corners.empty() ? nullptr : std::make_shared<const Mesh>(vertices, std::move(corners));
    }

private:
    Vector2 Middle(int column, int row) const {
        return _corner + (Vector2(float(column), float(row)) + 0.5f) * Step;
    }
    // The first row whose middle is at this height or above. For 0.6 mm over the corner that is
    // ceil(2.4 - 0.5) = 2, whose middle is at 0.625 mm. The result may lie outside the grid, so
    // the caller clamps it.
    int RowAbove(float height) const { return int(std::ceil((height - _corner.y) / Step - 0.5f)); }
    bool IsIn(int column, int row) const {
        return column >= 0 && column < _columns && row >= 0 && row < _rows &&
               _isIn[std::size_t(row * _columns + column)];
    }

    Vector2 _corner;
    // These have to stay declared before the squares, whose number is computed from them in the
    // constructor.
    int _columns, _rows;
    std::vector<bool> _isIn;
};

// The two must lie on different sides, or the division fails. From x = 3 to x = -1 the share is 3
// / 4. Then x is set to 0, as rounding may leave it a little off the plane.
MeshVertex InPlane(const MeshVertex& one, const MeshVertex& other) {
    MeshVertex vertex = Between(one, other, one.position.x / (one.position.x - other.position.x));
    vertex.position.x = 0;
    return vertex;
}

/// As in shaders/surface.frag.
MeshRef Painted(const Face& face, const Material* surface) {
    // The default also sets the type that is looked up. It is used where there is no surface or no
    // such value.
    const auto read = [&](const char* name, auto value) {
        const auto* set = surface ? surface->Find<decltype(value)>(name) : nullptr;
        return set ? *set : value;
    };
    const Vector3 color(read("color", Vector4(0.7f)));
    const Vector3 grey(glm::dot(color, Vector3(0.2126f, 0.7152f, 0.0722f)));
    const Vector4 ownRim = read("face", Vector4(0)), ownCore = read("core", Vector4(0));
    // Without a face colour of its own, the rim is the surface's colour, a little greyer and
    // paler. The alpha of the own colour tells how far it replaces that.
    const Vector3 rim = glm::mix(glm::mix(glm::mix(color, grey, 0.25f), Vector3(0.95f, 0.91f, 0.87f), 0.38f),
                                 Vector3(ownRim), ownRim.a);
    // The core starts from the rim, so with an alpha of 0 both look the same.
    return face.Painted(rim, glm::mix(rim, Vector3(ownCore), ownCore.a), read("rind", 0.0f));
}

/// What lies where x is more than 0.
std::vector<PaintedPart> HalfOf(const PaintedPart& part) {
    std::vector<MeshVertex> vertices = part.mesh->Vertices();
    for (MeshVertex& vertex : vertices) { // light falls into what was opened
        // At the plane this is 0.75, and 1 cm behind it about 0.48. The maximum below means that
        // vertices can become lighter but not darker.
        const float opened = 0.75f * std::exp(-45 * std::max(vertex.position.x, 0.0f));
        vertex.occlusion = std::max(vertex.occlusion, std::uint8_t(255 * opened));
    }
    const std::vector<std::uint32_t>& corners = part.mesh->Levels().front().corners;
    std::vector<std::uint32_t> left;
    std::vector<Crossing> outline;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        // Walks around the triangle, collecting kept corners and crossings in order, so that the
        // winding stays. If the first two corners are kept and the third isn't, this gives A, B
        // and the crossings on BC and CA.
        std::vector<std::uint32_t> kept;
        std::vector<Vector2> crossed;
        for (std::size_t corner = 0; corner < 3; ++corner) {
            const std::uint32_t from = corners[i + corner], to = corners[i + (corner + 1) % 3];
            // A corner right on the plane counts as kept, here and for the other end of the edge,
            // so that each edge is judged alike from both triangles.
            const bool isKept = vertices[from].position.x >= 0;
            if (isKept)
                kept.push_back(from);
            if (isKept == (vertices[to].position.x >= 0))
                continue;
            vertices.push_back(InPlane(vertices[from], vertices[to]));
            crossed.emplace_back(vertices.back().position.z, vertices.back().position.y);
            kept.push_back(std::uint32_t(vertices.size() - 1));
        }
        // A fan from the first corner: three corners give one triangle, four give two, and none
        // give nothing.
        for (std::size_t corner = 1; corner + 1 < kept.size(); ++corner)
            left.insert(left.end(), {kept[0], kept[corner], kept[corner + 1]});
        if (crossed.size() == 2)
            outline.push_back({crossed[0], crossed[1]});
    }
    std::vector<PaintedPart> half;
    // The vertices of the other side stay in the list, unused, as removing them would mean
    // renumbering the corners.
    if (!left.empty())
        half.push_back({std::make_shared<const Mesh>(std::move(vertices), std::move(left)), part.surface});
    if (const MeshRef face = Painted(Face(outline, part.mesh->Extent()), part.surface))
        half.push_back({face, part.surface});
    return half;
}

// Turns first and then moves. Normals are turned but not moved, since they are directions.
MeshRef Moved(const Mesh& mesh, const Quaternion& turn, const Vector3& way) {
    std::vector<MeshVertex> vertices = mesh.Vertices();
    for (MeshVertex& vertex : vertices) {
        vertex.position = turn * vertex.position + way;
        vertex.SetNormal(turn * vertex.Normal());
    }
    return std::make_shared<const Mesh>(std::move(vertices), mesh.Levels());
}

} // namespace

// Keeps the side where the plane's x, y and z times the place, plus w, is positive. The first
// three must not all be zero; their length is divided out. For (0, 2, 0, -0.2), a place with y =
// 0.3 comes to x = 0.3 - 0.1 = 0.2 and is kept. The result is empty where the part lies wholly on
// the other side.
std::vector<PaintedPart> PartBeside(const Vector4& plane, const PaintedPart& part) {
    const float steepness = glm::length(Vector3(plane));
    const Vector3 across = Vector3(plane) / steepness, offset(plane.w / steepness, 0, 0);
    const Quaternion turn = glm::rotation(across, Vector3(1, 0, 0)), back = glm::inverse(turn);
    std::vector<PaintedPart> half = HalfOf({Moved(*part.mesh, turn, offset), part.surface, part.isGlass});
    // Undoes the turn and the way in one step: taking the offset off and then turning back is the
    // same as turning back and adding the turned, negated offset.
    for (PaintedPart& piece : half)
        piece.mesh = Moved(*piece.mesh, back, back * -offset);
    return half;
}

} // namespace Content
