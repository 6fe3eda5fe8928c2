/*
 * Finds the shared module that a room belongs to by the number in its properties, and decides from
 * that, the title and the headset flag whether the room suits this program.
 */
#include "multiuser/windows/RoomModules.h"

#include "core/Platform.h"
#include "multiuser/bus/RoomProperties.h"

#include <algorithm>

const RoomModule* ModuleNumbered(const std::string& number) {
    // Numbers are compared as text, so an empty or padded one such as "07" finds no module.
    const auto found = std::ranges::find_if(
        RoomModules, [&](const RoomModule& module) { return std::to_string(int(module.module)) == number; });
    return found == std::end(RoomModules) ? nullptr : &*found;
}

const RoomModule* ModuleOf(const Wire::RoomInfo& room) {
    return ModuleNumbered(RoomProperties::Of(room, RoomProperties::Module));
}

bool SuitsThisProgram(const Wire::RoomInfo& room) {
    const char* isVR = Brantor::Platform::Current()._IsVR() ? "True" : "False";
    return room.properties.contains(RoomProperties::Title) && ModuleOf(room) &&
           RoomProperties::Of(room, RoomProperties::IsVR) == isVR;
}
