/*
 * Offers a setting with the content's number and the links to its catalogues, and adds up how
 * often functions were used. Lists go out as JSON within an Envelope, while counts come in as JSON
 * and end in the database. The handlers hold the database and the content by reference, so both
 * must outlive the router.
 */
#include "service/StartRoutes.h"

#include "engine/Json.h"
#include "service/ContentRoutes.h"

namespace Service {

namespace {

// The defaults describe success, so that Success has to fill in only the data.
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

// The whole body is parsed before anything is written: one that can't be read gets 400 and changes
// no count.
Answer AddUses(Database& database, const std::string& email, const std::string& body) {
    const Engine::Result<UsesOfARun> run = Engine::FromJson<UsesOfARun>(body);
    if (!run)
        return {run.Why(), "text/plain", 400};
    // Where the row exists already, the new count is added to it: 3 stored and 2 sent make 5.
    // Sending the same body twice therefore counts it twice.
    database.Together([&] {
        for (const Uses& entry : run->data)
            database.Run("INSERT INTO uses VALUES (?, ?, ?, ?)"
                         " ON CONFLICT DO UPDATE SET uses = uses + excluded.uses",
                         {email, entry.app_name, entry.functionality, std::int64_t(entry.uses)});
    });
    return {"{}"};
}

} // namespace

void AddStartRoutes(Router& router, Database& database, const Content& content) {
    router.Add("GET", "/api/dynamic-settings/list", Asker::Anybody, [&](const Question&) {
        return Success<Setting>({{1, "addressables_build_number", content.Number()}});
    });
    router.Add("GET", "/api/dynamic-links/list", Asker::Anybody, [&](const Question& question) {
        // Both numbers come from the length of the list before the link is added: the first gets
        // id 1 and code "0", the second id 2 and code "1".
        std::vector<Link> links;
        for (const std::string& name : content.Catalogues())
            links.push_back(
                {int(links.size()) + 1, question.server + ContentPath + name, std::to_string(links.size())});
        return Success(std::move(links));
    });
    router.Add("POST", "/api/app/functionality/use/*", Asker::Anybody,
               [&](const Question& question) { return AddUses(database, question.names[0], question.body); });
}

} // namespace Service
