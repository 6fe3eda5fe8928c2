#pragma once

#include "engine/Math.h"
#include "engine/Texture.h"

#include <vector>

/// What one step of a ray adds to the picture at each value, so that it needn't be computed at each place.
class StepColors {
public:
    static constexpr int Count = 2048; // every device takes a texture of this width

    /// `columns` give the opacity of a step when there are 512 of them. It is as clear with more or fewer.
    StepColors(const std::vector<Engine::Vector4>& columns, float steps);

    /// Colours are multiplied by their opacity.
    Engine::TextureRef Texture() const;
    /// Whether anything is to be seen at each value; nothing is outside this range.
    std::vector<bool> VisibleWithin(int first, int last) const;

private:
    std::vector<Engine::Vector4> _colors;
};
