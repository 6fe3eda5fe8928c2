#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/xr/Pose.h"

#include <optional>

/// Lets users with headsets stand around the model that they share, since all of them begin at one place of
/// the world. The others hear by a property who stands where.
class PlaceInRoom : public Engine::Component {
public:
    RECORD(PlaceInRoom, _Anatomy, _Dicom)

protected:
    void OnCreated() override;

private:
    void FollowRoom();
    bool IsTaken(int place) const;
    void StandAt(int place);

    float _Anatomy = 0, _Dicom = 0;    // metres from the first place to the model's middle
    std::optional<int> _place;         // none outside a room
    std::optional<Engine::Pose> _home; // of the user's floor
};
