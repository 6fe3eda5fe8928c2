#include "dicom/Components.h"

#include "dicom/BoxFrame.h"
#include "dicom/CrossSectionPlane.h"
#include "dicom/CutoutBox.h"
#include "dicom/DICOMInfoHolder.h"
#include "dicom/SlicingPlane.h"
#include "engine/Template.h"

void RegisterDicomComponents() {
    Engine::RegisterComponents<BoxFrame, CrossSectionPlane, CutoutBox, DICOMInfoHolder, SlicingPlane,
                               VolumeRenderedObject>();
}
