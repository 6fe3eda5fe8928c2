#pragma once

#include "service/Database.h"
#include "service/Disk.h"
#include "service/http/Router.h"

#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>

namespace Service {

/// How much of the disk users' files may take. What is still arriving counts as what is kept, from its first
/// byte, so nobody fills the disk with what he never ends.
class Storage {
public:
    Storage(Database& database, Disk disk) : _database(database), _disk(std::move(disk)) {}

    struct Owner {
        std::string email;      // as the account spells it
        bool isForRoom = false; // copies for rooms count by themselves
        auto operator<=>(const Owner&) const = default;
    };
    /// For one question, while this lasts.
    std::unique_ptr<Space> SpaceFor(Owner owner);
    /// In bytes; what is arriving not included.
    std::int64_t KeptBy(const Owner& owner);

private:
    class Arrival;
    struct Account {
        int arrivals = 0;
        std::int64_t arriving = 0, kept = 0; // bytes
        bool hasChanged = true;              // what is kept, perhaps, since it was counted
    };
    std::optional<Answer> Take(const Owner& owner, std::int64_t bytes, bool isNew);

    Database& _database;
    Disk _disk;
    std::mutex _mutex;
    std::map<Owner, Account> _accounts; // for which something is arriving
};

} // namespace Service
