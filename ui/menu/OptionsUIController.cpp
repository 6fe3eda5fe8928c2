/*
 * Fills the options page and turns its switches and buttons into changes of the screen, the stored
 * settings and the session. Begin applies the stored quality first, because the quality switch
 * shows `_quality`, and then creates switches, texts and buttons. Each creation callback adds its
 * element to `_optionsColoredElements` for repainting; buttons also go into `_buttons`, since they
 * get colours of their own. The full screen switch follows the screen, so it stays right when
 * something else changes the mode.
 */
#include "ui/menu/OptionsUIController.h"

#include "accounts/settings/PlayerRegistry.h"
#include "core/ModuleSwitch.h"
#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/factory/AppUIManager.h"
#include "ui/menu/SwitchPicture.h"
#include "ui/services/DialogueUIManager.h"
#include "ui/services/ProductPages.h"
#include "ui/themes/ThemeManager.h"
#include "ui/themes/UIInitializationSettings.h"

#include <limits>

using namespace Brantor;
using namespace Engine;

namespace {

void MoveToEnd(Transform& transform) { transform.SetSiblingIndex(std::numeric_limits<int>::max()); }

/// Asks with the text of the button that was clicked.
void Ask(const std::string& message, Action<> onYes) {
    DialogueUIManager::Instance()->OpenYesNoDialogue(message, std::move(onYes));
}

} // namespace

Routine OptionsUIController::Begin() {
    // The size to return to when full screen is switched off before it was ever switched on here.
    // ToggleFullScreenMode replaces it with the real size.
    PlayerRegistry::SetScreenSize(1280, 720);
    // Level 0 is high and any other level counts as low. The call also writes the level back, so a
    // stored 3 becomes 1.
    SetQuality(PlayerRegistry::GetQualityLevel() == 0);

    const UIInitializationSettings& data = UIData();
    AppUIManager::Instance()->CreateTextLabel(
        data._LabelTemplate, *_labelText->Transform().Parent(), "QX217", data._HeaderTextSettings,
        _labelText->Object().Get<AnchoredRect>(), "QX217",
        [this](ItemTextInfo& title) { _optionsColoredElements.push_back(title); });
    CreateSwitches();
    CreateTexts();
    CreateButtons();
    // Comes after CreateButtons, because it colours what is in `_buttons`.
    IntializeUITheme(ThemeManager::Instance()->_CurrentTheme);
    co_await NextFrame();
}

Routine OptionsUIController::End() { co_await NextFrame(); }

void OptionsUIController::CreateSwitches() {
    const Platform& platform = Platform::Current();
    const Handle<AppUIManager> factory = AppUIManager::Instance();
    if (platform._IsDesktop() || platform._IsWebGL()) {
        SceneObject& toggle = factory->CreateLabelToggle(
            UIData()._ItemToggleTemplate, Transform(), "QX0030",
            [this](bool on) { ToggleFullScreenMode(on); }, 18, _fullScreenTogglePosition,
            [this](ItemToggleInfo& info) {
                // Runs now and again on each change of the screen's mode. It sets the switch
                // silently, or showing the mode would call ToggleFullScreenMode in turn. The
                // handle is copied in because the callback outlives this block.
                const auto show = [info = Handle(&info)] {
                    info->SetIsOnWithoutNotify(Runtime::Current().Screen().IsFullScreen());
                };
                show();
                Runtime::Current().Screen().OnFullScreen.Add(info, show);
                _optionsColoredElements.push_back(info);
            },
            {}, true);
        ShowAsSwitch(toggle);
    }
    if (highToggleRect) {
        SceneObject& toggle = factory->CreateLabelToggle(
            UIData()._ItemToggleTemplate, *highToggleRect->Parent(), "QX0435",
            [this](bool on) { SetQuality(on); }, UIData()._VerticalItemSize, highToggleRect,
            [this](ItemToggleInfo& info) {
                info._Toggle->SetGroup(_texturesettings->Get<ToggleGroup>());
                // Silent, because Begin has applied this quality already.
                info._Toggle->SetIsOnWithoutNotify(_quality);
                _optionsColoredElements.push_back(info);
            });
        ShowAsSwitch(toggle);
        MoveToEnd(_texturesettings->Transform());
    }
}

// The toggle must be completely set up by now: LieOver changes its label and checkmark and reads
// whether it is on.
void OptionsUIController::ShowAsSwitch(SceneObject& toggle) {
    _switchTemplate.Instantiate<SwitchPicture>(Scene(), &toggle.Transform())
        ->LieOver(*toggle.Get<ItemToggleInfo>());
}

