#pragma once

#include "core/util/Gliding.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Transform.h"

#include <optional>

namespace Brantor::Ultrasound {

/// Lifts, lowers and tilts the bed with all that lies on it, for users who stand beside it: the left stick
/// moves it and the right one tilts it, as do the thumbs of fists. The others in the room see it. A body that
/// tilted alone would sink into the bed.
class BedLift : public Engine::Component {
public:
    RECORD(BedLift, _lift, _top, BodyMinHeight, BodyMaxHeight, _mostTilt)

    float Height() const { return _lift->LocalPosition().y; }
    /// In degrees; the feet are up.
    float Tilt() const;
    // These tell somebody who has entered the room.
    Engine::Vector3 BodyPosition() const { return _top->Position(); }
    Engine::Quaternion BodyRotation() const { return _top->Rotation(); }

    /// A place on the body, as if the bed stood as it did at first; and back.
    Engine::Vector3 ToFirst(const Engine::Vector3& place) const;
    Engine::Vector3 FromFirst(const Engine::Vector3& place) const;

protected:
    void OnStarted() override;
    void OnUpdate(float seconds) override;

private:
    struct Way {
        float direction = 0;         // that the user wants
        std::optional<float> guided; // where somebody else has brought it
    };

    void FollowHands();
    void MoveByHand(float seconds);
    void Guide(Way& way, float end);
    void FollowGuide(float seconds);
    void MoveTo(float height, float tilt);
    void ShareEnd();
    void Share();

    Engine::Handle<Engine::Transform> _lift, _top; // what it carries tilts
    float BodyMinHeight = 0, BodyMaxHeight = 0;
    float _mostTilt = 0; // degrees, to either side
    Engine::Vector3 _first{0};
    Way _height, _tilt;
    std::optional<Gliding> _glide; // where somebody else wants it
    int _framesUnsent = 0;
};

} // namespace Brantor::Ultrasound
