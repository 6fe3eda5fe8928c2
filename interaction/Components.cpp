/*
 * Hands the component classes of this area to the engine's registry, grouped by use, so that
 * templates can refer to them. The headers are needed because the registration takes the classes
 * themselves as template arguments.
 */
#include "interaction/Components.h"

#include "engine/Template.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/MobileZoomController.h"
#include "interaction/camera/ModelTransformInteractionControllerMobile.h"
#include "interaction/camera/ModelTransformInteractionControllerPC.h"
#include "interaction/camera/PartInSight.h"
#include "interaction/camera/PcZoomController.h"
#include "interaction/camera/PivotController.h"
#include "interaction/hands/VRControllerManager.h"
#include "interaction/panels/GestureHints.h"
#include "interaction/panels/LeftPanelVRUIManager.h"
#include "interaction/panels/VrOnHandUiPanelsController.h"
#include "interaction/panels/VrUiDrag.h"
#include "interaction/parts/LabelControllerPC.h"
#include "interaction/parts/LabelPanel.h"
#include "interaction/parts/VRLabelManager.h"
#include "interaction/pointer/Vit_MobileInteractorController.h"
#include "interaction/pointer/Vit_MouseInteractorController.h"
#include "interaction/selection/BoxSelectionController.h"

// A new component that templates are to use has to be added to one of these lists, and its header
// to the includes.
void RegisterInteractionComponents() {
    Engine::RegisterComponents<ArManager, BoxSelectionController, CameraController, LabelControllerPC,
                               LabelPanel, MobileZoomController, ModelTransformInteractionControllerMobile,
                               ModelTransformInteractionControllerPC, PartInSight, PcZoomController,
                               PivotController, Vit_MobileInteractorController,
                               Vit_MouseInteractorController>();
    // GesturesController, Vit_VRInteractorController and VrLabelController have no include under
    // their own names; their declarations come in through the other headers, so removing one that
    // looks unneeded can break this list.
    Engine::RegisterComponents<GesturesController, Vit_VRInteractorController, VRControllerManager,
                               VRLabelManager, VrLabelController>();
    Engine::RegisterComponents<GestureHints, LeftPanelVRUIManager, VrOnHandUiPanelsController, VrUiDrag>();
}
