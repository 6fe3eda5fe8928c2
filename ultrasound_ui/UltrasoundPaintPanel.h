#pragma once

#include "engine/Template.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/windows/AdjustToolSettingsLayout.h"
#include "ui/windows/PanelBase.h"
#include "ultrasound/PicturePaint.h"

namespace Brantor::Ultrasound {

/// How lines are drawn on the frozen picture: their width and colour. It also takes them away again.
class UltrasoundPaintPanel : public PanelBase {
public:
    RECORD_ON(PanelBase, UltrasoundPaintPanel, _title, _size, _colorPicker, _ColorPreset, ClearPaintBtnRect)

    void Fill(Engine::Handle<PicturePaint> paint);

private:
    Engine::Handle<Engine::AnchoredRect> _title, ClearPaintBtnRect;
    Engine::Handle<AdjustToolSettingsLayout> _size;
    Engine::Handle<Engine::ToggleGroup> _colorPicker;
    Engine::Template _ColorPreset; // a toggle with a child "Fill", which has the colour
};

} // namespace Brantor::Ultrasound
