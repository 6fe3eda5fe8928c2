#include "service/http/OtherServer.h"

#include "engine/Text.h"

namespace Service {

Engine::Result<OtherServer> OtherServer::Parse(std::string_view address) {
    constexpr std::string_view Scheme = "https://";
    const auto [place, fingerprint] = Engine::SplitOnce(address, '#');
    const std::size_t at = place.find('@'), colon = place.rfind(':');
    if (!place.starts_with(Scheme) || at == place.npos || colon == place.npos || colon < at ||
        fingerprint.empty())
        return Engine::Error("It has to be an address as ./serve writes it for programs.");
    return OtherServer{.credential = std::string(place.substr(Scheme.size(), at - Scheme.size())),
                       .host = std::string(place.substr(at + 1, colon - at - 1)),
                       .port = std::string(place.substr(colon + 1)),
                       .fingerprint = std::string(fingerprint)};
}

} // namespace Service