void OptionsUIController::CreateTexts() {
    const Handle<AppUIManager> factory = AppUIManager::Instance();
    const Handle<Image> logo = _logoPosition->Object().Get<Image>();
    logo->SetSprite(UIData()._StaticLogo);
    logo->SetKeepAspect(true);
    MoveToEnd(*_logoPosition);

    // Shared by both texts below, so that both are repainted with the theme.
    const auto remember = [this](DescriptionTextInfo& text) { _optionsColoredElements.push_back(text); };
    factory->CreateDescriptionText(UIData()._DescriptionTemplate, *_copyrightPosition->Parent(),
                                   {FontStyle::Bold, _copyrightFontSize, Alignment::MiddleCenter},
                                   _copyrightPosition, "QX0080", remember);
    factory->CreateDescriptionText(UIData()._DescriptionTemplate, *_warningPosition->Parent(),
                                   {FontStyle::Normal, _warningFontSize, Alignment::MiddleCenter},
                                   _warningPosition, "QX0081", remember, true);
    // The literal and the version macro are joined at compile time, so the macro must be a string
    // literal.
    factory->CreateTextLabel(
        UIData()._LabelTemplate, *_versionPosition->Parent(), "Version " VITRANE_VERSION,
        UIData()._BodyTextSettings, _versionPosition, "", [this](ItemTextInfo& version) {
            version._LabelText->SetAlignment(Alignment::MiddleCenter);
            version._LabelText->SetFontSize(20);
            SceneObject& text = version._LabelText->Object();
            // Uses the fitter that the template may have brought, so there is no second one. Only
            // the height follows the text; the width stays as it is.
            const Handle<SizeFitter> fitter = text.Get<SizeFitter>();
            (fitter ? *fitter : text.Add<SizeFitter>()).SetFit(Fit::None, Fit::Preferred);
            _optionsColoredElements.push_back(version);
        });
}

void OptionsUIController::CreateButtons() {
    // Puts a button at an authored place and files it in both lists. The position's parent becomes
    // the button's parent, so the position must have one.
    const auto create = [&](const char* label, const Handle<AnchoredRect>& position, Action<> onClicked) {
        AppUIManager::Instance()->CreateLabelButton(UIData()._ItemButtonTemplate, *position->Parent(), label,
                                                    std::move(onClicked), UIData()._VerticalItemSize,
                                                    position, [this](ItemButtonInfo& button) {
                                                        _optionsColoredElements.push_back(button);
                                                        _buttons.push_back(button);
                                                    });
    };
    create("QX0033", _helpButtonPosition, [] { OpenProductPage(UIData().HELP_URL); });
    if (Platform::Current()._IsWebGL())
        return; // a page in a browser is left by closing it, and nobody signs in there
    create("QX220", _logoutButtonPosition, [this] {
        // The answer comes later, when the page may be gone. Logging out needs no page, so only
        // the button's update depends on the handle.
        Ask("QX220", [self = Handle(this)] {
            ModuleSwitch::Current().LogoutFromModule();
            if (self)
                self->ShowLogout();
        });
    });
    // Takes the button just added by `create`, so no other button may be created between the two
    // calls.
    _logout = _buttons.back();
    ShowLogout();
    create("QX0034", _exitButtonPosition, [] { Ask("QX0034", [] { Runtime::Current().Quit(); }); });
}

// OnEnabled may call this before the button exists, and in a browser it is never created, hence
// the check. A stored email address is the sign that somebody is signed in.
void OptionsUIController::ShowLogout() {
    if (_logout)
        _logout->Object().SetActive(!PlayerRegistry::GetEmail().empty());
}

// The stored level runs opposite to `high`: true gives divisor 1, mipmap limit 0 and level 0,
// false gives 2, 1 and 1. On a 60 Hz screen low quality therefore means 30 frames a second.
void OptionsUIController::SetQuality(bool high) {
    Screen& screen = Runtime::Current().Screen();
    screen.SetRefreshDivisor(high ? 1 : 2);
    screen.SetMipmapLimit(high ? 0 : 1);
    PlayerRegistry::SetQualityLevel(high ? 0 : 1);
    _quality = high;
}

void OptionsUIController::ToggleFullScreenMode(bool on) {
    Screen& screen = Runtime::Current().Screen();
    // The size must be stored before the switch, while the screen still has its window size. From
    // a window of 1000 by 600, full screen gets that resolution, and switching it off brings back
    // 1000 by 600.
    if (on)
        PlayerRegistry::SetScreenSize(int(screen.Size().x), int(screen.Size().y));
    screen.SetResolution({PlayerRegistry::GetScreenWidth(), PlayerRegistry::GetScreenHeight()}, on);
}

void OptionsUIController::IntializeUITheme(const UITheme& theme) {
    for (const Handle<ItemButtonInfo>& button :
         _buttons) // they stand alone, so they look like buttons, not like texts
        button->_Button->SetColors(theme._ButtonColors);
    if (_ScrollBarVertical)
        _ScrollBarVertical->SetColor(theme._PanelDefaultColor);
    if (_SliderHandle)
        _SliderHandle->SetColor(theme._SelectionColor);
}

void OptionsUIController::SetUiTheme(const UITheme& theme) {
    // Repaint comes first because the buttons are in that list too. IntializeUITheme then gives
    // them their button colours, which the opposite order could paint over.
    Repaint(_optionsColoredElements);
    IntializeUITheme(theme);
}
