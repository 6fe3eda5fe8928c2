#pragma once

#include "engine/AnchoredRect.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "ui/widgets/LongList.h"
#include "ui/windows/PanelBase.h"

/// The search beside the body systems, with which it comes and goes. Its surface is only as high as what it
/// shows.
class SearchPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    using Toggle = Engine::Handle<Engine::Toggle>;
    RECORD_ON(PanelBase, SearchPanel, _PanelTitlePosition, _SearchUserInputPosition, _SearchImagePosition,
              _SearchSettingsTitlePosition, _SearchSettingsToggle, _PartOnly, _DeepSearch, _CameraFocus,
              _ScrollViewOfButtonsRectTransform, _List, _Surface)

    Rect _PanelTitlePosition, _SearchUserInputPosition;
    Rect _SearchImagePosition; // inside the text field
    Rect _SearchSettingsTitlePosition;
    Rect _SearchSettingsToggle; // the place of the button that closes it in VR
    Toggle _PartOnly, _DeepSearch, _CameraFocus;
    Rect _ScrollViewOfButtonsRectTransform; // what has been found
    Engine::Handle<LongList> _List;
    Rect _Surface;

    void SetHeightOfResults(float height);
    /// After their texts have changed.
    void FitOptions();

protected:
    void OnCreated() override;
    /// Beside a systems window as high as the canvas it would reach beyond.
    void OnLateUpdate(float seconds) override;

private:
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
