#include "authoring/drawing/sample/Folds.h"

#include <array>
#include <map>
#include <optional>
#include <unordered_map>

namespace Drawing {

namespace {

class Surface {
public:
    Surface(const Part& part, std::vector<std::uint32_t>& corners)
        : _part(part), _points(part.mesh.points), _corners(corners), _outwards(_points.size(), vec3(0)) {
        _edges.reserve(corners.size());
        for (std::uint32_t first = 0; first < corners.size(); first += 3) {
            const vec3 normal = NormalOf(corners[first], corners[first + 1], corners[first + 2]);
            for (std::uint32_t i = first; i < first + 3; ++i)
                _outwards[corners[i]] += normal;
            AddEdges(first);
        }
    }

    /// Whether any triangle has changed.
    bool Unfold() {
        bool isChanged = false;
        for (std::uint32_t first = 0; first < _corners.size(); first += 3) {
            if (Facing(_corners[first], _corners[first + 1], _corners[first + 2]) < 0)
                isChanged |= TurnBestEdge(first);
        }
        return isChanged;
    }

    /// Turns edges that cross bends or borders into such as follow them: light runs evenly over these.
    bool FollowForms() {
        bool isChanged = false;
        for (std::uint32_t first = 0; first < _corners.size(); first += 3) {
            for (std::uint32_t side = 0; side < 3; ++side) {
                const std::optional<Pair> pair = PairAt(first, side);
                if (!pair)
                    continue;
                const auto& [one, other, a, b, c, d] = *pair;
                constexpr float Gain = 0.9f, LeastFacing = 0.8f;
                if (ChangeAlong(c, d) > Gain * ChangeAlong(a, b) ||
                    min(Facing(a, d, c), Facing(d, b, c)) < LeastFacing)
                    continue;
                Turn(*pair);
                isChanged = true;
                break;
            }
        }
        return isChanged;
    }

private:
    /// Two triangles that share the edge from `a` to `b`.
    struct Pair {
        std::uint32_t first, second;
        std::uint32_t a, b, c, d;
    };

    /// How unevenly light and colour change from one point to the other.
    float ChangeAlong(std::uint32_t a, std::uint32_t b) const {
        const vec3 way = _points[b] - _points[a], &from = _part.mesh.normals[a], &to = _part.mesh.normals[b];
        float change = length(way) * length(to - from) + 2 * std::abs(dot(way, from + to));
        if (!_part.paint.empty())
            change += 2 * length(way) * length(Covering(a) - Covering(b));
        return change;
    }
    vec3 Covering(std::uint32_t point) const {
        const vec4& paint = _part.paint[point];
        return paint.a * (1.0f - vec3(paint));
    }

    vec3 NormalOf(std::uint32_t a, std::uint32_t b, std::uint32_t c) const {
        return cross(_points[b] - _points[a], _points[c] - _points[a]);
    }
    /// From 1, as its corners do, to -1.
    float Facing(std::uint32_t a, std::uint32_t b, std::uint32_t c) const {
        const vec3 normal = NormalOf(a, b, c), outwards = _outwards[a] + _outwards[b] + _outwards[c];
        return dot(normal, outwards) / max(length(normal) * length(outwards), 1e-20f);
    }
    static std::uint64_t Edge(std::uint32_t from, std::uint32_t to) { return std::uint64_t(from) << 32 | to; }
    void AddEdges(std::uint32_t first) {
        for (std::uint32_t i = 0; i < 3; ++i)
            _edges[Edge(_corners[first + i], _corners[first + (i + 1) % 3])] = first;
    }

    std::optional<Pair> PairAt(std::uint32_t first, std::uint32_t side) const {
        const std::uint32_t a = _corners[first + side], b = _corners[first + (side + 1) % 3],
                            c = _corners[first + (side + 2) % 3];
        const auto other = _edges.find(Edge(b, a));
        if (other == _edges.end())
            return std::nullopt;
        const std::uint32_t second = other->second;
        for (std::uint32_t i = 0; i < 3; ++i) {
            const std::uint32_t d = _corners[second + i];
            if (d != a && d != b && d != c && !_edges.contains(Edge(c, d)) && !_edges.contains(Edge(d, c)))
                return Pair{first, second, a, b, c, d};
        }
        return std::nullopt;
    }

    bool TurnBestEdge(std::uint32_t first) {
        std::optional<Pair> best;
        float most = 0;
        for (std::uint32_t side = 0; side < 3; ++side) {
            const std::optional<Pair> pair = PairAt(first, side);
            if (!pair)
                continue;
            const auto& [one, other, a, b, c, d] = *pair;
            if (const float facing = min(Facing(a, d, c), Facing(d, b, c)); facing > most) {
                most = facing;
                best = pair;
            }
        }
        if (best)
            Turn(*best);
        return best.has_value();
    }

    void Turn(const Pair& pair) {
        const auto& [one, other, a, b, c, d] = pair;
        _edges.erase(Edge(a, b));
        _edges.erase(Edge(b, a));
        std::ranges::copy(std::initializer_list{a, d, c}, _corners.begin() + one);
        std::ranges::copy(std::initializer_list{d, b, c}, _corners.begin() + other);
        AddEdges(one);
        AddEdges(other);
    }

    const Part& _part;
    const std::vector<vec3>& _points;
    std::vector<std::uint32_t>& _corners;
    std::vector<vec3> _outwards;
    std::unordered_map<std::uint64_t, std::uint32_t> _edges; // the first corner of the triangle that has it
};

/// Two triangles with the same corners that face each other close nothing but themselves. Those that hang on
/// nothing are a small thing of their own.
void DropFlaps(std::vector<std::uint32_t>& corners) {
    using Triple = std::array<std::uint32_t, 3>;
    struct Sorted {
        Triple corners;
        int facing; // 1 or -1: to which side
    };
    const auto sorted = [&](std::size_t first) {
        Triple triple{corners[first], corners[first + 1], corners[first + 2]};
        std::ranges::rotate(triple, std::ranges::min_element(triple));
        const int facing = triple[1] < triple[2] ? 1 : -1;
        std::ranges::sort(triple);
        return Sorted{triple, facing};
    };
    std::map<Triple, int> excess; // of those that face to one side
    for (std::size_t first = 0; first < corners.size(); first += 3) {
        const auto [triple, facing] = sorted(first);
        excess[triple] += facing;
    }
    std::unordered_map<std::uint32_t, int> uses;
    for (const std::uint32_t corner : corners)
        ++uses[corner];
    std::vector<std::uint32_t> kept;
    for (std::size_t first = 0; first < corners.size(); first += 3) {
        const bool isAlone = std::all_of(&corners[first], &corners[first] + 3,
                                         [&](std::uint32_t corner) { return uses[corner] == 2; });
        const auto [triple, facing] = sorted(first);
        int& left = excess[triple];
        if (!isAlone && left * facing <= 0)
            continue;
        left -= facing;
        kept.insert(kept.end(), &corners[first], &corners[first] + 3);
    }
    corners = std::move(kept);
}

} // namespace

void Unfold(const Part& part, std::vector<std::uint32_t>& corners) {
    constexpr int MostTimes = 4;
    Surface surface(part, corners);
    for (int time = 0; time < MostTimes && surface.Unfold(); ++time) {
    }
    for (int time = 0; time < MostTimes && surface.FollowForms(); ++time) {
    }
    DropFlaps(corners);
}

} // namespace Drawing
