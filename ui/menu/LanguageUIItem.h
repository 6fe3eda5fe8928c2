/*
 * Models one row of the language list, which reports the user's choices through actions and is
 * corrected from outside. Initialise receives the language and the actions, and the setters then
 * work on toggles that are kept as handles. Those toggles aren't in RECORD and their handles start
 * empty, so the row has to be initialised before a setter is called. The silent setters let the
 * owner show the real state without running the actions again.
 */
#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Image.h"
#include "ui/languages/Language.h"
#include "ui/windows/MenuToggleInfo.h"

#include <string>
#include <vector>

struct UITheme;

/// One language of the settings window: its own name, and toggles to install it and to choose it.
class LanguageUIItem : public Engine::Component {
public:
    RECORD(LanguageUIItem, _flagImage, _languageTextRectTransform, _downLoadToggleRectTransform,
           _primaryToggleRectTransform, _secondaryToggleRectTransform, _languagesTranslatedHeaders)

    /// `manageDownload` installs or removes it. The last two get the toggles that choose it.
    void Initialise(Engine::Handle<Languages::Language> language, bool isPrimary, bool isSecondary,
                    Engine::Action<bool> manageDownload, Engine::Action<bool> onPrimarySelect,
                    Engine::Action<bool> onSecSelect,
                    const Engine::Action<Engine::Toggle&>& callbackOnPrimary,
                    const Engine::Action<Engine::Toggle&>& callbackOnSecondary);

    /// Whether it can be chosen.
    void SetInteractable(bool status);
    // These show a state without bringing it about.
    void SetIsOnWithoutNotifyPrimary(bool status) { _primaryToggle->SetIsOnWithoutNotify(status); }
    // Goes through the handle unchecked, so the toggle must exist by now.
    void SetIsOnWithoutNotifySecondary(bool status) { _secondaryToggle->SetIsOnWithoutNotify(status); }
    void SetIsOnWithoutNotifyInstalled(bool status) { _downLoadToggle->SetIsOnWithoutNotify(status); }

    void IntializeUITheme(const UITheme& theme);
    void SetUiTheme(const UITheme& theme);

private:
    void CreateName(const Languages::Language& language);
    void CreateInstalledToggle(Engine::Handle<Languages::Language> language,
                               Engine::Action<bool> manageDownload);
    // What it returns has the type of the three toggle fields, through which the setters above
    // work.
    Engine::Handle<MenuToggleInfo> CreateToggle(const std::string& name, const std::string& icon,
                                                const std::string& secondIcon,
                                                const Engine::Handle<Engine::AnchoredRect>& position,
                                                Engine::Action<bool> onChange);

    Engine::Handle<Engine::Image> _flagImage;
    Engine::Handle<Engine::AnchoredRect> _languageTextRectTransform, _downLoadToggleRectTransform,
        _primaryToggleRectTransform, _secondaryToggleRectTransform;
    // Literal names, not text codes, so they stay the same whatever language the interface has.
    // The source must be compiled as UTF-8 to keep them intact.
    std::vector<std::string> _languagesTranslatedHeaders{
        "English", "Latin",   "Français",  "Italiano", "简体中文",   "繁體中文", "Deutsch",  "Polski",
        "ქართული", "Español", "Português", "Русский",  "Українська", "ไทย",      "Ελληνικά", "Nederlands"};

    // Start empty, unlike the recorded places above.
    Engine::Handle<MenuToggleInfo> _downLoadToggle, _primaryToggle, _secondaryToggle;
    // Held by their base type, so that texts and toggles can share one list.
    std::vector<Engine::Handle<UIInfoBase>> _uiElements;
};
