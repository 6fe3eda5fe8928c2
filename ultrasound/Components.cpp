/*
 * Registers this folder's component types with the engine in one call. A type missing from the
 * list isn't registered here, so a new component needs its header included above and its name
 * among the template arguments.
 */
#include "ultrasound/Components.h"

#include "engine/Template.h"
#include "ultrasound/BedLift.h"
#include "ultrasound/DrapedCloth.h"
#include "ultrasound/PicturePaint.h"
#include "ultrasound/ProbeCable.h"
#include "ultrasound/ProbeGrip.h"
#include "ultrasound/ProbeHand.h"
#include "ultrasound/RoundedSolid.h"
#include "ultrasound/ScanRectangle.h"
#include "ultrasound/UltraProbeController.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound/UltrasoundSelection.h"
#include "ultrasound/UltrasoundVisualization.h"

using namespace Brantor::Ultrasound;

void RegisterUltrasoundComponents() {
    Engine::RegisterComponents<BedLift, DrapedCloth, PicturePaint, ProbeCable, ProbeGrip, ProbeHand,
                               RoundedSolid, ScanRectangle, UltraProbeController, UltrasoundManager,
                               UltrasoundSelection, UltrasoundVisualization>();
}
