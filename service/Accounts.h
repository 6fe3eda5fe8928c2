#pragma once

#include "service/Database.h"
#include "service/Disk.h"

#include <cstdint>
#include <optional>
#include <string>
#include <utility>

namespace Service {

/// Who shows the installation's credential makes accounts that stay for good. Anybody who reaches the page
/// may make one, too, and those have an end.
enum class Vouched { No, Yes };

/// Users' accounts. An e-mail leads to the same one in capital and small letters; only where there is one for
/// each spelling, each keeps its own.
class Accounts {
public:
    /// Only who makes accounts needs to know the disk.
    explicit Accounts(Database& database, Disk disk = {}) : _database(database), _disk(std::move(disk)) {}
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
    /// None when the disk is full. Then one that strangers made gives way when it has no files, first those
    /// that were never used, then that which was unused for longest.
    std::optional<Account> Make(const std::string& email, const std::string& password, Vouched vouched);
    /// Its owner is here.
    void Use(const Account& account, Vouched vouched);
    /// Strangers have made it within the last day.
    bool IsNew(const std::string& email);

private:
    bool MakeRoom();

    Database& _database;
    Disk _disk;
};

} // namespace Service
