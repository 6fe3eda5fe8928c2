/*
 * Keeps the interface settings in one object that belongs to the current `Runtime`. Setting them
 * also hands the finger sizes to `FingerRoom`, so both stay in step.
 */
#include "ui/themes/UIInitializationSettings.h"

#include "core/Platform.h"
#include "engine/Runtime.h"
#include "engine/ui/FingerRoom.h"

using namespace Engine;

namespace {

struct InterfaceData : Tracked {
    UIInitializationSettings settings;
};

} // namespace

const UIInitializationSettings& UIData() { return Runtime::Current().Single<InterfaceData>()->settings; }

void SetUIData(UIInitializationSettings data) {
    FingerRoom& fingers = FingerRoom::Current();
    fingers.size = data._FingerSize;
    fingers.gap = data._FingerGap;
    Runtime::Current().Single<InterfaceData>()->settings = std::move(data);
}

// The platform picks one of the two authored lists; callers get a reference into the settings, no
// copy.
const std::vector<FunctionData>& UIInitializationSettings::_ButtonFunctions() const {
    return Brantor::Platform::Current().FormOf(_ButtonFunctionsPC, _ButtonFunctionsVR);
}
