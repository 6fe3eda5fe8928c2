#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/widgets/ThumbnailGrid.h"
#include "ui/windows/MenuButtonInfo.h"
#include "ui/windows/MenuToggleInfo.h"
#include "ui/windows/PanelBase.h"

/// The window of the recorded videos. It covers the canvas, so that a video can do so too.
class VideoPlayerPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, VideoPlayerPanel, _PanelTitleRect, _ClosePlayerButtonRect, _VideoPlayerWindow,
              _ScreenPlace, _VideoPlayerScreenBackground, _VideoPlayerScreen, _PlayerControlsPlace,
              _PlayerControlsPanelRect, _Video360Slider, _Video360PlayTogglePosition,
              _Video360StopTogglePosition, _Video360LoopTogglePosition, _Video360FullscreenTogglePosition,
              _FullScreenControls, _FullScreenControlsPlace, _MinimizeButtonRect, _Videos, _Message,
              _BadgeTemplate)

    Rect _PanelTitleRect, _ClosePlayerButtonRect;
    Engine::Handle<Engine::GroupFade> _VideoPlayerWindow;
    Rect _ScreenPlace, _PlayerControlsPlace; // in the window
    Rect _VideoPlayerScreenBackground, _PlayerControlsPanelRect;
    Engine::Handle<Engine::Image> _VideoPlayerScreen;
    Engine::Handle<Engine::Slider> _Video360Slider;
    Rect _Video360PlayTogglePosition, _Video360StopTogglePosition, _Video360LoopTogglePosition;
    Rect _Video360FullscreenTogglePosition; // may be missing
    Rect _FullScreenControls;               // they slide away there
    Rect _FullScreenControlsPlace;
    Rect _MinimizeButtonRect; // the arrow for that
    Engine::Handle<ThumbnailGrid> _Videos;
    Engine::Handle<Engine::Label> _Message; // as long as there are none
    Engine::Template _BadgeTemplate;        // a small button on a thumbnail

    /// Its controls, which follow the open module's player.
    void CreateControls();
    void FullScreenMode(bool status);

protected:
    void OnUpdate(float seconds) override;

private:
    MenuToggleInfo& CreateToggle(const Rect& place, const char* icon, const char* iconWhileOn,
                                 Engine::Action<bool> onSwitch);

    Engine::Handle<MenuToggleInfo> _playPauseToggle;
    Engine::Handle<MenuButtonInfo> _stopButton;
    Engine::Handle<SlidingArrow> _arrow;
    Engine::Running _fade, _movement;
    bool _isHeld = false; // the slider
};
