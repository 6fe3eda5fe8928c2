/*
 * Keeps recorded handles to the parts of a button. It derives from Component directly, not from
 * UIInfoBase, so the search in PanelBase::SetUiTheme doesn't find it.
 */
#pragma once

#include "engine/ui/Animator.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

/// One of the lobby's large buttons.
class LobbyButtonInfo : public Engine::Component {
public:
    RECORD(LobbyButtonInfo, _Button, _ButtonImage, _OutlineImage, _Parent, _AnimatorController, _Header)

    Engine::Handle<Engine::Button> _Button;
    Engine::Handle<Engine::Image> _ButtonImage, _OutlineImage;
    Engine::Handle<Engine::SceneObject> _Parent;
    Engine::Handle<Engine::Animator> _AnimatorController;
    Engine::Handle<Engine::Label> _Header;
};
