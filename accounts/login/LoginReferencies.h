#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"

#include <string>
#include <vector>

/// The places of the sign-in window's elements, and the elements once they stand there.
class LoginReferencies : public Engine::Component {
public:
    RECORD(LoginReferencies, _LoginInputField, _LanguageToggleRect, _GlobalData, _GlobalDropdownRect,
           _LoginButtonRect, __UserNameInputFieldRect, __PasswordInputFieldRect, _VersionTextRect,
           _CopywriteTextRect, _WarningTextRect, _AnimationImage, _DefaultImage, _AutoLoginObject,
           _AutoLoginText, _TimerText, _CancelButton, _CancelButtonLabel, _CancelIcon)

    Engine::Template _LoginInputField; // for the e-mail and the password
    Engine::Handle<Engine::AnchoredRect> _LanguageToggleRect, _GlobalDropdownRect, _LoginButtonRect,
        __UserNameInputFieldRect, __PasswordInputFieldRect, _VersionTextRect, _CopywriteTextRect,
        _WarningTextRect;
    std::vector<std::string> _GlobalData = {"Global", "简体中文"}; // the sign-in servers, by index
    Engine::Handle<Engine::Image> _AnimationImage, _DefaultImage;  // may be missing

    Engine::Handle<Engine::SceneObject> _AutoLoginObject;
    Engine::Handle<Engine::Label> _AutoLoginText, _TimerText, _CancelButtonLabel;
    Engine::Handle<Engine::Button> _CancelButton;
    Engine::Handle<Engine::Image> _CancelIcon;

    // Made at the start.
    Engine::Handle<Engine::SceneObject> _UserNameInputField, _PasswordInputField, _Loginbutton;
    Engine::Handle<Engine::Toggle> _LanguageToggle;
    Engine::Handle<Engine::Label> _VersionText, _CopywriteText, _WarningText;
};
