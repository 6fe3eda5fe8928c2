#include "service/AccountRoutes.h"

#include "engine/Cipher.h"
#include "engine/Json.h"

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

Answer SignIn(Database& database, const std::string& email, const std::string& password) {
    if (email.empty() || password.empty())
        return {Engine::ToJson(Refused())};
    const auto rows =
        database.Run("SELECT id, salt, secret, exists_for_good != 0 FROM accounts WHERE email = ?", {email});
    if (!rows.empty()) {
        const auto id = std::get<std::int64_t>(rows[0][0]);
        const bool matches = Engine::SlowHash(password, std::get<std::string>(rows[0][1])) ==
                             std::get<std::string>(rows[0][2]);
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
                 {email, salt, Engine::SlowHash(password, salt)});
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
