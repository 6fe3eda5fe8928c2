#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// A muscle with a form of its own, between lines of fibres that run from its origin to its end. Across them
/// its section is an ellipse that follows the lines, out of all bones; `w` is half its thickness.
struct MuscleFan {
    std::vector<Curve> lines;
    /// Which part of its length is tendon at the origin, and from where on at the end.
    float tendonTo = 0, tendonFrom = 1;
    int along = 20, around = 20;
    /// How much fuller its edges are than an ellipse's: 1 is an ellipse, less is squarer.
    float fullness = 0.75f;
    /// How many times its way out of bones is evened, so that it passes over several as over one.
    int evened = 0;
};

Part MakeFan(std::string id, const MuscleFan& fan);

} // namespace Drawing
