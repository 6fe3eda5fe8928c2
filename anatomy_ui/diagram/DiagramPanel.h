#pragma once

#include "anatomy_ui/diagram/TreeDiagram.h"
#include "ui/windows/InactivableGOPanel.h"

/// The window with the tree of the body's names, and what is said about the chosen one.
class DiagramPanel : public InactivableGOPanel {
public:
    using Rect = Engine::Handle<Engine::AnchoredRect>;
    RECORD_ON(InactivableGOPanel, DiagramPanel, _Tree, _DiagramPanelBackground, _DescriptionPanel,
              _PrimaryTitleRect, _SecondaryTitleRect, _DescriptionTextRect, _DefinitionCard, _VoiceRect,
              _BackToDiagramRect, _Header, _VrExitButtonPosition, _ContentOfDiagram)

    Engine::Handle<Diagram::TreeDiagram> _Tree;
    Engine::Handle<Engine::SceneObject> _DiagramPanelBackground, _DescriptionPanel;
    Rect _PrimaryTitleRect, _SecondaryTitleRect, _DescriptionTextRect, _VoiceRect;
    Rect _DefinitionCard;                                   // as high as it may get
    Rect _BackToDiagramRect;                                // on phones, which show either the tree or a part
    Rect _Header, _VrExitButtonPosition, _ContentOfDiagram; // in VR
};
