#include "accounts/web/ServiceAddresses.h"

#include "core/content/OwnBody.h"
#include "engine/Log.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/network/Requests.h"

namespace Brantor::Utilities::Web {

using namespace Engine;

namespace {

// The build's own addresses; empty ones lead to the local service.
constexpr const char* AccountService = ACCOUNT_SERVICE;
constexpr const char* SignInService = SIGN_IN_SERVICE;
constexpr const char* FileServer = FILE_SERVER;
constexpr const char* ContentServer = CONTENT_SERVER;
constexpr const char* ServiceCredential = SERVICE_CREDENTIAL;

} // namespace

void ServiceAddresses::Find(const std::string& service, const std::string& trial, const std::string& body) {
    if (service == "none")
        return _ready.Happen();
    _credential = ServiceCredential;
    if (service.empty())
        TakeBuilds();
    const bool needsLocal = _account.empty() || _signIn.empty() || _files.empty() || _content.empty();
    if (!service.empty() || !needsLocal) {
        LeadTo(service);
        _given = service.empty() ? "" : _account;
        return _ready.Happen();
    }

    struct Search {
        Result<> local = Error("The search didn't end.");
        Result<> body;
    };
    const auto search = std::make_shared<Search>();
    const auto folder = Runtime::Current().DataFolder() / "service";
    const auto local = std::make_shared<LocalService>(folder, trial);
    const auto find = [=, progress = _bodyProgress] {
        if (!body.empty())
            search->body = BuildOwnBody(body, folder / "content", [&](float share) { *progress = share; });
        search->local = local->Join();
    };
    Runtime::Current().Tasks().Run(find, [self = Handle(*this), search, local, body](std::exception_ptr) {
        if (!self)
            return;
        if (search->local) {
            self->_local = local;
            self->Follow(*local);
            Runtime::Current().Scene().Routines().Start(LookAfter(self, local));
        } else {
            self->_trouble = "There is no local service. " + search->local.Why();
            Log::Error(self->_trouble);
        }
        if (!search->body) {
            self->_bodyTrouble = "The body in " + body + " can\u2019t be shown. " + search->body.Why();
            Log::Error(self->_bodyTrouble);
        }
        self->_ready.Happen();
    });
}

Routine ServiceAddresses::LookAfter(Handle<ServiceAddresses> self, std::shared_ptr<LocalService> local) {
    constexpr float BetweenLooks = 1;
    while (self) {
        co_await Runtime::Current().Tasks().Run([local] { local->LookAfter(); });
        if (self)
            self->Follow(*local);
        co_await Seconds(BetweenLooks);
    }
}

void ServiceAddresses::Follow(const LocalService& local) {
    ++_looks;
    _lives = local.Lives();
    if (_localAddress == local.Address())
        return;
    _localAddress = local.Address();
    TakeBuilds();
    LeadTo(_localAddress);
}

Wait ServiceAddresses::UntilLookedAfter() const {
    return Until([self = Handle(this), looks = _looks] {
        return !self || !self->_local || self->_looks > looks + 1; // one may have begun before
    });
}

void ServiceAddresses::TakeBuilds() {
    _account = AccountService;
    _signIn = SignInService;
    _files = FileServer;
    _content = ContentServer;
    _rooms.clear();
}

/// Fills in what the build leaves open.
void ServiceAddresses::LeadTo(const std::string& addressAndFingerprint) {
    const auto [address, fingerprint] = SplitOnce(addressAndFingerprint, '#');
    std::string bare(address);
    const std::size_t host = address.find("://") == address.npos ? 0 : address.find("://") + 3;
    const std::size_t at = address.find('@', host);
    if (at != address.npos) {
        _credential = ToBase64(address.substr(host, at - host));
        bare.erase(host, at + 1 - host);
    }
    while (bare.ends_with('/'))
        bare.pop_back();
    if (!fingerprint.empty())
        Runtime::Current().Requests().Trust(bare, _fingerprint = fingerprint);
    for (std::string* open : {&_account, &_signIn, &_files, &_content, &_rooms}) {
        if (open->empty())
            *open = bare;
    }
}

std::string ServiceAddresses::Credential() const {
    return _credential.empty() ? AccountCredential() : _credential;
}

std::string ServiceAddresses::AccountCredential() const {
    return _accountKey.empty() ? "" : ToBase64(_email + ":" + _accountKey);
}

void ServiceAddresses::Miss(const std::string& why) {
    if (!_given.empty())
        _trouble = "The service at " + _given + " can\u2019t be reached. " + why;
}

} // namespace Brantor::Utilities::Web
