/*
 * Makes this folder's components and those of its tools known to the engine by type, so that
 * templates can contain them; a component added here later has to join the list as well.
 */
#include "dicom/Components.h"

#include "dicom/BoxFrame.h"
#include "dicom/CrossSectionPlane.h"
#include "dicom/CutoutBox.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/SlicingPlane.h"
#include "dicom/tools/Distance.h"
#include "dicom/tools/FacesEyes.h"
#include "dicom/tools/Paint.h"
#include "dicom/tools/Pin.h"
#include "dicom/tools/ToolHands.h"
#include "engine/Template.h"

void RegisterDicomComponents() {
    using namespace Brantor::Tools;
    Engine::RegisterComponents<BoxFrame, CrossSectionPlane, CutoutBox, DICOMInfoHolder, SlicingPlane,
                               VolumeRenderedObject, Distance, DistanceMeasurement, DistancePoint, FacesEyes,
                               Paint, Pin, PinBehaviour, ToolHands>();
}
