/*
 * Declares the arrow panel of one hand; the public HighLight calls and the stick's own path end in
 * the same repaint, so the later one replaces the earlier.
 */
#pragma once

#include "core/AppModule.h"
#include "engine/ui/Image.h"
#include "ui/windows/PanelBase.h"
#include "ui/windows/UIInfoBase.h"

#include <vector>

/// Arrows around a controller's stick, which show where it is pushed to.
class VRControllerUIController : public PanelBase {
public:
    RECORD_ON(PanelBase, VRControllerUIController, UpIcon, LeftIcon, RightIcon, DownIcon, IsRight)

    Engine::Handle<Engine::Image> UpIcon, LeftIcon, RightIcon, DownIcon;
    // Read in SetControls to choose the stick; a later change has no effect until the controls are
    // set again.
    bool IsRight = false;

    void HighLightUpIcon() { HighLight(UpIcon); }
    void HighLightLeftIcon() { HighLight(LeftIcon); }
    void HighLightRightIcon() { HighLight(RightIcon); }
    void HighLightDownIcon() { HighLight(DownIcon); }
    void ResetIcons();
    void ResetIcons(const UITheme& theme);
    void SetControllerVisible(bool isVisible);
    void SetUiTheme(const UITheme& theme) override;

protected:
    void OnStarted() override;

private:
    using Icon = Engine::Handle<Engine::Image>;

    void FollowModule(Brantor::AppModule module);
    void SetControls();
    void ShowStick(const Engine::Vector2& stick);
    void HighLight(const Icon& icon);
    // Users of this list call each icon without a null test, so all four must be assigned.
    std::vector<Icon> Icons() const { return {UpIcon, LeftIcon, RightIcon, DownIcon}; }

    // Keeps SetControls from running again on each change between modules with a model.
    bool _controlsAreSet = false;
    std::vector<Engine::Handle<UIInfoBase>> _GesturesColoredElements;
};
