#include "dicom_ui/Components.h"

#include "dicom_ui/DICOMCutoffPanel.h"
#include "dicom_ui/DICOMLibraryPanel.h"
#include "dicom_ui/DICOMMainMenuPanel.h"
#include "dicom_ui/DICOMShadersPanel.h"
#include "dicom_ui/DICOMSlicingPanel.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Template.h"

void RegisterDicomUiComponents() {
    Engine::RegisterComponents<DICOMCutoffPanel, DICOMLibraryPanel, DICOMMainMenuPanel, DICOMSlicingPanel,
                               DICOMShadersPanel, DICOMUIManager>();
}
