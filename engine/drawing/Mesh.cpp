#include "engine/drawing/Mesh.h"

#include "engine/drawing/device/DeviceMeshes.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Engine {

void MeshVertex::SetNormal(const Vector3& direction) {
    // Lengths that are very small or large have squares that are no numbers to go on with.
    const float largest = std::max({std::abs(direction.x), std::abs(direction.y), std::abs(direction.z)});
    const bool leadsSomewhere = largest > 0 && IsFinite(direction);
    const Vector3 scaled =
        leadsSomewhere ? glm::round(glm::normalize(direction / largest) * 32767.0f) : Vector3(0);
    normal = {std::int16_t(scaled.x), std::int16_t(scaled.y), std::int16_t(scaled.z)};
}

Mesh::Mesh(std::vector<MeshVertex> vertices, std::vector<Level> levels, MeshSkin skin)
    : _vertices(std::move(vertices)), _levels(std::move(levels)), _skin(std::move(skin)),
      _boneBounds(_skin.rests.size()) {
    for (const MeshVertex& vertex : _vertices)
        _bounds.Add(vertex.position);
    for (std::size_t i = 0; i < _skin.vertices.size(); ++i) {
        const auto& [bones, shares] = _skin.vertices[i];
        for (std::size_t bone = 0; bone < bones.size(); ++bone) {
            if (shares[bone] > 0)
                _boneBounds[bones[bone]].Add(_vertices[i].position);
        }
    }
    const auto hasNone = [](const MeshVertex& vertex) { return vertex.normal == MeshVertex().normal; };
    if (!_levels.empty() && std::ranges::all_of(_vertices, hasNone))
        ComputeNormals();
    _along = LongestWay(); // here, as meshes are read beside the frame loop
}

Mesh::~Mesh() = default;

void Mesh::ComputeNormals() {
    std::vector<Vector3> sums(_vertices.size(), Vector3(0));
    const std::vector<std::uint32_t>& corners = _levels.front().corners;
    for (std::size_t i = 0; i + 2 < corners.size(); i += 3) {
        const Vector3& first = _vertices[corners[i]].position;
        // As long as the triangle is large, so slivers count for little.
        const Vector3 across = glm::cross(_vertices[corners[i + 1]].position - first,
                                          _vertices[corners[i + 2]].position - first);
        for (std::size_t corner = i; corner < i + 3; ++corner)
            sums[corners[corner]] += across;
    }
    for (std::size_t i = 0; i < sums.size(); ++i)
        _vertices[i].SetNormal(sums[i]);
}

Vector4 Mesh::LongestWay() const {
    Vector3 middle{0};
    for (const MeshVertex& vertex : _vertices)
        middle += vertex.position / float(_vertices.size());
    glm::mat3 spread{0};
    for (const MeshVertex& vertex : _vertices) {
        const Vector3 away = vertex.position - middle;
        spread += glm::outerProduct(away, away);
    }
    Vector3 direction{0.3f, 1, 0.2f}; // becomes the longest when it is spread again and again
    for (int i = 0; i < 16; ++i) {
        direction = spread * direction;
        direction /= std::max(glm::length(direction), std::numeric_limits<float>::min());
    }
    float low = std::numeric_limits<float>::max(), high = std::numeric_limits<float>::lowest();
    for (const MeshVertex& vertex : _vertices) {
        const float at = glm::dot(vertex.position, direction);
        low = std::min(low, at);
        high = std::max(high, at);
    }
    return Vector4(direction, low) / std::max(high - low, 1e-6f);
}

std::size_t Mesh::LevelWithin(float error) const {
    std::size_t level = 0;
    while (level + 1 < _levels.size() && _levels[level + 1].error <= error)
        ++level;
    return level;
}

} // namespace Engine
