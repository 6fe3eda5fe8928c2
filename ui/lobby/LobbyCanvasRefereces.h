#pragma once

#include "engine/Template.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Image.h"
#include "ui/windows/LobbyButtonInfo.h"
#include "ui/windows/PanelBase.h"

/// What the lobby's canvases have in common.
class LobbyCanvasRefereces : public Engine::Component {
public:
    RECORD(LobbyCanvasRefereces, _anatomyButtoninfo, _dicomButtoninfo, _ultrasoundButtoninfo, _quizButtoninfo,
           _nuveltaButtoninfo, _assetManagementButtoninfo, _networkUIPanel, userAssetsUIManager,
           _backgroundImage, _transitionImage)

    Engine::Handle<LobbyButtonInfo> _anatomyButtoninfo, _dicomButtoninfo, _ultrasoundButtoninfo,
        _quizButtoninfo;
    Engine::Handle<LobbyButtonInfo> _nuveltaButtoninfo; // opens the rooms; none in headsets, as the next
    Engine::Handle<PanelBase> _networkUIPanel;
    Engine::Handle<LobbyButtonInfo> _assetManagementButtoninfo; // none on phones, as the next
    Engine::Handle<PanelBase> userAssetsUIManager;              // the window with the user's files
    Engine::Handle<Engine::Image> _backgroundImage;             // beside an animator
    Engine::Template _transitionImage; // the light over a hovered button; none on phones
    Engine::TextureRef _transitionImagetexture;
    Engine::AnimationController _buttonAnimatorController;
};
