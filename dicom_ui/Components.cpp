/*
 * Hands the component types of the DICOM windows to the engine in a single call, whose template
 * arguments decide which types are registered here.
 */
#include "dicom_ui/Components.h"

#include "dicom_ui/ColorSchemeGraph.h"
#include "dicom_ui/DICOMAnnotationPanel.h"
#include "dicom_ui/DICOMColorizePanel.h"
#include "dicom_ui/DICOMCutoffPanel.h"
#include "dicom_ui/DICOMLibraryPanel.h"
#include "dicom_ui/DICOMMainMenuPanel.h"
#include "dicom_ui/DICOMPresetsPanel.h"
#include "dicom_ui/DICOMScenesPanel.h"
#include "dicom_ui/DICOMShadersPanel.h"
#include "dicom_ui/DICOMSlicingPanel.h"
#include "dicom_ui/DICOMToolsPanel.h"
#include "dicom_ui/DICOMUIManager.h"
#include "dicom_ui/FileItems.h"
#include "dicom_ui/SharePanel.h"
#include "engine/Template.h"

void RegisterDicomUiComponents() {
    // A new component needs its name in this list as well as its header above, because the include
    // alone doesn't put it into the call.
    Engine::RegisterComponents<ColorSchemeGraph, ColorSchemeNode, DICOMColorizePanel, DICOMCutoffPanel,
                               DICOMLibraryPanel, DICOMMainMenuPanel, DICOMPresetsPanel, DICOMScenesPanel,
                               DICOMSlicingPanel, DICOMShadersPanel, DICOMUIManager, FileItems, SharePanel,
                               DICOMAnnotationPanel, DICOMToolsPanel>();
}
