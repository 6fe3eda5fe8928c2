#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/windows/UIInfoBase.h"

/// A button of a menu, or one that is only an icon.
class MenuButtonInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, MenuButtonInfo, _Background, _Label, _Button, _Icon)

    Engine::Handle<Engine::Image> _Background;
    Engine::Handle<Engine::Label> _Label;
    Engine::Handle<Engine::Button> _Button;
    Engine::Handle<Engine::Image> _Icon;
};
