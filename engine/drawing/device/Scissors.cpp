#include "engine/drawing/device/Scissors.h"

#include <GLES3/gl3.h>

namespace Engine {

namespace {

void Cut(const Rect& area) { glScissor(int(area.x), int(area.y), int(area.width), int(area.height)); }

} // namespace

Scissors::Scissors(const Rect& pixels) : _areWithin(glIsEnabled(GL_SCISSOR_TEST)) {
    glGetIntegerv(GL_SCISSOR_BOX, _before.data());
    const auto& [x, y, width, height] = _before;
    const Rect around{float(x), float(y), float(width), float(height)};
    glEnable(GL_SCISSOR_TEST);
    Cut(_areWithin ? pixels.Intersection(around) : pixels);
}

Scissors::~Scissors() {
    if (_areWithin)
        glScissor(_before[0], _before[1], _before[2], _before[3]);
    else
        glDisable(GL_SCISSOR_TEST);
}

Rect PixelsOfShare(const Rect& share) {
    std::array<GLint, 4> target{};
    glGetIntegerv(GL_VIEWPORT, target.data());
    const Vector2 first(target[0], target[1]), size(target[2], target[3]);
    const Vector2 low = first + glm::round(share.Position() * size),
                  high = first + glm::round((share.Position() + share.Size()) * size);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

} // namespace Engine
