/*
 * Builds a title and an exit button once, then reuses them for whichever picture is shown. Fill
 * has to come before Show, which writes into the label that Fill keeps. Both elements also go into
 * a list, through which a later change of theme repaints them.
 */
#include "ui/windows/PictureScreen.h"

#include "engine/Runtime.h"
#include "engine/input/Pointing.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Brantor;
using namespace Engine;

void PictureScreen::Fill(Action<> exit) {
    const UIInitializationSettings& data = UIData();
    AppUIManager::Instance()->CreateTextLabel(data._LabelTemplate, Transform(), "", data._HeaderTextSettings,
                                              Own().title, "", [this](ItemTextInfo& title) {
                                                  _title = title._LabelText;
                                                  _ColoredElements.push_back(title);
                                              });
    AppUIManager::Instance()->CreateIconButton(
        data._MenuButtonTemplate, Transform(), "I0120", "", ItemStatus::Active, exit, Own().exit,
        [this](MenuButtonInfo& button) { _ColoredElements.push_back(button); });
    // The listener stays registered while the screen is closed, so it asks IsPanelActive first;
    // otherwise Escape would call exit with no picture open.
    Runtime::Current().Pointing().OnFreeKey.Add(*this, [this, exit](const InputEvent& event) {
        if (event.key == Key::Escape && IsPanelActive())
            exit();
    });
}

void PictureScreen::Show(const SpriteRef& picture, const std::string& title) {
    Own().picture->SetSprite(picture);
    _title->SetText(title);
    // The last sibling's index is the count less one: with five children, 4. This puts the screen
    // behind all its siblings in their order.
    Transform().SetSiblingIndex(int(Transform().Parent()->Children().size()) - 1);
    SetPanelActive(true, false);
}

void PictureScreen::SetUiTheme(const UITheme& theme) {
    IntializeUITheme(theme);
    Repaint(_ColoredElements);
}

void PictureScreen::IntializeUITheme(const UITheme& theme) {
    Own().background->SetColor(theme._PanelDefaultColor.WithAlpha(1)); // no window shines through
}
