#pragma once

#include "anatomy/SavedViews.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Routine.h"

#include <optional>
#include <string>

/// Holds the model in headsets: whatever a question is about comes before the user's eyes, large enough to
/// point at its smallest bones. Hands move, turn and scale its parent, whose origin lies in the region's
/// middle.
class RegionBeforeUser : public Engine::Component {
public:
    RECORD(RegionBeforeUser, _Reach, _Smallest, _Below)

    /// From now on each shows the side from which it is meant to be seen.
    void FollowViews();
    /// Once its parts are there. What hands have done to the model goes back.
    void Show();

private:
    /// Brings its middle into the parent's origin. Returns the parent's place.
    Engine::Vector3 Center(const Brantor::DevelopmentTools::SavedPose& pose);

    float _Reach = 0;    // from the eyes to the region's front, in metres
    float _Smallest = 0; // smaller regions grow up to this size
    float _Below = 0;    // the eyes is its middle
    std::string _view;   // that is shown
    std::optional<Brantor::DevelopmentTools::SavedPose> _pose; // of the next one, as a screen shows it
    Engine::Vector3 _home{0};
};
