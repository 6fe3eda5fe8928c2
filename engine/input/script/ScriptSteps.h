#pragma once

#include "engine/Handle.h"
#include "engine/Result.h"
#include "engine/Routine.h"
#include "engine/input/Input.h"
#include "engine/input/script/HeadsetSteps.h"
#include "engine/input/script/ScriptTarget.h"

#include <chrono>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Runtime;

/// The hands and eyes of a script: does one step after another.
class ScriptSteps : public Tracked {
public:
    explicit ScriptSteps(Runtime& runtime) : _runtime(runtime), _headset(runtime) {}

    /// Begins a step; a line that is none fails at once.
    Routine Do(std::string line);
    /// What the last one said, once its routine has ended: an answer, which may be empty, or why it failed.
    const Result<std::string>& Outcome() const { return _outcome; }
    /// Whether it was a step that ended the program.
    bool HasQuit() const { return _hasQuit; }
    /// Once a frame, for the statistics.
    void CountFrame();

private:
    using Work = Routine (ScriptSteps::*)(std::string argument);
    struct Kind;
    static const Kind Kinds[];

    Routine Wait(std::string argument);
    Routine WaitUntilGone(std::string argument);
    Routine Click(std::string argument);
    Routine DoubleClick(std::string argument);
    Routine Hover(std::string argument);
    Routine Press(std::string argument);
    Routine Release(std::string argument);
    Routine Drag(std::string argument);
    Routine Wheel(std::string argument);
    Routine Touch(std::string argument);
    Routine Pinch(std::string argument);
    Routine Type(std::string argument);
    Routine PressKey(std::string argument);
    Routine Point(std::string argument);
    Routine Part(std::string argument);
    Routine Free(std::string argument);
    Routine List(std::string argument);
    Routine Meshes(std::string argument);
    Routine Shoot(std::string argument);
    Routine Frames(std::string argument);
    Routine Sleep(std::string argument);
    Routine Statistics(std::string argument);
    Routine Quit(std::string argument);

    /// Ends with `_point` set, or with a failure.
    Routine Reach(std::string target);
    /// The same, once it stands still.
    Routine Approach(std::string target);
    Routine ClickAt(MouseButton button, int times);
    /// As the answer, or in a file if one is named.
    void Tell(const std::string& list, std::string_view file);
    /// Fingers come down, move together, and go up.
    Routine MoveFingers(std::vector<Vector2> from, std::vector<Vector2> to);

    void Fail(std::string why) { _outcome = Error(std::move(why)); }
    bool HasFailed() const { return !_outcome; }
    void Feed(InputEvent event);
    void FeedPointer(InputEvent::Kind kind, MouseButton button = MouseButton::Left);
    void FeedKey(Key key, bool down);

    Runtime& _runtime;
    HeadsetSteps _headset;
    Result<std::string> _outcome = std::string();
    double _waitsUntil = 0;
    Vector2 _point{0};
    HandSide _hand = HandSide::Right; // that clicks in a headset
    std::vector<MouseButton> _held;
    bool _hasQuit = false;

    struct {
        int frames = 0;
        double milliseconds = 0, longest = 0;
        std::optional<std::chrono::steady_clock::time_point> last;
    } _measured;
};

} // namespace Engine
