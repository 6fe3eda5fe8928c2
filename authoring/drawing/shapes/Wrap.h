#pragma once

#include "authoring/drawing/shapes/Polygoniser.h"

namespace Drawing {

/// From within a shape to where its surface would lie if nothing else were there.
struct Spoke {
    vec3 from, to;
};

/// Rings around something long, of as many spokes each. Those that lie on opposite faces mirror each other:
/// the one at `i` and the one so many before the ring's end.
using Spokes = std::vector<std::vector<Spoke>>;

/// The shape's surface as it is met along the spokes, at most `reach` beyond them, with round ends. Small
/// steps are smoothed away, so that its rows of points run like fibres. From its ends it grows
/// over `taper` of its length: bluntly from the first, evenly from the last, which passes into a tendon.
Mesh Wrap(const Shape& shape, const Spokes& spokes, float reach, int smoothing, vec2 taper = vec2(0));

} // namespace Drawing
