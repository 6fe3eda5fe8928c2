/*
 * Shows how far the parts are spread and lets the user change it. The adjusting control and the
 * reset button both send their level to Explode, and Explode's OnLevelChanged leads back to
 * ShowLevel, which fills the control again. So the level lives in Explode alone, and the panel
 * keeps no copy that could differ.
 */
#include "tools_ui/ExplodeToolPanel.h"

#include "tools/Explode.h"
#include "tools/GenericToolsManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::Tools::Explode;

static Handle<Explode> Spreading() {
    return Brantor::Tools::GenericToolsManager::s_Instance()->Find<Explode>();
}

void ExplodeToolPanel::Initialize(Action<> onClose, const char* closeIcon) {
    Brantor::AppUIManager& elements = *Brantor::AppUIManager::Instance();
    elements.CreateTextLabel(UIData()._LabelTemplate, *_ExplodeTitleRect->Parent(), "",
                             UIData()._HeaderTextSettings, _ExplodeTitleRect, "QX0402", KeepPainted, true);
    // Both buttons differ in icon, place and action only. Reset asks for the smallest level of the
    // settings.
    const struct {
        const char* icon;
        Rect place;
        Action<> use;
    } buttons[] = {
        {"I0056", _ResetRect,
         [] { Spreading()->UpdateExplosionLevelFromUI(Spreading()->ExplodeSettings().MinValue); }},
        {closeIcon, _ExitExplodeSettingsRect, std::move(onClose)},
    };
    for (const auto& [icon, place, use] : buttons)
        elements.CreateIconButton(UIData()._MenuButtonTemplate, *place->Parent(), icon, "",
                                  ItemStatus::Active, use, place, KeepPainted);
    _ExplosionValue->Initialize("", 0);
    ShowLevel();
    // Bound after the control has been initialized, since ShowLevel needs it ready.
    Spreading()->OnLevelChanged.Add(*this, [this](float) { ShowLevel(); });
}

void ExplodeToolPanel::ShowLevel() {
    const Brantor::Tools::ExplodeSettings& settings = Spreading()->ExplodeSettings();
    _ExplosionValue->Show({settings.MinValue, settings.MaxValue, settings.ExplodeToolStep},
                          Spreading()->_currentExplodeValue(),
                          [](float level) { Spreading()->UpdateExplosionLevelFromUI(level); });
}
