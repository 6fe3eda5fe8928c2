#pragma once

#include "core/scheduling/Manager.h"
#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/windows/ItemButtonInfo.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// The page of the settings window for quality, full screen, help, signing out and leaving.
class OptionsUIController : public PanelBase, public Brantor::Manager {
public:
    RECORD_ON(PanelBase, OptionsUIController, _labelText, _fullScreenTogglePosition, _helpButtonPosition,
              _logoPosition, _copyrightPosition, _warningPosition, _versionPosition, _logoutButtonPosition,
              _exitButtonPosition, highToggleRect, _texturesettings, _ScrollBarVertical, _SliderHandle,
              _switchTemplate, _copyrightFontSize, _warningFontSize)

    /// Low: every second refresh of the screen, and textures of half the size.
    void SetQuality(bool high);
    void ToggleFullScreenMode(bool on);

    void SetUiTheme(const UITheme& theme) override;
    void IntializeUITheme(const UITheme& theme) override;

protected:
    void OnEnabled() override { ShowLogout(); }

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateSwitches();
    void CreateTexts();
    void CreateButtons();
    /// At the sign-in there may be nobody to log out.
    void ShowLogout();
    void ShowAsSwitch(Engine::SceneObject& toggle);

    Engine::Handle<Engine::Label> _labelText;
    Engine::Handle<Engine::AnchoredRect> _fullScreenTogglePosition, _helpButtonPosition, _logoPosition,
        _copyrightPosition, _warningPosition, _versionPosition, _logoutButtonPosition, _exitButtonPosition,
        highToggleRect;                                              // this one may be missing
    Engine::Handle<Engine::SceneObject> _texturesettings;            // with the quality's toggle group
    Engine::Handle<Engine::Image> _ScrollBarVertical, _SliderHandle; // may be missing
    Engine::Template _switchTemplate;
    int _copyrightFontSize = 16, _warningFontSize = 14;

    std::vector<Engine::Handle<UIInfoBase>> _optionsColoredElements;
    std::vector<Engine::Handle<ItemButtonInfo>> _buttons;
    Engine::Handle<ItemButtonInfo> _logout;
    bool _quality = true;
};
