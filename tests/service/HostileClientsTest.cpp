#include "engine/Text.h"
#include "engine/files/Cipher.h"
#include "engine/network/Requests.h"
#include "engine/network/WebSocket.h"
#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/RoomMessages.h"
#include "service/Database.h"
#include "service/http/ThisMachine.h"
#include "tests/PagesTest.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <fstream>
#include <functional>
#include <variant>

#include <arpa/inet.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace Engine;

namespace {

/// Says anything to the service, letter by letter.
class Client {
public:
    /// `from` is another address of this machine.
    explicit Client(int port, int seconds = 5, std::uint32_t from = INADDR_LOOPBACK)
        : _socket(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in to{.sin_family = AF_INET, .sin_port = htons(std::uint16_t(port))};
        if (from != INADDR_LOOPBACK) {
            const sockaddr_in own{.sin_family = AF_INET, .sin_addr = {htonl(from)}};
            ::bind(_socket, reinterpret_cast<const sockaddr*>(&own), sizeof own);
        }
        to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const timeval patience{.tv_sec = seconds};
        for (const int side : {SO_RCVTIMEO, SO_SNDTIMEO})
            ::setsockopt(_socket, SOL_SOCKET, side, &patience, sizeof patience);
        ::connect(_socket, reinterpret_cast<sockaddr*>(&to), sizeof to);
    }
    ~Client() { ::close(_socket); }
    Client(const Client&) = delete;
    Client& operator=(const Client&) = delete;

    bool Say(std::string_view text) const {
        return ::send(_socket, text.data(), text.size(), MSG_NOSIGNAL) == ssize_t(text.size());
    }
    /// Until the service has said all, or so much.
    std::string Hear(std::size_t most = std::string::npos) const {
        std::string answer;
        char piece[1000];
        for (ssize_t size; answer.size() < most && (size = ::recv(_socket, piece, sizeof piece, 0)) > 0;)
            answer.append(piece, std::size_t(size));
        return answer.substr(0, most);
    }

    /// Whether the service still listens, as long as it has said little.
    bool IsOpen() const {
        pollfd socket{.fd = _socket, .events = POLLRDHUP, .revents = 0};
        return ::poll(&socket, 1, 0) == 0;
    }

private:
    int _socket;
};

/// Somebody in a room.
struct Person {
    explicit Person(const WebSocket::Target& service) : socket(service) {
        socket.OnReceived.Add([this](std::string_view message) {
            if (Wire::IsAction(message))
                ++actions;
            else if (const auto read = Wire::ReadRoomMessage(message);
                     read && std::holds_alternative<Wire::PresentRoom>(*read))
                players = std::get<Wire::PresentRoom>(*read).players.size();
            else if (read && std::holds_alternative<Wire::RoomList>(*read))
                rooms = std::get<Wire::RoomList>(*read).rooms.size();
        });
        socket.OnEnded.Add([this](const std::string&) { hasEnded = true; });
        Say(Wire::Hello{std::string(Wire::Version)});
    }
    void Say(const Wire::RoomMessage& message) { socket.Send(Wire::ToMessage(message)); }

    int actions = 0;
    std::size_t players = 0, rooms = 0;
    bool hasEnded = false;
    WebSocket socket;
};

class HostileClientsTest : public PagesTest {
protected:
    void SetUp() override {
        PagesTest::SetUp();
        const std::string address = Services().Account();
        port = ParseInt(address.substr(address.rfind(':') + 1)).value_or(0);
        key = SignUp("me@example.org");
        ASSERT_FALSE(key.empty());
    }

    /// Gives the new account's key.
    std::string SignUp(const std::string& email) const {
        SignIn(port, email, "secret");
        const std::string reply = SignIn(port, email, "secret"), before = "\"key\":\"";
        const std::size_t found = reply.find(before);
        return found == reply.npos ? ""
                                   : std::string(SplitOnce(reply.substr(found + before.size()), '"').first);
    }
    WebSocket::Target RoomsFor(const std::string& email, const std::string& accountKey) {
        return {.address = Services().Rooms() + "/rooms",
                .credential = Services().Credential(),
                .account = ToBase64(email + ":" + accountKey)};
    }

