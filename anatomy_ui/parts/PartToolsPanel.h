#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Label.h"
#include "ui/windows/PanelBase.h"

#include <functional>
#include <vector>

class WindowPlace;

/// The window of the selected parts: their names, what can be done with them, and what there is to read.
class PartToolsPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    using Object = Engine::Handle<Engine::SceneObject>;
    RECORD_ON(PanelBase, PartToolsPanel, PartToolsUIDragablePanel, _PartToolsScrollScale, _VoiceButtonRect,
              _PrimaryLanguagePositionRect, _SecondaryLanguagePositionRect, _ClosePanelButtonRect,
              PartTogglesHolder, PartToolsFuntionsToggles, PartToolsInfoToggles, PartScrollViewHolder,
              _DefinitionHolder, _DefinitionScrollView, _ClinicalScrollView, _ClinicalButtonHolder,
              _ClinicalButton, _MultiselectionButton, _CadaverScrollView, _CadaverHolder, _CadaverSizeRect,
              MultiselectScrollView, MultiselectContent, _MultiSelectionLineRenderer, _BonemapsPanel,
              _MapModesHolder, _BonemapScrollview, _MapMode, _MostRegions, _MostToRead, _DissectRect,
              _DissectToggleRect, _Shield)

    Rect PartToolsUIDragablePanel; // moves the window, if it can be moved
    Rect _PartToolsScrollScale;    // makes the area for reading higher, if there is room
    Rect _PrimaryLanguagePositionRect, _SecondaryLanguagePositionRect, _ClosePanelButtonRect,
        _VoiceButtonRect;
    Rect _DissectRect;       // its row is there for models that can be taken apart
    Rect _DissectToggleRect; // the same for an icon alone
    Object PartTogglesHolder, PartToolsFuntionsToggles, PartToolsInfoToggles;
    Rect PartScrollViewHolder; // the area for reading
    Object _DefinitionScrollView, _ClinicalScrollView, _CadaverScrollView,
        MultiselectScrollView;                                                         // of these one is open
    Rect _DefinitionHolder, _ClinicalButtonHolder, _CadaverHolder, MultiselectContent; // what they scroll
    Object _BonemapsPanel;     // there while the part has feature maps; with the group of their kinds
    Object _MapModesHolder;    // where these stand
    Object _BonemapScrollview; // a map's regions
    float _MostRegions = 1000; // that are seen at once
    float _MostToRead = 0.5f;  // how high the area for reading gets, in heights of the canvas
    Object _Shield;            // over all controls
    Engine::Template _MapMode;
    Engine::Template _MultiSelectionLineRenderer;                  // from a row to its part
    Rect _ClinicalButton, _MultiselectionButton, _CadaverSizeRect; // places like all their elements have

    // The area for reading shows one of its views at a time and is as high as that.
    void AddView(const Object& view, std::function<bool()> isWanted);
    void ShowView(const Object& view);
    /// After one has been closed: of those that are still wanted the last one, if there is any.
    void ShowWantedView();
    /// After the content of a view has changed.
    void AdjustReadingArea();

    /// After somebody else has selected another part: a click that is on its way meant the one before.
    void ShieldAMoment();

protected:
    void OnLateUpdate(float seconds) override;

private:
    /// The area for reading is less high while another window stands above this one, or below it on a phone.
    void KeepOnCanvas();
    /// How high it may be while other windows leave no place for all of it.
    float ToReadBesideOthers(const WindowPlace& place);

    struct View {
        Object object;
        std::function<bool()> isWanted;
    };
    std::vector<View> _views;
    float _wishedToRead = 0, _fittingToRead = 0; // heights
    bool _isCrowded = false;
    float _shielded = 0; // for so many seconds
};
