#pragma once

#include "core/scheduling/Manager.h"
#include "engine/OrderedMap.h"
#include "ui/themes/UITheme.h"
#include "ui/windows/PanelBase.h"
#include "ui/windows/UIInfoBase.h"

#include <string>
#include <vector>

/// Keeps the theme that the user chose and paints all registered windows in it.
class ThemeManager : public Engine::Tracked, public Brantor::Manager {
public:
    using ThemeAction = Engine::Action<const UITheme&>;

    static Engine::Handle<ThemeManager> Instance();

    /// The windows of each module, and "Dialogue", in the order of painting. A window can be there twice.
    Engine::OrderedMap<std::string, std::vector<Engine::Handle<PanelBase>>> _ModulePanelsReferencies;
    Engine::OrderedMap<std::string, UITheme> _UIThemes;
    UITheme _CurrentTheme;

    /// For windows that have just been built.
    void InitializeTheme();
    /// After `_CurrentTheme` has changed.
    void ApplyTheme();

    /// These do nothing for an unknown category, such as the lobby's.
    void AddPanelToThemeCategory(const std::string& categoryID, Engine::Handle<PanelBase> panelBase);
    void ClearThemeCategory(const std::string& categoryID);

    /// For what isn't a window: called with the theme whenever the windows are painted.
    void AddThemeAction(ThemeAction action);
    /// Leaves with its owner.
    template <class Owner> void AddThemeAction(Owner& owner, ThemeAction action) {
        _themeActionsList.Add(owner, std::move(action));
    }

private:
    Engine::Routine Begin() override;

    void Paint(void (PanelBase::*hook)(const UITheme&));

    Engine::Event<const UITheme&> _themeActionsList;
};

/// For an element that no window repaints: it follows the theme by itself.
void KeepPainted(UIInfoBase& element);
