/*
 * Makes the anatomy windows, their rows and their helpers known to the engine as components, so
 * that templates can hold them. It is one call with a list of types and keeps no state of its own.
 * The types come from the headers above, some of them from a header named after the window they
 * belong to, such as the rows of the feature map and of the search.
 */
#include "anatomy_ui/Components.h"

#include "anatomy_ui/authoring/PhotoBooth.h"
#include "anatomy_ui/diagram/DiagramPanel.h"
#include "anatomy_ui/diagram/TreeList.h"
#include "anatomy_ui/menu/HandPanels.h"
#include "anatomy_ui/menu/MainMenuPanel.h"
#include "anatomy_ui/parts/CadaverFullScreenPanel.h"
#include "anatomy_ui/parts/CadaverViewers.h"
#include "anatomy_ui/parts/FeatureMappingUIManager.h"
#include "anatomy_ui/parts/PartToolsPanel.h"
#include "anatomy_ui/parts/SearchPanel.h"
#include "anatomy_ui/parts/SetTargetOnMultiSelection.h"
#include "anatomy_ui/scenes/AnatomyQuestionPanel.h"
#include "anatomy_ui/scenes/AnatomyScenesPanel.h"
#include "anatomy_ui/shell/CanvasUIReferencesHolder.h"
#include "anatomy_ui/shell/GivesWay.h"
#include "anatomy_ui/shell/ModelUIManager.h"
#include "anatomy_ui/shell/Referencies.h"
#include "anatomy_ui/shell/ToolWindowsPlace.h"
#include "anatomy_ui/shell/VideoSphere.h"
#include "anatomy_ui/views/ActionControllsPanel.h"
#include "anatomy_ui/views/ActionsPanel.h"
#include "anatomy_ui/views/MicroscopicPanel.h"
#include "anatomy_ui/views/RegionalPanel.h"
#include "anatomy_ui/views/SystemsPanel.h"
#include "anatomy_ui/views/TopographicPanel.h"
#include "anatomy_ui/views/VrPanelWithArrows.h"
#include "engine/Template.h"

// A new component needs its header above as well as its name in this list, because a template
// argument has to be a declared type. Those from a namespace are written with it, as no using
// directive stands here.
void RegisterAnatomyUiComponents() {
    Engine::RegisterComponents<
        ActionControllsPanel, ActionsPanel, AnatomyQuestionPanel, AnatomyScenesPanel, CadaverFullScreenPanel,
        CadaverViewers, CanvasUIReferencesHolder, DiagramPanel, FeatureMapRow, Brantor::Anatomy::HandPanels,
        GivesWay, MainMenuPanel, MicroscopicPanel, Brantor::Anatomy::ModelUIManager, Diagram::Options,
        PartToolsPanel, Brantor::DevelopmentTools::PhotoBooth, Referencies, RegionalPanel, SearchPanel,
        SearchRow, SelectedObjectItem, Diagram::SeriesData, SetTargetOnMultiSelection, SystemsPanel,
        ToolWindowsPlace, TopographicMapLines, TopographicPanel, TopographicSubPanel, Diagram::TreeDiagram,
        Diagram::TreeDiagramItem, Diagram::TreeList, Diagram::TreeListItem, VideoSphere, VrPanelWithArrows>();
}
