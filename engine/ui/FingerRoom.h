#pragma once

#include "engine/AnchoredRect.h"

namespace Engine {

/// What fingers need to meet a control, in canvas units. Nothing where the interface is worked by mouse or
/// hand. A control whose picture is smaller reacts around it, too, and layouts keep controls apart.
struct FingerRoom : Tracked {
    float size = 0, gap = 0;

    /// That of this run, which the start fills in.
    static FingerRoom& Current();
    /// Whether fingers work the interface.
    bool IsNeeded() const { return size > 0; }

    /// Where a finger means the control, the point of it that is nearest; else the point itself.
    Vector2 PointOn(const Rect& control, const Vector2& point) const;
    /// Between two neighbours that are controls of these lengths; 0 without any wish.
    float Between(const SceneObject& one, float length, const SceneObject& next, float nextLength) const;
};

} // namespace Engine
