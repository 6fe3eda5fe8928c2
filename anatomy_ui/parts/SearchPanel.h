#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "ui/widgets/LongList.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/PanelBase.h"

/// The search beside the body systems, with which it comes and goes. Its surface is only as high as what it
/// shows.
class SearchPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    using Toggle = Engine::Handle<Engine::Toggle>;
    RECORD_ON(PanelBase, SearchPanel, _PanelTitlePosition, _SearchUserInputPosition, _SearchImagePosition,
              _SearchSettingsTitlePosition, _SearchSettingsToggle, _PartOnly, _DeepSearch, _CameraFocus,
              _ScrollViewOfButtonsRectTransform, _List, _Found, _Message, _Head, _Surface, _Beside)

    Rect _PanelTitlePosition, _SearchUserInputPosition;
    Rect _SearchImagePosition; // inside the text field
    Rect _SearchSettingsTitlePosition;
    Rect _SearchSettingsToggle; // of the button that closes it; without one it fades while nobody uses it
    Toggle _PartOnly, _DeepSearch, _CameraFocus;
    Rect _ScrollViewOfButtonsRectTransform; // what has been found
    Engine::Handle<LongList> _List;
    Rect _Found, _Head;                     // what has been found, and all above it
    Rect _Surface;                          // of the latter, which ends the window where nothing is below
    Engine::Handle<Engine::Label> _Message; // in place of the list
    Rect _Beside; // the place of a window at the left, which comes first while it is open and both have no
                  // room

    /// Out of sight while another window needs its place.
    void MakeRoom(bool isNeeded) { _hasToGo = isNeeded; }

    enum class Results { None, Nothing, Some }; // `Nothing` although the user has searched
    void ShowResults(Results results, float height);
    /// After their texts have changed.
    void FitOptions();
    /// What has been found lies over other windows, or over the middle of what one looks at.
    bool CoversOthers() const { return IsOverOthers(*_Found) || IsOverSight(); }

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    /// Beside a systems window as high as the canvas it would reach beyond, and on an upright one it stands
    /// above the systems.
    void StayOnCanvas();
    /// Fingers reach through what has faded, so it takes no place.
    void FitHeight();
    void LeavePlace();
    bool HasRoom() const;
    bool CoversBody() const;
    bool CoversWindow(float seconds);
    bool IsOverOthers(const Engine::AnchoredRect& part) const;
    bool IsOverSight() const;

    bool _hasToGo = true;                // until it has been filled
    bool _hasFaded = false;              // what has been found, or begins to, since it came
    float _covering = 0;                 // another window, for so many seconds
    Engine::Handle<SlidingArrow> _arrow; // of the systems
    Engine::Vector2 _home{0};
};

/// What has been found: the icon of its system, another one for a group, and its name.
class SearchRow : public Engine::Component {
public:
    RECORD(SearchRow, _Button, _Icon, _GroupIcon, _Name)

    Engine::Handle<Engine::Button> _Button;
    Engine::Handle<Engine::Image> _Icon, _GroupIcon;
    Engine::Handle<Engine::Label> _Name;
    int index = -1; // in the list
};
