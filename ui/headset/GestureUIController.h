/*
 * Declares the panel of four icons, whose places come from the scene record while the images are
 * made at run time. The highlight methods share one private helper, so that choosing one icon also
 * resets the others.
 */
#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Image.h"
#include "ui/windows/PanelBase.h"
#include "ui/windows/UIInfoBase.h"

#include <vector>

/// What a bare hand can do to the model, and what it does now.
class GestureUIController : public PanelBase {
public:
    RECORD_ON(PanelBase, GestureUIController, UpIconRect, LeftIconRect, RightIconRect, DownIconRect)

    Engine::Handle<Engine::Image> UpIcon, LeftIcon, RightIcon, DownIcon;
    // Must be set before Initialize, which reads the parent of each as the place to create the
    // icon in.
    Engine::Handle<Engine::AnchoredRect> UpIconRect, LeftIconRect, RightIconRect, DownIconRect;

    /// Shows the panel's object, with closed icons.
    void Initialize(bool isLeftHand);
    void HighLightUpIcon() { HighLight(UpIcon); }
    void HighLightLeftIcon() { HighLight(LeftIcon); }
    void HighLightRightIcon() { HighLight(RightIcon); }
    void HighLightDownIcon() { HighLight(DownIcon); }
    using PanelBase::ClosePanel;
    using PanelBase::OpenPanel;
    // Overloads of the base with other parameters stay callable through the using declarations
    // above; these two would hide them otherwise.
    void OpenPanel();
    void ClosePanel();
    void SetControllerVisible(bool isVisible) { Object().SetActive(isVisible); }
    void SetUiTheme(const UITheme& theme) override;

private:
    using Icon = Engine::Handle<Engine::Image>;

    void CreateIcons(bool isLeftHand);
    void HighLight(const Icon& icon);
    // Holds null handles until Initialize has run.
    std::vector<Icon> Icons() const { return {UpIcon, LeftIcon, RightIcon, DownIcon}; }

    bool _initialized = false;
    std::vector<Engine::Handle<UIInfoBase>> _GesturesColoredElements;
};
