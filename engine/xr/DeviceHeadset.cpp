/*
 * Looks first for the file or variable that names an OpenXR runtime, and only then loads the
 * library that deals with headsets and lets its opener make the source. Without a runtime the
 * answer is a silent null; a library that can't be loaded, or an opener that throws, gives null
 * and a warning.
 */
#include "engine/xr/DeviceHeadset.h"

#include "engine/LoadedLibrary.h"
#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/xr/library/HeadsetLibrary.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

namespace Engine {

namespace {

// A variable that is set but empty counts as not set.
std::string Setting(const char* name, const std::string& otherwise) {
    const char* value = std::getenv(name);
    return value && *value ? value : otherwise;
}

/// Where the system names the software of its headset. Asking OpenXR itself would cost time, and it complains
/// where there is none.
bool HasRuntime() {
    if (!Setting("XR_RUNTIME_JSON", "").empty())
        return true;
    std::vector<std::string> folders{Setting("XDG_CONFIG_HOME", Setting("HOME", "") + "/.config"), "/etc"};
    const std::string others = Setting("XDG_CONFIG_DIRS", "/etc/xdg");
    for (const std::string_view folder : Split(others, ':'))
        folders.emplace_back(folder);
    return std::ranges::any_of(folders, [](const std::filesystem::path& folder) {
        std::error_code unreadable;
        // The error code keeps a folder that can't be read from throwing; it counts as one without
        // the file.
        return std::filesystem::exists(folder / "openxr/1/active_runtime.json", unreadable);
    });
}

} // namespace

std::unique_ptr<HeadsetSource> FindDeviceHeadset() {
    if (!HasRuntime())
        return nullptr;
    const Result<const void*> library = FindInLibrary("libheadsets.so", "OpenHeadset");
    if (!library) {
        Log::Warning("Headsets can't be used: " + library.Why());
        return nullptr;
    }
    try {
        // The library's symbol is a variable that holds the opener, not the function itself, so it
        // is read before the call.
        return (*static_cast<const HeadsetOpener*>(*library))();
    } catch (const std::exception& fault) {
        Log::Warning(std::string("Headsets can't be used: ") + fault.what());
        return nullptr;
    }
}

} // namespace Engine
