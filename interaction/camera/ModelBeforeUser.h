#pragma once

#include "anatomy/SavedViews.h"
#include "engine/xr/Pose.h"
#include "interaction/camera/ModelHolderNonVRTransformValues.h"

#include <optional>
#include <vector>

namespace Brantor::Anatomy {

/// What somebody is to look at: the model from one side, and in the middle what it is about.
struct ModelPicture {
    Engine::Vector3 middle{0};             // in the model's space
    Engine::Quaternion turned{1, 0, 0, 0}; // the model, for somebody who looks along -z
    float height = 0;                      // in the model's space

    /// As a screen shows what stands in the middle of its world.
    static ModelPicture Of(const DevelopmentTools::SavedPose& pose);
    /// Without what a screen has below that: the window that plays it.
    static ModelPicture OfAction(const DevelopmentTools::SavedPose& pose);
};

/// Where the model stands in headsets so that a picture of it is seen at a glance: at arm's length, or, where
/// people stand around it, larger in their middle. Whole bodies stay where they are, in life size.
struct ModelBeforeUser {
    Engine::Vector3 body{0};       // the place of a whole one
    Engine::Pose eyes;             // upright
    std::optional<float> distance; // from there to everybody's middle; none for somebody alone

    /// Those of the user, or in a room those of the first one there, so that all see the same.
    static ModelBeforeUser Now(const Engine::Vector3& body);

    ModelHolderNonVRTransformValues PlaceOf(const ModelPicture& picture) const;
    /// As far aside and as much of a picture as there must be so that none of these points, in the model's
    /// space, stands before a window. Glass may, as it hides none.
    ModelPicture BesideWindows(ModelPicture picture, const std::vector<Engine::Vector3>& solids) const;
    /// Between the windows at both sides, and neither overhead nor at the feet.
    bool Sees(const Engine::Vector3& point) const;
    /// What is seen like this from there.
    ModelPicture PictureOf(const Engine::Vector3& middle, const Engine::Quaternion& turned,
                           float height) const;

private:
    /// From how somebody who looks along -z sees the model.
    Engine::Quaternion Side() const;
    bool IsBeforeWindows(const Engine::Vector3& point) const;
};

} // namespace Brantor::Anatomy
