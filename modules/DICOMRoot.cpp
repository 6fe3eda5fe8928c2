/*
 * Opens the DICOM interface on a canvas that fits the platform, and stops it before its own object
 * is destroyed.
 */
#include "modules/DICOMRoot.h"

#include "core/Platform.h"
#include "dicom_ui/DICOMUIManager.h"
#include "ui/services/LoadingUIManager.h"

using namespace Engine;

Routine DICOMRoot::Begin() {
    LoadingUIManager::Instance()->OpenLoadingScreen(true, "", "");
    const Brantor::Platform& platform = Brantor::Platform::Current();
    // The headset is asked about first, so it wins over the phone.
    const Template& canvas = platform._IsVR() ? _vrCanvas : platform._IsPhone() ? _phoneCanvas : _canvas;
    canvas.Instantiate(Scene(), &Transform());
    co_await DICOMUIManager::instance()->InitializeFeature();
}

Routine DICOMRoot::End() {
    co_await DICOMUIManager::instance()->DestroyFeature();
    Object().Destroy();
    co_await NextFrame();
}
