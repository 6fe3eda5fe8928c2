#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/input/Pointing.h"

namespace Brantor::Ultrasound {

/// On a picture of what the probe sees: picks the organ at which a hand pulls the trigger.
class OrganPointer : public Engine::Component, public Engine::PointerDownHandler {
public:
    RECORD(OrganPointer)

    void OnPointerDown(const Engine::PointerEvent& event) override;
};

} // namespace Brantor::Ultrasound
