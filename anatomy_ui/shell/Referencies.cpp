/*
 * Connects two pictures on the canvas with what drives them: the logo with the current theme and a
 * link, the selection frame with the mouse's box. Both are set up once at the start, and each is
 * skipped if its picture is missing.
 */
#include "anatomy_ui/shell/Referencies.h"

#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "interaction/selection/BoxSelectionController.h"
#include "ui/services/ProductPages.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

using namespace Engine;
using namespace Brantor;

void Referencies::OnStarted() {
    ShowLogo();
    ShowSelectionBox();
}

void Referencies::ShowLogo() {
    if (!_Logo)
        return;
    Image& logo = *_Logo;
    const auto paint = [&logo](const UITheme& theme) { logo.SetSprite(theme._LogoSprite); };
    // Painted at once for the current theme; the action added next repaints it for others.
    paint(ThemeManager::Instance()->_CurrentTheme);
    ThemeManager::Instance()->AddThemeAction(logo, paint);
    logo.Object().Get<Button>()->OnClicked.Add(logo, [] { OpenProductPage(UIData().SITE_URL); });
}

void Referencies::ShowSelectionBox() {
    const Handle<SceneObject> player = Session::Current()._PlayerController;
    const auto selection = player ? player->FindInChildren<BoxSelectionController>() : nullptr;
    if (!selection || !_BoxSelectionGraphic)
        return;
    // The box comes in screen pixels and the picture is placed in canvas units from the middle. On
    // a screen 1920 wide with a scale of 2, a box centred at x = 1160 is 200 pixels off the
    // middle, so the picture goes to 100.
    selection->OnBox.Add(*this,
                         [canvas = Object().Get<Canvas>(), picture = _BoxSelectionGraphic](const Rect& box) {
                             const Vector2 middle = box.Center() - Runtime::Current().Screen().Size() / 2.0f;
                             picture->Area().SetSizeDelta(box.Size() / canvas->Scale());
                             picture->Area().SetAnchoredPosition(middle / canvas->Scale());
                         });
}
