/*
 * Answers what programs ask at their start, and adds up what they report as used. The settings and
 * the links are lists, which `Success` wraps in an `Envelope` and turns into JSON. Reports go
 * through `AddUses` into the table of uses, with one counter for each e-mail, application and
 * functionality.
 */
#include "service/routes/StartRoutes.h"

#include "engine/files/Json.h"
#include "service/routes/AccountRoutes.h"
#include "service/routes/ContentRoutes.h"

#include <algorithm>

namespace Service {

namespace {

template <class T> struct Envelope {
    std::string status = "success";
    int code = 200;
    T data;
    RECORD(Envelope, status, code, data)
};

struct Setting {
    int id = 0;
    std::string setting_name, value;
    RECORD(Setting, id, setting_name, value)
};

/// A catalogue of content; the codes run from "0" without gaps.
struct Link {
    int id = 0;
    std::string link, code;
    RECORD(Link, id, link, code)
};

struct Uses {
    std::string app_name, functionality;
    std::int32_t uses = 0;
    RECORD(Uses, app_name, functionality, uses)
};

struct UsesOfARun {
    std::vector<Uses> data;
    RECORD(UsesOfARun, data)
};

template <class T> Answer Success(std::vector<T> data) {
    return {Engine::ToJson(Envelope<std::vector<T>>{.data = std::move(data)})};
}

constexpr std::size_t LongestName = 254; // bytes, as of an e-mail
constexpr std::int64_t MostCounters = 20'000;

bool IsTooLong(const Uses& entry) {
    return entry.app_name.size() > LongestName || entry.functionality.size() > LongestName;
}

/// Anybody may ask this, so what it leaves on the disk has an end: then only known counters go on.
Answer AddUses(Database& database, const std::string& email, const std::string& body) {
    const Engine::Result<UsesOfARun> run = Engine::FromJson<UsesOfARun>(body);
    if (!run)
        return {run.Why(), "text/plain", 400};
    // Checked before anything is written, so one long name turns away the whole run.
    if (email.size() > LongestName || std::ranges::any_of(run->data, IsTooLong))
        return {"These names are too long.", "text/plain", 413};
    bool isFull = false;
    database.Together([&] {
        // Counted once for the run and then kept by hand. With 19,999 counters there is room for
        // 1: the first new name gets it, the second sets `isFull`.
        std::int64_t room =
            MostCounters - std::get<std::int64_t>(database.Run("SELECT count(*) FROM uses")[0][0]);
        for (const Uses& entry : run->data) {
            const std::int64_t uses = entry.uses;
            // The update returns a row just when the counter exists, so one statement both adds
            // and tells whether it is known. A name that comes twice in a run is inserted first
            // and then found here.
            const bool isKnown = !database
                                      .Run("UPDATE uses SET uses = uses + ? WHERE email = ? AND app_name = ?"
                                           " AND functionality = ? RETURNING 1",
                                           {uses, email, entry.app_name, entry.functionality})
                                      .empty();
            if (isKnown)
                continue;
            if (room-- <= 0) {
                // The loop goes on, because known counters may follow and need no room.
                isFull = true;
                continue;
            }
            database.Run("INSERT INTO uses VALUES (?, ?, ?, ?)",
                         {email, entry.app_name, entry.functionality, uses});
        }
    });
    // Even with a 507 the known counters have been raised, and new ones added as far as there was
    // room.
    return isFull ? Answer{"There is no room for more counters.", "text/plain", 507} : Answer{"{}"};
}

} // namespace

void AddStartRoutes(Router& router, Database& database, const Content& content) {
    // The handlers hold `database` and `content` by reference, so both have to outlive the router.
    router.Add("GET", "/api/dynamic-settings/list", Asker::Anybody, [&](const Question&) {
        return Success<Setting>({{1, "addressables_build_number", content.Number()}});
    });
    router.Add("GET", "/api/dynamic-links/list", Asker::Anybody, [&](const Question& question) {
        std::vector<Link> links;
        // Each link is built before it joins the list, so the first has the id 1 and the code "0".
        for (const std::string& name : content.Catalogues())
            links.push_back(
                {int(links.size()) + 1, question.server + ContentPath + name, std::to_string(links.size())});
        return Success(std::move(links));
    });
    router.Add("POST", "/api/app/functionality/use/*", Asker::Anybody, [&](const Question& question) {
        return AddUses(database, EmailOfAccount(database, question.names[0]), question.body);
    });
}

} // namespace Service
