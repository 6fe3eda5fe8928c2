/*
 * Chooses each frame the first source that is there, lets it fill the report, and turns the
 * differences from the last frame into input events. Take is the one place where the source
 * changes: it clears the report, releases both hands and hands over the pacer. What the input has
 * been told is kept in _told, so that whatever was pressed can be let go when a hand or source
 * vanishes. A source that throws is dropped for good, and the next Update picks another.
 */
#include "engine/xr/Headset.h"

#include "engine/Log.h"
#include "engine/Pacer.h"
#include "engine/Runtime.h"
#include "engine/drawing/Drawing.h"
#include "engine/input/Input.h"
#include "engine/input/Pointing.h"
#include "engine/xr/DeviceHeadset.h"
#include "engine/xr/HeadsetRig.h"
#include "engine/xr/HeadsetSource.h"
#include "engine/xr/MouseHand.h"

#include <algorithm>

namespace Engine {

using Kind = InputEvent::Kind;

namespace {

// Between them a trigger keeps its state, so that a trembling finger presses once.
constexpr float Pressed = 0.6f, Released = 0.4f;

// Before tells whether the button was down. A trigger that rises to 0.5 isn't pressed yet; once it
// has passed 0.6 it stays down at 0.5, and is released at 0.4.
bool IsDown(const HandReport& hand, HandButton button, bool before) {
    const float needed = before ? Released : Pressed;
    switch (button) {
    case HandButton::Trigger:
        return hand.trigger > needed;
    case HandButton::Grip:
        return hand.squeeze > needed;
    case HandButton::Primary:
        return hand.primary;
    case HandButton::Secondary:
        return hand.secondary;
    case HandButton::Menu:
        return hand.menu;
    case HandButton::Stick:
        return hand.stickPressed;
    }
    return false;
}

} // namespace

Headset::Headset(Runtime& runtime) : _runtime(runtime) {}
Headset::~Headset() = default;

void Headset::Begin() {
    if (std::unique_ptr<HeadsetSource> device = FindDeviceHeadset())
        _sources.push_back(std::move(device));
    // Last in the list, so the mouse only gets its turn when no source before it is there.
    _sources.push_back(std::make_unique<MouseHand>());
}

void Headset::Add(std::unique_ptr<HeadsetSource> source) {
    _sources.insert(_sources.begin(), std::move(source));
}

void Headset::Update() {
    ChooseSource();
    During([this](HeadsetSource& source) { source.Update(_report); });
    // The source may have failed in the line above and be gone, so this is asked after it.
    if (!_source)
        return;
    MakePicture();
    FollowKind();
    // The rig has to follow the new report before Tell, which turns the hands' aim into world
    // space through it.
    if (const Handle<HeadsetRig> rig = HeadsetRig::Current())
        rig->Follow();
    for (const HandSide side : HandSides)
        Tell(side);
    const auto isSeen = [](const HandReport& hand) { return hand.kind != HandKind::None; };
    if (_report.isWorn && std::ranges::any_of(_report.hands, isSeen))
        _runtime.Pointing().LetMouseRest(); // it lies on a desk
    // Wearing begins only once the head is tracked, but then outlasts lost tracking. Worn and
    // untracked gives false at first, and true if it was true in the last frame.
    const bool isWorn = _report.isWorn && (_wasWorn || _report.isTracked);
    if (std::exchange(_wasWorn, isWorn) != isWorn)
        OnWorn(isWorn);
}

/// A device that fails for good gives way to the next one.
template <class Call> void Headset::During(const Call& call) {
    try {
        if (_source)
            call(*_source);
    } catch (...) {
        Log::Exception("The headset fails");
        GiveUp(*_source);
    }
}

void Headset::GiveUp(HeadsetSource& source) {
    Take(nullptr); // its pacer goes first
    std::erase_if(_sources,
                  [&source](const std::unique_ptr<HeadsetSource>& one) { return one.get() == &source; });
}

// Asked anew each frame from the front, so a device that turns up later takes over from the mouse.
// Take runs inside the try, so a source whose pacer can't be made is given up as well.
void Headset::ChooseSource() {
    for (std::size_t i = 0; i < _sources.size(); ++i) {
        HeadsetSource& source = *_sources[i];
        try {
            const bool isThere = source.IsThere();
            if (source.HasQuit())
                _runtime.Quit();
            if (isThere)
                return Take(&source);
        } catch (...) {
            Log::Exception("The headset fails");
            GiveUp(source);
            // The next source has moved to this index. At 0 the unsigned value wraps around, and
            // the loop's increment brings it back to 0.
            --i;
        }
    }
    Take(nullptr);
}

void Headset::Take(HeadsetSource* source) {
    if (std::exchange(_source, source) == source)
        return;
    // Only the head is kept, so that the view doesn't jump while the new source has yet to report.
    _report = {.head = _report.head};
    for (const HandSide side : HandSides)
        LetGo(side);
    std::unique_ptr<Pacer> pacer = source ? source->MakePacer() : nullptr;
    // Runs when either the old source or the new one sets the pace. From a device to the mouse,
    // the null pacer is passed on and drawing follows the screen again; between two sources
    // without pacers, nothing is touched.
    if (std::exchange(_setsPace, pacer != nullptr) || pacer) {
        _runtime.Drawing().FollowScreen(!pacer);
        _runtime.SetPacer(std::move(pacer));
    }
    // The wish may have been uttered before this source was chosen, so it is passed on here.
    if (source)
        source->ShowSurroundings(_showsSurroundings);
}

// Two eyes of 1000 by 1100 share one texture of 2000 by 1100. It is made anew only when the size
// changes, and a width of 0 leaves none.
void Headset::MakePicture() {
    const Vector2 size = _source->EyeSize() * Vector2(2, 1);
    const Vector2 present = _picture ? Vector2(_picture->Width(), _picture->Height()) : Vector2(0);
    if (size == present)
        return;
    _picture =
        size.x > 0 ? std::make_shared<Texture>(int(size.x), int(size.y), Texture::Format::Color) : nullptr;
}

/// Others hear of a change one frame later, when what was held has been let go.
void Headset::FollowKind() {
    if (_seenKind != _handsKind) {
        _handsKind = _seenKind;
        OnHandsChanged(_handsKind);
    }
    const auto has = [this](HandKind kind) {
        return std::ranges::any_of(_report.hands,
                                   [kind](const HandReport& hand) { return hand.kind == kind; });
    };
    for (const HandKind kind : {HandKind::Controller, HandKind::Fingers}) {
        // The kind changes only when the present one is no longer seen in either hand; a
        // controller in one hand and bare fingers in the other change nothing. If both turn up at
        // the very first, fingers win, being asked last.
        if (has(kind) && (_handsKind == HandKind::None || !has(_handsKind)))
            _seenKind = kind;
    }
}

/// What it holds falls.
void Headset::LetGo(HandSide side) {
    // Forgets everything told about the hand, its ray and buttons included. The input hears of the
    // loss only if it knew of a hand.
    if (std::exchange(_told[std::size_t(side)], {}).kind != HandKind::None)
        _runtime.Input().Feed({.kind = Kind::HandLost, .hand = side});
}

void Headset::Tell(HandSide side) {
    const HandReport& hand = _report.HandAt(side);
    // While the headset's own menu has the hands they count as gone, so what they held is let go.
    const HandKind kind = _report.isHeard ? hand.kind : HandKind::None;
    Hand& told = _told[std::size_t(side)];
    if (kind != told.kind) {
        LetGo(side);
        told.kind = kind;
        // Buttons already down are noted without an event. They have to be released and pressed
        // again before the input hears of a press.
        for (const auto& [name, button] : EnumeratorsOf(HandButton())) // pressed for something else
            told.isDown[std::size_t(button)] = IsDown(hand, button, false);
    }
    if (kind == HandKind::None)
        return;
    const Handle<HeadsetRig> rig = HeadsetRig::Current();
    const Ray ray = (rig ? rig->InWorld(hand.aim) : hand.aim).Ahead();
    Input& input = _runtime.Input();
    if (std::exchange(told.ray, ray) != ray)
        input.Feed({.kind = Kind::HandMoved, .hand = side, .ray = ray});
    if (std::exchange(told.stick, hand.stick) != hand.stick)
        input.Feed({.kind = Kind::HandStick, .position = hand.stick, .hand = side, .ray = ray});
    for (const auto& [name, button] : EnumeratorsOf(HandButton())) {
        bool& isDown = told.isDown[std::size_t(button)];
        // Compares with what was told last, so holding a button feeds a single press.
        if (const bool before = std::exchange(isDown, IsDown(hand, button, isDown)); isDown != before)
            input.Feed({.kind = isDown ? Kind::HandPressed : Kind::HandReleased,
                        .hand = side,
                        .handButton = button,
                        .ray = ray});
    }
}

void Headset::Vibrate(HandSide side, float strength, float seconds) {
    if (_report.HandAt(side).kind == HandKind::Controller)
        During(
            [&](HeadsetSource& source) { source.Vibrate(side, std::clamp(strength, 0.0f, 1.0f), seconds); });
}

void Headset::ShowSurroundings(bool shown) {
    _showsSurroundings = shown;
    During([shown](HeadsetSource& source) { source.ShowSurroundings(shown); });
}

// Runs after drawing. A source that fails here is dropped at once, and the next one is chosen in
// the following Update.
void Headset::Show(bool isNew) {
    if (_picture)
        _runtime.Drawing().BindForReading(_picture);
    During([isNew](HeadsetSource& source) {
        source.Show(isNew ? HeadsetSource::Picture::New : HeadsetSource::Picture::Old);
    });
}

} // namespace Engine
