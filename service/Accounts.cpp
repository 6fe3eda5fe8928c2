#include "service/Accounts.h"

#include "engine/LetterCase.h"
#include "engine/files/Cipher.h"

namespace Service {

namespace {

constexpr std::uintmax_t LeftFree = std::uintmax_t(256) << 20; // by strangers' accounts

// In place of the time of an account's last use.
constexpr std::int64_t StaysForGood = 0, NeverUsed = 1;

std::int64_t Number(const Database::Value& value) { return std::get<std::int64_t>(value); }
std::string Text(const Database::Value& value) { return std::get<std::string>(value); }

} // namespace

std::string Accounts::Account::Key() const { return Engine::ToHex(Engine::Sha256("key " + secret)); }

void Accounts::Prepare() {
    _database.Together([&] {
        _database.Run("DELETE FROM accounts WHERE exists_for_good = 0"); // somebody had asked for them once
        for (const auto& row :
             _database.Run("SELECT email, id FROM accounts WHERE id NOT IN (SELECT id FROM account_uses)"))
            _database.Run("INSERT INTO account_uses VALUES (?, ?, ?)",
                          {Engine::WithoutCase(Text(row[0])), row[1], StaysForGood});
    });
}

std::optional<Accounts::Account> Accounts::Find(const std::string& email) {
    const auto rows = _database.Run("SELECT id, accounts.email, salt, secret FROM account_uses"
                                    " JOIN accounts USING (id) WHERE account_uses.email = ?"
                                    " ORDER BY accounts.email = ? DESC, id LIMIT 1",
                                    {Engine::WithoutCase(email), email});
    if (rows.empty())
        return std::nullopt;
    return Account{Number(rows[0][0]), Text(rows[0][1]), Text(rows[0][2]), Text(rows[0][3])};
}

std::optional<Accounts::Account> Accounts::Make(const std::string& email, const std::string& password,
                                                Vouched vouched) {
    Account account{.email = email, .salt = Engine::RandomBytes(16)};
    account.secret = Engine::SlowHash(password, account.salt);
    bool hasRoom = true;
    _database.Together([&] {
        hasRoom = vouched == Vouched::Yes || MakeRoom();
        if (!hasRoom)
            return;
        account.id = Number(_database.Run("INSERT INTO accounts (email, salt, secret, exists_for_good)"
                                          " VALUES (?, ?, ?, 1) RETURNING id",
                                          {email, account.salt, account.secret})[0][0]);
        _database.Run(
            "INSERT INTO account_uses VALUES (?, ?, ?)",
            {Engine::WithoutCase(email), account.id, vouched == Vouched::Yes ? StaysForGood : NeverUsed});
        _database.Run("DELETE FROM new_accounts WHERE made_at <= unixepoch() - 86400 OR id = ?",
                      {account.id});
        if (vouched == Vouched::No)
            _database.Run("INSERT INTO new_accounts VALUES (?, unixepoch())", {account.id});
    });
    return hasRoom ? std::optional(account) : std::nullopt;
}

void Accounts::Use(const Account& account, Vouched vouched) {
    constexpr std::int64_t Often = 60; // seconds; every question tells
    const auto last =
        _database.Run("SELECT last_use, unixepoch() FROM account_uses WHERE id = ?", {account.id});
    if (last.empty() || Number(last[0][0]) == StaysForGood)
        return;
    const std::int64_t now = Number(last[0][1]);
    if (vouched == Vouched::Yes || now - Number(last[0][0]) >= Often)
        _database.Run("UPDATE account_uses SET last_use = ? WHERE id = ?",
                      {vouched == Vouched::Yes ? StaysForGood : now, account.id});
}

bool Accounts::IsNew(const std::string& email) {
    return !_database
                .Run("SELECT 1 FROM new_accounts JOIN accounts USING (id)"
                     " WHERE email = ? AND made_at > unixepoch() - 86400",
                     {email})
                .empty();
}

/// For one of a stranger's. Copies for rooms are files, too.
bool Accounts::MakeRoom() {
    if (_disk().available >= LeftFree)
        return true;
    const auto left =
        _database.Run("DELETE FROM accounts WHERE id = (SELECT id FROM account_uses JOIN accounts USING (id)"
                      " WHERE last_use != ? AND accounts.email NOT IN (SELECT email FROM files) ORDER BY "
                      "last_use, id LIMIT 1)"
                      " RETURNING id",
                      {StaysForGood});
    if (left.empty())
        return false;
    _database.Run("DELETE FROM account_uses WHERE id = ?", {left[0][0]});
    return true;
}

} // namespace Service
