#pragma once

#include "anatomy/SavedViews.h"
#include "core/scheduling/Manager.h"
#include "engine/Box.h"
#include "engine/Transform.h"
#include "interaction/camera/KeptView.h"
#include "interaction/camera/LookOrder.h"
#include "interaction/camera/ViewInHeadset.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Brantor::Anatomy {

enum class ModelModes;

/// Where the model stands, from where one looks at it and at what, and all that before something else was
/// shown.
///
/// The camera stands at the same place on every screen; `Subject` tells each of them what has to fit beside
/// its windows.
class ModelView : public Engine::Tracked, public Manager {
public:
    using Ids = LookOrder::Ids;

    /// Each opening of a module has its own.
    static Engine::Handle<ModelView> Instance();

    // Of the full model while it is left. Where it doesn't tell what one has looked at, its parts do.
    const ModelHolderNonVRTransformValues& _ModelHolderPcTransformValues() const { return _fullModel.model; }
    const Engine::Vector3& _PcCameraPosition() const { return _fullModel.camera; }
    const std::optional<LookedAt>& FullModelLookedAt() const { return _fullModel.lookedAt; }
    /// When the full model is shown next. From where one would see nothing of it, the view is that of the
    /// start.
    void SetFullModelView(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera,
                          const std::optional<LookedAt>& lookedAt = {});

    // The same of the microscopic model.
    const ModelHolderNonVRTransformValues& _MicroHolderValues() const { return _microscopic.model; }
    const Engine::Vector3& _MicroCameraPosition() const { return _microscopic.camera; }
    const std::optional<LookedAt>& MicroscopicLookedAt() const { return _microscopic.lookedAt; }
    void SetMicroscopicView(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera,
                            const std::optional<LookedAt>& lookedAt = {});

    // The same of the action.
    const ModelHolderNonVRTransformValues& _ActionHolderValues() const { return _action.model; }
    const Engine::Vector3& _ActionCameraPosition() const { return _action.camera; }
    const std::optional<LookedAt>& ActionLookedAt() const { return _action.lookedAt; }
    void SetActionView(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera,
                       const std::optional<LookedAt>& lookedAt = {});

    /// All of that, by the model's mode.
    KeptView& Kept(ModelModes mode);

    /// By which rooms tell what somebody has moved: the mode of the anatomy module. None in other modules.
    static std::optional<std::int32_t> ShownModel();
    /// Of what one looks at, in the model's space. None where others can't know it.
    static std::optional<Engine::Vector3> ShownMiddle();
    /// Somebody has moved the model while he still looked at something with this middle. Where the view is
    /// about something else by now, that stays in its place, and the model stands there.
    static std::optional<Engine::Vector3> PlaceUnlessAbout(const Engine::Vector3& middle);
    /// Of the model that somebody in the room has moved, by its mode, where another one is shown here; else
    /// null.
    static KeptView* Away(const std::optional<std::int32_t>& mode);
    void CentreAway(KeptView& away) const;
    /// By a headset, with its limits.
    void ResizeAway(KeptView& away, const Engine::Vector3& scale) const;

    /// Before single parts are shown alone.
    void CacheModelHolderAndCameraPos();
    /// Afterwards: back to what was seen before, unless something else has been looked at since.
    void ApplyModelHolderAndCameraPos(const Ids& singleParts);
    const ModelHolderNonVRTransformValues& HolderBeforeSingleParts() const {
        return _beforeSingleParts.model;
    }
    const Engine::Vector3& CameraBeforeSingleParts() const { return _beforeSingleParts.camera; }
    const std::optional<LookedAt>& LookedAtBeforeSingleParts() const { return _beforeSingleParts.lookedAt; }
    void SetViewBeforeSingleParts(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera,
                                  const std::optional<LookedAt>& lookedAt);

    /// Flies to these parts, which stay within the model.
    void LookAt(const Ids& ids, const Outlines& parts, const Engine::Vector3& camera);
    /// The same to those that are there, all together. The others in the room go along.
    void LookAtAll(const Ids& ids);
    /// They are all that is shown, and the camera is on its way there.
    void ShowAlone(const Ids& ids, const Outlines& parts);
    /// They have been chosen beside what is shown. Where there is no room for both, the view is about them.
    void TakeIn(const Ids& ids, const Outlines& parts);
    using Extent = ShownThing::Extent;
    /// All of them, or at least so much that they fill the picture between the windows.
    bool AreSeen(const Outlines& parts, Extent least) const;
    /// Turns the model to one of its sides around what one looks at. Does nothing where that is the whole
    /// model. From a side where the camera would stand within the body and others hide it, one sees the whole
    /// body, until the next turn.
    bool TurnTo(const Engine::Quaternion& side, float seconds);
    /// Where the user goes back to from what the view is about: the whole body is as large as at the start.
    /// None where nothing else is shown around that.
    std::optional<Engine::Vector3> PlaceBeforeWhole() const;
    /// The same of a model that is away.
    std::optional<Engine::Vector3> PlaceBeforeWhole(const KeptView& away) const;
    /// Before somebody moves or turns the model, or takes away some of it: from where one sees the whole of
    /// it, that is what he means.
    static void MeanWhole();
    /// Before somebody comes nearer: where little of the body is shown, or what he has looked at is gone, he
    /// means what he sees, and not the middle of something else. True if the view is about that from now on.
    static bool MeanWhatIsLeft();
    /// For those who look at another model meanwhile.
    void TellFlight() const;
    /// Brings all that is shown to the middle, as large as it was at first. False where that is the whole
    /// body.
    bool Centre(float seconds);

