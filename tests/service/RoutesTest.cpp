#include "tests/ServiceTest.h"

#include "core/content/LanguageFile.h"
#include "engine/Requests.h"

using namespace Engine;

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
