#pragma once

#include "authoring/drawing/shapes/Wrap.h"

#include <vector>

namespace Drawing {

/// One place along a strand. Its cross-section is an ellipse whose thickness points outwards.
struct Section {
    vec3 middle, outward;
    float halfWidth, halfThickness;
};

/// A smooth band through its sections, with round ends.
class Strand {
public:
    explicit Strand(const std::vector<Section>& sections);

    /// Looks no further than `limit`.
    NearPlace NearestTo(vec3 p, float limit = 1e9f) const;

    /// To its surface, in rings about `apart` from each other.
    Spokes SpokesWithin(float apart) const;

    float HalfThickness() const; // where it is thickest

private:
    struct Place {
        vec4 middle, outward; // with half the width and half the thickness
        vec3 along, toNext;   // the latter is divided by its squared length
    };
    std::vector<Place> _places;
    vec3 _middle{0}; // of the ball around it
    float _radius = 0;
};

} // namespace Drawing
