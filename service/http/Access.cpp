#include "service/http/Access.h"

#include "engine/files/Cipher.h"

namespace Service {

Access::Access(const std::string& credential) : _authorization("Basic " + Engine::ToBase64(credential)) {}

void Access::SetOwn(std::string scheme, IsOwn isOwn) {
    _scheme = std::move(scheme);
    _isOwn = std::move(isOwn);
}

bool Access::IsForeign(const Asking& asking) const {
    if (!asking.host.empty() && !_isOwn(asking.host))
        return true;
    if (!asking.origin.empty() && asking.origin != AddressFor(asking.host))
        return true;
    const bool isOpened = asking.destination == "document"; // by a link, say
    return (asking.site == "cross-site" || asking.site == "same-site") && !isOpened;
}

} // namespace Service