    static std::string SignIn(int port, const std::string& email, const std::string& password,
                              int seconds = 5) {
        const Client client(port, seconds);
        client.Say("GET /device/login?email=" + PercentEncoded(email) + "&password=" + password +
                   " HTTP/1.1\r\nSec-Fetch-Site: same-origin\r\nConnection: close\r\n\r\n");
        return client.Hear();
    }
    Reply Upload(const std::string& name, std::string content) {
        const auto pending = runtime->Requests().Send(
            {.method = "POST",
             .address = Services().Account() + "/api/nuvelta/files/me%40example.org",
             .headers = {{"Authorization", "Basic " + ToBase64("me@example.org:" + key)},
                         {"Account-Key", key}},
             .form = {{.name = "file", .fileName = "f", .content = std::move(content)},
                      {.name = "name", .content = name},
                      {.name = "thumbnail", .fileName = "t", .content = "x"},
                      {.name = "file_type", .content = name}}});
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply;
    }
    /// While `attack` goes on, on so many threads, the signed-in user is answered, and a lesson goes on.
    void ExpectAnswersDuring(int threads, const std::function<void(int thread)>& attack) {
        const WebSocket::Target rooms = RoomsFor("me@example.org", key);
        Person teacher(rooms), pupil(rooms);
        const std::string room = "Lesson " + std::to_string(++lessons);
        teacher.Say(Wire::CreateRoom{{room, {}, 0, 11}, ""});
        ASSERT_TRUE(WaitUntil([&] { return teacher.players == 1; }));
        pupil.Say(Wire::JoinRoom{room, ""});
        ASSERT_TRUE(WaitUntil([&] { return pupil.players == 2; }));
        int shown = 0;
        std::atomic<int> ended = 0;
        std::vector<std::jthread> attackers;
        for (int i = 0; i < threads; ++i)
            attackers.emplace_back([&, i] {
                attack(i);
                ++ended;
            });
        do {
            const auto pending = runtime->Requests().Send(
                {.address = Services().Account() + "/api/nuvelta/files/me%40example.org/",
                 .headers = {{"Authorization", "Basic " + ToBase64("me@example.org:" + key)},
                             {"Account-Key", key}},
                 .patience = 30}); // so long as `WaitUntil`
            ASSERT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
            EXPECT_EQ(pending->reply.status, 200) << pending->reply.error;
            teacher.socket.Send(*Wire::ToMessage(Wire::ActionFrame{.key = 900}));
            ++shown;
            ASSERT_TRUE(WaitUntil([&] { return pupil.actions == shown; }));
        } while (ended < threads);
    }
    /// That the service ever took.
    double MostMegabytes() const {
        for (const auto& process : std::filesystem::directory_iterator("/proc")) {
            std::ifstream words(process.path() / "cmdline");
            const std::string line(std::istreambuf_iterator<char>(words), {});
            if (line.find("vitrane-service") == line.npos || line.find(Folder()) == line.npos)
                continue;
            std::ifstream status(process.path() / "status");
            for (std::string word; status >> word;) {
                if (double kilobytes = 0; word == "VmHWM:" && status >> kilobytes)
                    return kilobytes / 1024;
            }
        }
        ADD_FAILURE() << "The service has ended";
        return 0;
    }

    int port = 0, lessons = 0;
    std::string key;
};

#if __has_feature(address_sanitizer) // which keeps what is given back, the longer the busier the machine is
constexpr double Enough = 6000;
#else
constexpr double Enough = 300; // megabytes
#endif

} // namespace

TEST_F(HostileClientsTest, NothingThatTheySendIsKept) {
    const std::string use = "POST /api/app/functionality/use/a HTTP/1.1\r\n", end = "\r\n\r\n";
    const std::string chunked = "Transfer-Encoding: chunked", much = "Content-Length: 1500000000";
    const std::string form = "Content-Type: multipart/form-data; boundary=b\r\n";
    const std::string part = "--b\r\nContent-Disposition: form-data; name=\"a\"\r\n\r\nx\r\n--b";
    const std::string user = "Authorization: Basic " + ToBase64("me@example.org:" + key) + "\r\n";
    const std::string beginnings[] = {
        "PUT /a HTTP/1.1\r\n" + much + end,
        "PATCH /a HTTP/1.1\r\n" + much + end,
        "PRI /a HTTP/1.1\r\n" + much + end,
        "PUT /a HTTP/1.1\r\n" + chunked + end + "5f5e1000\r\n",
        use + chunked + end,                   // a size
        use + chunked + end + "0\r\na: ",      // what may follow the last piece
        use + user + form + much + end + part, // behind a part's end
        "GET / HTTP/1.1\r\na: ",
    };
    ExpectAnswersDuring(std::size(beginnings), [&](int thread) {
        const Client client(port);
        const std::string zeros(1 << 20, '0');
        bool isHeard = client.Say(beginnings[thread]);
        for (int i = 0; i < 400 && isHeard; ++i)
            isHeard = client.Say(zeros);
    });
    EXPECT_LT(MostMegabytes(), Enough);
}

