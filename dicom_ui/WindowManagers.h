#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"

/// The managers of the DICOM module's windows.
///
/// A window joins with a class for what stands on it (a `PanelBase`, registered in `Components.cpp`), a
/// template that `DicomCanvas.xml` places and names as the shell's, a manager that fills it, and the
/// manager's two routines in the table in `WindowManagers.cpp`. The interface data then offers its function:
/// that opens and closes the window, and `DICOMUIManager::SetUpWindow` gives it title, buttons and a header
/// to drag it by.
namespace DICOMWindowManagers {

/// One after another. `onProgress` gets what the loading screen says next.
Engine::Routine Start(Engine::Action<const char*> onProgress);
Engine::Routine Stop();

} // namespace DICOMWindowManagers
