#include "anatomy_ui/Components.h"

#include "anatomy_ui/CadaverFullScreenPanel.h"
#include "anatomy_ui/MainMenuPanel.h"
#include "anatomy_ui/ModelUIManager.h"
#include "anatomy_ui/PartToolsPanel.h"
#include "anatomy_ui/Referencies.h"
#include "anatomy_ui/RegionalPanel.h"
#include "anatomy_ui/SetTargetOnMultiSelection.h"
#include "anatomy_ui/SystemsPanel.h"
#include "engine/Template.h"

void RegisterAnatomyUiComponents() {
    Engine::RegisterComponents<CadaverFullScreenPanel, MainMenuPanel, Brantor::Anatomy::ModelUIManager,
                               PartToolsPanel, Referencies, RegionalPanel, SetTargetOnMultiSelection,
                               SystemsPanel>();
}
