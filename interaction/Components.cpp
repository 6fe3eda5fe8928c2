#include "interaction/Components.h"

#include "engine/Template.h"
#include "interaction/BoxSelectionController.h"
#include "interaction/CameraController.h"
#include "interaction/LabelControllerPC.h"
#include "interaction/LabelPanel.h"
#include "interaction/MobileZoomController.h"
#include "interaction/ModelTransformInteractionControllerMobile.h"
#include "interaction/ModelTransformInteractionControllerPC.h"
#include "interaction/PcZoomController.h"
#include "interaction/PivotController.h"
#include "interaction/Vit_MobileInteractorController.h"
#include "interaction/Vit_MouseInteractorController.h"

void RegisterInteractionComponents() {
    Engine::RegisterComponents<BoxSelectionController, CameraController, LabelControllerPC, LabelPanel,
                               MobileZoomController, ModelTransformInteractionControllerMobile,
                               ModelTransformInteractionControllerPC, PcZoomController, PivotController,
                               Vit_MobileInteractorController, Vit_MouseInteractorController>();
}
