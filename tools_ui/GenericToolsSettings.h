#pragma once

#include "engine/Template.h"
#include "tools/ToolProfile.h"
#include "tools_ui/RecordingWindow.h"
#include "tools_ui/ToolWindow.h"
#include "ui/widgets/ColorChoices.h"
#include "ui/windows/AdjustToolSettingsLayout.h"

#include <string>
#include <vector>

/// How the open tool works: its sizes and its colour, as far as its profile offers them.
class GenericToolsSettings : public ToolWindow {
public:
    RECORD_ON(ToolWindow, GenericToolsSettings, _toolNameText, _ClosePanelButtonRect, _AdjustValueHolder,
              _AdjustValueLayout, _colorPicker, _ColorPreset, _RecordingWindow)

    Engine::Handle<Engine::Label> _toolNameText;
    Engine::Handle<Engine::AnchoredRect> _ClosePanelButtonRect;
    Engine::Handle<Engine::Transform> _AdjustValueHolder;
    Engine::Template _AdjustValueLayout; // a row of it
    Engine::Handle<Engine::ToggleGroup> _colorPicker;
    Engine::Template _ColorPreset;                    // a toggle with a child "Fill", which has the colour
    Engine::Handle<RecordingWindow> _RecordingWindow; // beside it

    /// Without an action there is no button to close it.
    void Initialize(Engine::Action<> onClose, const char* closeIcon = "I0120");
    /// `steps` is how many there are from the smallest value to the largest.
    void Show(const Brantor::Tools::ToolProfile& profile, const std::string& nameId, int steps);

private:
    struct Setting;
    static const Setting Settings[];

    std::vector<Engine::Handle<AdjustToolSettingsLayout>> _rows; // as in the table
    ColorChoices _colors;
};
