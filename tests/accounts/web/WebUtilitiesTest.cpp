#include "accounts/web/WebUtilities.h"

#include "tests/ServiceTest.h"

#include <set>

using namespace Brantor::Utilities::Web;
using namespace Engine;

namespace {

using SettingsList = std::vector<DynamicSetting>;

/// What a request's callbacks said, in order.
struct Heard {
    std::string log;
    OnReply Reply() {
        return [this](const Engine::Reply& reply) { log += "reply " + reply.body + ";"; };
    }
    OnError Error(std::string name = "error") {
        return [this, name](const std::string& why) { log += name + " " + why + ";"; };
    }
    Action<> Complete() {
        return [this] { log += "complete;"; };
    }
};

} // namespace

class WebUtilitiesTest : public ServiceTest {
protected:
    void RunToEnd(Routine routine) {
        const Running running = Scene().Routines().Start(std::move(routine));
        ASSERT_TRUE(WaitUntil([&] { return running.HasEnded(); }));
    }
    std::string At(const std::string& path) { return Services().Account() + path; }
};

TEST_F(WebUtilitiesTest, ReadsRepliesAsTheyCome) {
    std::filesystem::create_directory(ContentToServe()); // none, whose number is 0
    StartService();
    const struct {
        const char *trouble, *heard;
    } cases[] = {
        {R"({})", "addressables_build_number=0;complete;"},
        {R"({"delay": 0.05})", "addressables_build_number=0;complete;"},
        {R"({"status": 404})", "error HTTP 404;complete;"},
        {R"({"status": 500, "reply": "{\"data\":[]}"})", "error HTTP 500;complete;"},
        {R"({"reply": "<html>Please sign in to the hotel's network</html>"})",
         "error Error parsing json;complete;"},
        {R"({"reply": ""})", "error Error parsing json;complete;"},
        {R"({"reply": "[]"})", "error Error parsing json;complete;"},
        {R"({"reply": "{\"status\":\"success\",\"code\":200}"})", "error Error parsing json;complete;"},
        {R"({"reply": "{\"data\":null}"})", "error Error parsing json;complete;"},
        {R"({"reply": "{\"status\":7,\"code\":\"x\",\"data\":[{\"id\":\"a\",\"setting_name\":1,\"value\":7}]}"})",
         "1=7;complete;"},
        {R"({"reply": "{\"status\":\"error\",\"code\":403,\"data\":[]}"})", "complete;"},
    };
    for (const auto& [trouble, expected] : cases) {
        SetTrial(R"({"/api/dynamic-settings": )" + std::string(trouble) + "}");
        Heard heard;
        RunToEnd(WebUtilities::MakeSimpleDataRequest<SettingsList>(
            At("/api/dynamic-settings/list"),
            [&](const SettingsList& settings) {
                for (const DynamicSetting& setting : settings)
                    heard.log += setting.setting_name + "=" + setting.value + ";";
            },
            heard.Error(), heard.Complete()));
        EXPECT_EQ(heard.log, expected) << trouble;
    }
}

TEST_F(WebUtilitiesTest, ReportsAReplyThatBreaksOff) {
    StartService(R"({"/files/": {"cut": 10}})");
    Heard heard;
    RunToEnd(WebUtilities::MakeSimpleGetRequest(At("/files/Dorv2024/Test_Lang_Versions.txt"), heard.Reply(),
                                                heard.Error(), heard.Complete()));
    EXPECT_TRUE(heard.log.starts_with("error ")) << heard.log;
    EXPECT_TRUE(heard.log.ends_with(";complete;")) << heard.log;
}

TEST_F(WebUtilitiesTest, FailsWhereNobodyAnswers) {
    for (const std::string address : {"http://127.0.0.1:1/x", "http://example.org/", "/api/x", ""}) {
        Heard heard;
        RunToEnd(WebUtilities::MakeSimpleGetRequest(address, heard.Reply(), heard.Error(), heard.Complete()));
        EXPECT_TRUE(heard.log.starts_with("error ") && heard.log.ends_with(";complete;")) << heard.log;
    }
}

