/*
 * Looks up one property; a missing one and an empty one read alike.
 */
#include "multiuser/bus/RoomProperties.h"

namespace RoomProperties {

std::string Of(const Wire::Properties& properties, const std::string& property) {
    const auto found = properties.find(property);
    return found == properties.end() ? "" : found->second;
}

} // namespace RoomProperties
