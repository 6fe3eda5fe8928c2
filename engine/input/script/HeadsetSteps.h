#pragma once

#include "engine/Math.h"
#include "engine/Result.h"
#include "engine/input/Input.h"

#include <optional>
#include <string>
#include <string_view>

namespace Engine {

struct HandReport;
class Runtime;
class ScriptedHeadset;

/// The steps of a script that wears a headset. The first one puts it on.
class HeadsetSteps {
public:
    explicit HeadsetSteps(Runtime& runtime) : _runtime(runtime) {}

    static bool Has(std::string_view step);
    static std::optional<HandSide> SideNamed(std::string_view name);

    Result<> Do(std::string_view step, std::string_view argument);
    void PutOn() { Worn(); }
    bool IsWorn() const { return _headset != nullptr; }
    /// What a mouse would do there: the hand points at whatever is seen at this pixel. The trigger stands for
    /// the left button, the grip for the others.
    void Use(HandSide side, InputEvent::Kind kind, const Vector2& pixel, MouseButton button);
    /// Where the hand is, as the step `hand` takes it.
    std::string PlaceOf(HandSide side);

private:
    using Work = Result<> (HeadsetSteps::*)(std::string_view argument);
    struct Kind;
    static const Kind Kinds[];

    /// Of a phone or tablet that shows the user's room.
    Result<> MoveDevice(std::string_view argument);
    Result<> MoveHead(std::string_view argument);
    Result<> MoveHand(std::string_view argument);
    Result<> PullTrigger(std::string_view argument);
    Result<> Squeeze(std::string_view argument);
    Result<> Pull(std::string_view argument, float HandReport::* control);
    Result<> PushStick(std::string_view argument);
    Result<> PressButton(std::string_view argument);
    Result<> BendFingers(std::string_view argument);

    ScriptedHeadset& Worn();

    Runtime& _runtime;
    ScriptedHeadset* _headset = nullptr; // the runtime's headset has it
};

} // namespace Engine
