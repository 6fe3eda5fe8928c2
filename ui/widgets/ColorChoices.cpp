/*
 * Builds one toggle for each different colour out of the presets and the three tool colours, and
 * remembers the pairs. A click reports the colour through the caller's action, while `Show` goes
 * the other way and marks a toggle silently.
 */
#include "ui/widgets/ColorChoices.h"

#include "engine/ui/Image.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;

void ColorChoices::Create(ToggleGroup& place, const Template& preset, const Action<const Color&>& onChosen) {
    const UIInitializationSettings& data = UIData();
    std::vector<Color> colors = data._ColorPresets;
    colors.insert(colors.end(), {data._GrowthColor, data._PainColor, data._PaintColor});
    for (const Color& color : colors) {
        // A tool colour that equals a preset gets no second toggle.
        if (std::ranges::find(_choices, color, &Choice::color) != _choices.end())
            continue;
        const Handle<Toggle> toggle = preset.Instantiate<Toggle>(place.Scene(), &place.Transform());
        toggle->Transform().Find("Fill")->Object().Get<Image>()->SetColor(color);
        toggle->SetGroup(place);
        toggle->OnValueChanged.Add(place, [color, onChosen](bool isChosen) {
            // The toggle that goes off raises this event too, and must not report its colour.
            if (isChosen)
                onChosen(color);
        });
        _choices.push_back({color, toggle});
    }
}

// Compares exactly: a colour that differs even slightly from all choices matches none.
void ColorChoices::Show(const Color& chosen) const {
    for (const Choice& choice : _choices)
        choice.toggle->SetIsOnWithoutNotify(choice.color == chosen);
}
