#pragma once

#include "engine/Event.h"
#include "engine/drawing/Texture.h"
#include "engine/xr/HeadsetReport.h"

#include <array>
#include <memory>
#include <vector>

namespace Engine {

class HeadsetSource;
class Runtime;

/// What the user wears: `Runtime::Current().Headset()`. It reports nothing until it has begun.
class Headset {
public:
    explicit Headset(Runtime& runtime);
    ~Headset();

    /// For products that are made for one. Without a device the mouse is a hand.
    void Begin();
    bool HasBegun() const { return !_sources.empty(); }
    /// It comes before those there are.
    void Add(std::unique_ptr<HeadsetSource> source);

    const HeadsetReport& Now() const { return _report; }
    /// Of both hands. While neither is seen it stays what it was; none before the first.
    HandKind HandsKind() const { return _handsKind; }
    /// From controllers to bare hands or back. What was held has been let go by then.
    Event<HandKind> OnHandsChanged;
    /// True when the user has put it on and it sees where; false when it was taken off or is lost.
    Event<bool> OnWorn;

    /// From 0 to 1. Bare hands feel nothing.
    void Vibrate(HandSide side, float strength, float seconds);
    /// The user's own room, wherever the camera's background is transparent.
    void ShowSurroundings(bool shown);
    bool AreSurroundingsShown() const { return _showsSurroundings && _report.canShowSurroundings; }

    /// Where both eyes are drawn, side by side; null: on the screen.
    const TextureRef& Picture() const { return _picture; }

    /// Once a frame, before the input is taken in.
    void Update();
    /// Once the frame is drawn.
    void Show(bool isNew);

private:
    struct Hand {
        HandKind kind = HandKind::None;
        Ray ray;
        Vector2 stick{0};
        std::array<bool, EnumeratorsOf(HandButton()).size()> isDown{};
    };

    void ChooseSource();
    void Take(HeadsetSource* source);
    void GiveUp(HeadsetSource& source);
    template <class Call> void During(const Call& call);
    void MakePicture();
    void Tell(HandSide side);
    void LetGo(HandSide side);
    void FollowKind();

    Runtime& _runtime;
    std::vector<std::unique_ptr<HeadsetSource>> _sources;
    HeadsetSource* _source = nullptr; // the one that reports
    HeadsetReport _report;
    TextureRef _picture;
    std::array<Hand, 2> _told; // to the input
    HandKind _handsKind = HandKind::None, _seenKind = HandKind::None;
    bool _wasWorn = false, _setsPace = false, _showsSurroundings = false;
};

} // namespace Engine
