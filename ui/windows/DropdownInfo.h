#pragma once

#include "engine/ui/Dropdown.h"
#include "engine/ui/Image.h"
#include "ui/windows/UIInfoBase.h"

class DropdownInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, DropdownInfo, _Dropdown, _Template, _LabelText, _Content, _Item)

    Engine::Handle<Engine::Dropdown> _Dropdown;
    Engine::Handle<Engine::Image> _Template; // behind the list
    Engine::Handle<Engine::Label> _LabelText;
    Engine::Handle<Engine::Transform> _Content; // holds the list's entries
    Engine::Handle<Engine::SceneObject> _Item;  // which they are copies of
};