TEST_F(HostileClientsTest, ManyLongQuestionsTakeLittle) {
    std::string ranges = "0-", name(7'900, 'a');
    for (int i = 0; i < 2'600; ++i)
        ranges += ",0-";
    const std::string questions[] = {
        "GET /files/content/catalog_main.json HTTP/1.1\r\nRange: bytes=" + ranges + "\r\n\r\n",
        "POST /api/app/functionality/use/a HTTP/1.1\r\nContent-Length: 60000\r\n"
        "Content-Type: multipart/form-data; boundary=b\r\n\r\n"
        "--b\r\nContent-Disposition: form-data; name=\"" +
            name + "\"\r\n\r\n",
        "POST /api/app/functionality/use/a HTTP/1.1\r\nContent-Length: 1000000\r\n\r\n" +
            std::string(900'000, ' '),
    };
    ExpectAnswersDuring(400, [&](int thread) {
        const Client client(port);
        client.Say(questions[thread % std::size(questions)]);
        std::this_thread::sleep_for(std::chrono::seconds(2)); // it waits for more, or until this is read
    });
    EXPECT_LT(MostMegabytes(), Enough);
}

TEST_F(HostileClientsTest, AnswersThatNobodyReadsTakeLittle) {
    std::string text = "{"; // which shrinks little
    while (text.size() < 15'000'000)
        text += ToHex(RandomBytes(1'000'000));
    const std::string stored = Upload("Text", text).body, before = "\"file_path\":\"";
    const std::string rest = stored.substr(stored.find(before) + before.size());
    const std::string file(SplitOnce(rest, '"').first);
    for (int i = 0; i < 300; ++i)
        Upload(std::string(252, '\x01') + std::to_string(i), "x"); // makes a long list
    const std::string head = " HTTP/1.1\r\nAccept-Encoding: gzip\r\nAuthorization: Basic " +
                             ToBase64("me@example.org:" + key) + "\r\nAccount-Key: " + key + "\r\n\r\n";
    const std::string questions[] = {"GET /files/nuvelta_files/" + file + head,
                                     "GET /api/nuvelta/files/me%40example.org/?per_page=1000" +
                                         std::string(head).replace(head.find("gzip"), 4, "none"),
                                     "GET /files/content/catalog_main.json" + head};
    ExpectAnswersDuring(400, [&](int thread) {
        const Client client(port);
        client.Say(questions[thread % std::size(questions)]);
        std::this_thread::sleep_for(std::chrono::seconds(3));
    });
    EXPECT_LT(MostMegabytes(), Enough);
}

TEST_F(HostileClientsTest, WhatNeverArrivesWholeCountsAsOnesOwn) {
    constexpr std::int64_t Free = 1'000'000;
    Service::Database database(Folder() / "service" / "service.db");
    database.Run(
        "INSERT INTO files (email, unique_hash, name, thumbnail, file, file_type, additional_resources, "
        "size, created_at, updated_at) VALUES ('me@example.org', 'h', 'n', '', '', 't', '', ?, '', '')",
        {(std::int64_t(2) << 30) - Free});
    {
        const Client client(port);
        client.Say("POST /api/nuvelta/files/me%40example.org HTTP/1.1\r\nContent-Length: 100000000\r\n"
                   "Authorization: Basic " +
                   ToBase64("me@example.org:" + key) + "\r\nAccount-Key: " + key +
                   "\r\nContent-Type: multipart/form-data; boundary=b\r\n\r\n--b\r\n"
                   "Content-Disposition: form-data; name=\"file\"; filename=\"f\"\r\n\r\n" +
                   std::string(Free * 9 / 10, 'x'));
        const auto hasCome = [this] {
            std::error_code notYet;
            const std::filesystem::directory_iterator incoming(Folder() / "service" / "incoming", notYet);
            return incoming != std::filesystem::directory_iterator() &&
                   incoming->file_size(notYet) > Free * 85 / 100 && !notYet;
        };
        ASSERT_TRUE(WaitUntil(hasCome));
        EXPECT_EQ(Upload("Small", std::string(Free / 5, 'x')).status, 413);
    }
    EXPECT_TRUE(WaitUntil([&] { return Upload("Small", std::string(Free / 5, 'x')).status == 200; }));
}

TEST_F(HostileClientsTest, WhoSignsInWithManyEmailsKeepsNobodyOut) {
    std::atomic<bool> isOver = false;
    std::jthread student([&] {
        for (const char* email : {"me@example.org", "new@example.org"}) {
            std::string reply;
            while (!isOver && reply.find("\"key\"") == reply.npos)
                reply = SignIn(port, email, "secret");
            EXPECT_NE(reply.find("\"key\""), reply.npos) << email << reply;
        }
        isOver = true;
    });
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(5); // he will never get in
    ExpectAnswersDuring(500, [&](int thread) {
        for (int i = 0; !isOver && std::chrono::steady_clock::now() < end; ++i)
            SignIn(port, std::to_string(thread) + "." + std::to_string(i / 2), "secret");
    });
    isOver = true;
    student.join();
    EXPECT_LT(MostMegabytes(), Enough);
}

TEST_F(HostileClientsTest, WhoTakesAllPlacesOfARoomKeepsNobodyOut) {
    Person teacher(RoomsFor("me@example.org", key));
    teacher.Say(Wire::CreateRoom{{"Hand", {}, 0, 11}, ""});
    ASSERT_TRUE(WaitUntil([&] { return teacher.players == 1; }));
    const auto enter = [&](std::deque<Person>& persons, const std::string& email, int count) {
        const WebSocket::Target rooms = RoomsFor(email, SignUp(email));
        for (int i = 0; i < count; ++i)
            persons.emplace_back(rooms).Say(Wire::JoinRoom{"Hand", ""});
    };
    std::deque<Person> villains, pupils;
    enter(villains, "villain", 26);
    ASSERT_TRUE(WaitUntil([&] { return teacher.players == 11; }));

    const auto areIn = [&] {
        return std::ranges::all_of(pupils, [](const Person& pupil) { return pupil.players > 0; });
    };
    enter(pupils, "class", 4); // which shares an account
    EXPECT_TRUE(WaitUntil(areIn));
    villains.clear(); // and their places are kept
    enter(pupils, "late", 1);
    EXPECT_TRUE(WaitUntil(areIn));
    teacher.socket.Send(*Wire::ToMessage(Wire::ActionFrame{.key = 900}));
    EXPECT_TRUE(WaitUntil(
        [&] { return std::ranges::all_of(pupils, [](const Person& pupil) { return pupil.actions == 1; }); }));
    EXPECT_FALSE(teacher.hasEnded || std::ranges::count(pupils, true, &Person::hasEnded) > 0);
}

TEST_F(HostileClientsTest, WhoTakesAllConnectionsOrRoomsKeepsNobodyOut) {
    Service::AllowSockets(16'384);
    const std::string account[] = {"", "\r\nAccount: Basic " + ToBase64("me@example.org:wrong")};
    const auto enter = [&](const Client& client, const std::string& who,
                           std::initializer_list<Wire::RoomMessage> said) {
        client.Say("GET /rooms HTTP/1.1\r\nHost: localhost:" + std::to_string(port) +
                   "\r\nAuthorization: Basic " + Services().Credential() + who +
                   "\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n"
                   "Sec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n");
        const std::string answer = client.Hear(12);
        for (const Wire::RoomMessage& message : said) {
            const std::string text = Wire::ToMessage(message);
            client.Say("\x82" + std::string(1, char(0x80 | text.size())) + std::string(4, '\0') + text);
        }
        return answer;
    };
    const Wire::Hello hello{std::string(Wire::Version)};
    constexpr int Threads = 25, Connections = 170, Rooms = 42; // of each thread: more than there may be
    std::deque<Client> clients[Threads];
    const auto expectNewcomersGetIn = [&] {
        Person pupil(RoomsFor("me@example.org", key));
        EXPECT_TRUE(WaitUntil([&] { return pupil.rooms > 0; }));
        const Client elsewhere(port, 30, INADDR_LOOPBACK + 1);
        EXPECT_EQ(enter(elsewhere, "\r\nAccount: Basic " + ToBase64("me@example.org:" + key), {hello}),
                  "HTTP/1.1 101");
        pupil.Say(Wire::CreateRoom{{"Another lesson " + std::to_string(++lessons), {}, 0, 11}, ""});
        EXPECT_TRUE(WaitUntil([&] { return pupil.players == 1; }));
    };
    Person waiting(RoomsFor("me@example.org", key)); // so that there is a room to see
    waiting.Say(Wire::CreateRoom{{"Early", {}, 0, 11}, ""});
    ExpectAnswersDuring(Threads, [&](int thread) {
        for (int i = 0; i < Connections; ++i)
            enter(clients[thread].emplace_back(port), account[i % 2], {hello});
    });
    expectNewcomersGetIn();
    std::ptrdiff_t open = 0;
    for (std::deque<Client>& ofThread : clients) {
        open += std::ranges::count_if(ofThread, &Client::IsOpen);
        ofThread.clear();
    }
    EXPECT_LT(open, Threads * Connections) << "there was room for all of them";

    std::string villains[2 * Threads];
    for (std::size_t i = 0; i < std::size(villains); ++i) {
        const std::string email = "villain" + std::to_string(i);
        villains[i] = "\r\nAccount: Basic " + ToBase64(email + ":" + SignUp(email));
    }
    ExpectAnswersDuring(Threads, [&](int thread) {
        for (int i = 0; i < Connections; ++i) {
            const std::string room = std::to_string(thread * Rooms + i % Rooms);
            const Wire::RoomMessage wish = i < Rooms
                                               ? Wire::RoomMessage(Wire::CreateRoom{{room, {}, 0, 11}, ""})
                                               : Wire::JoinRoom{room, ""};
            enter(clients[thread].emplace_back(port), villains[2 * thread + i % 2], {hello, wish});
        }
    });
    expectNewcomersGetIn();
    EXPECT_FALSE(waiting.hasEnded);
}

TEST_F(HostileClientsTest, WhoAsksForDigestsAgainAndAgainKeepsNobodyOut) {
    const std::string document(60'000'000, 'x'), before = "\"unique_hash\":\"";
    const std::string stored = Upload("Large", document).body;
    const std::string rest = stored.substr(stored.find(before) + before.size());
    const std::string question = "GET /api/nuvelta/files/" + std::string(SplitOnce(rest, '"').first) +
                                 "/digest HTTP/1.1\r\nConnection: close\r\nAuthorization: Basic " +
                                 Services().Credential() + "\r\n\r\n";
    const std::string digest = ToHex(Sha256(document));
    std::atomic<int> right = 0;
    constexpr int Askers = 230;
    ExpectAnswersDuring(Askers, [&](int) {
        const Client client(port, 60);
        client.Say(question);
        right += client.Hear().find(digest) != std::string::npos;
    });
    EXPECT_EQ(right, Askers);
}

TEST_F(HostileClientsTest, ASchoolBehindOneAddressSignsUpAndEnters) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(5); // then they never will
    std::atomic<int> entered = 0;
    std::vector<std::jthread> pupils;
    for (int i = 0; i < 300; ++i)
        pupils.emplace_back([&, i] {
            const std::string email = "pupil" + std::to_string(i), before = "\"key\":\"";
            std::string reply;
            while (reply.find(before) == reply.npos && std::chrono::steady_clock::now() < end) {
                reply = SignIn(port, email, "secret"); // whoever gives up too soon comes again
                if (reply.find("Too many") != reply.npos)
                    std::this_thread::sleep_for(std::chrono::seconds(1));
            }
            const std::string rest = reply.substr(std::min(reply.find(before), reply.size()));
            const std::string own(SplitOnce(rest.substr(std::min(before.size(), rest.size())), '"').first);
            const Client client(port, 60);
            client.Say("GET /rooms HTTP/1.1\r\nHost: localhost:" + std::to_string(port) +
                       "\r\nAuthorization: Basic " + ToBase64(email + ":" + own) +
                       "\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n"
                       "Sec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n");
            entered += client.Hear(12) == "HTTP/1.1 101";
        });
    pupils.clear();
    EXPECT_EQ(entered, 300);
}
