/*
 * Declares the settings page that lists the languages, with its titles, its rows and their
 * toggles. It is a panel and a Manager at once: Begin makes the titles and rows, End clears them
 * from its lists, and the theme methods paint what is there. The recorded handles and the template
 * have to be set before Begin uses them.
 */
#pragma once

#include "core/scheduling/Manager.h"
#include "engine/Template.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/menu/LanguageUIItem.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// The page of the settings window on which languages are installed, removed and chosen.
class LanguageUIController : public PanelBase, public Brantor::Manager {
public:
    RECORD_ON(PanelBase, LanguageUIController, _LanguagesTitleRect, _DownloadTitleRect, _PrimaryTitleRect,
              _SecondaryTitleRect, _languageItemTemplate, _languageItemContentHolder, _languageScrollHandle,
              _primaryToggleGroup, _secondaryToggleGroup)

    /// Under the loading screen, which shows a download's progress.
    void DownloadOrRemoveLanguage(Engine::Handle<Languages::Language> language, bool status);

    void SetUiTheme(const UITheme& theme) override;
    void IntializeUITheme(const UITheme& theme) override;

private:
    Engine::Routine Begin() override;
    Engine::Routine End() override;

    void CreateTitles();
    void CreateRow(Engine::Handle<Languages::Language> language);
    Engine::Handle<LanguageUIItem> RowOf(const Languages::Language& language) const;

    Engine::Handle<Engine::AnchoredRect> _LanguagesTitleRect, _DownloadTitleRect, _PrimaryTitleRect,
        _SecondaryTitleRect;
    Engine::Template _languageItemTemplate;
    Engine::Handle<Engine::Transform> _languageItemContentHolder;
    Engine::Handle<Engine::Image> _languageScrollHandle;
    // A row's primary toggle joins the first group and its secondary toggle the second, so the two
    // choices don't exclude each other.
    Engine::Handle<Engine::ToggleGroup> _primaryToggleGroup, _secondaryToggleGroup;

    std::vector<Engine::Handle<LanguageUIItem>> _LanguageUIItems; // by the language's index
    // The titles alone; each row repaints its own elements.
    std::vector<Engine::Handle<UIInfoBase>> _languageColoredElements;
};
