/*
 * Plays states of an interface animation, each a list of values that go from one number, vector or
 * color to another. Trigger, or the state a controller begins with, leads to Play, which resolves
 * names and texts into movements once. Move then writes the values for the time passed, first from
 * Play itself and after that from OnUpdate. Values of different kinds travel as a Vector4, which
 * the table in FindKind can read from an object and write to it.
 */
#include "engine/ui/Animator.h"

#include "engine/AnchoredRect.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

namespace Engine {

// Something that can be moved, by name. get fills a Vector4 in the form that set takes, so Play
// can begin where an object stands.
struct Animator::Kind {
    std::string_view name;
    Vector4 (*get)(const SceneObject& object);
    void (*set)(SceneObject& object, const Vector4& value);
};

namespace {

Vector4 ToVector(const Color& color) { return {color.r, color.g, color.b, color.a}; }
Color ToColor(const Vector4& value) { return {value.x, value.y, value.z, value.w}; }
Vector4 ToVector(const Vector2& value) { return {value, 0, 0}; }
Color ColorOf(const SceneObject& object) {
    const Handle<Graphic> graphic = object.Get<Graphic>();
    return graphic ? graphic->BaseColor() : Color();
}
void SetColorOf(SceneObject& object, const Color& color) {
    if (const Handle<Graphic> graphic = object.Get<Graphic>())
        graphic->SetColor(color);
}

Vector4 Alpha(const SceneObject& object) {
    const Handle<GroupFade> fade = object.Get<GroupFade>();
    return Vector4(fade ? fade->Alpha() : ColorOf(object).a);
}
void SetAlpha(SceneObject& object, const Vector4& value) {
    if (const Handle<GroupFade> fade = object.Get<GroupFade>())
        fade->SetAlpha(value.x);
    else
        SetColorOf(object, ColorOf(object).WithAlpha(value.x));
}

/// One number stands for all of them.
std::optional<Vector4> Parse(const std::string& text) {
    if (const std::optional<Color> color = Authored::ReadColor(text))
        return ToVector(*color);
    Vector4 value{0};
    const int count = Authored::ReadNumbers(text, &value[0], 4);
    if (count < 1)
        return std::nullopt;
    // A lone number 2 becomes (2, 2, 2, 2), of which scale takes x and y, and rotation x.
    return count == 1 ? Vector4(value.x) : value;
}

// A share runs from 0 to 1, and the curves keep both ends. Halfway, Out is already at 1 - 0.5 *
// 0.5 * 0.5 = 0.875; InOut is at 0.5 there, but at 0.156 after a quarter.
float Eased(float share, Easing easing) {
    switch (easing) {
    case Easing::Out:
        return 1 - (1 - share) * (1 - share) * (1 - share);
    case Easing::InOut:
        return share * share * (3 - 2 * share);
    case Easing::None:
        break;
    }
    return share;
}

} // namespace

const Animator::Kind* Animator::FindKind(const std::string& name) {
    // Static, since movements keep pointers into the table and Move compares them.
    static const Kind Kinds[] = {
        {"alpha", Alpha, SetAlpha},
        {"color", [](const SceneObject& object) { return ToVector(ColorOf(object)); },
         [](SceneObject& object, const Vector4& value) { SetColorOf(object, ToColor(value)); }},
        {"scale", [](const SceneObject& object) { return Vector4(object.Transform().LocalScale(), 0); },
         [](SceneObject& object, const Vector4& value) {
             object.Transform().SetLocalScale({value.x, value.y, 1});
         }},
        {"rotation", [](const SceneObject& object) { return Vector4(object.Transform().LocalEuler().z); },
         [](SceneObject& object, const Vector4& value) {
             object.Transform().SetLocalEuler({0, 0, value.x});
         }},
        {"at",
         [](const SceneObject& object) { return ToVector(AsRect(&object.Transform())->AnchoredPosition()); },
         [](SceneObject& object, const Vector4& value) {
             // AsRect needs no check here, as Play takes no target that isn't a rectangle.
             AsRect(&object.Transform())->SetAnchoredPosition(Vector2(value));
         }},
        {"size", [](const SceneObject& object) { return ToVector(AsRect(&object.Transform())->SizeDelta()); },
         [](SceneObject& object, const Vector4& value) {
             AsRect(&object.Transform())->SetSizeDelta(Vector2(value));
         }},
        {"shift",
         [](const SceneObject& object) {
             const Handle<Image> image = object.Get<Image>();
             return ToVector(image ? image->Shift() : Vector2(0));
         },
         [](SceneObject& object, const Vector4& value) {
             if (const Handle<Image> image = object.Get<Image>())
                 image->SetShift(Vector2(value));
         }},
    };
    const auto found =
        std::find_if(std::begin(Kinds), std::end(Kinds), [&](const Kind& kind) { return kind.name == name; });
    return found == std::end(Kinds) ? nullptr : found;
}

// The result points into _states, so it holds until SetController replaces them. Of equal names
// the first counts.
const AnimationState* Animator::FindState(const std::string& name) const {
    const auto found = std::find_if(_states.begin(), _states.end(),
                                    [&](const AnimationState& state) { return state.name == name; });
    return found == _states.end() ? nullptr : &*found;
}

void Animator::SetController(AnimationController controller) {
    _begins = std::move(controller.begins);
    _states = std::move(controller.states);
    _triggers = std::move(controller.triggers);
    _state.clear();
    _movements.clear();
    if (const AnimationState* first = FindState(_begins))
        Play(*first);
}

void Animator::OnStarted() {
    // A state that was played before the start goes on and isn't replaced by the first one.
    if (const AnimationState* first = FindState(_begins); first && _state.empty())
        Play(*first);
}

void Animator::Trigger(const std::string& name) {
    for (const AnimationTrigger& trigger : _triggers) {
        // A trigger whose state isn't found is passed over, so a later one of the same name can
        // still lead somewhere.
        const AnimationState* state = trigger.name == name ? FindState(trigger.state) : nullptr;
        if (state)
            return Play(*state);
    }
    Log::Error("The trigger \"" + name + "\" leads to no state", this);
}

// Begins at time 0, also when the state is already playing. A value that can't be resolved is
// logged and left out, while the others move.
void Animator::Play(const AnimationState& state) {
    _state = state.name;
    _repeats = state.repeats;
    _time = 0;
    _movements.clear();
    for (const AnimatedValue& value : state.values) {
        const Kind* kind = FindKind(value.value);
        const Handle<Engine::Transform> target =
            value.path.empty() ? &Transform() : Transform().Find(value.path);
        const std::optional<Vector4> to = Parse(value.to);
        if (!kind || !target || !target->IsRect() || !to) {
            Log::Error("The animation \"" + state.name + "\" can't move \"" + value.value + "\" of \"" +
                           value.path + "\" to \"" + value.to + "\"",
                       this);
            continue;
        }
        // The present value is read before anything moves. If a list moves one value twice, the
        // second movement without a from thus begins there too, not where the first one ends.
        const Vector4 from = Parse(value.from).value_or(kind->get(target->Object()));
        _movements.push_back({kind, target->Object(), from, *to, value.delay, value.seconds, value.easing});
    }
    Move();
    // OnUpdate hands over to Component once a state has ended, so updates are asked for again
    // here.
    ResumeUpdates();
}

float Animator::Move() {
    // A value that went to and fro within a frame would have the screen drawn again, at rest too.
    const Movement* const behindLast = _movements.data() + _movements.size();
    // Of movements with the same kind and object, the last in the list whose delay is over rules;
    // the earlier ones are no longer written.
    const auto isFollowed = [&](const Movement& movement) {
        return std::any_of(&movement + 1, behindLast, [&](const Movement& later) {
            return later.kind == movement.kind && later.object == movement.object && later.delay <= _time;
        });
    };
    float end = 0;
    for (const Movement& movement : _movements) {
        const float passed = _time - movement.delay;
        // Counted before the jump below, so delayed and overruled movements also keep the state
        // running.
        end = std::max(end, movement.delay + movement.seconds);
        if (passed < 0 || !movement.object || isFollowed(movement))
            continue;
        // With a delay of 0.1 and 0.2 seconds, time 0.2 gives a share of 0.5. A movement of 0
        // seconds is at its goal at once.
        const float share = movement.seconds > 0 ? std::min(passed / movement.seconds, 1.0f) : 1;
        movement.kind->set(*movement.object,
                           glm::mix(movement.from, movement.to, Eased(share, movement.easing)));
    }
    return end;
}

void Animator::OnUpdate(float seconds) {
    _time += seconds;
    const float end = Move();
    if (_time < end)
        return;
    // What ran over is kept: with an end of 1, time 1.1 goes on at 0.1. An end of 0 can't be
    // divided by, so such a state counts as ended though it repeats.
    if (_repeats && end > 0)
        _time = std::fmod(_time, end);
    else
        Component::OnUpdate(seconds);
}

} // namespace Engine
