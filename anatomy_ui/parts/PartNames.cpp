/*
 * Fills the top of the part window with two labels and, where there is a speech template, a button
 * that reads the selected part's name. Create must come before the methods that show names, which
 * use the labels without a check. The voice button may be lacking, so ShowVoice and Destroy allow
 * for that. The caller decides what is shown: writing a name doesn't show or hide anything here.
 */
#include "anatomy_ui/parts/PartNames.h"

#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/shell/ReadAloud.h"
#include "anatomy_ui/shell/ShowName.h"
#include "core/Session.h"
#include "engine/Runtime.h"
#include "interaction/parts/PartToolsManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

void PartNames::Create(const ::PartToolsPanel& panel) {
    CreateNames(panel);
    CreateVoiceButton(panel);
}

void PartNames::Destroy() {
    // The speaker was put into the scene on its own and not below the panel, so it doesn't go with
    // the window and has to be destroyed here.
    if (_TTSSpeaker)
        _TTSSpeaker->Object().Destroy();
}

void PartNames::CreateNames(const ::PartToolsPanel& panel) {
    // One row for each label, with pointers to members for where the label is kept and which
    // colour of the theme it takes, so that both are created by the same loop.
    const struct {
        ::PartToolsPanel::Rect place;
        Handle<Label> PartNames::* label;
        LabelData settings;
        Color UITheme::* color;
    } names[] = {{panel._PrimaryLanguagePositionRect,
                  &PartNames::_primaryName,
                  {FontStyle::Bold, PrimaryNameSize.largest, Alignment::MiddleLeft},
                  &UITheme::_SelectionColor},
                 {panel._SecondaryLanguagePositionRect,
                  &PartNames::_secondaryName,
                  {FontStyle::Normal, SecondaryNameSize.largest, Alignment::MiddleLeft},
                  &UITheme::_SecondaryLanguageColor}};
    for (const auto& [place, label, settings, color] : names) {
        AppUIManager::Instance()->CreateDescriptionText(
            UIData()._DescriptionTemplate, *place->Parent(), settings, place, "",
            [&](DescriptionTextInfo& text) {
                this->*label = text._LabelText;
                // This stays with the text after the loop has ended, so the colour is copied, and
                // looked up in the current theme on each call. The first call below gives the
                // label its colour without waiting for a change of theme.
                text._OnChangeTheme = [&text, color] {
                    text._LabelText->SetColor(ThemeManager::Instance()->_CurrentTheme.*color);
                };
                text._OnChangeTheme();
                KeepPainted(text);
            });
    }
}

void PartNames::CreateVoiceButton(const ::PartToolsPanel& panel) {
    const Template& speaker = Session::Current()._TTSTemplate;
    // Without a template there is neither speaker nor button. ReadName is called by the button
    // alone, so it can rely on the speaker.
    if (!speaker)
        return;
    _TTSSpeaker = speaker.Instantiate<SpeechPlayer>(Runtime::Current().Scene());
    const Handle<AnchoredRect> place = panel._VoiceButtonRect;
    AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, *place->Parent(), "I0091", "", ItemStatus::Active,
        [this] { ReadName(); }, place,
        [this](MenuButtonInfo& button) {
            _voice = button;
            KeepPainted(button);
        });
}

void PartNames::ReadName() {
    // The id is taken at the click, so the part selected then is read. The text is the default
    // translation, which needn't be the one the labels show.
    const std::string& id = PartToolsManager::s_SelectionController()->_SelectedPartId();
    _TTSSpeaker->Start(ReadAloud(_TTSSpeaker, LanguagesController::Instance()->ReturnDefaultTranslation(id),
                                 _voice->_Button));
}

void PartNames::ShowPart(const std::string& id) {
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    ShowName(*_primaryName, languages->ReturnTranslationofId(id), PrimaryNameSize);
    ShowName(*_secondaryName, languages->ReturnTranslationofId(id, languages->_SelectedSecondaryLanguage),
             SecondaryNameSize);
}

void PartNames::ShowCount(std::size_t selectedParts) {
    // Only the first label is written. The second keeps the name of the last part until
    // ShowSecondary hides it or ShowPart writes a new one.
    ShowName(*_primaryName, Languages::Translated("Selected Parts") + " : " + std::to_string(selectedParts),
             PrimaryNameSize);
}

void PartNames::ShowVoice(bool isShown) {
    if (_voice)
        _voice->Object().SetActive(isShown);
}

void PartNames::ShowSecondary(bool isShown) { _secondaryName->Object().SetActive(isShown); }

} // namespace Brantor::Anatomy
