/*
 * Tests the HTTP server at its edges: unfinished and oversized requests, pages of other origins,
 * ranges, forms and packed replies. Where the exact bytes matter, or a request must stay
 * incomplete, a test writes to a plain socket and reads the status line; otherwise it sends
 * through the runtime's client and gets the full reply. StartService has to come first, since both
 * ways take the address from the running service. The plain sockets stay open until the fixture
 * goes, so unfinished requests keep their connections during a test.
 */
#include "tests/ServiceTest.h"

#include "engine/Text.h"
#include "engine/files/Gzip.h"
#include "engine/network/Requests.h"
#include "service/http/Packing.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace Engine;

namespace {

class ServerTest : public ServiceTest {
protected:
    ~ServerTest() override {
        for (const int socket : _sockets)
            ::close(socket);
    }

    /// Sends this and keeps the connection.
    int Connect(const std::string& text) {
        const std::string address = Services().Account();
        const int port = ParseInt(address.substr(address.rfind(':') + 1)).value_or(0);
        sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(std::uint16_t(port))};
        to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        _sockets.push_back(::socket(AF_INET, SOCK_STREAM, 0));
        // A server that stays silent fails the test after 20 seconds instead of holding it for
        // ever.
        const timeval patience{.tv_sec = 20};
        ::setsockopt(_sockets.back(), SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        EXPECT_EQ(::connect(_sockets.back(), reinterpret_cast<sockaddr*>(&to), sizeof to), 0);
        EXPECT_EQ(::send(_sockets.back(), text.data(), text.size(), MSG_NOSIGNAL), ssize_t(text.size()));
        return _sockets.back();
    }
    /// The first line of what comes back.
    std::string Answer(const std::string& text) {
        const int socket = Connect(text);
        std::string answer(100, '\0');
        // A failed read gives -1, which would become a huge size; taken as 0 it leaves an empty
        // line that matches no expected answer. The 100 bytes are enough for the status lines
        // looked for here.
        answer.resize(std::size_t(std::max<ssize_t>(::recv(socket, answer.data(), answer.size(), 0), 0)));
        return std::string(SplitOnce(answer, '\r').first);
    }
    Reply Send(Request request) {
        const auto pending = runtime->Requests().Send(std::move(request));
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply;
    }

private:
    std::vector<int> _sockets;
};

} // namespace

TEST_F(ServerTest, WhoeverAsksIsAnsweredBesideManyThatDoNot) {
    StartService();
    const char* const beginnings[] = {
        "",
        "GET /api",
        "POST /api/app/functionality/use/a HTTP/1.1\r\nContent-Length: 9\r\n\r\n",
    };
    // Leaves 200 connections of each kind: one that says nothing, one that stops within the
    // request line, and one that announces nine bytes of body and sends none.
    for (int i = 0; i < 600; ++i)
        Connect(beginnings[i % 3]);
    EXPECT_EQ(Send({.address = Services().Account() + "/api/dynamic-settings/list"}).status, 200);
}

