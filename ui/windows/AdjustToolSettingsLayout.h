#pragma once

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

/// The parts of a row that makes a value larger or smaller.
class AdjustToolSettingsLayout : public Engine::Component {
public:
    RECORD(AdjustToolSettingsLayout, _AdjustValueText, _AdjustValueTitle, _AdjustValueRect,
           _IncreaseValuePosition, _ReduceValuePosition, _IncreaseBackgroundMask, _DecreaseBackgroundMask,
           _AdjustValueBackground)

    Engine::Handle<Engine::Label> _AdjustValueText, _AdjustValueTitle;
    Engine::Handle<Engine::AnchoredRect> _AdjustValueRect, _IncreaseValuePosition, _ReduceValuePosition;
    Engine::Handle<Engine::Image> _IncreaseBackgroundMask, _DecreaseBackgroundMask, _AdjustValueBackground;
};
