#include "accounts/web/ServiceAddresses.h"

#include "core/content/OwnBody.h"
#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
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

constexpr std::size_t MostAtFirst = 256 * 1024; // bytes that the local service writes before it answers

} // namespace

void ServiceAddresses::Find(const std::string& service, const std::string& trial, const std::string& body) {
    if (service == "none")
        return _ready.Happen();
    _credential = ServiceCredential;
    if (service.empty()) {
        _account = AccountService;
        _signIn = SignInService;
        _files = FileServer;
        _content = ContentServer;
    }
    const bool needsLocal = _account.empty() || _signIn.empty() || _files.empty() || _content.empty();
    if (!service.empty() || !needsLocal) {
        LeadTo(service);
        _given = service.empty() ? "" : _account;
        return _ready.Happen();
    }

    struct Search {
        Result<Local> found = Error("The search didn't end.");
        Result<> body;
    };
    const auto search = std::make_shared<Search>();
    const auto folder = Runtime::Current().DataFolder() / "service";
    const auto find = [=, progress = _bodyProgress] {
        if (!body.empty())
            search->body = BuildOwnBody(body, folder / "content", [&](float share) { *progress = share; });
        search->found = FindLocal(folder, trial);
    };
    Runtime::Current().Tasks().Run(find, [self = Handle(*this), search, body](std::exception_ptr) {
        if (!self)
            return;
        if (search->found) {
            self->LeadTo(search->found->address);
            self->_presence = std::move(search->found->presence);
        } else {
            self->_trouble = "There is no local service. " + search->found.Why();
            Log::Error(self->_trouble);
        }
        if (!search->body) {
            self->_bodyTrouble = "The body in " + body + " can\u2019t be shown. " + search->body.Why();
            Log::Error(self->_bodyTrouble);
        }
        self->_ready.Happen();
    });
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
    return _credential.empty() && !_accountKey.empty() ? ToBase64(_email + ":" + _accountKey) : _credential;
}

void ServiceAddresses::Miss(const std::string& why) {
    if (!_given.empty())
        _trouble = "The service at " + _given + " can\u2019t be reached. " + why;
}

Result<ServiceAddresses::Local> ServiceAddresses::FindLocal(const std::filesystem::path& folder,
                                                            const std::string& trial) {
    // Waits while an earlier service is about to leave.
    FileLock presence(folder / "programs.lock", FileLock::Kind::Shared);
    const FileLock oneStartsIt(folder / "start.lock", FileLock::Kind::Alone);
    const bool runs = !FileLock::Try(folder / "service.lock", FileLock::Kind::Alone);
    if (runs && !trial.empty())
        Log::Error("The local service runs already, so it takes no trial.");

    std::vector<std::string> arguments = {"--data", folder.string()};
    if (!trial.empty())
        arguments.insert(arguments.end(), {"--trial", std::filesystem::absolute(trial).string()});
    const Result<std::string> said =
        runs ? ReadFile(folder / "address") : StartProgram(FolderOfProgram() / "vitrane-service", arguments);
    if (said && said->starts_with("http://"))
        return Local{std::string(Trimmed(*said)), std::move(presence)};
    // Mostly there is no place for its data; otherwise it says itself what is wrong.
    const Result<> room = FileReplacement(folder / "room").Append(std::string(MostAtFirst, ' '));
    return Error(!room ? room.Why() : said ? *said : said.Why());
}

} // namespace Brantor::Utilities::Web
