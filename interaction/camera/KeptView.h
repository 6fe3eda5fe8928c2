#pragma once

#include "interaction/camera/LookOrder.h"
#include "interaction/camera/ModelHolderNonVRTransformValues.h"

#include <optional>

namespace Brantor::Anatomy {

/// Where a model stands, from where one looks at it and at what, while something else is shown. Others in the
/// room may still see it, and change that.
struct KeptView {
    ModelHolderNonVRTransformValues model;
    Engine::Vector3 camera{0}; // 0: where it was at the start
    std::optional<LookedAt> lookedAt;
    std::optional<float> way;  // by which zooming has brought the camera there, if the others count it, too
    std::optional<int> choice; // of the `Subject`, if that is still the same

    /// What it is about; none: the whole model.
    std::optional<ShownThing> Thing() const;
    Engine::Vector3 Eye() const;
    /// The camera has flown there. Without anything to look at, it's about the whole model again.
    void LookAt(Look look, const Engine::Vector3& from);
    /// The model has been turned to one of its sides, around that.
    void TurnTo(const Engine::Quaternion& side);
    /// All of these parts has been brought to the middle, or the whole model to its place at the start.
    void Centre(const LookOrder::Ids& parts, const Engine::Vector3& start);
    /// As `ZoomController` hears of it.
    void Zoom(const Engine::Vector3& velocity, const std::optional<float>& wayBefore);

private:
    void Bring(const Engine::Vector3& middle, const Engine::Vector3& place);
};

} // namespace Brantor::Anatomy
