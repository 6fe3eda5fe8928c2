#pragma once

#include "multiuser/wire/RoomMessages.h"

#include <string>

/// What a room tells everybody about itself, all as texts.
namespace RoomProperties {

inline constexpr const char *HostName = "RoomHostName", *HostId = Wire::HostIdProperty, *Title = "RoomTitle",
                            *Password = Wire::PasswordProperty, *IsVR = Wire::HeadsetsProperty,
                            *Away = Wire::AwayProperty, *Module = "RoomModule";

/// Empty when the room doesn't say it, nor the player whose properties these are.
std::string Of(const Wire::Properties& properties, const std::string& property);
inline std::string Of(const Wire::RoomInfo& room, const std::string& property) {
    return Of(room.properties, property);
}
} // namespace RoomProperties
