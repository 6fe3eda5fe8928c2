#pragma once

#include "core/scheduling/IFeature.h"
#include "engine/Template.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/menu/LanguageUIItem.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// The page of the settings window on which languages are installed, removed and chosen.
class LanguageUIController : public PanelBase,
                             public Brantor::Scheduling::Coroutines::IFeatureOf<LanguageUIController> {
public:
    RECORD_ON(PanelBase, LanguageUIController, _LanguagesTitleRect, _DownloadTitleRect, _PrimaryTitleRect,
              _SecondaryTitleRect, _languageItemTemplate, _languageItemContentHolder, _languageScrollHandle,
              _primaryToggleGroup, _secondaryToggleGroup)

    /// Uses none of its parameters.
    Engine::Routine InitializeFeature(Engine::Action<Engine::Handle<LanguageUIController>> actionOnSelf = {},
                                      Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                      Engine::Action<> onError = {},
                                      std::vector<std::any> parameters = {}) override;
    Engine::Routine DestroyFeature(Engine::Action<> onComplete = {}, Engine::Action<> onSuccess = {},
                                   Engine::Action<> onError = {}) override;

    /// Under the loading screen, which shows a download's progress.
    void DownloadOrRemoveLanguage(Engine::Handle<Languages::Language> language, bool status);

    void SetUiTheme(const UITheme& theme) override;
    void IntializeUITheme(const UITheme& theme) override;

private:
    void CreateTitles();
    void CreateRow(Engine::Handle<Languages::Language> language);
    Engine::Handle<LanguageUIItem> RowOf(const Languages::Language& language) const;

    Engine::Handle<Engine::AnchoredRect> _LanguagesTitleRect, _DownloadTitleRect, _PrimaryTitleRect,
        _SecondaryTitleRect;
    Engine::Template _languageItemTemplate;
    Engine::Handle<Engine::Transform> _languageItemContentHolder;
    Engine::Handle<Engine::Image> _languageScrollHandle;
    Engine::Handle<Engine::ToggleGroup> _primaryToggleGroup, _secondaryToggleGroup;

    std::vector<Engine::Handle<LanguageUIItem>> _LanguageUIItems; // by the language's index
    std::vector<Engine::Handle<UIInfoBase>> _languageColoredElements;
};
