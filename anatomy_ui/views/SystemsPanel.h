#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/Image.h"
#include "ui/windows/PanelBase.h"

#include <vector>

/// The list of body systems on the right. Its rows scroll where the canvas is too low for all of them.
class SystemsPanel : public PanelBase {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, SystemsPanel, _SystemButtonHolder, _MuscleLevelButtonsHolder,
              _MuscleSystemToggleHolder, _MuscleTogglePosition, _AdjustMusclesRect, _AddMusclesRect, _Dots,
              _SystemsToggleRect, _RowTemplate, _DividerTemplate, _SystemPanelArrowPosition, _Shadow, _Within,
              _Margins, _MarginsUpright, _Results, _Header, _CloseSystemsPosition, _Edges)

    Rect _SystemButtonHolder;       // everything but the muscles
    Rect _MuscleLevelButtonsHolder; // the layers of muscles
    Rect _MuscleSystemToggleHolder;
    Rect _MuscleTogglePosition, _AdjustMusclesRect, _AddMusclesRect;
    std::vector<Engine::Handle<Engine::Image>> _Dots; // one for each layer
    Rect _SystemsToggleRect;                          // a place like all rows have
    // Those of a list also on phones, whose menu lies on its side.
    Engine::Template _RowTemplate, _DividerTemplate;
    Rect _SystemPanelArrowPosition;
    Engine::Handle<Engine::SceneObject> _Shadow; // would be left in sight
    Rect _Within;              // what other windows leave of the canvas, if they need some of it
    float _Margins = 72;       // above and below it together, without what fingers need
    float _MarginsUpright = 0; // at least these on a canvas that is higher than wide
    Rect _Results;             // of a search that stands above it there

    Rect _Header, _CloseSystemsPosition; // in VR
    float _Edges = 24;                   // above and below its rows together

    /// As high as its rows, or as the canvas lets it be.
    void FitHeight();

protected:
    void OnLateUpdate(float seconds) override;

private:
    /// What others leave of the canvas's height.
    float Room() const;
    /// How much lower it has to begin for what has been found.
    float BelowResults() const;

    float _room = 0;
    float _lowered = 0; // as long as something is listed there
};
