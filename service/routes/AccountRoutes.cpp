#include "service/routes/AccountRoutes.h"

#include "engine/files/Cipher.h"
#include "engine/files/Json.h"

#include <semaphore>

namespace Service {

namespace {

struct User {
    std::int64_t id = 0;
    std::string email;
    RECORD(User, id, email)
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

/// Whoever holds one may hash: a few at a time, since each takes 16 MB for a moment.
class Place {
public:
    Place() { Free().acquire(); }
    ~Place() { Free().release(); }
    Place(const Place&) = delete;
    Place& operator=(const Place&) = delete;

private:
    static constexpr int Most = 4;
    static std::counting_semaphore<Most>& Free() {
        static std::counting_semaphore<Most> free(Most);
        return free;
    }
};

std::string HashOf(const std::string& password, const std::string& salt) {
    const Place place;
    return Engine::SlowHash(password, salt);
}

Answer SignIn(Database& database, const std::string& email, const std::string& password) {
    if (email.empty() || password.empty())
        return {Engine::ToJson(Refused())};
    const auto rows =
        database.Run("SELECT id, salt, secret, exists_for_good != 0 FROM accounts WHERE email = ?", {email});
    if (!rows.empty()) {
        const auto id = std::get<std::int64_t>(rows[0][0]);
        const bool matches =
            HashOf(password, std::get<std::string>(rows[0][1])) == std::get<std::string>(rows[0][2]);
        if (matches) {
            database.Run("UPDATE accounts SET exists_for_good = 1 WHERE id = ?", {id});
            return {Engine::ToJson(Accepted{.data = {id, email}})};
        }
        if (std::get<std::int64_t>(rows[0][3]) != 0)
            return {Engine::ToJson(Refused())};
    }
    // Asked once, an unknown e-mail may be mistyped; the same once more makes the account.
    const std::string salt = Engine::RandomBytes(16);
    database.Run("INSERT INTO accounts (email, salt, secret, exists_for_good) VALUES (?, ?, ?, 0)"
                 " ON CONFLICT (email) DO UPDATE SET salt = excluded.salt, secret = excluded.secret"
                 " WHERE exists_for_good = 0",
                 {email, salt, HashOf(password, salt)});
    return {Engine::ToJson(Refused{.message = "No account yet. Sign in again to create it."})};
}

std::string Value(const Question& question, const std::string& name) {
    const auto found = question.query.find(name);
    return found == question.query.end() ? "" : found->second;
}

} // namespace

void AddAccountRoutes(Router& router, Database& database) {
    router.Add("GET", "/device/login", Asker::Application, [&](const Question& question) {
        return SignIn(database, Value(question, "email"), Value(question, "password"));
    });
}

} // namespace Service
