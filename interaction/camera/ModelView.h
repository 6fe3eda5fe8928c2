#pragma once

#include "anatomy/SavedViews.h"
#include "core/scheduling/Manager.h"
#include "engine/Box.h"
#include "engine/Transform.h"
#include "interaction/camera/ModelHolderNonVRTransformValues.h"

#include <limits>
#include <optional>

namespace Brantor::Anatomy {

/// Where the model stands and from where one looks at it, and what that was before something else was shown.
class ModelView : public Engine::Tracked, public Manager {
public:
    /// Each opening of a module has its own.
    static Engine::Handle<ModelView> Instance();

    // Of the full model while it is left.
    const ModelHolderNonVRTransformValues& _ModelHolderPcTransformValues() const { return _fullModel.model; }
    const Engine::Vector3& _PcCameraPosition() const { return _fullModel.camera; }
    /// When the full model is shown next. Places that aren't numbers mean those of the start.
    void SetFullModelView(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera);

    // The same of the microscopic model.
    const ModelHolderNonVRTransformValues& _MicroHolderValues() const { return _microscopic.model; }
    const Engine::Vector3& _MicroCameraPosition() const { return _microscopic.camera; }
    void SetMicroscopicView(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera);

    // The same of the action.
    const ModelHolderNonVRTransformValues& _ActionHolderValues() const { return _action.model; }
    const Engine::Vector3& _ActionCameraPosition() const { return _action.camera; }
    void SetActionView(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera);

    // Around a look at single parts.
    void CacheModelHolderAndCameraPos();
    void ApplyModelHolderAndCameraPos();
    const ModelHolderNonVRTransformValues& HolderBeforeSingleParts() const {
        return _beforeSingleParts.model;
    }
    const Engine::Vector3& CameraBeforeSingleParts() const { return _beforeSingleParts.camera; }
    void SetViewBeforeSingleParts(const ModelHolderNonVRTransformValues& model,
                                  const Engine::Vector3& camera);

    /// Puts the model, at once, to where it stood at the start, and as large.
    void PlaceAtStart();
    /// Glides to where both stood at the start.
    void ResetModelHolder();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    struct View {
        ModelHolderNonVRTransformValues model;
        Engine::Vector3 camera{0}; // 0: where it was at the start
    };

    Engine::Transform& Model() const;
    void FollowMicroscopicModels();
    /// In a headset, where hands have left the model.
    void FollowMicroscopicPlace();
    void FollowActions();
    static View Checked(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera);
    /// With both at rest.
    View Present() const;
    void Show(const View& view);
    void Show(const DevelopmentTools::SavedPose& pose);
    /// Hands may have moved the model and its parts before a view replaces them.
    void ResetNewRegionalForVR();
    /// Views are made for screens that are wider than high. On others, the camera steps back until all of it
    /// is in the picture, as far as it reached to both sides before, in halves of the picture's height.
    void FitToNarrowScreen(const Engine::Box& shown, float reach = std::numeric_limits<float>::infinity());
    /// Turning goes around the middle of all parts.
    void CenterPivot();

    Engine::Vector3 _start{0}; // the model's place, in a headset with its feet on the floor
    View _fullModel, _microscopic, _action, _beforeSingleParts;
    std::optional<Engine::Vector3> _viewPoint; // of a view whose parts are on their way
};

} // namespace Brantor::Anatomy
