#include "multiuser/bus/RoomProperties.h"

#include "engine/Cipher.h"

namespace RoomProperties {

std::string Of(const Wire::RoomInfo& room, const std::string& property) {
    const auto found = room.properties.find(property);
    return found == room.properties.end() ? "" : found->second;
}

std::string DigestOf(const std::string& password) {
    return password.empty() ? "" : Engine::ToHex(Engine::Sha256(password));
}

} // namespace RoomProperties
