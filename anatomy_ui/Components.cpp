#include "anatomy_ui/Components.h"

#include "anatomy_ui/ActionControllsPanel.h"
#include "anatomy_ui/ActionsPanel.h"
#include "anatomy_ui/AnatomyQuestionPanel.h"
#include "anatomy_ui/AnatomyScenesPanel.h"
#include "anatomy_ui/CadaverFullScreenPanel.h"
#include "anatomy_ui/CanvasUIReferencesHolder.h"
#include "anatomy_ui/DiagramPanel.h"
#include "anatomy_ui/FeatureMappingUIManager.h"
#include "anatomy_ui/MainMenuPanel.h"
#include "anatomy_ui/MicroscopicPanel.h"
#include "anatomy_ui/ModelUIManager.h"
#include "anatomy_ui/PartToolsPanel.h"
#include "anatomy_ui/Referencies.h"
#include "anatomy_ui/RegionalPanel.h"
#include "anatomy_ui/SearchPanel.h"
#include "anatomy_ui/SetTargetOnMultiSelection.h"
#include "anatomy_ui/SystemsPanel.h"
#include "anatomy_ui/ToolWindowsPlace.h"
#include "anatomy_ui/TopographicPanel.h"
#include "anatomy_ui/diagram/TreeList.h"
#include "engine/Template.h"

void RegisterAnatomyUiComponents() {
    Engine::RegisterComponents<
        ActionControllsPanel, ActionsPanel, AnatomyQuestionPanel, AnatomyScenesPanel, CadaverFullScreenPanel,
        CanvasUIReferencesHolder, DiagramPanel, FeatureMapRow, MainMenuPanel, MicroscopicPanel,
        Brantor::Anatomy::ModelUIManager, Diagram::Options, PartToolsPanel, Referencies, RegionalPanel,
        SearchPanel, SearchRow, SelectedObjectItem, Diagram::SeriesData, SetTargetOnMultiSelection,
        SystemsPanel, ToolWindowsPlace, TopographicMapLines, TopographicPanel, TopographicSubPanel,
        Diagram::TreeDiagram, Diagram::TreeDiagramItem, Diagram::TreeList, Diagram::TreeListItem>();
}
