#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "ui/windows/UIInfoBase.h"

/// A tool for the selected part: one or two icons and a text.
class PartSelectableInfo : public UIInfoBase {
public:
    RECORD_ON(UIInfoBase, PartSelectableInfo, _Background, _LabelText, _ImagePositionRect,
              _SecondImagePositionRect, _TextArea)

    Engine::Handle<Engine::Image> _Background;
    Engine::Handle<Engine::Label> _LabelText;
    Engine::Handle<Engine::AnchoredRect> _ImagePositionRect, _SecondImagePositionRect;
    Engine::Handle<Engine::AnchoredRect> _TextArea; // the text scrolls inside

    /// Above and below the first icon.
    float _ImagePadding() const;
    float _ImageWidth() const;
    /// Moves the text's left edge behind the place of the second icon.
    void SetPaddingForTwoIcons();
};

class PartToggleInfo : public PartSelectableInfo {
public:
    RECORD_ON(PartSelectableInfo, PartToggleInfo, _Toggle, _Checkmark)

    Engine::Handle<Engine::Toggle> _Toggle;
    Engine::Handle<Engine::Image> _Checkmark;
};

class PartButtonInfo : public PartSelectableInfo {
public:
    RECORD_ON(PartSelectableInfo, PartButtonInfo, _Button)

    Engine::Handle<Engine::Button> _Button;
};
