/*
 * Builds and shows a cover for the whole screen with a photograph, its title and a way out. Fill
 * has to run before Show, because it makes the label that Show writes to. It also gathers title
 * and button in a list, from which a change of theme repaints them.
 */
#include "anatomy_ui/CadaverFullScreenPanel.h"

#include "engine/Pointing.h"
#include "engine/Runtime.h"
#include "ui/factory/AppUIManager.h"
#include "ui/languages/LanguagesController.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Brantor;
using namespace Engine;

void CadaverFullScreenPanel::Fill(Action<> exit) {
    const UIInitializationSettings& data = UIData();
    AppUIManager::Instance()->CreateTextLabel(data._LabelTemplate, Transform(), "", data._HeaderTextSettings,
                                              _CadaverFullScreenHeaderRect, "", [this](ItemTextInfo& title) {
                                                  _CadaverFullScreenHeader = title._LabelText;
                                                  _ColoredElements.push_back(title);
                                              });
    AppUIManager::Instance()->CreateIconButton(
        data._MenuButtonTemplate, Transform(), "I0120", "", ItemStatus::Active, exit, _ExitCadaverButtonRect,
        [this](MenuButtonInfo& button) { _ColoredElements.push_back(button); });
    // The key is heard while the panel is hidden too, hence the test before leaving.
    Runtime::Current().Pointing().OnFreeKey.Add(*this, [this, exit](const InputEvent& event) {
        if (event.key == Key::Escape && IsPanelActive())
            exit();
    });
}

void CadaverFullScreenPanel::Show(const SpriteRef& picture, const std::string& title) {
    CadaverFullScreenImage->SetSprite(picture);
    _CadaverFullScreenHeader->SetText(
        Languages::LanguagesController::Instance()->ReturnTranslationofId(title));
    // The last sibling is drawn over the others: among five children it takes index 4.
    Transform().SetSiblingIndex(int(Transform().Parent()->Children().size()) - 1);
    SetPanelActive(true, false);
}

void CadaverFullScreenPanel::SetUiTheme(const UITheme& theme) {
    IntializeUITheme(theme);
    Repaint(_ColoredElements);
}

void CadaverFullScreenPanel::IntializeUITheme(const UITheme& theme) {
    _CadaverFullscreen->SetColor(theme._PanelDefaultColor.WithAlpha(1)); // no window shines through
}
