#pragma once

#include "anatomy_ui/shell/SidePanel.h"
#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/ToggleGroup.h"

/// The window of the regional views: their body systems in a column, and the views of one of them as
/// thumbnails beside it.
class RegionalPanel : public SidePanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(SidePanel, RegionalPanel, _RegionalPanel, _RegionalButtonHolder, _RegionalItemPosition,
              _RegionalSystemToggleHolder, _RegionalCategoryRect, _CloseRegionalTogglePosition,
              _RegionalButtonScrollview, _RowTemplate, _DividerTemplate, _ItemTemplate, _BadgeTemplate,
              _Message, _RegionalButtonHolderTemplate, _Header)

    Rect _RegionalPanel;                                             // slides in and out
    Rect _RegionalButtonHolder;                                      // a grid
    Rect _RegionalItemPosition;                                      // a place like all thumbnails have
    Engine::Handle<Engine::ToggleGroup> _RegionalSystemToggleHolder; // the column
    Rect _RegionalCategoryRect;                                      // a place like all its rows have
    Rect _CloseRegionalTogglePosition;                               // of the arrow
    Engine::Handle<Engine::ScrollView> _RegionalButtonScrollview;
    Engine::Template _RowTemplate, _DividerTemplate, _ItemTemplate, _BadgeTemplate;
    Engine::Handle<Engine::Label> _Message; // as long as there are no favourites
    // In VR.
    Engine::Template _RegionalButtonHolderTemplate; // a further page of thumbnails
    Rect _Header;
};
