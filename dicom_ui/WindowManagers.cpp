#include "dicom_ui/WindowManagers.h"

#include "dicom_ui/DICOMUIManager.h"
#include "ui/windows/WindowManagers.h"

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Builds;

namespace DICOMWindowManagers {

namespace {

Routine StartSettingsHere() {
    return StartSettings("Dicom", DICOMUIManager::instance()->Object().Get<AnchoredRect>());
}

constexpr WindowManager Managers[] = {
    {"MenuUIController", All, 1, StartSettingsHere, StopSettings},
    {"DICOMLibraryUIManager", All, 6, nullptr, nullptr, "Updating Transfer Functions "},
    {"DICOMColorsUIManager", All, 4, nullptr, nullptr, "Setting up Shader Settings "},
    {"DICOMShadersUIManager", All, 5, nullptr, nullptr, "Fetching Tools "},
    {"DICOMToolsUIListeners", All, 3, nullptr, nullptr, "Searching for Scenes and Presets "},
    {"DICOMScenesUIListeners", All, 2, nullptr, nullptr, "Finalizing "},
    {"ViewportUIListeners", AllFlat, 7, nullptr, nullptr, ""},
    {"LeftPanelVRUIManager", Vr | VrWeb, 8, nullptr, nullptr, ""},
};

} // namespace

Routine Start(Action<const char*> onProgress) {
    return StartManagers(ManagersOfBuild(Managers), [onProgress](const WindowManager& manager) {
        if (manager.next)
            onProgress(manager.next);
    });
}

Routine Stop() { return StopManagers(ManagersOfBuild(Managers)); }

} // namespace DICOMWindowManagers
