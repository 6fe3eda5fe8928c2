/*
 * Builds the texts and buttons beside the diagram and keeps them in step with the chosen item and
 * the languages. Begin finds the panel, creates the elements and then connects the tree, the
 * DiagramManager and the languages. A click in the tree goes to the DiagramManager, whose events
 * come back to the tree and to ShowItem here. The chosen id is the shared state: ShowItem stores
 * it, and the language methods read it whenever they write the names and the definition anew.
 */
#include "anatomy_ui/diagram/TreeDiagramUIManager.h"

#include "anatomy/AnatomyModule.h"
#include "anatomy/ItemIds.h"
#include "anatomy_ui/diagram/DiagramPanel.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/shell/ReadAloud.h"
#include "anatomy_ui/shell/ShowName.h"
#include "core/Platform.h"
#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/ui/Layout.h"
#include "interaction/diagram/DiagramManager.h"
#include "ui/factory/AppUIManager.h"
#include "ui/factory/ElementParts.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <algorithm>

using namespace Engine;
using Languages::LanguagesController;

namespace Brantor::Anatomy {

// One row for each text, made of member pointers, so that CreateTexts can treat them alike: where
// it stands in the panel, which label of this class receives it, and which colour of the theme it
// takes.
struct TreeDiagramUIManager::Text {
    Handle<AnchoredRect> DiagramPanel::* place;
    Handle<Label> TreeDiagramUIManager::* label;
    LabelData settings;
    Color UITheme::* color;
};

const TreeDiagramUIManager::Text TreeDiagramUIManager::Texts[] = {
    {&DiagramPanel::_PrimaryTitleRect,
     &TreeDiagramUIManager::_PrimaryTitleText,
     {FontStyle::Bold, PrimaryNameSize.largest, Alignment::MiddleLeft},
     &UITheme::_SelectionColor},
    {&DiagramPanel::_SecondaryTitleRect,
     &TreeDiagramUIManager::_SecondaryTitleText,
     {FontStyle::Normal, SecondaryNameSize.largest, Alignment::MiddleLeft},
     &UITheme::_SecondaryLanguageColor},
    {&DiagramPanel::_DescriptionTextRect,
     &TreeDiagramUIManager::_DescriptionText,
     {FontStyle::Normal, 15, Alignment::UpperLeft},
     &UITheme::_FontColor}};

Handle<TreeDiagramUIManager> TreeDiagramUIManager::Instance() {
    return Runtime::Current().Single<TreeDiagramUIManager>();
}

Routine TreeDiagramUIManager::Begin() {
    _diagrampanel = PanelOf<DiagramPanel>(CanvasUIReferencesHolder::s_Instance()->_DiagramPanel);
    // Without a panel nothing is created or connected; End copes with that, as it checks the
    // speaker before destroying it.
    if (!_diagrampanel)
        co_return;
    // Has to be read before ShowDefinition first changes the height of the card, since it is the
    // upper limit from then on.
    _largestDefinition = _diagrampanel->_DefinitionCard->Height();
    CreateTexts();
    CreateButtons();
    CreateVrElements();
    // Comes after the texts, because the handlers connected here write to their labels.
    FollowDiagram();
    _diagrampanel->_DescriptionPanel->SetActive(false); // there is nothing in it yet
    co_await NextFrame();
}

Routine TreeDiagramUIManager::End() {
    if (_TTSSpeaker)
        _TTSSpeaker->Object().Destroy();
    Runtime::Current().Drop<TreeDiagramUIManager>(); // with what it has bound
    co_await NextFrame();
}

void TreeDiagramUIManager::CreateTexts() {
    for (const auto& [place, label, settings, color] : Texts) {
        const Handle<AnchoredRect> rect = (*_diagrampanel).*place;
        AppUIManager::Instance()->CreateDescriptionText(
            UIData()._DescriptionTemplate, *rect->Parent(), settings, rect, "",
            [&](DescriptionTextInfo& text) {
                this->*label = text._LabelText;
                // The colour is copied into the action, because it is called again after this loop
                // has ended. The text itself is held by reference and has to live as long as the
                // action.
                text._OnChangeTheme = [&text, color = color] {
                    text._LabelText->SetColor(ThemeManager::Instance()->_CurrentTheme.*color);
                };
                // Paints the label once with the current theme, without waiting for a change.
                text._OnChangeTheme();
                KeepPainted(text);
            });
    }
}

// Returns the button that the callback has stored in `made`, so this relies on CreateIconButton
// calling it before it returns.
Handle<MenuButtonInfo> TreeDiagramUIManager::CreateButton(const Handle<AnchoredRect>& place,
                                                          const std::string& icon, Action<> use) {
    constexpr float IconSize = 28;
    Handle<MenuButtonInfo> made;
    AppUIManager::Instance()->CreateIconButton(
        UIData()._MenuButtonTemplate, *place->Parent(), icon, "", ItemStatus::Active, std::move(use), place,
        [&](MenuButtonInfo& button) {
            made = button;
            // Half of what the icon leaves free: a place 48 high gives (48 - 28) / 2 = 10.
            ElementParts::FillWith(*button._Icon, (place->Height() - IconSize) / 2);
            KeepPainted(button);
        });
    return made;
}

void TreeDiagramUIManager::CreateButtons() {
    // The speaker and its button are made together or not at all. ReadTTS is reached through that
    // button alone and therefore needs no check of its own.
    if (const Template& speaker = Session::Current()._TTSTemplate) {
        _TTSSpeaker = speaker.Instantiate<SpeechPlayer>(Runtime::Current().Scene());
        _voice = CreateButton(_diagrampanel->_VoiceRect, "I0091", [this] { ReadTTS(); });
    }
    if (_diagrampanel->_BackToDiagramRect)
        CreateButton(_diagrampanel->_BackToDiagramRect, "I0005", [this] { ShowPartAlone(false); });
}

// Each element depends on a place in the panel that may be empty, and is left out without it.
void TreeDiagramUIManager::CreateVrElements() {
    if (!Platform::Current()._IsVR())
        return;
    const UIInitializationSettings& data = UIData();
    if (const Handle<AnchoredRect> header = _diagrampanel->_Header)
        AppUIManager::Instance()->CreateTextLabel(data._LabelTemplate, *header->Parent(), "Diagram",
                                                  data._HeaderTextSettings, header, "QX213", KeepPainted);
    if (const Handle<AnchoredRect> exit = _diagrampanel->_VrExitButtonPosition)
        AppUIManager::Instance()->CreateIconButton(
            data._MenuButtonTemplate, *exit->Parent(), "I0005", "", ItemStatus::Active,
            [this] {
                // The mode is switched off first, then the window closes and the main menu takes
                // its place.
                AnatomyModule::Instance()->FunctionsListener("Diagram", false);
                _diagrampanel->SetPanelActive(false, false);
                CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel->SetPanelActive(true, false);
            },
            exit, KeepPainted);
    if (const Handle<AnchoredRect> content = _diagrampanel->_ContentOfDiagram) {
        constexpr float Scale = 0.38f;
        content->SetLocalScale(Vector3(Scale));
        content->SetAnchoredPosition({0, 0});
    }
}

// Connects both directions. The tree reports what the user wants, the DiagramManager decides, and
// the tree unfolds or marks a node when the manager's events arrive. Folding is missing here
// because the tree handles it itself.
void TreeDiagramUIManager::FollowDiagram() {
    const Handle<DiagramManager> diagram = DiagramManager::s_Instance();
    const Handle<Diagram::TreeDiagram> tree = _diagrampanel->_Tree;
    diagram->OnTreeMade.Add(*tree, [diagram, tree] {
        // Init hands over the series that Refresh then lays out, so the order matters.
        tree->Init(diagram->Tree());
        tree->Refresh();
    });
    diagram->OnExpanded.Add(*tree, [tree](const Diagram::Data& node) { tree->ShowExpanded(node); });
    diagram->OnSelected.Add(*tree, [tree](const Diagram::Data& node) { tree->ShowSelected(node); });
    diagram->OnItemShown.Add(*this, [this](const std::string& item) { ShowItem(item); });
    tree->OnItemExpends.Add([diagram](Diagram::Data& node) { diagram->Expand(node); });
    tree->OnItemChosen.Add([diagram](const Diagram::Data& node) { diagram->ShowItem(node); });
    AnatomyModule::Instance()->OnModeLeaves.Add(*this, [this](ModelModes mode) {
        if (mode != ModelModes::Diagram)
            return;
        ShowPartAlone(false); // the room may change the mode while a part hides the menu
        // Needed besides ShowPartAlone, which returns without doing anything on platforms where
        // windows do not cover the model.
        _diagrampanel->_DescriptionPanel->SetActive(false); // which may stand beside the window
    });
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    languages->_SetPrimaryLanguage.Add(*this, [this] { SetPrimaryLanguage(); });
    languages->OnAddedTextsShown.Add(*this, [this] {
        SetPrimaryLanguage();
        SetSecondaryLanguage();
    });
    languages->_SetSecondaryLanguage.Add(*this, [this] { SetSecondaryLanguage(); });
}

// The id has to be stored first, since both language methods read it and return early while it is
// empty. The description is activated here as well, because ShowPartAlone does so only where
// windows cover the model.
void TreeDiagramUIManager::ShowItem(const std::string& itemId) {
    id = itemId;
    SetPrimaryLanguage();
    SetSecondaryLanguage();
    _diagrampanel->_DescriptionPanel->SetActive(true);
    ShowPartAlone(true);
}

void TreeDiagramUIManager::SetPrimaryLanguage() {
    // Stands before the check for an id, because the names in the tree depend on the language even
    // when nothing has been chosen.
    _diagrampanel->_Tree->Refresh();
    if (id.empty())
        return;
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    ShowName(*_PrimaryTitleText, languages->ReturnTranslationofId(PartIdOf(id)), PrimaryNameSize);
    ShowDefinition();
}

void TreeDiagramUIManager::ShowDefinition() {
    constexpr float Edges = 32; // above and below the text
    const std::string definition = DefinitionIdOf(id), text = Languages::Translated(definition);
    // A translation equal to its own id counts as missing, and the card is hidden instead of
    // showing the id.
    const bool exists = text != definition;
    AnchoredRect& card = *_diagrampanel->_DefinitionCard;
    card.Object().SetActive(exists);
    if (!exists)
        return;
    _DescriptionText->SetText(text);
    // The layout is brought up to date before the preferred height is read, so that the height
    // fits the new text.
    LayOutNow(_DescriptionText->Area());
    // With a limit of 300, a text of 200 makes the card 232 high, while one of 400 stops at 300.
    card.SetHeight(std::min(_DescriptionText->PreferredHeight() + Edges, _largestDefinition));
}

void TreeDiagramUIManager::SetSecondaryLanguage() {
    if (id.empty())
        return;
    const Handle<LanguagesController> languages = LanguagesController::Instance();
    ShowName(*_SecondaryTitleText,
             languages->ReturnTranslationofId(PartIdOf(id), languages->_SelectedSecondaryLanguage),
             SecondaryNameSize);
}

void TreeDiagramUIManager::ReadTTS() {
    // Reads the title as it is shown, so the voice gets the name in the primary language.
    _TTSSpeaker->Start(ReadAloud(_TTSSpeaker, _PrimaryTitleText->Text(), _voice->_Button));
}

// Swaps the part's description with the diagram and the main menu: showing one hides the others,
// and false brings them back.
void TreeDiagramUIManager::ShowPartAlone(bool isShown) {
    if (!Platform::Current().WindowsCoverModel())
        return;
    _diagrampanel->_DiagramPanelBackground->SetActive(!isShown);
    _diagrampanel->_DescriptionPanel->SetActive(isShown);
    CanvasUIReferencesHolder::s_Instance()->_MainMenuPanel->SetPanelActive(!isShown, false);
}

} // namespace Brantor::Anatomy
