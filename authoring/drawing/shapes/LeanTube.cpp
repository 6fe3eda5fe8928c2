#include "authoring/drawing/shapes/LeanTube.h"

namespace Drawing {

namespace {

/// A place on the path with the tube's slope there, by how much it becomes thicker on its way.
struct Place {
    vec4 middle;
    vec3 along;
    float slope;
};

std::vector<Place> PlacesOn(const Curve& path) {
    constexpr int BetweenPoints = 4;
    const int count = BetweenPoints * int(path.points.size() - 1);
    std::vector<Place> places;
    for (int i = 0; i <= count; ++i)
        places.push_back({path.At(float(i) / float(count)), vec3(0), 0});
    for (int i = 0; i <= count; ++i) {
        const vec4 way =
            places[std::size_t(min(i + 1, count))].middle - places[std::size_t(max(i - 1, 0))].middle;
        const float length = max(glm::length(vec3(way)), 1e-5f);
        places[std::size_t(i)].along = vec3(way) / length;
        places[std::size_t(i)].slope = way.w / length;
    }
    return places;
}

/// How many rings the way from one place to the next needs. The surface between two of them lies equally far
/// from the true one everywhere, and never has a visible edge.
float RingsBetween(const Place& one, const Place& other, float exactness) {
    constexpr float Thin = 0.0165f, PerThickness = 0.05f, LargestTurn = 0.5f;
    const float turn = length(other.along - one.along) + 0.7f * std::abs(other.slope - one.slope);
    const float way = length(vec3(other.middle) - vec3(one.middle));
    const float apart = (Thin + PerThickness * one.middle.w) / exactness;
    return max(std::sqrt(turn * way / (8 * apart)), turn / LargestTurn);
}

std::vector<Place> Rings(const Curve& path, float exactness) {
    const std::vector<Place> places = PlacesOn(path);
    std::vector<float> needed{0};
    for (std::size_t i = 1; i < places.size(); ++i)
        needed.push_back(needed.back() + RingsBetween(places[i - 1], places[i], exactness));
    const int pieces = max(int(needed.back() + 0.6f), 1);
    std::vector<Place> rings{places.front()};
    std::size_t next = 1;
    for (int i = 1; i < pieces; ++i) {
        const float wanted = needed.back() * float(i) / float(pieces);
        while (next + 1 < places.size() && needed[next] < wanted)
            ++next;
        const Place &before = places[next - 1], &after = places[next];
        const float part =
            Saturate((wanted - needed[next - 1]) / max(needed[next] - needed[next - 1], 1e-6f));
        rings.push_back({mix(before.middle, after.middle, part),
                         normalize(mix(before.along, after.along, part)),
                         mix(before.slope, after.slope, part)});
    }
    rings.push_back(places.back());
    return rings;
}

class Builder {
public:
    explicit Builder(int around) : _around(uint32_t(around)) {}

    /// Its light leans from outwards to this direction by its length.
    void AddRing(const Place& place, float share = 1, vec3 lean = vec3(0)) {
        _across = normalize(_across - place.along * dot(_across, place.along));
        const vec3 aside = cross(place.along, _across);
        for (uint32_t i = 0; i < _around; ++i) {
            const float angle = 2 * Pi * float(i) / float(_around);
            const vec3 out = _across * std::cos(angle) + aside * std::sin(angle);
            _mesh.points.push_back(vec3(place.middle) + out * place.middle.w * share);
            _mesh.normals.push_back(normalize((out - place.along * place.slope) * (1 - length(lean)) + lean));
        }
    }

    void AddTip(vec3 point, vec3 normal) {
        _mesh.points.push_back(point);
        _mesh.normals.push_back(normal);
    }

    /// `hasTips` tells which ends have one, in the order in which they were added behind the rings.
    Mesh Close(bool hasFirstTip, bool hasLastTip) {
        const uint32_t tips = uint32_t(hasFirstTip) + uint32_t(hasLastTip);
        const uint32_t end = uint32_t(_mesh.points.size()) - tips, last = end - _around;
        for (uint32_t i = 0; i < _around; ++i) {
            const uint32_t next = (i + 1) % _around;
            for (uint32_t ring = 0; ring < last; ring += _around) {
                _mesh.triangles.push_back({ring + i, ring + next, ring + next + _around});
                _mesh.triangles.push_back({ring + i, ring + next + _around, ring + i + _around});
            }
            if (hasFirstTip)
                _mesh.triangles.push_back({end, next, i});
            else if (i > 0 && i + 1 < _around)
                _mesh.triangles.push_back({0, next, i});
            if (hasLastTip)
                _mesh.triangles.push_back({end + tips - 1, last + i, last + next});
            else if (i > 0 && i + 1 < _around)
                _mesh.triangles.push_back({last, last + i, last + next});
        }
        return std::move(_mesh);
    }

private:
    uint32_t _around;
    Mesh _mesh;
    vec3 _across{0.31f, 0.53f, 0.79f};
};

} // namespace

Mesh MakeLeanTube(const LeanTube& tube) {
    // Of the wall and of the way into a cut end, and how far a round one reaches, in parts of the radius.
    constexpr float Mouth = 0.74f, Edge = 0.06f, Depth = 1.2f, TipHeight = 0.7f;
    std::vector<Place> rings = Rings(tube.path, tube.exactness);
    const Place first = rings.front(), last = rings.back();
    Builder builder(tube.around);
    const auto cut = [&](const Place& place, float side, std::initializer_list<int> steps) {
        for (const int step : steps) { // over the edge, and over the wall into the pipe
            Place at = place;
            at.middle += vec4(place.along * side * Edge * place.middle.w, 0);
            at.slope = 0;
            builder.AddRing(at, step == 0 ? 1 - Edge : Mouth, place.along * side * 0.9f);
        }
    };
    const auto add = [&](const Place& place, float side, TubeEnd end) {
        const vec3 middle(place.middle), out = place.along * side;
        if (end == TubeEnd::Cut)
            builder.AddTip(middle - out * Depth * place.middle.w, out);
        else if (end == TubeEnd::Round)
            builder.AddTip(middle + out * TipHeight * place.middle.w, out);
        else if (end == TubeEnd::Pointed)
            builder.AddTip(middle, out);
    };
    if (tube.start == TubeEnd::Cut)
        cut(first, -1, {1, 0});
    if (tube.start == TubeEnd::Pointed && rings.size() > 2)
        rings.erase(rings.begin());
    if (tube.end == TubeEnd::Pointed && rings.size() > 2)
        rings.pop_back();
    for (const Place& ring : rings)
        builder.AddRing(ring);
    if (tube.end == TubeEnd::Cut)
        cut(last, 1, {0, 1});
    add(first, -1, tube.start);
    add(last, 1, tube.end);
    return builder.Close(tube.start != TubeEnd::Hidden, tube.end != TubeEnd::Hidden);
}

} // namespace Drawing
