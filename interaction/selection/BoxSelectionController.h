#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Event.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/input/InputActions.h"
#include "interaction/pointer/ModelLock.h"

/// Selects all parts in a rectangle that the mouse draws with Ctrl held, while multi-selection is on. It is
/// below the flat camera.
class BoxSelectionController : public Engine::Component, public Brantor::Manager {
public:
    RECORD(BoxSelectionController)

    Engine::Event<const Engine::Rect&> OnBox; // in pixels from the lower left; empty for none

protected:
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void Press(const Engine::InputAction::Context& event);
    void StartPainting();
    void PaintTo(const Engine::Vector2& pixel);
    void Release(const Engine::InputAction::Context& event);
    void StopPainting();
    void SelectPartsInside();

    bool _isPressed = false; // what is no tap becomes a rectangle
    bool _isPaintingBox = false;
    Engine::Vector2 _initialMousePosition{0}, _currentMousePosition{0}; // in pixels
    ModelLock _turnLock;                                                // from the press to its end
};
