/*
 * Judges from a request's head who asks: the installation's credential, an account's key, or a
 * page from elsewhere. Account keys go through the function given to SetAccounts, and accepted
 * ones are remembered for WasKnown.
 */
#include "service/http/Access.h"

#include "engine/files/Cipher.h"

#include <string_view>

namespace Service {

Access::Access(const std::string& credential) : _authorization("Basic " + Engine::ToBase64(credential)) {}

void Access::SetOwn(std::string scheme, IsOwn isOwn) {
    _scheme = std::move(scheme);
    _isOwn = std::move(isOwn);
}

std::pair<std::string, std::string> Access::EmailAndKeyIn(const std::string& authorization) {
    constexpr std::string_view Basic = "Basic ";
    if (!authorization.starts_with(Basic))
        return {};
    const Engine::Result<std::string> shown = Engine::FromBase64(authorization.substr(Basic.size()));
    // The last colon divides, so "a:b:key" gives "a:b" and "key".
    const std::size_t end = shown ? shown->rfind(':') : std::string::npos; // an e-mail may have one, too
    if (end == std::string::npos)
        return {};
    return {shown->substr(0, end), shown->substr(end + 1)};
}

std::string Access::AccountOf(const std::string& authorization) const {
    const auto [email, key] = EmailAndKeyIn(authorization);
    if (!_isKeyTo || email.empty() || !_isKeyTo(email, key))
        return "";
    // Only after the key was accepted, as WasKnown trusts this without another lookup.
    _right.Add(authorization);
    return email;
}

bool Access::IsKnown(const Asking& asking) const {
    return HasCredential(asking) || !AccountOf(asking.authorization).empty();
}

bool Access::IsForeign(const Asking& asking) const {
    // SetOwn must have been called by now, since calling an empty std::function throws.
    if (!asking.host.empty() && !_isOwn(asking.host))
        return true;
    if (!asking.origin.empty() && asking.origin != AddressFor(asking.host))
        return true;
    const bool isOpened = asking.destination == "document"; // by a link, say
    return (asking.site == "cross-site" || asking.site == "same-site") && !isOpened;
}

} // namespace Service
