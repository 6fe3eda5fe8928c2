/*
 * Carries out the script steps that move a headset, its hands and a device in the user's room. Do
 * finds the step's row in a table and calls the member named there, which reads the argument and
 * writes the result into the scripted headset's report or, for the device, into the room view. The
 * headset comes into being when Worn is first called, and the runtime owns it from then on. Use
 * and PlaceOf work on the same report: one aims a hand at a pixel and presses, the other writes a
 * hand's pose back as text.
 */
#include "engine/input/script/HeadsetSteps.h"

#include "engine/Runtime.h"
#include "engine/SceneObject.h"
#include "engine/Text.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Pointing.h"
#include "engine/picking/Picking.h"
#include "engine/ui/Canvas.h"
#include "engine/xr/BareHand.h"
#include "engine/xr/Headset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/ScriptedHeadset.h"
#include "engine/xr/ScriptedRoom.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Engine {

struct HeadsetSteps::Kind {
    std::string_view name;
    Work work;
};

// Has and Do both search this table, so a new row makes a step known and runnable at once.
const HeadsetSteps::Kind HeadsetSteps::Kinds[] = {
    {"head", &HeadsetSteps::MoveHead},       {"hand", &HeadsetSteps::MoveHand},
    {"trigger", &HeadsetSteps::PullTrigger}, {"grip", &HeadsetSteps::Squeeze},
    {"stick", &HeadsetSteps::PushStick},     {"button", &HeadsetSteps::PressButton},
    {"fingers", &HeadsetSteps::BendFingers}, {"device", &HeadsetSteps::MoveDevice},
};

namespace {

constexpr std::string_view Away = "away";

/// "1,2,-3"; nothing for another count.
template <std::size_t count> std::optional<std::array<float, count>> ReadNumbers(std::string_view text) {
    const std::vector<std::string_view> words = Split(Trimmed(text), ',');
    std::array<float, count> numbers;
    // The word count is checked before words[i] is read, so "1,2" for three numbers fails at the
    // first round instead of reaching past the end.
    for (std::size_t i = 0; i < count; ++i) {
        const std::optional<float> number =
            words.size() == count ? ParseFloat(Trimmed(words[i])) : std::nullopt;
        // Infinity and NaN are refused here, so callers need to check only the range.
        if (!number || !std::isfinite(*number))
            return std::nullopt;
        numbers[i] = *number;
    }
    return numbers;
}

/// To the right, up, and clockwise.
Quaternion TurnedBy(float yaw, float pitch, float roll) { return FromEuler({-pitch, yaw, -roll}); }

/// Where the eyes meet something at a pixel, or else a point in front of them.
Vector3 PlaceAt(const Camera& camera, const Vector2& pixel) {
    // With nothing under the pixel, the point lies 2 along the ray, so there is a direction to
    // point in even then.
    constexpr float InTheAir = 2, Furthest = 100;
    const Ray ray = camera.ScreenToRay(pixel);
    const std::vector<Pointing::Hit> elements = Runtime::Current().Pointing().HitsAt(pixel);
    // The interface comes first: the scene is only searched when no element is hit. Hits are
    // sorted front to back, so the first one's canvas gives the distance.
    if (!elements.empty())
        return ray.At(Canvas::Of(elements.front().object->Transform())->DistanceAlong(ray));
    const auto hit = Runtime::Current().Single<Picking>()->Cast(ray, Picking::AllLayers, Furthest);
    return hit ? hit->point : ray.At(InTheAir);
}

} // namespace

bool HeadsetSteps::Has(std::string_view step) {
    return std::ranges::find(Kinds, step, &Kind::name) != std::end(Kinds);
}

std::optional<HandSide> HeadsetSteps::SideNamed(std::string_view name) {
    return name == "left"    ? std::optional(HandSide::Left)
           : name == "right" ? std::optional(HandSide::Right)
                             : std::nullopt;
}

Result<> HeadsetSteps::Do(std::string_view step, std::string_view argument) {
    // The step must be one that Has accepts, because the row found is used at once.
    const Kind* kind = std::ranges::find(Kinds, step, &Kind::name);
    return (this->*kind->work)(Trimmed(argument));
}

ScriptedHeadset& HeadsetSteps::Worn() {
    if (!_headset) {
        auto headset = std::make_unique<ScriptedHeadset>();
        // The plain pointer is taken before the move, which leaves the unique_ptr empty. It only
        // refers to the headset; the runtime's headset owns it.
        _headset = headset.get();
        _runtime.Headset().Add(std::move(headset));
    }
    return *_headset;
}

