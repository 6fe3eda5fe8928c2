#pragma once

#include "engine/Math.h"
#include "engine/drawing/Texture.h"

#include <vector>

/// What one step of a ray adds to the picture, so that it needn't be computed at each place.
class StepColors {
public:
    static constexpr int Count = 2048; // every device takes a texture of this width

    /// `columns` give the opacity of a step when there are 512 of them; it is as clear with more or fewer.
    /// Only values between the last two are seen, as shares of all columns.
    StepColors(const std::vector<Engine::Vector4>& columns, float steps, float lowest, float highest);

    /// Each has the sum of all colours before it, multiplied by their opacity. From two of them follows the
    /// mean of those that a step passes: single ones would look grainy.
    Engine::TextureRef Texture() const;
    std::vector<bool> Visible() const;
    /// Of a value between 0 and 1.
    float Opacity(float value) const { return _colors[std::size_t(value * (Count - 2))].a; }

private:
    std::vector<Engine::Vector4> _colors;
};
