#pragma once

#include "anatomy/SavedViews.h"
#include "engine/Routine.h"
#include "engine/Transform.h"
#include "interaction/camera/ModelBeforeUser.h"
#include "interaction/camera/ShownThing.h"

#include <optional>

namespace Brantor::Anatomy {

class ModelView;

/// What a `ModelView` does in headsets: what one looks at comes before the user's eyes, and stands there
/// again when he has put on the headset or joined others.
class ViewInHeadset : public Engine::Tracked {
public:
    /// With the place of a whole body.
    ViewInHeadset(ModelView& view, const Engine::Vector3& start);

    /// What is seen of it there then.
    std::optional<ShownThing> Bring(const ModelPicture& picture, float seconds) const;
    /// In a room, that is made for those who stand around it: whoever has walked up to what was there before
    /// comes back.
    void StandAround() const;
    /// As hands have turned it, and as large as at first.
    void BringAgain(float seconds);
    /// All of them, by somebody who looks ahead.
    bool AreSeen(const Outlines& parts) const;
    /// These parts, where they are.
    ShownThing Measure(const Outlines& parts) const;
    /// The thing and what has come beside it.
    ShownThing With(const ShownThing& thing, const Outlines& parts) const;

private:
    Engine::Transform& Model() const;
    ShownThing Measure(const Engine::Box& parts) const;
    void FollowRegions();
    /// Hands may have moved the model and its parts before a view replaces them. Older ones have no pose.
    void ReplaceRegion();
    static Engine::Routine BringToWearer(Engine::Handle<ViewInHeadset> self);

    ModelView& _view;
    Engine::Vector3 _start;
    std::optional<DevelopmentTools::SavedPose> _nextPose; // of the view that opens
};

} // namespace Brantor::Anatomy
