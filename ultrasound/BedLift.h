#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

#include <optional>
#include <vector>

namespace Brantor::Ultrasound {

/// Lifts and lowers the bed with all that lies on it, for users who stand beside it: the left stick does, or the
/// thumb of a left fist. The others in the room see it.
class BedLift : public Engine::Component {
public:
    RECORD(BedLift, _carried, BodyMinHeight, BodyMaxHeight)

    float Height() const;
    /// Tells somebody who has entered the room.
    Engine::Vector3 BodyPosition() const { return _carried.front()->Position(); }

protected:
    void OnStarted() override;
    void OnUpdate(float seconds) override;

private:
    void FollowHands();
    void MoveTo(float height);
    void MoveProbe(float way);
    void Share();

    std::vector<Engine::Handle<Engine::Transform>> _carried; // the body first
    float BodyMinHeight = 0, BodyMaxHeight = 0;
    float _direction = 0;          // that the user wants
    std::optional<float> _guided; // where somebody else has brought it
    int _framesUnsent = 0;
};

} // namespace Brantor::Ultrasound
