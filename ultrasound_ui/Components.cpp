/*
 * Registers six component types in a single call, so that the engine knows them when a template
 * names one; AddLabelButton isn't among them, being a free function and no component.
 */
#include "ultrasound_ui/Components.h"

#include "engine/Template.h"
#include "ultrasound_ui/OrganPointer.h"
#include "ultrasound_ui/UltraUIRotation.h"
#include "ultrasound_ui/UltrasoundPaintPanel.h"
#include "ultrasound_ui/UltrasoundProbePositionsPanel.h"
#include "ultrasound_ui/UltrasoundUIManager.h"
#include "ultrasound_ui/UltrasoundUITools.h"

using namespace Brantor::Ultrasound;

void RegisterUltrasoundUiComponents() {
    Engine::RegisterComponents<OrganPointer, UltraUIRotation, UltrasoundPaintPanel,
                               UltrasoundProbePositionsPanel, UltrasoundUIManager, UltrasoundUITools>();
}
