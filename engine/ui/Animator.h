#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"

#include <string>
#include <vector>

namespace Engine {

/// One value that moves: `path` leads to an object below (empty: its own), `value` is one of alpha, color,
/// scale, rotation, at, size.
struct AnimatedValue {
    std::string path, value;
    std::string from, to; // as in templates; an empty `from` begins where it is
    float delay = 0, seconds = 0.2f;
    RECORD(AnimatedValue, path, value, from, to, delay, seconds)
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

/// A small animation controller for interface objects: a trigger leads to a state, whose values then move
/// there.
class Animator : public Component {
public:
    RECORD(Animator, _states, _triggers)

    void Trigger(const std::string& name);
    const std::string& State() const { return _state; }

protected:
    void OnUpdate(float seconds) override;

private:
    struct Kind;
    struct Movement {
        const Kind* kind;
        Handle<SceneObject> object;
        Vector4 from, to;
        float delay, seconds;
    };

    static const Kind* FindKind(const std::string& name);
    void Begin(const AnimationState& state);

    std::vector<AnimationState> _states;
    std::vector<AnimationTrigger> _triggers;
    std::string _state;
    bool _repeats = false;
    std::vector<Movement> _movements;
    float _time = 0;
};

} // namespace Engine
