#include "ultrasound/Components.h"

#include "engine/Template.h"
#include "ultrasound/DrapedCloth.h"
#include "ultrasound/ProbeCable.h"
#include "ultrasound/ProbeHand.h"
#include "ultrasound/RoundedSolid.h"
#include "ultrasound/ScanRectangle.h"
#include "ultrasound/UltraProbeController.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound/UltrasoundVisualization.h"

using namespace Brantor::Ultrasound;

void RegisterUltrasoundComponents() {
    Engine::RegisterComponents<DrapedCloth, ProbeCable, ProbeHand, RoundedSolid, ScanRectangle,
                               UltraProbeController, UltrasoundManager, UltrasoundVisualization>();
}
