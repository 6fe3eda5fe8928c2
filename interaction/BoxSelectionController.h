#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/ui/Image.h"

/// Selects all parts in a rectangle that the mouse draws with Ctrl held, while multi-selection is on. It is
/// on the flat camera's object.
class BoxSelectionController : public Engine::Component, public Brantor::Manager {
public:
    RECORD(BoxSelectionController)

protected:
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void Press();
    void StartPainting();
    void StopPainting();
    void ShowBox();
    void SelectPartsInside();

    bool _isPressed = false; // what is no tap becomes a rectangle
    bool _isPaintingBox = false;
    Engine::Vector2 _initialMousePosition{0}, _currentMousePosition{0}; // in pixels
    Engine::Handle<Engine::Image> _BoxImageGraphic;                     // on the module's canvas
};
