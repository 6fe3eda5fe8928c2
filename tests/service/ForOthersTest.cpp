#include "core/app/Options.h"
#include "engine/network/Requests.h"
#include "service/Database.h"
#include "service/Options.h"
#include "service/http/Server.h"
#include "service/routes/StartRoutes.h"
#include "tests/ServiceTest.h"

using namespace Engine;
using Service::Certificate;

/// The service as other machines see it, within the test.
class ForOthersTest : public ServiceTest {
protected:
    ForOthersTest() { std::filesystem::create_directories(Folder()); }

    Reply Ask(const std::string& address, std::vector<std::pair<std::string, std::string>> headers = {}) {
        const auto pending =
            runtime->Requests().Send(Request{.address = address, .headers = std::move(headers)});
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply;
    }
};

TEST_F(ForOthersTest, AnswersUnderItsNamesButNoPageFromElsewhere) {
    const Result<Certificate> certificate = Certificate::MakeOwn(Folder(), {"lesson.example"});
    ASSERT_TRUE(certificate) << certificate.Why();
    ASSERT_TRUE(WriteFile(Folder() / "content/catalog_main.json", "{}"));
    Service::Database database(Folder() / "service.db");
    const Service::Content content(Folder() / "content");
    Service::Router router;
    Service::AddStartRoutes(router, database, content);
    Service::Server server(router, "a:b", Folder() / "incoming", nullptr);
    const int port = server.OpenForOthers(0, *certificate);
    ASSERT_NE(port, 0);
    std::thread serving([&] { server.Serve(); });

    const std::string address = "https://127.0.0.1:" + std::to_string(port);
    runtime->Requests().Trust(address, certificate->Fingerprint());
    const struct {
        std::string host, origin;
        bool isAnswered;
    } cases[] = {
        {"192.0.2.7:8443", "", true}, // perhaps by a way that leads here
        {"localhost:8443", "", true},
        {"lesson.example", "", true},
        {"lesson.example", "https://lesson.example", true},
        {"lesson.example", "http://lesson.example", false},
        {"lesson.example", "https://evil.example", false},
        {"evil.example", "https://evil.example", false}, // a name that was made to lead here
    };
    for (const auto& [host, origin, isAnswered] : cases) {
        std::vector<std::pair<std::string, std::string>> headers{{"Host", host}};
        if (!origin.empty())
            headers.emplace_back("Origin", origin);
        const Reply reply = Ask(address + "/api/dynamic-links/list", headers);
        EXPECT_EQ(reply.status, isAnswered ? 200 : 403) << host << origin << reply.error;
        EXPECT_EQ(reply.body.find("\"https://" + host + "/files/content/") != std::string::npos, isAnswered);
    }
    server.Stop();
    serving.join();
}

TEST_F(ForOthersTest, ItsOwnCertificateKeepsTheFingerprint) {
    const Result<Certificate> first = Certificate::MakeOwn(Folder(), {"192.0.2.7", "lesson"});
    ASSERT_TRUE(first) << first.Why();
    EXPECT_TRUE(first->IsFor("192.0.2.7") && first->IsFor("lesson"));
    const Result<Certificate> moved = Certificate::MakeOwn(Folder(), {"192.0.2.8"});
    ASSERT_TRUE(moved) << moved.Why();
    EXPECT_TRUE(moved->IsFor("192.0.2.8") && !moved->IsFor("lesson"));
    EXPECT_EQ(moved->Fingerprint(), first->Fingerprint());

    const Result<Certificate> other = Certificate::MakeOwn(Folder() / "other", {"lesson"});
    EXPECT_FALSE(Certificate::Read(moved->File(), other->Key())) << "it is another one's";
    EXPECT_FALSE(Certificate::Read(Folder() / "none", other->Key()));
}

TEST_F(ForOthersTest, PasswordsComeFromFilesToo) {
    const std::filesystem::path file = Folder() / "secret.txt";
    const std::string address = "https://a:b@192.0.2.7:7443#print", nats = "nats://a:b@192.0.2.7:4222";
    ASSERT_TRUE(WriteFile(file, address + "\n"));
    for (const std::string& value : {address, "@" + file.string()}) {
        const auto program = Brantor::Options::Parse({"--service", value});
        ASSERT_TRUE(program) << program.Why();
        EXPECT_EQ(program->application.service, address);
        const auto service = Service::Options::Parse({"--data", "/a", "--nats", nats, "--accounts", value});
        ASSERT_TRUE(service) << service.Why();
        EXPECT_EQ(service->accounts->credential, "a:b");
        EXPECT_EQ(service->nats, nats);
    }
    EXPECT_FALSE(Brantor::Options::Parse({"--service", "@" + (Folder() / "none").string()}));
}
