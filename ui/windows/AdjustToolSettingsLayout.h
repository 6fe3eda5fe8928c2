#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

#include <string>

/// Equal steps from a smallest value to a largest one, which both are met exactly.
struct ValueSteps {
    float min = 0, max = 0;
    int count = 1;

    float At(int step) const;
    /// The nearest one.
    int StepOf(float value) const;
};

/// A row that makes a value larger or smaller, step by step.
class AdjustToolSettingsLayout : public Engine::Component {
public:
    RECORD(AdjustToolSettingsLayout, _AdjustValueText, _AdjustValueTitle, _ButtonPosition)

    Engine::Handle<Engine::Label> _AdjustValueText, _AdjustValueTitle; // some stand without a title
    Engine::Handle<Engine::AnchoredRect> _ButtonPosition; // a place like both buttons have, beside the text

    /// Makes the buttons. The smallest value reads as `first`.
    void Initialize(const std::string& titleId, int first);
    /// `onChange` gets what the buttons lead to from here.
    void Show(const ValueSteps& steps, float value, Engine::Action<float> onChange);

private:
    Engine::Handle<Engine::Button> CreateButton(const char* icon, int direction);
    void ShowStep(int step);

    Engine::Handle<Engine::Button> _increase, _decrease;
    ValueSteps _steps;
    int _first = 0, _step = 0;
    Engine::Action<float> _onChange;
};
