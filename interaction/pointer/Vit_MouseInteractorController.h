#pragma once

#include "core/scheduling/Manager.h"
#include "interaction/pointer/Hovering.h"
#include "interaction/pointer/Vit_InteractorController.h"

/// Hovers over parts with the mouse, selects them with a click and flies to them with a double click.
class Vit_MouseInteractorController : public Vit_InteractorController, public Brantor::Manager {
public:
    RECORD(Vit_MouseInteractorController)

protected:
    void OnUpdate(float seconds) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    Hovering _hovering;
    bool _isInitialized = false;
};
