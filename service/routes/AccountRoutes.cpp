#include "service/routes/AccountRoutes.h"

#include "engine/files/Cipher.h"
#include "engine/files/Json.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <set>

namespace Service {

namespace {

struct User {
    std::int64_t id = 0;
    std::string email, key;
    RECORD(User, id, email, key)
};

struct Accepted {
    User data;
    std::string message, code = "200", status = "success";
    RECORD(Accepted, data, message, code, status)
};

/// With status 200: any other would count as a service that can't be reached.
struct Refused {
    std::string message = "LS09", code = "401", status = "error";
    RECORD(Refused, message, code, status)
};

/// Whether who asks shows the installation's credential. Anybody who reaches the page may sign in, too.
enum class Vouched { No, Yes };

/// Wrong passwords that strangers may still try: a few at once, then one in a while for each account.
class Guesses {
public:
    bool MayGuess(const std::string& email) {
        const std::lock_guard lock(_mutex);
        const auto found = _free.find(email);
        return found == _free.end() || found->second < Clock::now() + (Most - 1) * Pause;
    }
    /// `email` has an account, so these don't add up.
    void Fail(const std::string& email) {
        const std::lock_guard lock(_mutex);
        Clock::time_point& free = _free[email];
        free = std::max(free, Clock::now()) + Pause;
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr int Most = 10;
    static constexpr std::chrono::seconds Pause{30};

    std::mutex _mutex;
    std::map<std::string, Clock::time_point> _free; // when all of them are back
};

/// Whoever holds one may hash: a few at a time, since each takes 16 MB for a moment, and one for each
/// account, so that who tries out passwords keeps nobody else waiting.
class Place {
public:
    Place(const std::string& email, Vouched vouched) : _email(email) {
        const std::size_t most =
            vouched == Vouched::Yes ? Most : Most - 1; // strangers never take the last one
        std::unique_lock lock(_mutex);
        _oneLeft.wait(lock, [&] { return _taken.size() < most && !_taken.contains(_email); });
        _taken.insert(_email);
    }
    ~Place() {
        const std::lock_guard lock(_mutex);
        _taken.erase(_email);
        _oneLeft.notify_all();
    }
    Place(const Place&) = delete;
    Place& operator=(const Place&) = delete;

private:
    static constexpr std::size_t Most = 4;
    static inline std::mutex _mutex;
    static inline std::condition_variable _oneLeft;
    static inline std::set<std::string> _taken;

    const std::string& _email;
};

std::string HashOf(const std::string& password, const std::string& salt, const std::string& email,
                   Vouched vouched) {
    const Place place(email, vouched);
    return Engine::SlowHash(password, salt);
}

/// Stays the same with the password, and tells nothing of it.
std::string KeyOf(const std::string& secret) { return Engine::ToHex(Engine::Sha256("key " + secret)); }

Answer Refuse(std::string why) { return {Engine::ToJson(Refused{.message = std::move(why)})}; }

Answer SignIn(Database& database, Guesses& guesses, const std::string& email, const std::string& password,
              Vouched vouched) {
    constexpr std::size_t LongestEmail = 254;
    constexpr std::int64_t MostAccounts = 10'000; // that strangers make
    if (email.empty() || password.empty() || email.size() > LongestEmail)
        return {Engine::ToJson(Refused())};
    if (vouched == Vouched::No && !guesses.MayGuess(email))
        return Refuse("Too many wrong passwords. Try again in a minute.");
    const auto rows =
        database.Run("SELECT id, salt, secret, exists_for_good != 0 FROM accounts WHERE email = ?", {email});
    if (!rows.empty()) {
        const auto id = std::get<std::int64_t>(rows[0][0]);
        const std::string secret = std::get<std::string>(rows[0][2]);
        const bool matches = HashOf(password, std::get<std::string>(rows[0][1]), email, vouched) == secret;
        if (matches) {
            database.Run("UPDATE accounts SET exists_for_good = 1 WHERE id = ?", {id});
            return {Engine::ToJson(Accepted{.data = {id, email, KeyOf(secret)}})};
        }
        if (std::get<std::int64_t>(rows[0][3]) != 0) {
            guesses.Fail(email);
            return {Engine::ToJson(Refused())};
        }
    } else if (vouched == Vouched::No &&
               std::get<std::int64_t>(database.Run("SELECT count(*) FROM accounts")[0][0]) >= MostAccounts) {
        return Refuse("There is no room for more accounts.");
    }
    // Asked once, an unknown e-mail may be mistyped; the same once more makes the account.
    const std::string salt = Engine::RandomBytes(16);
    database.Run("INSERT INTO accounts (email, salt, secret, exists_for_good) VALUES (?, ?, ?, 0)"
                 " ON CONFLICT (email) DO UPDATE SET salt = excluded.salt, secret = excluded.secret"
                 " WHERE exists_for_good = 0",
                 {email, salt, HashOf(password, salt, email, vouched)});
    return Refuse("No account yet. Sign in again to create it.");
}

std::string Value(const Question& question, const std::string& name) {
    const auto found = question.query.find(name);
    return found == question.query.end() ? "" : found->second;
}

} // namespace

bool IsAccountKey(Database& database, const std::string& email, const std::string& key) {
    const auto rows = database.Run("SELECT secret FROM accounts WHERE email = ?", {email});
    return !rows.empty() && key == KeyOf(std::get<std::string>(rows[0][0]));
}

void AddAccountRoutes(Router& router, Database& database) {
    const auto guesses = std::make_shared<Guesses>();
    router.Add("GET", "/device/login", Asker::Page, [&database, guesses](const Question& question) {
        return SignIn(database, *guesses, Value(question, "email"), Value(question, "password"),
                      question.hasCredential ? Vouched::Yes : Vouched::No);
    });
}

} // namespace Service
