/*
 * Builds one language's row: flag, name and three toggles for installed, primary and secondary.
 * Initialise makes them and sets their first state without notifying, so that showing the page
 * neither downloads nor chooses anything. The two choice toggles start out usable only for a
 * downloaded language. The name and the toggles are collected in _uiElements, which SetUiTheme
 * repaints.
 */
#include "ui/menu/LanguageUIItem.h"

#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Assets.h"
#include "engine/ui/Layout.h"
#include "ui/factory/AppUIManager.h"
#include "ui/menu/MenuElements.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Brantor;
using namespace Engine;
using Languages::Language;

void LanguageUIItem::Initialise(Handle<Language> language, bool isPrimary, bool isSecondary,
                                Action<bool> manageDownload, Action<bool> onPrimarySelect,
                                Action<bool> onSecSelect, const Action<Toggle&>& callbackOnPrimary,
                                const Action<Toggle&>& callbackOnSecondary) {
    _flagImage->SetSprite(AppUIManager::Instance()->GetWhiteIcon("I0121"));
    CreateName(*language);
    CreateInstalledToggle(language, std::move(manageDownload));
    _primaryToggle =
        CreateToggle("Primary", "I0013", "", _primaryToggleRectTransform, std::move(onPrimarySelect));
    _secondaryToggle =
        CreateToggle("Second", "I0013", "", _secondaryToggleRectTransform, std::move(onSecSelect));
    SetInteractable(language->IsDownloaded());
    if (isPrimary)
        SetIsOnWithoutNotifyPrimary(true);
    if (isSecondary)
        SetIsOnWithoutNotifySecondary(true);
    // Handed out last, with the marks already set, so that the caller can put the toggles into
    // groups.
    callbackOnPrimary(*_primaryToggle->_Toggle);
    callbackOnSecondary(*_secondaryToggle->_Toggle);
}

void LanguageUIItem::CreateName(const Language& language) {
    const UIInitializationSettings& data = UIData();
    // Picks the name from the translated headers; past their end the language's own name is used.
    // With three headers, index "2" takes the third and "3" falls back. An index that isn't a
    // number takes the first.
    const std::size_t index = std::size_t(ParseInt(language.LanguageIndex()).value_or(0));
    const std::string name = index < _languagesTranslatedHeaders.size() ? _languagesTranslatedHeaders[index]
                                                                        : language.LanguageName();
    AppUIManager::Instance()->CreateTextLabel(
        data._LabelTemplate, *_languageTextRectTransform->Parent(), name, data._HeaderTextSettings,
        _languageTextRectTransform, "", [this, &data](ItemTextInfo& text) {
            // The label is created with the header settings; the size of body text and the normal
            // style then replace theirs.
            text._LabelText->SetFontSize(float(data._BodyTextSettings._FontSize));
            text._LabelText->SetStyle(FontStyle::Normal);
            _uiElements.push_back(text);
        });
    // Just the placeholder. The label is created under its parent and doesn't go with it.
    _languageTextRectTransform->Object().SetActive(false);
}

void LanguageUIItem::CreateInstalledToggle(Handle<Language> language, Action<bool> manageDownload) {
    // These two get a locked toggle with the second icon, whatever IsDownloaded says.
    const bool isAlwaysThere = language->LanguageName() == "English" || language->LanguageName() == "Latin";
    // A downloaded language can be removed without a connection; another needs both a connection
    // and a link. Worked out anew at each call, as the answer changes.
    const auto canBeChanged = [language] {
        return language->IsDownloaded() ||
               (Session::Current().Internet && !language->LanguageDLink().empty());
    };
    _downLoadToggle = CreateToggle("Installed", "I0096", "I0116", _downLoadToggleRectTransform,
                                   language->LanguageName() == "Latin" ? Action<bool>() : manageDownload);
    if (isAlwaysThere) {
        _downLoadToggle->_ChangeMenuToggleSecondarySprite(true);
        _downLoadToggle->_Toggle->SetInteractable(false);
        return;
    }
    // Notifying would ask for a download of what is already there.
    if (language->IsDownloaded())
        SetIsOnWithoutNotifyInstalled(true);
    _downLoadToggle->_Toggle->SetInteractable(canBeChanged());
    _downLoadToggle->_Toggle->OnValueChanged.Add(*this, [this, canBeChanged](bool isOn) {
        // Once switched off, the toggle remains usable only if the language could be fetched
        // again: without a connection, a removed language locks it.
        if (!isOn)
            _downLoadToggle->_Toggle->SetInteractable(canBeChanged());
    });
}

Handle<MenuToggleInfo> LanguageUIItem::CreateToggle(const std::string& name, const std::string& icon,
                                                    const std::string& secondIcon,
                                                    const Handle<AnchoredRect>& position,
                                                    Action<bool> onChange) {
    SceneObject& toggle = AppUIManager::Instance()->CreateMenuToggle(
        UIData()._MenuToggleTemplate, *position->Parent(), icon, "", ItemStatus::Active, std::move(onChange),
        position, {}, {}, secondIcon);
    toggle.SetName(name);
    const Handle<MenuToggleInfo> info = toggle.Get<MenuToggleInfo>();
    FitForFingers(*info->_Icon);
    info->_Background->SetSprite(Runtime::Current().Assets().Sprite("row"));
    info->_Toggle->SetFlat(false); // it stands alone, not in a menu
    _uiElements.push_back(info);
    return info;
}

// The installed toggle isn't touched, as canBeChanged decides about that one.
void LanguageUIItem::SetInteractable(bool status) {
    _primaryToggle->_Toggle->SetInteractable(status);
    _secondaryToggle->_Toggle->SetInteractable(status);
}

// The colour comes from ThemeManager's current theme and not from the argument, so the current
// theme has to be set first.
void LanguageUIItem::IntializeUITheme(const UITheme&) {
    if (const Handle<Image> background = Object().Get<Image>())
        background->SetColor(ThemeManager::Instance()->_CurrentTheme._ButtonColors.normal);
}

void LanguageUIItem::SetUiTheme(const UITheme& theme) {
    IntializeUITheme(theme);
    Repaint(_uiElements);
}
