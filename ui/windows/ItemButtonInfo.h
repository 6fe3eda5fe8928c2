#pragma once

#include "engine/input/Pointing.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/windows/UIInfoBase.h"

/// A thumbnail with its name below, or a button that is only a text.
class ItemButtonInfo : public UIInfoBase,
                       public Engine::PointerEnterHandler,
                       public Engine::PointerExitHandler,
                       public Engine::ClickHandler {
public:
    RECORD_ON(UIInfoBase, ItemButtonInfo, _Background, _Foreground, _Mask, _HoverBorder, _ButtonPosition,
              _BadgePosition, _Button, _Label, _LabelText, _ButtonsLayout, _BadgesLayout)

    Engine::Handle<Engine::Image> _Background;
    Engine::Handle<Engine::Image> _Foreground; // the thumbnail or icon
    Engine::Handle<Engine::Image> _Mask, _HoverBorder;
    Engine::Handle<Engine::AnchoredRect> _ButtonPosition, _BadgePosition;
    Engine::Handle<Engine::Button> _Button;
    Engine::Handle<Engine::SceneObject> _Label; // the panel behind the text
    Engine::Handle<Engine::Label> _LabelText;
    Engine::Handle<Engine::Transform> _ButtonsLayout, _BadgesLayout; // columns of small buttons and badges
    Engine::Action<> _HoverOn, _HoverOff, _ItemClicked;

    /// A word of the user's own, which is never translated.
    void ShowOwnName(const std::string& name);
    /// The picture covers all of it, even where it is distorted.
    void FillWithPicture();
    /// Shows `_HoverBorder` while the pointer is over the button, until it is clicked.
    void ActivateBorderOnHover();

    void OnPointerEnter(const Engine::PointerEvent& event) override { _HoverOn(); }
    void OnPointerExit(const Engine::PointerEvent& event) override { _HoverOff(); }
    void OnClick(const Engine::PointerEvent& event) override { _ItemClicked(); }
};
