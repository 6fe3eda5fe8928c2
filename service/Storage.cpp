/*
 * Grants room for files that arrive, against the free disk and a limit for each owner. An Arrival
 * registers its owner, asks Storage::Take before it counts bytes as its own, and gives them back
 * when destroyed. All arrivals of one owner share an entry in _accounts, guarded by _mutex, so
 * parallel uploads are summed.
 */
#include "service/Storage.h"

#include "service/Accounts.h"

#include <algorithm>
#include <utility>

namespace Service {

namespace {

constexpr std::int64_t Gigabyte = std::int64_t(1) << 30;
constexpr std::int64_t Most = 2 * Gigabyte; // as programs count, too
constexpr std::int64_t MostForRooms = 4 * Gigabyte;
constexpr std::uintmax_t LeftFree = Gigabyte; // for all else

} // namespace

class Storage::Arrival final : public Space {
public:
    Arrival(Storage& storage, Owner owner)
        : _storage(storage), _owner(std::move(owner)),
          _isNew(Accounts(storage._database).IsNew(_owner.email)) {
        const std::lock_guard lock(_storage._mutex);
        ++_storage._accounts[_owner].arrivals;
    }
    ~Arrival() override {
        const std::lock_guard lock(_storage._mutex);
        Account& account = _storage._accounts[_owner];
        // Only granted bytes are in _taken, so this undoes exactly what Take added.
        account.arriving -= _taken;
        account.hasChanged = true;
        if (--account.arrivals == 0)
            _storage._accounts.erase(_owner);
    }
    std::optional<Answer> Take(std::uint64_t bytes) override {
        std::optional<Answer> refusal = _storage.Take(_owner, std::int64_t(bytes), _isNew);
        if (!refusal)
            _taken += std::int64_t(bytes);
        return refusal;
    }

private:
    Storage& _storage;
    Owner _owner;
    bool _isNew;
    std::int64_t _taken = 0;
};

std::unique_ptr<Space> Storage::SpaceFor(Owner owner) {
    return std::make_unique<Arrival>(*this, std::move(owner));
}

std::int64_t Storage::KeptBy(const Owner& owner) {
    // The IN test yields 0 or 1, so the flag picks either hashes found in room_files or the rest.
    const auto rows = _database.Run("SELECT coalesce(sum(size), 0) FROM files WHERE email = ? AND "
                                    "(unique_hash IN (SELECT unique_hash FROM room_files)) = ?",
                                    {owner.email, std::int64_t(owner.isForRoom)});
    return std::get<std::int64_t>(rows[0][0]);
}

std::optional<Answer> Storage::Take(const Owner& owner, std::int64_t bytes, bool isNew) {
    const std::filesystem::space_info disk = _disk();
    // New accounts must leave a fifth free: 20 GiB of 100.
    if (disk.available < (isNew ? std::max(LeftFree, disk.capacity / 5) : LeftFree))
        return Answer{"The service has no room for the file.", "text/plain", 507};
    const std::lock_guard lock(_mutex);
    Account& account = _accounts.at(owner);
    // The sum is queried for a fresh entry or after an arrival ended, not for each piece.
    if (std::exchange(account.hasChanged, false))
        account.kept = KeptBy(owner);
    // With 1.5 GiB kept and 0.4 arriving, another 0.2 is refused.
    if (account.kept + account.arriving + bytes > (owner.isForRoom ? MostForRooms : Most))
        return Answer{"The account has no room for the file.", "text/plain", 413};
    account.arriving += bytes;
    return std::nullopt;
}

} // namespace Service