TEST_F(WebUtilitiesTest, TellsARefusedSignInFromAFailedOne) {
    StartService();
    const struct {
        const char *trouble, *heard;
    } cases[] = {
        {R"({"reply": "{\"data\":{\"id\":1,\"email\":\"a@b\"},\"message\":\"\",\"code\":\"200\",\"status\":\"success\"}"})",
         "success a@b;complete;"},
        {R"({"reply": "{\"message\":\"LS09\",\"code\":\"401\",\"status\":\"error\"}"})",
         "refused LS09;complete;"},
        {R"({"reply": "{\"data\":[],\"message\":\"LS09\",\"status\":\"error\"}"})", "refused LS09;complete;"},
        {R"({"reply": "nonsense"})", "failed Error parsing json;complete;"},
        {R"({"status": 500})", "failed HTTP 500;complete;"},
        {R"({"cut": 10})", "failed QX0370;complete;"},
    };
    for (const auto& [trouble, expected] : cases) {
        SetTrial(R"({"/device/login": )" + std::string(trouble) + "}");
        Heard heard;
        RunToEnd(WebUtilities::MakeLoginRequest(
            At("/device/login?email=a%40b&password=secret"),
            [&](const LoginResponse<AccountData>& reply) {
                heard.log += reply.status + " " + reply.data.email + ";";
            },
            heard.Error("refused"), heard.Error("failed"), heard.Complete()));
        EXPECT_EQ(heard.log, expected) << trouble;
    }
    EXPECT_EQ(Recorded().find("secret"), std::string::npos);
}

TEST_F(WebUtilitiesTest, AFormShowsHowMuchHasBeenSent) {
    StartService(R"({"/": {"reply": "{\"data\":{\"id\":7}}"}})");
    const std::string bytes(20'000'000, '\0');
    float last = 0;
    std::int32_t id = 0;
    RunToEnd(WebUtilities::MakeGenericPostRequest<AccountData>(
        At("/api/nuvelta/files/a%40b"),
        {{.name = "name", .content = "ä"}, {.name = "file", .fileName = "f", .content = bytes}},
        [&](const AccountData& data) { id = data.id; }, {}, {},
        [&](float sent) {
            EXPECT_GE(sent, last);
            last = sent;
        }));
    EXPECT_EQ(id, 7);
    EXPECT_GT(last, 0);
    EXPECT_LE(last, 1);
    EXPECT_NE(Recorded().find(R"("parts":{"file":20000000,"name":2})"), std::string::npos) << Recorded();
}

TEST_F(WebUtilitiesTest, AtQuitTheCountsStillArrive) {
    StartService();
    Heard heard;
    const std::string counts = R"({"data":[{"app_name":"windows","functionality":"Anatomy","uses":2}]})";
    const Moment posted = WebUtilities::AsyncMakeSimplePostRequest(
        At("/api/app/functionality/use/a%2Fb%40example.org"), counts, {}, heard.Error(), heard.Complete());
    EXPECT_EQ(heard.log, "");
    runtime->WaitAtQuit([posted] { return posted.HasHappened(); }, 20);
    runtime->Quit();
    runtime->Run();
    EXPECT_EQ(heard.log, "complete;");
    EXPECT_NE(Recorded().find(Engine::JsonQuoted(counts)), std::string::npos) << Recorded();
}

TEST_F(WebUtilitiesTest, OnlyTheApplicationsOwnRequestsHaveItsCredential) {
    StartService();
    const std::string link = At("/api/nuvelta/files/unknown/view");
    Heard anybody, application, atOnce;
    RunToEnd(WebUtilities::MakeSimpleGetRequest(link, {}, anybody.Error()));
    RunToEnd(WebUtilities::MakeGetRequest(link, {}, application.Error()));
    const Moment ended = WebUtilities::AsyncMakeGetRequest(link, {}, atOnce.Error());
    ASSERT_TRUE(WaitUntil([&] { return ended.HasHappened(); }));
    EXPECT_EQ(anybody.log, "error HTTP 401;");
    EXPECT_EQ(application.log, "error HTTP 404;");
    EXPECT_EQ(atOnce.log, application.log);

    SetTrial(R"({"/": {"reply": "taken"}})");
    Heard posted, sent;
    RunToEnd(WebUtilities::MakeSimplePostRequest(At("/api/app/functionality/use/a"), "[1]", posted.Reply()));
    RunToEnd(WebUtilities::MakePostRequest(At("/api/nuvelta/files/a"), {{.name = "name", .content = "ä"}},
                                           sent.Reply()));
    EXPECT_EQ(posted.log, "reply taken;");
    EXPECT_EQ(sent.log, "reply taken;");
    EXPECT_NE(Recorded().find(R"("parts":{"name":2})"), std::string::npos) << Recorded();
}
