#include "dicom_ui/Components.h"

#include "dicom_ui/DICOMMainMenuPanel.h"
#include "dicom_ui/DICOMUIManager.h"
#include "engine/Template.h"

void RegisterDicomUiComponents() { Engine::RegisterComponents<DICOMMainMenuPanel, DICOMUIManager>(); }
