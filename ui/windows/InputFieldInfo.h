/*
 * Keeps handles to the parts of an input field and lists them in its record, with no behaviour
 * beyond what UIInfoBase gives it.
 */
#pragma once

#include "engine/ui/InputField.h"
#include "ui/windows/UIInfoBase.h"

class InputFieldInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, InputFieldInfo, _InputField, _PlaceHolderText, _InputFieldText, _ToggleGroupsRect,
              _ClearAllButtonRect)

    Engine::Handle<Engine::InputField> _InputField;
    Engine::Handle<Engine::Label> _PlaceHolderText, _InputFieldText;
    Engine::Handle<Engine::AnchoredRect> _ToggleGroupsRect, _ClearAllButtonRect; // places inside the field
};
