#include "tests/ServiceTest.h"

#include "core/content/LanguageFile.h"
#include "engine/files/Json.h"
#include "engine/network/Requests.h"
#include "service/Database.h"
#include "service/routes/AccountRoutes.h"
#include "service/routes/StartRoutes.h"

#include <atomic>
#include <fstream>
#include <thread>

using namespace Engine;

namespace {

/// The routes alone, without a server around them.
class Answers {
public:
    explicit Answers(const std::filesystem::path& folder)
        : _database(folder / "service.db"), _content(folder) {
        Service::AddStartRoutes(_router, _database, _content);
        Service::AddAccountRoutes(_router, _database);
    }
    Service::Answer To(Service::Question question, const std::string& path) const {
        const auto route = _router.Find(question.method, path);
        question.names = route->names;
        return (*route->answering)(question);
    }
    std::int64_t Count(const std::string& table) {
        return std::get<std::int64_t>(_database.Run("SELECT count(*) FROM " + table)[0][0]);
    }

private:
    Service::Database _database;
    Service::Content _content;
    Service::Router _router;
};

/// Of this program, since the last call.
double MostMegabytes() {
    std::ifstream status("/proc/self/status");
    double kilobytes = 0;
    for (std::string word; status >> word;) {
        if (word == "VmHWM:")
            status >> kilobytes;
    }
    std::ofstream("/proc/self/clear_refs") << 5; // begins anew
    return kilobytes / 1024;
}

} // namespace

TEST_F(ServiceTest, AnswersWhatProgramsAskAtTheirStart) {
    StartService();
    const struct {
        const char *method, *path;
        int status;
        const char* content; // found in the reply
    } cases[] = {
        {"GET", "/api/dynamic-settings/list", 200, R"("setting_name":"addressables_build_number","value":")"},
        {"GET", "/api/dynamic-links/list?x=1", 200, R"(/files/content/catalog_main.json","code":"3"})"},
        {"GET", "/files/content/catalog_main.json", 200, "Assets/initialize.prefab"},
        {"GET", "/files/content/payloads/..%2Fcatalog_main.json", 404, ""},
        {"GET", "/files/content/..%2Fvitrane-service", 404, ""},
        {"POST", "/api/app/functionality/use/a%2Fb%2B%40example.org", 200, ""},
        {"POST", "/api/app/functionality/use/", 200, ""},
        {"POST", "/api/app/functionality/use/a/b", 404, ""},
        {"GET", "/files/Dorv2024/Test_Lang_Versions.txt", 200, "\r\nLatin*"},
        {"GET", "/knowledge-base/", 200, "<title>Vitrane help</title>"},
        {"GET", "/files/languages/L-E_99.xml", 404, ""},
        {"GET", "/files/languages/..%2Flist.xml", 404, ""},
        {"GET", "/files/Assets/QuizLanguagesXml/German.xml", 200, "Welcher Handwurzelknochen"},
        {"GET", "/files/Assets/QuizLanguagesXml/..%2Fcatalog_main.json", 404, ""},
        {"GET", "/files/languages/..%2F..%2Fknowledge-base%2F", 404, ""},
        {"GET", "/files/languages/%zz", 404, ""},
        {"GET", "/nothing", 404, ""},
        {"GET", "/page/fonts%2F..%2Findex.html", 404, ""},
        {"DELETE", "/api/dynamic-settings/list", 404, ""},
    };
    for (const auto& [method, path, status, content] : cases) {
        Request request{.method = method, .address = Services().Account() + path};
        if (request.method == "POST")
            request.body = R"({"data":[{"app_name":"windows","functionality":"Anatomy","uses":2}]})";
        const auto pending = runtime->Requests().Send(request);
        ASSERT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        EXPECT_EQ(pending->reply.status, status) << path;
        EXPECT_NE(pending->reply.body.find(content), std::string::npos) << path << pending->reply.body;
    }
}

TEST_F(ServiceTest, GivesOutLanguagesUnderTheAddressesOfTheList) {
    StartService();
    const auto get = [&](const std::string& address) {
        const auto pending = runtime->Requests().Send(Request{.address = address});
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply.body;
    };
    const std::string list = get(Services().Content() + "/files/Dorv2024/Test_Lang_Versions.txt");
    const std::size_t address = list.find("http");
    const auto english =
        Languages::FromLanguageFile(get(list.substr(address, list.find('*', address) - address)));
    ASSERT_TRUE(english) << list;
    EXPECT_EQ(english->name, "English");
}

TEST_F(ServiceTest, CountersOfUseHaveAnEnd) {
    std::filesystem::create_directories(Folder());
    Answers answers(Folder());
    const auto post = [&](const std::string& email, const std::string& name, int count) {
        std::string uses;
        for (int i = 0; i < count; ++i)
            uses += (i > 0 ? "," : "") + std::string(R"({"app_name":"a","uses":1,"functionality":")") + name +
                    std::to_string(i) + "\"}";
        return answers
            .To({.method = "POST", .body = R"({"data":[)" + uses + "]}"},
                "/api/app/functionality/use/" + email)
            .status;
    };
    EXPECT_EQ(post("me", "Anatomy", 100), 200);
    EXPECT_EQ(post(std::string(300, 'm'), "Anatomy", 1), 413);
    EXPECT_EQ(post("me", std::string(300, 'A'), 1), 413);
    for (int i = 0; i < 30; ++i)
        post("somebody" + std::to_string(i), "", 1000);
    EXPECT_EQ(answers.Count("uses"), 20'000);
    EXPECT_EQ(post("somebody else", "Anatomy", 1), 507);
    EXPECT_EQ(post("me", "Anatomy", 100), 200) << "what is known still counts";
}

TEST_F(ServiceTest, ManySignInsTakeLittleMemory) {
    std::filesystem::create_directories(Folder());
    Answers answers(Folder());
    constexpr int Many = 100;
    std::atomic<int> answered = 0;
    std::vector<std::jthread> programs;
    MostMegabytes();
    const double before = MostMegabytes();
    for (int i = 0; i < Many; ++i)
        programs.emplace_back([&, i] {
            answers.To({.method = "GET", .query = {{"email", std::to_string(i)}, {"password", "secret"}}},
                       "/device/login");
            ++answered;
        });
    programs.clear();
    EXPECT_EQ(answered, Many);
    EXPECT_LT(MostMegabytes() - before, 600) << "each takes 16 for a moment";
}
