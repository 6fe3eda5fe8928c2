#pragma once

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Record.h"
#include "engine/ui/Button.h"

#include <vector>

/// Buttons for the modes of one function.
struct SubModeButtons {
    enum class MainMode { Default, Library, Colorize, Shaders, Slicing, Cutoff, Scenes, Presets, Tools };

    MainMode _Mode = MainMode::Default;
    std::vector<Engine::Handle<Engine::Button>> _ModeButtons;
    Engine::Handle<Engine::Button> _CurrentButton;
    bool _CanGetToggled = true; // a second press deselects
};

/// Colours the buttons of the panel of tool modes while they are pointed at or selected.
class UIButtonVisualsManager : public Engine::Component {
public:
    RECORD(UIButtonVisualsManager, _SelectedButtonColor, _DefaultButtonColor)
    using Button = Engine::Handle<Engine::Button>;
    using MainMode = SubModeButtons::MainMode;

    static Engine::Handle<UIButtonVisualsManager> instance();

    void HoverButton(const Button& button) const;
    void ExitHoverButton(const Button& button) const;
    /// Once more deselects it.
    void SelectModeButton(const Button& button);

    void AddNewModeSubButton(MainMode mode, const Button& button, bool canGetToggled);
    void SelectModeSubButton(MainMode mode, const Button& button);
    void ExitHoverSubButton(MainMode mode, const Button& button, bool canGetToggled, bool isCurrent);
    void ExitHoverAllSubModeButtons(MainMode mode);

protected:
    void OnCreated() override;

private:
    /// The first group when none has that mode; null without any.
    SubModeButtons* GroupOf(MainMode mode);

    Engine::Color _SelectedButtonColor, _DefaultButtonColor;
    std::vector<SubModeButtons> _ModeSubButtons;
    Button _CurrentActiveButton;
};
