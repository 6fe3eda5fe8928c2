#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

/// How one object moves, against where it stands at rest: numbers for moments that lie evenly in a movement's
/// time. Two moments or more where there are any.
struct MovementTrack {
    std::string path;             // below the player
    std::vector<float> positions; // x, y and z, in metres
    std::vector<float> rotations; // quaternions: x, y, z and w
    std::vector<float> scales;    // x, y and z
    RECORD(MovementTrack, path, positions, rotations, scales)
};

struct Movement {
    float seconds = 1;
    std::vector<MovementTrack> tracks;
    RECORD(Movement, seconds, tracks)

    /// As JSON.
    static Result<std::shared_ptr<const Movement>> Read(std::string_view text);
};
using MovementRef = std::shared_ptr<const Movement>;

/// Moves the objects below it, again and again.
class MovementPlayer : public Component {
public:
    RECORD(MovementPlayer)

    /// Everything is at rest again; a movement begins to play from there when it gets a speed. Null: none.
    void SetMovement(MovementRef movement);
    const MovementRef& Movement() const { return _movement; }
    void SetSpeed(float speed);
    /// 1 is the movement's end, 1.5 the middle of the second time.
    void SetTime(double time);
    double Time() const { return _time; }

protected:
    void OnUpdate(float seconds) override;

private:
    struct Moved {
        Handle<Engine::Transform> object;
        Vector3 position, scale;
        Quaternion rotation;
    };

    void Pose();

    MovementRef _movement;
    std::vector<Moved> _moved; // one for each track, with its place at rest
    double _time = 0;
    float _speed = 0;
};

} // namespace Engine
