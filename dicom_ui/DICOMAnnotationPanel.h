#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Template.h"
#include "engine/ui/ToggleGroup.h"
#include "ui/windows/InactivableGOPanel.h"

/// How one of the tools for hands works in the volume: its colour, and what becomes of what it has left.
class DICOMAnnotationPanel : public InactivableGOPanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(PanelBase, DICOMAnnotationPanel, _PanelTitleRect, _CloseButtonRect, _HideToggleRect,
              _DeleteButtonRect, _ColorContainter, _ColorPreset, _AdjustValueHolder, _AdjustValueLayout)

    Rect _PanelTitleRect, _CloseButtonRect, _HideToggleRect, _DeleteButtonRect;
    Engine::Handle<Engine::ToggleGroup> _ColorContainter;
    Engine::Template _ColorPreset; // a toggle with a child "Fill", which has the colour
    Rect _AdjustValueHolder;       // for the size, where there is one
    Engine::Template _AdjustValueLayout;
};
