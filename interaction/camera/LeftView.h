#pragma once

#include "interaction/camera/ShownThing.h"

#include <optional>

namespace Brantor::Anatomy {

/// What somebody has looked at who left the body like this. Scenes keep no more of that than the parts, and
/// where model and camera stood; he may have come nearer, or turned the model.
struct LeftView {
    std::optional<ShownThing> focused, shown; // as `ModelView` has them

    /// From the start, one comes nearer to the whole model straight ahead.
    static bool IsOfWholeModel(const Engine::Vector3& eye);
    /// Of parts that aren't seen whole. Among tall ones, one looks at something within the body.
    static LeftView From(const Engine::Vector3& eye, Engine::Transform& model, const Outlines& parts,
                         bool areTall);
};

} // namespace Brantor::Anatomy
