#pragma once

#include "authoring/drawing/shapes/Curve.h"
#include "authoring/drawing/shapes/Wrap.h"

#include <functional>

namespace Drawing {

/// The length of the longest of so many lines, each through places from 0 to `last`.
float LongestLine(int lines, int last, const std::function<vec3(int line, int place)>& at);

/// A smooth, bent plate through rows of points; `w` is half its thickness there.
class Sheet {
public:
    /// All rows hold as many points. `rows` and `columns` tell how finely the plate is followed.
    Sheet(const std::vector<Curve>& lines, int rows, int columns);

    float Distance(vec3 p) const { return NearestTo(p).distance; }

    /// Looks no further than `limit`.
    NearPlace NearestTo(vec3 p, float limit = 1e9f) const;

    float Width() const { return _width; } // where it is widest

    /// To its surface, in rings about `apart` from each other, around its edges and along its lines.
    Spokes SpokesWithin(float apart) const;
    /// How far across the lines a spoke of a ring lies, from 0 to 1.
    static float ShareOf(std::size_t spoke, std::size_t around);

private:
    struct Triangle {
        vec4 a, b, c;
        vec3 across; // of the corners
    };
    /// Neighbouring triangles, with the ball around them.
    struct Patch {
        vec3 middle;
        float radius;
        std::vector<Triangle> triangles;
    };

    std::vector<Curve> _lines;
    std::vector<Patch> _patches;
    float _width = 0;
};

} // namespace Drawing
