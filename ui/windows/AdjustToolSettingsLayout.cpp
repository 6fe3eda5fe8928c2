/*
 * A stepper: two buttons move a whole step number up or down, and ValueSteps converts between that
 * number and the value. Initialize has to run before Show, because ShowStep uses both buttons. A
 * click goes through ShowStep first and then reports the new value to the callback that Show was
 * given.
 */
#include "ui/windows/AdjustToolSettingsLayout.h"

#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

float ValueSteps::At(int step) const {
    // The last step returns max itself, which the formula might miss by rounding. From 0 to 10 in
    // 4 steps, step 3 gives 7.5.
    return step >= count ? max : min + (max - min) * float(step) / float(count);
}

int ValueSteps::StepOf(float value) const {
    // From 0 to 10 in 4 steps, 6 lies at 2.4 and becomes step 2. Values outside land on the first
    // or last step; an empty range gives 0 instead of a division by zero.
    return max > min ? std::clamp(int(std::lround((value - min) / (max - min) * float(count))), 0, count) : 0;
}

void AdjustToolSettingsLayout::Initialize(const std::string& titleId, int first) {
    constexpr float Edges = 4;
    const float size = UIData()._VerticalItemSize - Edges; // fingers need more room
    _first = first;
    if (!titleId.empty()) {
        AnchoredRect& title = _AdjustValueTitle->Area();
        title.SetOffsetMax({-2 * size - _AdjustValueText->Area().Width() - title.OffsetMin().x, 0});
        Languages::LanguagesController::Instance()->Translate(*_AdjustValueTitle, titleId);
    }
    AsRect(&Transform())->SetHeight(size);
    _ButtonPosition->SetSize(Vector2(size));
    _decrease = CreateButton("I0095", -1);
    _decrease->Transform().SetSiblingIndex(0);
    _increase = CreateButton("I0094", 1);
}

Handle<Button> AdjustToolSettingsLayout::CreateButton(const char* icon, int direction) {
    Handle<Button> made;
    Brantor::AppUIManager::Instance()->CreateMenuButton(
        UIData()._MenuButtonTemplate, *_AdjustValueText->Transform().Parent(), icon, "", ItemStatus::Active,
        [this, direction] {
            // ShowStep has limited _step by the time the callback reads it.
            ShowStep(_step + direction);
            _onChange(_steps.At(_step));
        },
        _ButtonPosition,
        [&](MenuButtonInfo& info) {
            // Written through a reference to a local, so this has to run before CreateMenuButton
            // returns.
            made = info._Button;
            Brantor::AppUIManager::ShowAsTile(info);
        });
    return made;
}

void AdjustToolSettingsLayout::Show(const ValueSteps& steps, float value, Action<float> onChange) {
    _steps = steps;
    _onChange = std::move(onChange);
    ShowStep(steps.StepOf(value));
}

void AdjustToolSettingsLayout::ShowStep(int step) {
    _step = std::clamp(step, 0, _steps.count);
    // Shows the step's number, not the value: with _first at 1, step 0 reads 1.
    _AdjustValueText->SetText(std::to_string(_first + _step));
    _decrease->SetInteractable(_step > 0);
    _increase->SetInteractable(_step < _steps.count);
}
