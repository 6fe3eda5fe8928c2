#include "dicom_ui/WindowManagers.h"

#include "dicom_ui/DICOMColorsUIManager.h"
#include "dicom_ui/DICOMHandToolsUIManager.h"
#include "dicom_ui/DICOMLibraryUIManager.h"
#include "dicom_ui/DICOMMainMenuPanel.h"
#include "dicom_ui/DICOMScenesUIListeners.h"
#include "dicom_ui/DICOMShadersUIManager.h"
#include "dicom_ui/DICOMShareUIManager.h"
#include "dicom_ui/DICOMToolsUIListeners.h"
#include "dicom_ui/DICOMUIManager.h"
#include "dicom_ui/ShareHashUIManager.h"
#include "interaction/panels/LeftPanelVRUIManager.h"
#include "tools_ui/ViewportUIListeners.h"
#include "ui/windows/WindowManagers.h"

using namespace Engine;
using namespace Brantor;
using namespace Brantor::Builds;

namespace DICOMWindowManagers {

namespace {

Routine StartSettingsHere() {
    return StartSettings("Dicom", DICOMUIManager::instance()->Object().Get<AnchoredRect>());
}

Routine StartMainPanel() {
    const auto panel = DICOMUIManager::instance()->_DICOMMainMenuPanel->Object().Get<LeftPanelVRUIManager>();
    if (panel)
        co_await panel->InitializeFeature(
            {}, Runtime::Current().Single<DICOMHandToolsUIManager>()->MainPanelToggle());
}

Routine StartViews() { return ViewportUIListeners::instance()->InitializeFeature(); }

constexpr WindowManager Managers[] = {
    {"MenuUIController", All, 1, StartSettingsHere, StopSettings},
    {"DICOMLibraryUIManager", All, 7, StartNew<DICOMLibraryUIManager>, StopOne<DICOMLibraryUIManager>,
     "Updating Transfer Functions "},
    {"DICOMColorsUIManager", All, 5, StartNew<DICOMColorsUIManager>, StopOne<DICOMColorsUIManager>,
     "Setting up Shader Settings "},
    {"DICOMShadersUIManager", All, 6, StartNew<DICOMShadersUIManager>, StopOne<DICOMShadersUIManager>,
     "Fetching Tools "},
    {"DICOMToolsUIListeners", All, 4, StartNew<DICOMToolsUIListeners>, StopOne<DICOMToolsUIListeners>,
     "Searching for Scenes and Presets "},
    {"DICOMHandToolsUIManager", Vr | VrWeb, 11, StartNew<DICOMHandToolsUIManager>,
     StopOne<DICOMHandToolsUIManager>},
    {"DICOMScenesUIListeners", All, 3, StartNew<DICOMScenesUIListeners>, StopOne<DICOMScenesUIListeners>,
     "Finalizing "},
    {"DICOMShareUIManager", All, 10, StartNew<DICOMShareUIManager>, StopOne<DICOMShareUIManager>, ""},
    {"ShareHashUIManager", All, 2, StartNew<ShareHashUIManager>, StopOne<ShareHashUIManager>},
    {"ViewportUIListeners", AllFlat, 8, StartViews, nullptr, ""},
    {"LeftPanelVRUIManager", Vr | VrWeb, 9, StartMainPanel, nullptr, ""},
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
