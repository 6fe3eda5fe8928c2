/*
 * Shows the values and the colour that the open tool offers, in one window that serves several
 * tools. Initialize makes a row for each entry of the Settings table and the colour choices; Show
 * then fits them to a profile whenever the tool changes. A changed value goes to
 * GenericToolsManager and is shared as a room action, so both stay in step.
 */
#include "tools_ui/GenericToolsSettings.h"

#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Brantor::Tools::ArtifactToolSettingsValues;
using Brantor::Tools::GenericToolsManager;
using Brantor::Tools::ToolProfile;

/// A value that tools may have.
struct GenericToolsSettings::Setting {
    const char* name;
    bool ToolProfile::* isOffered;
    // A member function of the profile, so the same row can ask each tool for its own range.
    ArtifactToolSettingsValues (ToolProfile::*range)() const;
    float GenericToolsManager::* current;
    const RoomAction<float>& action;
};

// The order counts: row i belongs to entry i. Row 0, for example, is switched by ToolObjectSize,
// takes its range from Size() and writes CurrentToolObjectSize.
const GenericToolsSettings::Setting GenericToolsSettings::Settings[] = {
    {"QX202", &ToolProfile::ToolObjectSize, &ToolProfile::Size, &GenericToolsManager::CurrentToolObjectSize,
     RoomActions::ToolObjectSize},
    {"QX203", &ToolProfile::ToolObjectDensity, &ToolProfile::Density,
     &GenericToolsManager::CurrentToolObjectDensity, RoomActions::ToolDensity},
    {"QX193", &ToolProfile::ToolBrushSize, &ToolProfile::Brush, &GenericToolsManager::CurrentToolBrushSize,
     RoomActions::ToolBrushSize},
};

void GenericToolsSettings::Initialize(Action<> onClose, const char* closeIcon) {
    if (onClose)
        Brantor::AppUIManager::Instance()->CreateIconButton(
            UIData()._MenuButtonTemplate, *_ClosePanelButtonRect->Parent(), closeIcon, "", ItemStatus::Active,
            std::move(onClose), _ClosePanelButtonRect, KeepPainted);
    // Rows are appended, so a second call would make more rows than the table has entries, and
    // Show would read past its end.
    for (const Setting& setting : Settings) {
        _rows.push_back(
            _AdjustValueLayout.Instantiate<AdjustToolSettingsLayout>(Scene(), _AdjustValueHolder.Get()));
        _rows.back()->Initialize(setting.name, 1);
    }
    _colors.Create(*_colorPicker, _ColorPreset, [](const Color& color) {
        GenericToolsManager::s_Instance()->SetCurrentToolColor(color);
        ShareAction(RoomActions::ToolColor, {color.r, color.g, color.b});
    });
}

void GenericToolsSettings::Show(const ToolProfile& profile, const std::string& nameId, int steps) {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    Languages::LanguagesController::Instance()->Translate(*_toolNameText, nameId);
    for (std::size_t i = 0; i < _rows.size(); ++i) {
        // A reference into the static table, which the callback below may keep after Show has
        // returned.
        const Setting& setting = Settings[i];
        const ArtifactToolSettingsValues range = (profile.*setting.range)();
        _rows[i]->Object().SetActive(profile.*setting.isOffered);
        _rows[i]->Show({range.MinValue, range.MaxValue, steps}, (*tools).*setting.current,
                       [&setting](float value) {
                           (*GenericToolsManager::s_Instance()).*setting.current = value;
                           ShareAction(setting.action, value);
                       });
    }
    _colorPicker->Object().SetActive(profile.ToolColor);
    _colors.Show(tools->ToolColor(profile.Tool));
}
