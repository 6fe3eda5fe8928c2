#include "ultrasound_ui/UltrasoundPaintPanel.h"

#include "engine/ui/Image.h"
#include "engine/ui/Toggle.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"
#include "ultrasound_ui/LabelButton.h"

#include <algorithm>

using namespace Engine;

namespace Brantor::Ultrasound {

void UltrasoundPaintPanel::Fill(Handle<PicturePaint> paint) {
    constexpr int Steps = 9;
    _paint = paint;
    const UIInitializationSettings& data = UIData();
    _paint->CurrentLineColor = data._PaintColor;
    AppUIManager::Instance()->CreateTextLabel(data._LabelTemplate, *_title->Parent(), "",
                                              data._HeaderTextSettings, _title, "QX214", KeepPainted);
    _size->Initialize("QX193", 1);
    _size->Show({PicturePaint::Thinnest, PicturePaint::Thickest, Steps}, _paint->CurrentLineWidth,
                [paint](float width) { paint->CurrentLineWidth = width; });
    std::vector<Color> colors = data._ColorPresets;
    for (const Color& color : {data._GrowthColor, data._PainColor, data._PaintColor}) {
        if (std::ranges::find(colors, color) == colors.end())
            colors.push_back(color);
    }
    for (const Color& color : colors)
        CreateColor(color);
    AddLabelButton(ClearPaintBtnRect, "Clear All", [paint] { paint->ClearPaint(); });
}

void UltrasoundPaintPanel::CreateColor(const Color& color) {
    const Handle<Toggle> toggle = _ColorPreset.Instantiate<Toggle>(Scene(), &_colorPicker->Transform());
    toggle->Transform().Find("Fill")->Object().Get<Image>()->SetColor(color);
    toggle->SetGroup(_colorPicker);
    toggle->SetIsOnWithoutNotify(color == _paint->CurrentLineColor);
    toggle->OnValueChanged.Add(*this, [this, color](bool isChosen) {
        if (isChosen)
            _paint->CurrentLineColor = color;
    });
}

} // namespace Brantor::Ultrasound