namespace {

/// "0,1.6,0 10,-5"; nothing for anything else.
std::optional<Pose> ReadPose(std::string_view text) {
    const auto [where, turn] = SplitOnce(text, ' ');
    const auto place = ReadNumbers<3>(where);
    // Missing angles mean straight ahead, while malformed ones fail. "0,1.6,0 10,-5" stands at
    // height 1.6 and looks 10 degrees to the right and 5 down.
    const auto angles = turn.empty() ? std::array<float, 2>{} : ReadNumbers<2>(turn);
    if (!place || !angles)
        return std::nullopt;
    return Pose{{(*place)[0], (*place)[1], (*place)[2]}, TurnedBy((*angles)[0], (*angles)[1], 0)};
}

} // namespace

Result<> HeadsetSteps::MoveHead(std::string_view argument) {
    HeadsetReport& report = Worn().report;
    // "away" changes only this flag, and the head keeps its last pose in the report. The next pose
    // sets the flag again.
    report.isWorn = argument != Away;
    if (!report.isWorn)
        return {};
    const std::optional<Pose> pose = ReadPose(argument);
    if (!pose)
        return Error("it needs X,Y,Z YAW,PITCH in metres and degrees, or \"away\"");
    report.head = *pose;
    return {};
}

Result<> HeadsetSteps::MoveDevice(std::string_view argument) {
    const std::optional<Pose> pose = ReadPose(argument);
    if (!pose)
        return Error("it needs X,Y,Z YAW,PITCH in metres and degrees");
    std::unique_ptr<RoomView>& view = _runtime.Single<PresentRoomView>()->view;
    // Any other view, or none, gives way to a scripted room. One that is there already stays, and
    // only its device moves.
    if (!dynamic_cast<ScriptedRoom*>(view.get()))
        view = std::make_unique<ScriptedRoom>();
    static_cast<ScriptedRoom&>(*view).device = *pose;
    return {};
}

Result<> HeadsetSteps::MoveHand(std::string_view argument) {
    const auto [name, rest] = SplitOnce(argument, ' ');
    const std::optional<HandSide> side = SideNamed(name);
    const auto [where, turn] = SplitOnce(Trimmed(rest), ' ');
    const auto place = ReadNumbers<3>(where);
    const auto angles = turn.empty() ? std::array<float, 3>{} : ReadNumbers<3>(turn);
    // "away" isn't a place, so reading it as numbers fails; this flag keeps that from counting as
    // an error.
    const bool isAway = where == Away;
    if (!side || (!isAway && (!place || !angles)))
        return Error("it needs a hand, left or right, and X,Y,Z YAW,PITCH,ROLL or \"away\"");
    HandReport& hand = Worn().report.HandAt(*side);
    if (isAway) {
        hand.kind = HandKind::None;
        return {};
    }
    // A hand that was away comes back as a controller. One that shows fingers keeps them while it
    // moves.
    if (hand.kind == HandKind::None)
        hand.kind = HandKind::Controller;
    hand.grip = hand.aim = {{(*place)[0], (*place)[1], (*place)[2]},
                            TurnedBy((*angles)[0], (*angles)[1], (*angles)[2])};
    return {};
}

namespace {

struct HandValue {
    HandSide side;
    float value;
};

/// "right 0.5"; 1 without a number.
Result<HandValue> ReadValue(std::string_view argument) {
    const auto [name, rest] = SplitOnce(argument, ' ');
    const std::optional<HandSide> side = HeadsetSteps::SideNamed(name);
    const std::optional<float> value = rest.empty() ? 1.0f : ParseFloat(Trimmed(rest));
    // Written as a negated range so that NaN, for which both comparisons are false, is refused
    // too.
    if (!side || !value || !(*value >= 0 && *value <= 1))
        return Error("it needs a hand, left or right, and how far, from 0 to 1");
    return HandValue{*side, *value};
}

} // namespace

Result<> HeadsetSteps::PullTrigger(std::string_view argument) { return Pull(argument, &HandReport::trigger); }
Result<> HeadsetSteps::Squeeze(std::string_view argument) { return Pull(argument, &HandReport::squeeze); }

// The trigger and the grip differ only in the field that `control` points to. The argument is read
// before Worn is called, so a bad one neither puts the headset on nor moves anything.
Result<> HeadsetSteps::Pull(std::string_view argument, float HandReport::* control) {
    const Result<HandValue> pulled = ReadValue(argument);
    if (!pulled)
        return Error(pulled.Why());
    Worn().report.HandAt(pulled->side).*control = pulled->value;
    return {};
}

Result<> HeadsetSteps::PushStick(std::string_view argument) {
    const auto [name, rest] = SplitOnce(argument, ' ');
    const std::optional<HandSide> side = SideNamed(name);
    const auto place = ReadNumbers<2>(rest);
    if (!side || !place || std::abs((*place)[0]) > 1 || std::abs((*place)[1]) > 1)
        return Error("it needs a hand, left or right, and X,Y from -1 to 1");
    Worn().report.HandAt(*side).stick = {(*place)[0], (*place)[1]};
    return {};
}