TEST_F(ServerTest, RefusesWhatIsTooMuchBeforeItHasCome) {
    StartService();
    const std::string uses = "POST /api/app/functionality/use/a HTTP/1.1\r\n", end = "\r\n\r\n";
    const std::string credential = "Authorization: Basic " + Services().Credential() + "\r\n";
    const std::string form = "Content-Type: multipart/form-data; boundary=b\r\n";
    // The large lengths are announced without a body, so an answer shows that the server decided
    // by the headers alone. An unknown route gives 404 before the size matters. A header of 20,000
    // letters without an end gives 400. The last two rows are whole and small, once with a length
    // and once as a chunk of two bytes, and must pass.
    const struct {
        std::string question, answer;
    } cases[] = {
        {"POST /device/login HTTP/1.1\r\nContent-Length: 1500000000" + end, "HTTP/1.1 404 Not Found"},
        {uses + "Content-Length: 1500000000" + end, "HTTP/1.1 413 Payload Too Large"},
        {uses + credential + "Content-Length: 1500000000" + end, "HTTP/1.1 413 Payload Too Large"},
        {uses + form + "Content-Length: 1500000000" + end, "HTTP/1.1 413 Payload Too Large"},
        {uses + credential + form + "Content-Length: 3000000000" + end, "HTTP/1.1 413 Payload Too Large"},
        {uses + "Content-Length: 1500000000\r\nExpect: 100-continue" + end, "HTTP/1.1 413 Payload Too Large"},
        {"GET /device/login HTTP/1.1" + end, "HTTP/1.1 401 Unauthorized"},
        {"GET / HTTP/1.1\r\nA: " + std::string(20'000, 'a'), "HTTP/1.1 400 Bad Request"},
        {uses + "Content-Length: 2" + end + "{}", "HTTP/1.1 200 OK"},
        {uses + "Transfer-Encoding: chunked" + end + "2\r\n{}\r\n0" + end, "HTTP/1.1 200 OK"},
    };
    for (const auto& [question, answer] : cases)
        EXPECT_EQ(Answer(question), answer) << question.substr(0, 200);
}

TEST_F(ServerTest, PagesFromElsewhereReachNothing) {
    StartService();
    // Leaves host and port, as they stand in a Host header; the next line takes the port with its
    // colon.
    const std::string own = Services().Account().substr(std::string("http://").size());
    const std::string port = own.substr(own.find(':')), asked = "GET /api/dynamic-settings/list HTTP/1.1\r\n";
    // What counts is where the request comes from: a foreign Host or Origin is refused, and so is
    // a script or an image fetched by another site. Opening a document from there is let through.
    const struct {
        std::string headers;
        bool isAnswered;
    } cases[] = {
        {"Host: " + own, true},
        {"Host: localhost" + port, true},
        {"Host: " + own + "\r\nOrigin: http://" + own + "\r\nSec-Fetch-Site: same-origin", true},
        {"Host: evil.example" + port, false}, // a name that was made to lead here
        {"Host: " + own + "\r\nOrigin: https://evil.example", false},
        {"Host: " + own + "\r\nOrigin: null", false},
        {"Host: " + own + "\r\nSec-Fetch-Site: cross-site\r\nSec-Fetch-Dest: script", false},
        {"Host: " + own + "\r\nSec-Fetch-Site: same-site\r\nSec-Fetch-Dest: image", false},    // another port
        {"Host: " + own + "\r\nSec-Fetch-Site: cross-site\r\nSec-Fetch-Dest: document", true}, // a link
    };
    for (const auto& [headers, isAnswered] : cases)
        EXPECT_EQ(Answer(asked + headers + "\r\n\r\n"),
                  isAnswered ? "HTTP/1.1 200 OK" : "HTTP/1.1 403 Forbidden")
            << headers;
}

TEST_F(ServerTest, GivesOnlyThePieceThatThereIs) {
    StartService();
    const std::string file = Services().Account() + "/files/content/catalog_main.json";
    const std::string whole = Send({.address = file}).body, size = std::to_string(whole.size());
    // Both ends of a range count, so "0-4" is five bytes. An end behind the file is cut to its
    // size, and "-3" means the last three bytes. A start equal to the size is already one too far
    // and gives 416, as does a number that doesn't fit into 64 bits. Several ranges at once give
    // the whole file with 200.
    const struct {
        std::string range;
        int status;
        std::string bytes;
    } cases[] = {
        {"0-4", 206, whole.substr(0, 5)},
        {"5-", 206, whole.substr(5)},
        {"5-999999999", 206, whole.substr(5)},
        {"-3", 206, whole.substr(whole.size() - 3)},
        {"-999999999", 206, whole},
        {"999999999-", 416, ""},
        {size + "-", 416, ""},
        {"99999999999999999999-", 416, ""},
        {"0-1,3-4", 200, whole},
    };
    for (const auto& [range, status, bytes] : cases) {
        const Reply reply = Send({.address = file, .headers = {{"Range", "bytes=" + range}}});
        EXPECT_EQ(reply.status, status) << range;
        // Compared as a bool, so that a failure prints the size and not the whole file.
        EXPECT_TRUE(reply.body == bytes) << range << " gave " << reply.body.size() << " bytes";
    }
}

TEST_F(ServerTest, FilesOfAFormLeaveNothingBehind) {
    StartService(R"({"/": {"reply": "{}"}})"); // so that it takes any form
    Request request{.method = "POST", .address = Services().Account() + "/api/nuvelta/files/a"};
    request.form = {{.name = "file", .fileName = "f", .content = std::string(3'000'000, 'x')},
                    {.name = "thumbnail", .fileName = "t", .content = "picture"},
                    {.name = "name", .content = "Heart"}};
    request.headers.emplace_back("Authorization", "Basic " + Services().Credential());
    EXPECT_EQ(Send(request).status, 200);
    // The recording holds the length of each part: three million bytes, "Heart" with 5 and
    // "picture" with 7.
    EXPECT_NE(Recorded().find(R"("parts":{"file":3000000,"name":5,"thumbnail":7})"), std::string::npos)
        << Recorded();
    const std::filesystem::path incoming = Folder() / "service" / "incoming";
    EXPECT_TRUE(std::filesystem::is_empty(incoming));
    // Just the owner may read, write or enter the folder of the service and the one for incoming
    // files.
    for (const auto& folder : {incoming, incoming.parent_path()})
        EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all) << folder;
}

TEST_F(ServerTest, BrowsersGetTextsPacked) {
    StartService();
    const std::string catalogue = Services().Account() + "/files/content/catalog_main.json";
    const Reply plain = Send({.address = catalogue});
    const Reply packed = Send({.address = catalogue, .headers = {{"Accept-Encoding", "gzip, deflate, br"}}});
    // The body arrives packed here, so its size is that of the transfer; it must be less than a
    // quarter of the plain one.
    EXPECT_LT(packed.body.size() * 4, plain.body.size());
    const Result<std::string> text = Gunzipped(packed.body);
    ASSERT_TRUE(text) << text.Why();
    EXPECT_EQ(*text, plain.body);

    const std::string Short = "<Object name=\"Body\"/>"; // which packing would make longer
    Service::Answer answer{.body = Short};
    // Pack has to leave a body alone when the packed form would be longer.
    Service::Packing(Folder() / "packed").Pack(answer);
    EXPECT_EQ(answer.body, Short);
}
