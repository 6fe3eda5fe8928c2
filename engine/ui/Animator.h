#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"

#include <string>
#include <vector>

namespace Engine {

/// How a movement goes on: it ends softly, begins softly too, or is even.
enum class Easing { Out, InOut, None };
ENUMERATION(Easing, Out, InOut, None)

/// One value that moves: `path` leads to an object below (empty: its own), `value` is one of alpha, color,
/// scale, rotation, at, size, shift (of a picture behind its frame).
struct AnimatedValue {
    std::string path, value;
    std::string from, to; // as in templates; an empty `from` begins where it is
    float delay = 0, seconds = 0.2f;
    Easing easing = Easing::Out;
    RECORD(AnimatedValue, path, value, from, to, delay, seconds, easing)
};

struct AnimationState {
    std::string name;
    std::vector<AnimatedValue> values;
    bool repeats = false;
    RECORD(AnimationState, name, values, repeats)
};

struct AnimationTrigger {
    std::string name, state;
    RECORD(AnimationTrigger, name, state)
};

struct AnimationController {
    std::string begins; // the state that needs no trigger; may be none
    std::vector<AnimationState> states;
    std::vector<AnimationTrigger> triggers;
    RECORD(AnimationController, begins, states, triggers)
};

/// Moves interface objects: a trigger leads to a state, whose values then go there.
class Animator : public Component {
public:
    RECORD(Animator, _begins, _states, _triggers)

    void SetController(AnimationController controller);
    void Trigger(const std::string& name);
    void Play(const AnimationState& state);
    const std::string& State() const { return _state; }

protected:
    void OnStarted() override;
    void OnUpdate(float seconds) override;

private:
    struct Kind;
    struct Movement {
        const Kind* kind;
        Handle<SceneObject> object;
        Vector4 from, to;
        float delay, seconds;
        Easing easing;
    };

    static const Kind* FindKind(const std::string& name);
    const AnimationState* FindState(const std::string& name) const;
    /// To where they are by now; returns when the last one ends.
    float Move();

    std::string _begins;
    std::vector<AnimationState> _states;
    std::vector<AnimationTrigger> _triggers;
    std::string _state;
    bool _repeats = false;
    std::vector<Movement> _movements;
    float _time = 0;
};

} // namespace Engine
