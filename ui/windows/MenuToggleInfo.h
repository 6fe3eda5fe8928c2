#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/UIInfoBase.h"

/// A toggle of a menu, or one that is only an icon.
class MenuToggleInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, MenuToggleInfo, _Background, _Checkmark, _Label, _Toggle, _Icon, _LabelRect,
              _IconCheckmark)

    Engine::Handle<Engine::Image> _Background, _Checkmark;
    Engine::Handle<Engine::Label> _Label;
    Engine::Handle<Engine::Toggle> _Toggle;
    Engine::Handle<Engine::Image> _Icon;
    Engine::Action<bool> _ChangeMenuToggleSecondarySprite, _ChangeMenuToggleColorOnSetInOnWithoutNotify;
    Engine::Handle<Engine::AnchoredRect> _LabelRect;
    Engine::SpriteRef _IconCheckmark; // for an icon without a text

    /// Shows a state that came from elsewhere; the toggle's function doesn't run.
    void SetIsOnWithoutNotify(bool status);
};