    /// Whether that was ever about something.
    bool HasLooked() const { return !_looks.IsEmpty(); }
    /// What the view is about; none: the whole body.
    const std::optional<ShownThing>& Thing() const { return _looks.Thing(); }
    /// Its parts have gone apart or together, so the picture needs another area beside windows. What the user
    /// has come nearer to stays where it is.
    void FollowSpread() const;
    /// It stands elsewhere.
    void ReplaceThing(std::optional<ShownThing> thing);
    /// At the whole body, with these parts.
    void LookAtWhole(const Ids& ids);
    void Show(const DevelopmentTools::SavedPose& pose);
    /// The same where the whole model stood at the start.
    ShownThing InPicture() const;
    // For somebody who goes on with it elsewhere. None while the parts that tell it are on their way.
    std::optional<LookedAt> NowLookedAt() const;
    void Continue(const LookedAt& lookedAt);

    /// In headsets: they see at a glance what somebody has chosen by its picture. Without seconds at once.
    void BringBeforeUser(const ModelPicture& picture, float seconds);
    /// Towards which the model turns there.
    Engine::Vector3 UserEyes() const { return ModelBeforeUser::Now(_start).eyes.position; }

    /// The camera looks from there at parts that are on their way: these tell what is shown.
    void MeasureNext(const Engine::Vector3& eye);

    /// Puts the model, at once, to where it stood at the start, and as large.
    void PlaceAtStart();
    /// Glides to where both stood at the start.
    void ResetModelHolder();

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Engine::Transform& Model() const;
    void FollowMicroscopicModels();
    void FollowActions();
    void FollowRegions();
    KeptView AtStart() const;
    KeptView Checked(const ModelHolderNonVRTransformValues& model, const Engine::Vector3& camera,
                     const std::optional<LookedAt>& lookedAt) const;
    std::optional<Engine::Vector3> PlaceBeforeWhole(const LookOrder& looks, const Ids& seen,
                                                    const Engine::Vector3& model) const;
    /// With both at rest.
    KeptView Present() const;
    void Show(const KeptView& view);
    /// Of a view whose parts are there now.
    void Measure(const Outlines& parts, ShownThing::Extent extent);
    void LookAtAlone(std::optional<ShownThing> thing);
    void MeasureBody();
    enum class Looked { AtAnother, FromAnotherSide };
    /// Whoever shows or turns the model goes by it.
    void Tell(Looked looked = Looked::AtAnother);
    /// All that is shown with what the view is about.
    void TellAround() const;
    void FollowParts();
    void TellFullModel() const;
    /// Some of them have gone.
    void FollowLooks();
    bool IsInPicture(const Outlines& parts) const;
    /// What of these the picture shows between its windows; nothing for nothing.
    std::optional<ShownThing> SeenNow(const Outlines& parts) const;
    /// What one still sees there; none where that is hardly anything.
    Ids LeftInPicture() const;
    /// What one looks at, once the model is turned like this, by others that lie around it.
    bool IsHiddenWithinBody(const Engine::Quaternion& side) const;
    void GoToThing(float seconds);
    /// In headsets, where a whole body stays in its place.
    void TakeInBeforeUser(const Ids& ids, const Outlines& parts);
    /// The camera comes before parts that it doesn't see well.
    void GoWithinBody(const Ids& ids, const Outlines& parts);
    void GoToWhole(float duration);
    void LookAtWholeSystem(const std::string& system);
    /// Shows the whole model again when none of these is in the picture of what one looks at.
    void BringIntoPicture(const Ids& ids);
    /// One that was merged with what is shown is seen whole beside that.
    void TakeInView(const Ids& ids);
    /// At all that is shown, unless that is about a whole body.
    void LookAtFew();
    /// Turning goes around the middle of all parts.
    void CenterPivot();

    Engine::Vector3 _start{0}; // the model's place, in a headset with its feet on the floor
    KeptView _fullModel, _microscopic, _action, _beforeSingleParts, _none;
    LookOrder _looks;
    std::unique_ptr<ViewInHeadset> _headset;    // null on a screen
    std::optional<Engine::Vector3> _unmeasured; // from where one looks at parts that are on their way
};

} // namespace Brantor::Anatomy
