#include "ui/themes/UIInitializationSettings.h"

#include "core/app/Platform.h"
#include "engine/Assets.h"
#include "engine/Runtime.h"

using namespace Engine;

Result<UIInitializationSettings> UIInitializationSettings::Read(const std::string& document) {
    UIInitializationSettings settings;
    for (const std::string& layer :
         {std::string("themes.xml"), std::string("data/interface.xml"), document}) {
        if (const Result<> read = Runtime::Current().Assets().ReadInto(settings, layer); !read)
            return Error(read.Why());
    }
    return settings;
}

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
