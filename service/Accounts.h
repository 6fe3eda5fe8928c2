#pragma once

#include "service/Database.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Service {

/// Who shows the installation's credential makes accounts that stay for good. Anybody who reaches the page
/// may make one, too, and those have an end.
enum class Vouched { No, Yes };

/// Users' accounts. An e-mail leads to the same one in capital and small letters; only where there is one for
/// each spelling, each keeps its own.
class Accounts {
public:
    explicit Accounts(Database& database) : _database(database) {}
    /// Takes over what earlier versions have kept; to be called before all else.
    void Prepare();

    struct Account {
        std::int64_t id = 0;
        std::string email; // as it was spelt when it was made
        std::string salt, secret;
        /// Stays the same with the password, and tells nothing of it.
        std::string Key() const;
    };
    std::optional<Account> Find(const std::string& email);
    /// None when there is no room for more. One that strangers made gives way when it has no files, first
    /// those that were never used, then that which was unused for longest.
    std::optional<Account> Make(const std::string& email, const std::string& password, Vouched vouched);
    /// Its owner is here.
    void Use(const Account& account, Vouched vouched);

private:
    bool MakeRoom();

    Database& _database;
};

} // namespace Service
