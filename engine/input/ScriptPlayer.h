#pragma once

#include "engine/Handle.h"
#include "engine/Math.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

class Runtime;

/// What a script asks for and only the application knows.
class ScriptAnswers : public Tracked {
public:
    /// Where on the screen the part with this id can be clicked, in pixels from the lower left; nothing while
    /// it is hidden. Set it with `Runtime::Current().Single<ScriptAnswers>()->partOnScreen = ...`.
    std::function<std::optional<Vector2>(const std::string& id)> partOnScreen;
    /// How much of the model is seen beside the windows, as JSON: all of it, or what these words name.
    std::function<std::string(const std::vector<std::string>& names)> modelInSight;
};

/// Does what a script says, step after step, the way a user would: it feeds the same events as the window.
class ScriptPlayer {
public:
    /// A file's first failing step ends the run. "-" reads steps from standard input instead, answers each
    /// with one line on standard output, and goes on.
    ScriptPlayer(Runtime& runtime, const std::string& file);
    ~ScriptPlayer();

    /// Once a frame, before the input is taken in. Never waits for anything.
    void Update();

private:
    struct State;
    std::unique_ptr<State> _state;
};

} // namespace Engine
