/*
 * Fills the page with titles and one row per language, and carries out what the rows' toggles ask
 * for. Begin makes the rows, whose callbacks lead to DownloadOrRemoveLanguage or straight to
 * LanguagesController. Results return to the rows through setters that don't notify, so that an
 * update isn't taken for a click. A language's index is also its row's place in the list, and
 * RowOf counts on that.
 */
#include "ui/menu/LanguageUIController.h"

#include "engine/Text.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/services/LoadingUIManager.h"
#include "ui/services/ToastMessageUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Brantor;
using namespace Engine;
using Languages::Language;
using Languages::LanguagesController;

namespace {

void ShowAsColumnHead(Label& text) {
    text.SetFontSize(17);
    text.SetStyle(FontStyle::Normal);
    text.SetAlignment(Alignment::MiddleCenter);
    text.SetWraps(false); // not within a word
}

} // namespace

Routine LanguageUIController::Begin() {
    CreateTitles();
    // The order matters: RowOf expects the language with index "3" in the fourth row.
    for (const auto& language : LanguagesController::Languages())
        CreateRow(*language);
    co_await NextFrame();
}

void LanguageUIController::CreateTitles() {
    // The handle is both the place and the mark by which the page's main title, at
    // _LanguagesTitleRect, is told from the column heads.
    const struct {
        const char* label;
        Handle<AnchoredRect> position;
    } titles[] = {
        {"QX0396", _LanguagesTitleRect},
        {"QX0397", _DownloadTitleRect},
        {"QX0409", _PrimaryTitleRect},
        {"QX0410", _SecondaryTitleRect},
    };
    const UIInitializationSettings& data = UIData();
    for (const auto& [label, position] : titles) {
        AppUIManager::Instance()->CreateDescriptionText(
            data._DescriptionTemplate, *position->Parent(), data._HeaderTextSettings, position, label,
            [&, isTitle = position == _LanguagesTitleRect](DescriptionTextInfo& title) {
                if (!isTitle)
                    ShowAsColumnHead(*title._LabelText);
                _languageColoredElements.push_back(title);
            },
            position != _LanguagesTitleRect);
    }
}

void LanguageUIController::CreateRow(Handle<Language> language) {
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    const Handle<LanguageUIItem> row =
        _languageItemTemplate.Instantiate<LanguageUIItem>(Scene(), _languageItemContentHolder.Get());
    row->Object().SetName(language->LanguageName());
    row->Object().SetActive(true);
    row->Initialise(
        language, languages->_SelectedLanguage == language, languages->_SelectedSecondaryLanguage == language,
        [this, language](bool on) { DownloadOrRemoveLanguage(language, on); },
        [language](bool on) { LanguagesController::Instance()->SetPrimaryLanguage(language, on); },
        [language](bool on) { LanguagesController::Instance()->SetSecondaryLanguage(language, on); },
        [this](Toggle& toggle) { toggle.SetGroup(_primaryToggleGroup); },
        [this](Toggle& toggle) { toggle.SetGroup(_secondaryToggleGroup); });
    _LanguageUIItems.push_back(row);
}

Routine LanguageUIController::End() {
    for (const Handle<LanguageUIItem>& row : _LanguageUIItems) {
        if (row)
            row->Object().Destroy();
    }
    // A theme change after this finds no rows or titles to paint.
    _languageColoredElements.clear();
    _LanguageUIItems.clear();
    co_await NextFrame();
}

// An index that isn't a number counts as 0. The language must have a row, as the index is used
// unchecked.
Handle<LanguageUIItem> LanguageUIController::RowOf(const Language& language) const {
    return _LanguageUIItems[std::size_t(ParseInt(language.LanguageIndex()).value_or(0))];
}

void LanguageUIController::DownloadOrRemoveLanguage(Handle<Language> language, bool status) {
    // Row 0 takes over the primary mark after a removal below, so its own language is never
    // removed here.
    if (language->LanguageIndex() == "0")
        return;
    const Handle<LanguageUIItem> row = RowOf(*language);
    const auto close = [](LoadingUIManager& screen) { screen.CloseLoadingScreen(); };
    LoadingUIManager::TryRunInstanceMethod(
        [](LoadingUIManager& screen) { screen.OpenLoadingScreen(false, "", ""); });
    // Locks the primary and secondary toggles. A download unlocks them if it succeeds; after a
    // removal they stay locked.
    row->SetInteractable(false);
    if (status) {
        LanguagesController::Instance()->AddLanguage(language, [language, row, close] {
            // Before the handles are tested: the loading screen must go even if the row or the
            // language no longer exists.
            LoadingUIManager::TryRunInstanceMethod(close);
            if (!row || !language)
                return;
            row->SetInteractable(language->IsDownloaded());
            // A notice would call DownloadOrRemoveLanguage again. After a failed download this
            // switches the toggle back off.
            row->SetIsOnWithoutNotifyInstalled(language->IsDownloaded());
            const Handle<ToastMessageUIManager> toast = ToastMessageUIManager::Instance();
            if (toast && !language->IsDownloaded())
                toast->ShowToastTranslatedMessage("QX0448", 3);
        });
        return;
    }
    LanguagesController::Instance()->RemoveLanguage(
        language,
        [this, row] {
            // The primary mark goes to the first row, and in the next callback the secondary mark
            // goes to the second.
            _LanguageUIItems[0]->SetIsOnWithoutNotifyPrimary(true);
            row->SetIsOnWithoutNotifyPrimary(false);
        },
        [this, row] {
            _LanguageUIItems[1]->SetIsOnWithoutNotifySecondary(true);
            row->SetIsOnWithoutNotifySecondary(false);
        });
    // No callback here reports the end of a removal, so the screen closes when the call returns.
    LoadingUIManager::TryRunInstanceMethod(close);
}

void LanguageUIController::IntializeUITheme(const UITheme& theme) {
    // The background is optional, whereas the scroll handle below has to be set.
    if (const Handle<Image> background = Object().Get<Image>())
        background->SetColor(theme._PanelDefaultColor);
    _languageScrollHandle->SetColor(theme._SelectionColor);
}

void LanguageUIController::SetUiTheme(const UITheme& theme) {
    IntializeUITheme(theme);
    for (const Handle<LanguageUIItem>& row : _LanguageUIItems) {
        if (row)
            row->SetUiTheme(theme);
    }
    Repaint(_languageColoredElements);
}
