#include "ui/themes/UIInitializationSettings.h"

#include "core/app/Platform.h"
#include "engine/Runtime.h"

using namespace Engine;

const std::vector<FunctionData>& UIInitializationSettings::_ButtonFunctions() const {
    return Runtime::Current().Single<Brantor::Platform>()->_IsVR() ? _ButtonFunctionsVR : _ButtonFunctionsPC;
}

const FunctionData* UIInitializationSettings::StatusOfToggle(const std::string& id) const {
    const FunctionData* found = nullptr;
    for (const FunctionData& function : _SystemFunctions) {
        if (function._FunctionID == id)
            found = &function;
    }
    return found;
}
