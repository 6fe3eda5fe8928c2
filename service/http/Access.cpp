#include "service/http/Access.h"

#include "engine/files/Cipher.h"

namespace Service {

Access::Access(const std::string& credential) : _authorization("Basic " + Engine::ToBase64(credential)) {}

void Access::SetAddress(const std::string& host, int port) {
    _host = host + ":" + std::to_string(port);
    _hostByName = "localhost:" + std::to_string(port);
}

bool Access::IsForeign(const Asking& asking) const {
    if (!asking.host.empty() && asking.host != _host && asking.host != _hostByName)
        return true;
    if (!asking.origin.empty() && asking.origin != "http://" + asking.host)
        return true;
    const bool isOpened = asking.destination == "document"; // by a link, say
    return (asking.site == "cross-site" || asking.site == "same-site") && !isOpened;
}

} // namespace Service
