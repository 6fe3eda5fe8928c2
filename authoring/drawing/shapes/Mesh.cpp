#include "authoring/drawing/shapes/Mesh.h"

#include <glm/gtc/matrix_transform.hpp>

#include <numeric>
#include <unordered_map>

namespace Drawing {

namespace {

constexpr int EndRings = 8; // of each rounded end

void AddRing(Mesh& mesh, vec3 centre, vec3 width, vec3 height, float t, const Profile& profile) {
    for (int i = 0; i < profile.around; ++i) {
        const float angle = 2 * Pi * i / profile.around, x = std::cos(angle), y = std::sin(angle);
        const float reach =
            std::pow(std::abs(x), profile.squareness) + std::pow(std::abs(y), profile.squareness);
        const float relief = profile.relief ? 1 + profile.relief(t, angle) : 1;
        const float size = relief * std::pow(reach, -1 / profile.squareness);
        mesh.points.push_back(centre + (width * x + height * y) * size);
    }
}

} // namespace

void Mesh::CloseRings(uint32_t around) {
    const uint32_t last = uint32_t(points.size()) - around;
    for (uint32_t ring = 0; ring < last; ring += around) {
        for (uint32_t i = 0; i < around; ++i) {
            const uint32_t a = ring + i, b = ring + (i + 1) % around;
            triangles.push_back({a, b, b + around});
            triangles.push_back({a, b + around, a + around});
        }
    }
    const auto close = [&](uint32_t a, uint32_t b, uint32_t c) {
        triangles.push_back({a, c, b});
        triangles.push_back({last + a, last + b, last + c});
    };
    // To and fro between both sides, as flat ends may be bent.
    for (uint32_t one = 0, other = around - 1; one + 1 < other; ++one) {
        close(one, one + 1, other);
        if (one + 2 < other)
            close(one + 1, other - 1, other);
        --other;
    }
    SmoothNormals();
}

void Mesh::SmoothNormals() {
    normals.assign(points.size(), vec3(0));
    for (const glm::uvec3& t : triangles) {
        const vec3 a = points[t.x], face = cross(points[t.y] - a, points[t.z] - a);
        for (int corner = 0; corner < 3; ++corner)
            normals[t[corner]] += face;
    }
    for (vec3& normal : normals)
        normal = length(normal) > 0 ? normalize(normal) : vec3(0, 1, 0);
}

void Mesh::Refine(const std::function<bool(vec3)>& isThere) {
    constexpr uint32_t Whole = ~0u;
    std::unordered_map<uint64_t, uint32_t> middles;
    const auto middleOf = [&](uint32_t a, uint32_t b) {
        const auto [found, isNew] = middles.try_emplace(uint64_t(min(a, b)) << 32 | max(a, b), Whole);
        const vec3 middle = (points[a] + points[b]) / 2.0f;
        if (isNew && isThere(middle)) {
            found->second = uint32_t(points.size());
            points.push_back(middle);
            normals.push_back(normalize(normals[a] + normals[b]));
        }
        return found->second;
    };
    std::vector<glm::uvec3> finer;
    for (const glm::uvec3& t : triangles) {
        const uint32_t halves[] = {middleOf(t.x, t.y), middleOf(t.y, t.z), middleOf(t.z, t.x)};
        std::vector<uint32_t> outline; // corners with the middles between them
        for (int i = 0; i < 3; ++i) {
            outline.push_back(t[i]);
            if (halves[i] != Whole)
                outline.push_back(halves[i]);
        }
        if (outline.size() == 6) {
            finer.push_back({halves[0], halves[1], halves[2]});
            for (int i = 0; i < 3; ++i)
                finer.push_back({t[i], halves[i], halves[(i + 2) % 3]});
            continue;
        }
        // From a middle, if there is one, no triangle of the fan is flat.
        const auto start =
            std::ranges::find_if(outline, [&](uint32_t p) { return std::ranges::count(halves, p) > 0; });
        if (start != outline.end())
            std::ranges::rotate(outline, start);
        for (std::size_t i = 1; i + 1 < outline.size(); ++i)
            finer.push_back({outline[0], outline[i], outline[i + 1]});
    }
    triangles = std::move(finer);
}

Mesh Mesh::Transformed(const mat4& matrix) const {
    Mesh result = *this;
    const glm::mat3 turn = glm::transpose(glm::inverse(glm::mat3(matrix)));
    for (vec3& point : result.points)
        point = vec3(matrix * vec4(point, 1));
    for (vec3& normal : result.normals)
        normal = normalize(turn * normal);
    if (glm::determinant(turn) < 0) { // a mirror turns the triangles inside out
        for (glm::uvec3& triangle : result.triangles)
            std::swap(triangle.y, triangle.z);
    }
    return result;
}

Mesh Mesh::Mirrored() const { return Transformed(glm::scale(mat4(1), vec3(-1, 1, 1))); }

void Mesh::Append(const Mesh& other) {
    const glm::uvec3 first(uint32_t(points.size()));
    points.insert(points.end(), other.points.begin(), other.points.end());
    normals.insert(normals.end(), other.normals.begin(), other.normals.end());
    for (const glm::uvec3& triangle : other.triangles)
        triangles.push_back(triangle + first);
}

std::vector<uint32_t> Mesh::Pieces() const {
    std::vector<uint32_t> next(points.size()); // towards the point that stands for its piece
    std::iota(next.begin(), next.end(), 0u);
    const auto pieceOf = [&](uint32_t point) {
        while (next[point] != point)
            point = next[point] = next[next[point]];
        return point;
    };
    for (const glm::uvec3& t : triangles) {
        next[pieceOf(t.x)] = pieceOf(t.y);
        next[pieceOf(t.y)] = pieceOf(t.z);
    }
    for (uint32_t i = 0; i < points.size(); ++i)
        next[i] = pieceOf(i);
    return next;
}

void Mesh::DropCrumbs(float longest) {
    const std::vector<uint32_t> pieces = Pieces();
    std::vector<std::size_t> sizes(points.size());
    for (const glm::uvec3& t : triangles)
        ++sizes[pieces[t.x]];
    const std::size_t least = triangles.size() / 10;
    std::vector<vec3> lows = points, highs = points; // of each piece
    for (uint32_t i = 0; i < points.size(); ++i) {
        const uint32_t piece = pieces[i];
        lows[piece] = glm::min(lows[piece], points[i]);
        highs[piece] = glm::max(highs[piece], points[i]);
    }
    const auto isCrumb = [&](uint32_t point) {
        const uint32_t piece = pieces[point];
        return sizes[piece] < least && length(highs[piece] - lows[piece]) <= longest;
    };
    std::erase_if(triangles, [&](const glm::uvec3& t) { return isCrumb(t.x); });

    // Points that nothing holds any more would still count for the mesh's extent.
    std::vector<uint32_t> places(points.size());
    uint32_t kept = 0;
    for (uint32_t i = 0; i < points.size(); ++i) {
        if (isCrumb(i))
            continue;
        points[kept] = points[i];
        normals[kept] = normals[i];
        places[i] = kept++;
    }
    points.resize(kept);
    normals.resize(kept);
    for (glm::uvec3& t : triangles)
        t = {places[t.x], places[t.y], places[t.z]};
}

void Mesh::Polish(int times) {
    std::vector<vec3> sums(points.size());
    std::vector<float> counts(points.size());
    for (int pass = 0; pass < times * 2; ++pass) {
        const float part = pass % 2 ? -0.53f : 0.5f; // inwards, then outwards again
        std::ranges::fill(sums, vec3(0));
        std::ranges::fill(counts, 0.0f);
        for (const glm::uvec3& t : triangles) {
            for (int i = 0; i < 3; ++i) {
                sums[t[i]] += points[t[(i + 1) % 3]];
                ++counts[t[i]];
            }
        }
        for (std::size_t i = 0; i < points.size(); ++i)
            points[i] += (sums[i] / max(counts[i], 1.0f) - points[i]) * part;
    }
    SmoothNormals();
}

void Mesh::SoftenLight(int times) {
    for (int pass = 0; pass < times; ++pass) {
        const std::vector<vec3> before = normals;
        for (const glm::uvec3& t : triangles) {
            const vec3 sum = before[t.x] + before[t.y] + before[t.z];
            for (int i = 0; i < 3; ++i)
                normals[t[i]] += 0.3f * sum;
        }
        for (vec3& normal : normals)
            normal = normalize(normal);
    }
}

Mesh Sweep(const Curve& path, const Profile& profile) {
    Mesh mesh;
    vec3 across(0.31f, 0.53f, 0.79f);
    for (int ring = -EndRings; ring <= profile.rings + EndRings; ++ring) {
        const float t = Saturate(ring / float(profile.rings));
        const vec3 along = path.Direction(t);
        if (profile.widthTowards)
            across = profile.widthTowards(t);
        across = normalize(across - along * dot(across, along));

        const int beyondEnd = ring < 0 ? ring : max(ring - profile.rings, 0);
        const float rounding = beyondEnd / float(EndRings);
        const vec2 half = profile.halfSize(t);
        const vec2 here = half * max(std::sqrt(1 - rounding * rounding), 0.02f);
        const vec3 centre = vec3(path.At(t)) + along * min(half.x, half.y) * profile.endLength * rounding;
        AddRing(mesh, centre, across * here.x, cross(along, across) * here.y, t, profile);
    }
    mesh.CloseRings(uint32_t(profile.around));
    return mesh;
}

Mesh Tube(const Curve& path, int rings, int around) {
    const auto radius = [&](float t) { return vec2(path.At(t).w); };
    return Sweep(path, {.halfSize = radius, .widthTowards = {}, .rings = rings, .around = around});
}

} // namespace Drawing
