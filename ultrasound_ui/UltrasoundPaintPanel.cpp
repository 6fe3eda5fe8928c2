/*
 * Fills the panel with a title, a setting for the width, colour choices and a button that clears
 * the lines; what the user picks is written straight into the paint that Fill is given.
 */
#include "ultrasound_ui/UltrasoundPaintPanel.h"

#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ui/widgets/ColorChoices.h"
#include "ultrasound_ui/LabelButton.h"

using namespace Engine;

namespace Brantor::Ultrasound {

void UltrasoundPaintPanel::Fill(Handle<PicturePaint> paint) {
    constexpr int Steps = 9;
    const UIInitializationSettings& data = UIData();
    // Set first, as colors.Show further down is given this value to begin with.
    paint->CurrentLineColor = data._PaintColor;
    AppUIManager::Instance()->CreateTextLabel(data._LabelTemplate, *_title->Parent(), "",
                                              data._HeaderTextSettings, _title, "QX214", KeepPainted);
    _size->Initialize("QX193", 1);
    // The callbacks copy the handle, as they are called after the parameter is gone.
    _size->Show({PicturePaint::Thinnest, PicturePaint::Thickest, Steps}, paint->CurrentLineWidth,
                [paint](float width) { paint->CurrentLineWidth = width; });
    ColorChoices colors;
    colors.Create(*_colorPicker, _ColorPreset,
                  [paint](const Color& color) { paint->CurrentLineColor = color; });
    colors.Show(paint->CurrentLineColor);
    AddLabelButton(ClearPaintBtnRect, "Clear All", [paint] { paint->ClearPaint(); });
}

} // namespace Brantor::Ultrasound