Result<> HeadsetSteps::PressButton(std::string_view argument) {
    constexpr std::pair<std::string_view, bool HandReport::*> Buttons[] = {
        {"primary", &HandReport::primary},
        {"secondary", &HandReport::secondary},
        {"menu", &HandReport::menu},
        {"stick", &HandReport::stickPressed}};
    const auto [name, rest] = SplitOnce(argument, ' ');
    // "left menu 0" splits into the hand "left", the button "menu" and the state "0".
    const auto [wanted, state] = SplitOnce(Trimmed(rest), ' ');
    const std::optional<HandSide> side = SideNamed(name);
    const auto* button =
        std::ranges::find(Buttons, wanted, &std::pair<std::string_view, bool HandReport::*>::first);
    if (!side || button == std::end(Buttons) || !(state.empty() || state == "1" || state == "0"))
        return Error("it needs a hand, left or right, and primary, secondary, menu or stick; 0 lets it go");
    // Only an empty state, "1" or "0" gets this far, so all but "0" presses. The button then stays
    // down in the report until a step lets it go.
    Worn().report.HandAt(*side).*button->second = state != "0";
    return {};
}

Result<> HeadsetSteps::BendFingers(std::string_view argument) {
    constexpr std::string_view Controllers = "controller";
    const auto [first, rest] = SplitOnce(argument, ' ');
    const std::optional<HandSide> only = SideNamed(first);
    // Without a hand in front, the whole argument is the shape and goes to both: "left fist"
    // closes one hand, "fist" closes two.
    const std::string_view shape = only ? Trimmed(rest) : argument;
    HandJoints ignored;
    // ShapeHand is called just to learn whether it knows the shape; the joints it fills in are
    // dropped.
    if (shape != Controllers && !ShapeHand(shape, HandSide::Right, {}, ignored))
        return Error("it needs open, fist, point, pinch, thumb, or \"controller\" to take those again");
    ScriptedHeadset& headset = Worn();
    for (const HandSide side : HandSides) {
        if (only && side != *only)
            continue;
        // This sets the kind whatever it was before, so a hand that was away is present again.
        headset.report.HandAt(side).kind = shape == Controllers ? HandKind::Controller : HandKind::Fingers;
        headset.shapes[std::size_t(side)] = shape;
    }
    return {};
}

std::string HeadsetSteps::PlaceOf(HandSide side) {
    const Ray aim = Worn().report.HandAt(side).aim.Ahead();
    const Vector3& way = aim.direction;
    // The reverse of TurnedBy: a direction of (1,0,0) gives yaw 90 and pitch 0. Roll can't be told
    // from a direction, so it is written as 0.
    const float yaw = glm::degrees(std::atan2(way.x, way.z));
    // Rounding can leave a unit vector's y slightly beyond 1, where asin would give NaN; hence the
    // clamp.
    const float pitch = glm::degrees(std::asin(glm::clamp(way.y, -1.0f, 1.0f)));
    // Four decimals are kept: 0.123456 becomes 0.1235.
    const auto write = [](double number) { return ToText(std::round(number * 1e4) / 1e4); };
    return write(aim.origin.x) + "," + write(aim.origin.y) + "," + write(aim.origin.z) + " " + write(yaw) +
           "," + write(pitch) + ",0";
}

void HeadsetSteps::Use(HandSide side, InputEvent::Kind kind, const Vector2& pixel, MouseButton button) {
    using EventKind = InputEvent::Kind;
    const Handle<HeadsetRig> rig = HeadsetRig::Current();
    const Handle<Camera> camera = rig ? rig->Eyes() : nullptr;
    // Reads _headset directly instead of through Worn, so the headset must have been put on
    // before.
    HandReport& hand = _headset->report.HandAt(side);
    if (camera) {
        // The hand stays where it is and only turns. The target is known in world space, so the
        // position is taken there and the new pose brought back into the rig's space. Without a
        // camera the aim stays as it was, but buttons still work.
        const Vector3 from = rig->InWorld(hand.aim).position;
        hand.aim = rig->FromWorld({from, LookAlong(PlaceAt(*camera, pixel) - from)});
        hand.grip = hand.aim;
    }
    // Moving leaves the trigger and grip alone, so a press lasts through a drag.
    if (kind == EventKind::PointerMoved)
        return;
    const float pulled = kind == EventKind::ButtonDown ? 1 : 0;
    (button == MouseButton::Left ? hand.trigger : hand.squeeze) = pulled;
    // Bare fingers must show the press as a shape as well: the left button pinches, another makes
    // a fist, and letting go opens the hand.
    if (hand.kind == HandKind::Fingers)
        _headset->shapes[std::size_t(side)] = pulled == 0                   ? "open"
                                              : button == MouseButton::Left ? "pinch"
                                                                            : "fist";
}

} // namespace Engine
