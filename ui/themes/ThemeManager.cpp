/*
 * Loads the themes, picks the saved one and paints the registered windows, the camera and all
 * other followers in it. Begin must run before windows register, because it creates the
 * categories, and AddPanelToThemeCategory ignores unknown ones. InitializeTheme and ApplyTheme
 * take the same path through Paint and differ only in the method called on each window. Whoever
 * changes `_CurrentTheme` has to call ApplyTheme afterwards.
 */
#include "ui/themes/ThemeManager.h"

#include "engine/Runtime.h"
#include "engine/drawing/Camera.h"
#include "engine/files/Settings.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;

namespace {

constexpr const char* Categories[] = {"Anatomy",  "Dicom", "Ultrasound",     "Quiz",
                                      "Dialogue", "Login", "AssetManagement"};

const UITheme& ChooseTheme(const std::vector<UITheme>& themes, const std::string& name) {
    Require(!themes.empty(), "There is a theme");
    const auto find = [&](std::string_view wanted) {
        return std::find_if(themes.begin(), themes.end(),
                            [&](const UITheme& theme) { return theme._Name == wanted; });
    };
    // Nothing saved gives the first theme. A saved name that no longer exists gives "Blue", and
    // the first only if that is missing too.
    if (name.empty())
        return themes.front();
    auto found = find(name);
    if (found == themes.end())
        found = find("Blue");
    return found == themes.end() ? themes.front() : *found;
}

} // namespace

Handle<ThemeManager> ThemeManager::Instance() { return Runtime::Current().Single<ThemeManager>(); }

Routine ThemeManager::Begin() {
    const std::vector<UITheme>& themes = UIData()._UIThemes;
    for (const UITheme& theme : themes)
        _UIThemes[theme._Name] = theme;
    _CurrentTheme = ChooseTheme(themes, Runtime::Current().Settings().Text("SelectedTheme").value_or(""));
    // Access by key creates the empty lists that Find looks for later.
    for (const char* category : Categories)
        _ModulePanelsReferencies[category];
    co_await NextFrame();
}

void ThemeManager::InitializeTheme() { Paint(&PanelBase::IntializeUITheme); }

void ThemeManager::ApplyTheme() { Paint(&PanelBase::SetUiTheme); }

void ThemeManager::AddPanelToThemeCategory(const std::string& categoryID, Handle<PanelBase> panelBase) {
    if (auto* panels = _ModulePanelsReferencies.Find(categoryID))
        panels->push_back(panelBase);
}

void ThemeManager::ClearThemeCategory(const std::string& categoryID) {
    if (auto* panels = _ModulePanelsReferencies.Find(categoryID))
        panels->clear();
}

void ThemeManager::AddThemeAction(ThemeAction action) {
    // An empty action would otherwise be called at the next painting.
    if (!action)
        return;
    _themeActionsList.Remove(action); // nobody is called twice
    _themeActionsList.Add(std::move(action));
}

// Over copies: what is called here may build and close windows. One that fails doesn't stop the others.
void ThemeManager::Paint(void (PanelBase::*hook)(const UITheme&)) {
    const UITheme theme = _CurrentTheme;
    const auto categories = _ModulePanelsReferencies;
    for (const auto& [category, panels] : categories) {
        for (const Handle<PanelBase>& panel : panels) {
            try {
                // The window may have been closed since it registered, or by a hook just before.
                if (panel)
                    ((*panel).*hook)(theme);
            } catch (...) {
                Log::Exception("Painting a window in the theme " + theme._Name, panel.Get());
            }
        }
        const auto camera = Runtime::Current().Scene().FindComponent<Camera>();
        // A category without windows leaves the camera alone, so with no windows at all its
        // background stays as it was.
        if (!panels.empty() && camera) {
            camera->SetBackground(theme._CameraBackground);
            camera->SetOutline(theme._FontColor.WithAlpha(0.85f));
        }
    }
    // Comes last, so these actions run when the windows are already painted.
    _themeActionsList(theme);
}

void KeepPainted(UIInfoBase& element) {
    // Tied to the element as owner, so the action leaves with it and the captured reference
    // doesn't outlive it.
    ThemeManager::Instance()->AddThemeAction(element,
                                             [&element](const UITheme&) { element._OnChangeTheme(); });
}
