#pragma once

/// For templates: the windows of the DICOM module.
void RegisterDicomUiComponents();
