#pragma once

#include "accounts/web/LocalService.h"
#include "engine/Handle.h"
#include "engine/Result.h"
#include "engine/Routine.h"

#include <atomic>
#include <memory>
#include <string>

namespace Brantor::Utilities::Web {

/// Where the services answer: their addresses without a "/" at the end, empty without a service. One for the
/// whole run: `Engine::Runtime::Current().Single<ServiceAddresses>()`.
class ServiceAddresses : public Engine::Tracked {
public:
    /// `service` is an address ("https://USER:PASSWORD@HOST:PORT#FINGERPRINT"), "none", or empty for the
    /// local one. `trial` makes that one misbehave, and `body` is a folder with another body for it to serve,
    /// which may take a while.
    void Find(const std::string& service, const std::string& trial, const std::string& body = {});
    /// How much of that body is ready, from 0 to 1.
    float BodyProgress() const { return *_bodyProgress; }
    /// Why it can't be shown; empty when all went well.
    const std::string& BodyTrouble() const { return _bodyTrouble; }
    /// Why there is no local service, or none at the address that the user has given; empty when there is
    /// one, or none is needed.
    const std::string& Trouble() const { return _trouble; }
    /// The first question had no answer.
    void Miss(const std::string& why);
    /// Nothing may be asked of the services before. It comes without a service too.
    const Engine::Moment& Ready() const { return _ready; }

    const std::string& Account() const { return _account; }
    const std::string& SignIn() const { return _signIn; }
    const std::string& Files() const { return _files; }
    const std::string& Content() const { return _content; }
    /// Of the same service as whatever the build leaves open.
    const std::string& Rooms() const { return _rooms; }
    /// Of the application, or else, as in a browser, of the account that has signed in: Base64, as
    /// `Authorization: Basic` wants it. Empty for none.
    std::string Credential() const;
    bool IsAnybodySignedIn() const { return !_email.empty(); }
    /// The account that has signed in, in the same form.
    std::string AccountCredential() const;
    /// To the present user's files; empty when the service asks for none.
    const std::string& AccountKey() const { return _accountKey; }
    void SetAccount(const std::string& email, const std::string& key) { _email = email, _accountKey = key; }
    /// Of the certificate there (engine/network/Fingerprint.h); empty where others vouch for it.
    const std::string& Fingerprint() const { return _fingerprint; }

    /// Of the local service so far. When one has ended, the next one may have an answer where there was none.
    int Lives() const { return _lives; }
    /// Until it is known whether the local service still lives, and until it is back if it has just died.
    Engine::Wait UntilLookedAfter() const;

private:
    static Engine::Routine LookAfter(Engine::Handle<ServiceAddresses> self,
                                     std::shared_ptr<LocalService> local);
    void TakeBuilds();
    void Follow(const LocalService& local);
    void LeadTo(const std::string& addressAndFingerprint);

    std::string _account, _signIn, _files, _content, _rooms, _credential, _email, _accountKey, _fingerprint;
    std::shared_ptr<const LocalService> _local; // null without one
    std::string _localAddress;
    int _lives = 0, _looks = 0;
    Engine::Moment _ready;
    std::shared_ptr<std::atomic<float>> _bodyProgress = std::make_shared<std::atomic<float>>(0.0f);
    std::string _bodyTrouble, _trouble, _given;
};

} // namespace Brantor::Utilities::Web
