/*
 * Signs users in with e-mail and password, makes an account when an unknown e-mail asks again, and
 * checks account keys for other routes. The route hands each question to one shared SignIn, which
 * remembers wrong guesses, sign-ups and what has been asked before. SignIn::For waits for a turn,
 * then lets Enter compare the password of an existing account or makes a new one within the limits
 * of the address.
 */
#include "service/routes/AccountRoutes.h"

#include "engine/LetterCase.h"
#include "engine/files/Cipher.h"
#include "engine/files/Json.h"
#include "service/Accounts.h"
#include "service/Heard.h"
#include "service/routes/Guesses.h"
#include "service/routes/Pace.h"
#include "service/routes/Turn.h"

#include <chrono>
#include <memory>
#include <optional>
#include <utility>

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

Answer Refuse(std::string why) { return {Engine::ToJson(Refused{.message = std::move(why)})}; }

Answer Accept(const Accounts::Account& account) {
    return {Engine::ToJson(Accepted{.data = {account.id, account.email, account.Key()}})};
}

class SignIn {
public:
    SignIn(Database& database, Disk disk) : _accounts(database, std::move(disk)) {}

    Answer For(const std::string& email, const std::string& password, const Question& question) {
        const std::string& address = question.address;
        const Vouched vouched = question.hasCredential ? Vouched::Yes : Vouched::No;
        constexpr std::size_t LongestEmail = 254;
        // Answered with the same default message as a wrong password in Enter.
        if (email.empty() || password.empty() || email.size() > LongestEmail)
            return {Engine::ToJson(Refused())};
        const bool isKnown = _accounts.Find(email).has_value();
        // Asked once, an unknown e-mail may be mistyped; the same once more makes the account.
        const std::string asked = Engine::WithoutCase(email) + '\0' + password;
        // The zero byte in `asked` keeps its halves apart: without it, "ab" with "c" would equal
        // "a" with "bc". Another password counts as a first question, so a slip in it doesn't make
        // an account.
        if (!isKnown && !_asked.Has(asked)) {
            _asked.Add(asked);
            return Refuse("No account yet. Sign in again to create it.");
        }

        // Counts twice below: a patient stranger gets the turn of a known user, and may use the
        // sign-ups that are kept back from others.
        const bool isPatient = _asked.Has(asked, Heard::Persistence);
        question.letOthersGoOn(); // not before: hundreds would ask the database at once
        // Held until For returns, so the hashing in Enter and the making of an account both happen
        // within the turn.
        const Turn turn(Engine::WithoutCase(email), address,
                        isKnown || isPatient ? Turn::Asker::Known : Turn::Asker::Stranger,
                        question.isAwaited);
        if (!turn.HasCome())
            return Refuse("Too many are signing in. Try again in a minute.");
        if (const auto account = _accounts.Find(email)) // perhaps since a moment ago
            return Enter(*account, password, address, vouched);
        // The last are kept for those who still ask after a while, so that nobody takes all of them.
        if (vouched == Vouched::No && _signUps.Left(address) <= (isPatient ? 0 : KeptForPatient))
            return Refuse("Too many are signing in. Try again in a minute.");
        const auto made = _accounts.Make(email, password, vouched);
        // Counted only when the account has been made, so a failed attempt costs the address
        // nothing. Vouched ones don't count.
        if (made && vouched == Vouched::No)
            _signUps.Use(address);
        return made ? Accept(*made) : Refuse("There is no room for more accounts.");
    }

private:
    Answer Enter(const Accounts::Account& account, const std::string& password, const std::string& address,
                 Vouched vouched) {
        // Wrong guesses count for an account together with the address they come from, so those
        // made elsewhere don't keep its owner out. With a credential the count is a separate one,
        // even at the same address.
        const std::string who =
            std::to_string(account.id) + (vouched == Vouched::Yes ? " with " : " from ") + address;
        // Comes before the hash, so that a refused try doesn't cost one.
        if (!_guesses.MayTry(who, password))
            return Refuse("Too many wrong passwords. Try again in a minute.");
        if (Engine::SlowHash(password, account.salt) != account.secret) {
            _guesses.Fail(who, password);
            return {Engine::ToJson(Refused())};
        }
        _accounts.Use(account, vouched);
        return Accept(account);
    }

    // With 100 sign-ups left, a newcomer is refused, as 100 <= 100, while a patient one may go on
    // until none is left.
    static constexpr int KeptForPatient = 100;
    Accounts _accounts;
    Guesses _guesses;
    Pace _signUps{600, std::chrono::seconds(1)}; // by address; a whole school may have the same
    Heard _asked;
};

std::string Value(const Question& question, const std::string& name) {
    // A missing parameter becomes an empty one, which SignIn::For refuses.
    const auto found = question.query.find(name);
    return found == question.query.end() ? "" : found->second;
}

} // namespace

// An unknown e-mail gives false just as a wrong key does. More than a question: a key that fits
// also counts as a use of the account.
bool IsAccountKey(Database& database, const std::string& email, const std::string& key) {
    Accounts accounts(database);
    const std::optional<Accounts::Account> account = accounts.Find(email);
    if (!account || account->Key() != key)
        return false;
    accounts.Use(*account, Vouched::No);
    return true;
}

std::string EmailOfAccount(Database& database, const std::string& email) {
    const std::optional<Accounts::Account> account = Accounts(database).Find(email);
    return account ? account->email : email;
}

void AddAccountRoutes(Router& router, Database& database, Disk disk) {
    Accounts(database).Prepare();
    // One for all requests, kept alive by the handler. With one per request, neither the guesses
    // nor the first question for a new account would be remembered.
    const auto signIn = std::make_shared<SignIn>(database, std::move(disk));
    router.Add("GET", "/device/login", Asker::Page, [signIn](const Question& question) {
        return signIn->For(Value(question, "email"), Value(question, "password"), question);
    });
}

} // namespace Service
