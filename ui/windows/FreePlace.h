#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

#include <vector>

/// Keeps its element in the largest place within its authored one that others leave free, where fingers work
/// the interface or the canvas is small. Elsewhere a mouse drags windows that are in the way.
class FreePlace : public Engine::Component {
public:
    RECORD(FreePlace, _Others, _GivesWay)

    /// The largest rectangle within `room` that meets none of these.
    static Engine::Rect Find(const Engine::Rect& room, const std::vector<Engine::Rect>& others);

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    Engine::Rect Home() const;
    void AskForRoom(bool isNarrow);

    std::vector<Engine::Handle<Engine::AnchoredRect>> _Others;
    Engine::Handle<Engine::SceneObject> _GivesWay; // one of these, which slides away for want of room
    bool _hasAsked = false;                        // it to do so
    Engine::Vector2 _lower{0}, _upper{0};          // as authored
    Engine::Rect _found;

    // What was last searched, since that takes a while, and what it gave.
    Engine::Rect _home, _largest;
    std::vector<Engine::Rect> _taken;
};
