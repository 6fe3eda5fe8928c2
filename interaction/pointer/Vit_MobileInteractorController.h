#pragma once

#include "core/scheduling/Manager.h"
#include "interaction/pointer/Vit_InteractorController.h"

/// Selects parts with a tap and flies to them with a double tap.
class Vit_MobileInteractorController : public Vit_InteractorController, public Brantor::Manager {
public:
    RECORD(Vit_MobileInteractorController)

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;
};
