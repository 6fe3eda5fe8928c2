/*
 * Puts a text button under the parent of the given rect, by the theme's item template and at the
 * rect's height; the rect therefore needs a parent.
 */
#include "ultrasound_ui/LabelButton.h"

#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;

void Brantor::Ultrasound::AddLabelButton(const Handle<AnchoredRect>& place, const char* label,
                                         Action<> call) {
    AppUIManager::Instance()->CreateLabelButton(UIData()._ItemButtonTemplate, *place->Parent(), label,
                                                std::move(call), place->Height(), place, KeepPainted);
}
