#include "multiuser/bus/RoomProperties.h"

namespace RoomProperties {

std::string Of(const Wire::RoomInfo& room, const std::string& property) {
    const auto found = room.properties.find(property);
    return found == room.properties.end() ? "" : found->second;
}

} // namespace RoomProperties
