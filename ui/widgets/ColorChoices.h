#pragma once

#include "engine/Event.h"
#include "engine/Template.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/ToggleGroup.h"

#include <vector>

/// The colours that tools can have, of which the user chooses one.
class ColorChoices {
public:
    /// `preset` is a toggle with a child "Fill", which has the colour.
    void Create(Engine::ToggleGroup& place, const Engine::Template& preset,
                const Engine::Action<const Engine::Color&>& onChosen);
    void Show(const Engine::Color& chosen) const;

private:
    struct Choice {
        Engine::Color color;
        Engine::Handle<Engine::Toggle> toggle;
    };
    std::vector<Choice> _choices;
};
