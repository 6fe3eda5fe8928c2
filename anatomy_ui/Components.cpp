#include "anatomy_ui/Components.h"

#include "anatomy_ui/CadaverFullScreenPanel.h"
#include "anatomy_ui/DiagramPanel.h"
#include "anatomy_ui/MainMenuPanel.h"
#include "anatomy_ui/ModelUIManager.h"
#include "anatomy_ui/PartToolsPanel.h"
#include "anatomy_ui/Referencies.h"
#include "anatomy_ui/SetTargetOnMultiSelection.h"
#include "anatomy_ui/SystemsPanel.h"
#include "anatomy_ui/diagram/TreeList.h"
#include "engine/Template.h"

void RegisterAnatomyUiComponents() {
    Engine::RegisterComponents<CadaverFullScreenPanel, Diagram::Options, Diagram::SeriesData,
                               Diagram::TreeDiagram, Diagram::TreeDiagramItem, Diagram::TreeList,
                               Diagram::TreeListItem, DiagramManager, DiagramPanel, MainMenuPanel,
                               Brantor::Anatomy::ModelUIManager, PartToolsPanel, Referencies,
                               SetTargetOnMultiSelection, SystemsPanel>();
}
