#pragma once

#include "service/Heard.h"

#include <functional>
#include <string>
#include <utility>

namespace Service {

/// What a question's head tells of who asks; empty where it says nothing.
struct Asking {
    std::string host, authorization;
    std::string account; // whose program it is, as "Basic" with "email:key"; its credential is everybody's
    // Only browsers tell these.
    std::string origin, site, destination;

    /// `header(name)` gives what a header says.
    template <class Header> static Asking Of(const Header& header) {
        return {.host = header("Host"),
                .authorization = header("Authorization"),
                .account = header("Account"),
                .origin = header("Origin"),
                .site = header("Sec-Fetch-Site"),
                .destination = header("Sec-Fetch-Dest")};
    }
};

/// Who may ask, whatever the connection is used for then.
class Access {
public:
    /// `credential` as "user:password".
    explicit Access(const std::string& credential);
    /// Whether this key is the account's, which an accepted sign-in gives; any thread may ask.
    using IsKeyTo = std::function<bool(const std::string& email, const std::string& key)>;
    void SetAccounts(IsKeyTo isKeyTo) { _isKeyTo = std::move(isKeyTo); }
    /// Where another server has the accounts: a socket that leads there, and what is said first.
    using Way = std::function<void(int socket, std::string begun)>;
    void SetWayToAccounts(Way way) { _wayToAccounts = std::move(way); }
    const Way& WayToAccounts() const { return _wayToAccounts; }
    /// How it is asked, "http" or "https", and by which hosts ("localhost:8080"), once that is known.
    using IsOwn = std::function<bool(const std::string& host)>;
    void SetOwn(std::string scheme, IsOwn isOwn);
    /// As the asking program reaches the service, "http://127.0.0.1:8080".
    std::string AddressFor(const std::string& host) const { return _scheme + "://" + host; }

    /// The installation's, which pages never get.
    bool HasCredential(const Asking& asking) const { return asking.authorization == _authorization; }
    /// The e-mail of the account whose "email:key" this is, after "Basic"; empty where it is none's.
    std::string AccountOf(const std::string& authorization) const;
    /// The same without asking whether it is the key.
    static std::pair<std::string, std::string> EmailAndKeyIn(const std::string& authorization);
    /// Shows that credential, or "email:key" of an account in its place.
    bool IsKnown(const Asking& asking) const;
    /// Whether he was known before, without looking it up: so it tells who goes first, not who may.
    bool WasKnown(const Asking& asking) const {
        return HasCredential(asking) || _right.Has(asking.authorization);
    }
    /// A page that a browser has from this service. Any program can say that it is one, so it counts only
    /// where accounts are let in.
    bool IsOwnPage(const Asking& asking) const {
        return _isKeyTo && asking.site == "same-origin" && !IsForeign(asking);
    }
    /// Asked by a page that a browser has from elsewhere, perhaps by a name that leads here.
    bool IsForeign(const Asking& asking) const;

private:
    std::string _authorization, _scheme;
    IsOwn _isOwn;
    IsKeyTo _isKeyTo;
    Way _wayToAccounts;
    mutable Heard _right; // accounts' keys
};

} // namespace Service
