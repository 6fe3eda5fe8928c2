#pragma once

#include "core/scheduling/Manager.h"
#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/input/Pointing.h"
#include "interaction/pointer/ModelLock.h"
#include "ui/widgets/ColorPicker.h"

#include <functional>
#include <map>
#include <vector>

enum class ToolMode { NeutralMode, PinMode, DrawMode, DistanceMode, ScreenshotMode };

/// The mode of a flat panel of tools, and the pins that are placed in one of them. While a mode is on, the
/// user can't touch the model.
class ToolsManagerTester : public Engine::Component, public Brantor::Manager {
public:
    RECORD(ToolsManagerTester, _PinTemplate)

    static Engine::Handle<ToolsManagerTester> instance();

    ToolMode _currentToolMode = ToolMode::NeutralMode;
    std::map<ToolMode, bool> _ActiveModes;
    Engine::Color _CurrentColorPreset{0, 0, 0, 1}; // of new pins
    bool _RemovePinsMode = false;
    std::vector<Engine::Handle<Engine::SceneObject>> _spawnedPins;
    std::function<Engine::Handle<Engine::AnchoredRect>()> GetPinProjectionRect;
    std::function<Engine::Handle<Brantor::Tools::ColorPicker>()> _GetColorPicker;

    /// Switches it, and all others off.
    void HandleActiveMode(ToolMode mode);
    /// The present one gives way to none.
    void ChangeToolMode(ToolMode mode);
    void ToggleToolMode(ToolMode mode);
    void SetToolBlocker(bool isOn);

    void HandleToolDICOM(const Engine::PointerEvent& press);
    void UpdatePinColor();
    void ToggleColorPicker(bool isShown);
    void ResetPins();

protected:
    void OnCreated() override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void PlacePin(const Engine::Vector2& place);
    void SetupPinEvents(Engine::SceneObject& pin);

    Engine::Template _PinTemplate;
    ModelLock _toolBlocker;
};
