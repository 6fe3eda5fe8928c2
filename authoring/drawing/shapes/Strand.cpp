/*
 * Turns a few sections into a chain of closely set places, each with a middle, an outward
 * direction and both half sizes. NearestTo finds the nearest piece of the middle line, blends its
 * two places and measures to an ellipsoid there. SpokesWithin walks the same chain and sets rings
 * of spokes around it, and a ball around the whole strand lets distant questions end early.
 */
#include "authoring/drawing/shapes/Strand.h"

#include "authoring/drawing/shapes/Curve.h"

namespace Drawing {

namespace {

constexpr int PlacesPerSection = 5;

} // namespace

Strand::Strand(const std::vector<Section>& sections) {
    Curve middles, outwards;
    for (const Section& section : sections) {
        middles.points.push_back(vec4(section.middle, section.halfWidth));
        outwards.points.push_back(vec4(normalize(section.outward), section.halfThickness));
    }
    // Needs at least two sections, or the division below has nothing to divide by. Three sections
    // give 10 steps and so 11 places.
    const int count = PlacesPerSection * int(sections.size() - 1);
    for (int i = 0; i <= count; ++i) {
        const float t = float(i) / float(count);
        Place place{middles.At(t), outwards.At(t), middles.Direction(t), vec3(0)};
        // Keeps both half sizes above zero, also where the curve between two sections dips below
        // them.
        place.middle.w = max(place.middle.w, 0.05f);
        place.outward.w = max(place.outward.w, 0.05f);
        _places.push_back(place);
    }
    for (std::size_t i = 0; i + 1 < _places.size(); ++i) {
        const vec3 way(_places[i + 1].middle - _places[i].middle);
        // Divided by the squared length, so that one dot product gives the part of the way: for a
        // piece 4 long, a point 3 along it gives 0.75. The last place has no next one and keeps
        // zero.
        _places[i].toNext = way / dot(way, way);
    }
    for (const Place& place : _places)
        _middle += vec3(place.middle) / float(_places.size());
    for (const Place& place : _places)
        _radius = max(_radius, length(vec3(place.middle) - _middle) + max(place.middle.w, place.outward.w));
}

NearPlace Strand::NearestTo(vec3 p, float limit) const {
    // Beyond the limit this returns a NearPlace as it is by default, not one that holds the limit.
    if (length(p - _middle) - _radius > limit)
        return {};
    std::size_t nearest = 0;
    float least = 1e9f, part = 0;
    for (std::size_t i = 0; i + 1 < _places.size(); ++i) {
        const vec3 from(_places[i].middle), way = vec3(_places[i + 1].middle) - from;
        const float along = Saturate(dot(p - from, _places[i].toNext));
        const vec3 apart = p - from - way * along;
        // Squared distances are enough to compare. The pieces are compared by their middle line
        // alone, whatever their width.
        if (const float distance = dot(apart, apart); distance < least) {
            least = distance;
            nearest = i;
            part = along;
        }
    }
    const Place &one = _places[nearest], &other = _places[nearest + 1];
    const vec4 middle = mix(one.middle, other.middle, part), outward = mix(one.outward, other.outward, part);
    const vec3 along = normalize(mix(one.along, other.along, part)), way = p - vec3(middle);
    // The blended outward direction may lean along the strand; taking that share away makes it
    // square to `along` again.
    const vec3 up = normalize(vec3(outward) - along * dot(vec3(outward), along));
    const float thinnest = min(middle.w, outward.w);
    // The point as seen from the strand: across, outwards and along. The last is near zero beside
    // the strand and grows past its ends, where the ellipsoid's third radius rounds them off.
    const vec3 seen(dot(way, cross(along, up)), dot(way, up), dot(way, along));
    return {Ellipsoid(seen, {middle.w, outward.w, thinnest}), thinnest};
}

Spokes Strand::SpokesWithin(float apart) const {
    float whole = 0, widest = 0;
    for (std::size_t i = 0; i < _places.size(); ++i) {
        whole += i > 0 ? length(vec3(_places[i].middle - _places[i - 1].middle)) : 0;
        widest = max(widest, max(_places[i].middle.w, _places[i].outward.w));
    }
    const int rings = max(int(whole / apart), 8), around = 2 * clamp(int(3.5f * widest / apart), 6, 14);
    Spokes spokes;
    for (int ring = 0; ring <= rings; ++ring) {
        const float place = float(ring) / float(rings) * float(_places.size() - 1);
        // The last ring falls on the last place, which has no next one. With 11 places it becomes
        // i = 9 and part = 1.
        const std::size_t i = min(std::size_t(place), _places.size() - 2);
        const float part = place - float(i);
        const vec4 middle = mix(_places[i].middle, _places[i + 1].middle, part),
                   outward = mix(_places[i].outward, _places[i + 1].outward, part);
        const vec3 along = mix(_places[i].along, _places[i + 1].along, part);
        const vec3 across = normalize(cross(along, vec3(outward))), up = normalize(cross(across, along));
        spokes.emplace_back();
        for (int k = 0; k < around; ++k) {
            const float angle = 2 * Pi * float(k) / float(around);
            const vec3 sideways = across * std::cos(angle), upwards = up * std::sin(angle);
            // The spokes begin on the longer axis of the ellipse, not all in its middle. With half
            // sizes 3 and 1 they start up to 2 out sideways, and each is as long as the smaller
            // half size, here 1.
            spokes.back().push_back({vec3(middle) + sideways * max(middle.w - outward.w, 0.0f) +
                                         upwards * max(outward.w - middle.w, 0.0f),
                                     vec3(middle) + sideways * middle.w + upwards * outward.w});
        }
    }
    return spokes;
}

float Strand::HalfThickness() const {
    float most = 0;
    // The smaller half size counts at each place, whichever way the strand is flattened.
    for (const Place& place : _places)
        most = max(most, min(place.middle.w, place.outward.w));
    return most;
}

} // namespace Drawing
