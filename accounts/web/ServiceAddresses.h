#pragma once

#include "engine/FileLock.h"
#include "engine/Handle.h"
#include "engine/Result.h"
#include "engine/Routine.h"

#include <optional>
#include <string>

namespace Brantor::Utilities::Web {

/// Where the services answer: their addresses without a "/" at the end, empty without a service. One for the
/// whole run: `Engine::Runtime::Current().Single<ServiceAddresses>()`.
class ServiceAddresses : public Engine::Tracked {
public:
    /// `service` is an address, "none", or empty for the local service, which the first program starts beside
    /// the frame loop and the last one ends. `trial` makes that one misbehave.
    void Find(const std::string& service, const std::string& trial);
    /// Nothing may be asked of the services before. It comes without a service too.
    const Engine::Moment& Ready() const { return _ready; }

    const std::string& Account() const { return _account; }
    const std::string& SignIn() const { return _signIn; }
    const std::string& Files() const { return _files; }
    const std::string& Content() const { return _content; }
    /// Of the application, not of its user: Base64, as `Authorization: Basic` wants it.
    const std::string& Credential() const { return _credential; }

private:
    struct Local {
        std::string address; // with the credential
        std::optional<Engine::FileLock> presence;
    };
    static Engine::Result<Local> FindLocal(const std::filesystem::path& folder, const std::string& trial);
    void LeadTo(const std::string& address);

    std::string _account, _signIn, _files, _content, _credential;
    std::optional<Engine::FileLock> _presence; // the local service ends when nobody holds one
    Engine::Moment _ready;
};

} // namespace Brantor::Utilities::Web
