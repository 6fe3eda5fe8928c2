/*
 * Sends requests to a local service, or to bare sockets where the peer has to misbehave, and
 * checks replies, files and time limits. Ask sends one request and turns frames until it has
 * ended; SetTrial tells the service beforehand how to answer. The tests with files also count the
 * entries of the folder, since a download must leave nothing beside its target. Listener plays
 * hosts that stay silent, trickle or stall.
 */
#include "engine/network/Requests.h"

#include "engine/files/Files.h"
#include "tests/ServiceTest.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <thread>

using namespace Engine;

class RequestsTest : public ServiceTest {
protected:
    Reply Ask(Request request) {
        const auto pending = runtime->Requests().Send(std::move(request));
        // The end has to come in a later turn, or a caller would have no chance to listen for it
        // after Send has returned.
        EXPECT_FALSE(pending->ended.HasHappened()) << "never inside the call";
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        // A request that has told its end must no longer count as running.
        EXPECT_EQ(runtime->Requests().RunningCount(), 0u);
        return pending->reply;
    }
};

TEST_F(RequestsTest, AFileIsReplacedOnlyByAWholeOne) {
    StartService();
    const auto file = Folder() / "downloads/list.txt";
    // The cases build on each other: after a failure the file still holds what the last success
    // wrote. So the cut reply and the error 500 both leave "first". A whole reply that is empty is
    // a success too and empties the file.
    const struct {
        const char *trouble, *content;
        bool fine;
    } cases[] = {
        {R"({"reply": "first"})", "first", true}, {R"({"reply": "second", "cut": 3})", "first", false},
        {R"({"status": 500})", "first", false},   {R"({"reply": "second"})", "second", true},
        {R"({"reply": ""})", "", true},
    };
    for (const auto& [trouble, content, fine] : cases) {
        SetTrial(R"({"/files/": )" + std::string(trouble) + "}");
        const Reply reply = Ask({.address = Services().Files() + "/files/x", .file = file});
        EXPECT_EQ(bool(reply), fine) << trouble << reply.error;
        EXPECT_EQ(*ReadFile(file), content) << trouble;
        // One entry means the target alone; anything left over from a broken download would be a
        // second.
        EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file.parent_path()), {}), 1) << trouble;
    }
}

TEST_F(RequestsTest, TwoMayFetchTheSameFileAtOnce) {
    StartService();
    SetTrial(R"({"/files/": {"reply": "whole"}})");
    const auto file = Folder() / "downloads/list.txt";
    std::vector<std::shared_ptr<Requests::Pending>> both;
    // Both callbacks add to this by reference, so it has to live until both requests have ended.
    // Each receives the 5 bytes of "whole", which makes 10.
    std::uint64_t received = 0;
    for (int i = 0; i < 2; ++i)
        both.push_back(runtime->Requests().Send(
            {.address = Services().Files() + "/files/x",
             .file = file,
             .onProgress = [&](std::uint64_t done, std::uint64_t) { received += done; }}));
    // Both are in flight before the first wait, so they write for the same target at the same
    // time. Each has to succeed, and neither may leave a second file.
    for (const auto& pending : both) {
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        EXPECT_TRUE(pending->reply) << pending->reply.error;
    }
    EXPECT_EQ(*ReadFile(file), "whole");
    EXPECT_EQ(received, 10u);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file.parent_path()), {}), 1);
}

TEST_F(RequestsTest, OnlyThisMachineIsSpokenToInTheClear) {
    // The second begins like this machine's number but names another host, and in the third that
    // number is a user name before the "@". The rest have another scheme or no host at all.
    for (const char* address : {"http://example.org/", "http://127.0.0.1.example.org/",
                                "http://127.0.0.1@example.org/", "ftp://127.0.0.1/", "file:///etc/passwd",
                                "example.org", "", "http://", "http://?email=me&password=secret"}) {
        const Reply reply = Ask({.address = address});
        EXPECT_FALSE(reply) << address;
        // The reason may be shown or logged, so it mustn't repeat the query of the address.
        EXPECT_EQ(reply.error.find("secret"), std::string::npos);
        // 0 stands for no HTTP answer at all, as opposed to a refusal by a server.
        EXPECT_EQ(reply.status, 0);
    }
}

TEST_F(RequestsTest, WithoutANetworkAllFail) {
    StartService();
    // The service is up all the while, so the failure can come from this switch alone, and the
    // second request shows that it can be turned back.
    runtime->Requests().SetOffline(true);
    EXPECT_FALSE(Ask({.address = Services().Account() + "/api/dynamic-links/list"}));
    runtime->Requests().SetOffline(false);
    EXPECT_TRUE(Ask({.address = Services().Account() + "/api/dynamic-links/list"}));
}

TEST_F(RequestsTest, AnswersAreNoLongerThanTheyCanBe) {
    StartService();
    // "/files/error" fits both entries, and the "HTTP 500" expected below shows that its own entry
    // decides.
    SetTrial(R"({"/files/": {"reply": "12345"}, "/files/error": {"reply": "12345", "status": 500}})");
    const auto file = Folder() / "downloads/list.txt";
    // An empty path keeps the answer in memory, the other one writes it to a file; the limit has
    // to hold for both. It is inclusive: 5 bytes pass with 5 and fail with 4.
    for (const auto& target : {std::filesystem::path(), file}) {
        const std::string address = Services().Files() + "/files/x";
        EXPECT_TRUE(Ask({.address = address, .file = target, .largest = 5}));
        const Reply reply = Ask({.address = address, .file = target, .largest = 4});
        EXPECT_FALSE(reply);
        // Too long an answer is a different failure from having no place to store it.
        EXPECT_FALSE(reply.cantBeKept);
        // The body of the error is over the limit as well, yet the status is what gets told.
        EXPECT_EQ(Ask({.address = Services().Files() + "/files/error", .file = target, .largest = 4}).error,
                  "HTTP 500");
    }
    EXPECT_EQ(*ReadFile(file), "12345");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file.parent_path()), {}), 1);
}

TEST_F(RequestsTest, TellWhenThereIsNoPlaceForAFile) {
    StartService();
    // An ordinary file stands where the target needs a folder, so "taken/x" can't be created.
    ASSERT_TRUE(WriteFile(Folder() / "taken", ""));
    EXPECT_TRUE(Ask({.address = Services().Content() + "/files/content/number", .file = Folder() / "taken/x"})
                    .cantBeKept);
}

/// Takes one connection, on this machine.
class Listener {
public:
    Listener() {
        // The port is left at 0, so the system picks a free one, and getsockname reads back which.
        // Tests therefore don't collide over a fixed port.
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof address;
        EXPECT_EQ(::bind(_socket, reinterpret_cast<sockaddr*>(&address), size), 0);
        EXPECT_EQ(::listen(_socket, 1), 0);
        EXPECT_EQ(::getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size), 0);
        _place = "127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    }
    ~Listener() { ::close(_socket); }

    const std::string& Place() const { return _place; }
    int Accept() const { return ::accept(_socket, nullptr, nullptr); }

private:
    // Initialised before the body of the constructor runs, which binds it. Connections taken from
    // it are the caller's to close.
    int _socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    std::string _place;
};

TEST_F(RequestsTest, AHostThatKeepsSilentIsGivenUp) {
    const Listener silent; // connections wait in its queue, and nobody ever takes them
    // The system itself completes the connection, but no TLS handshake is ever answered. No
    // patience is given, so the default has to end this.
    const Reply reply = Ask({.address = "https://" + silent.Place()});
    EXPECT_FALSE(reply);
    EXPECT_EQ(reply.status, 0);
}

TEST_F(RequestsTest, AnAnswerThatOnlyTricklesIsGivenUp) {
    const Listener listener;
    std::atomic<bool> isOver = false;
    std::thread trickle([&] {
        const int connection = listener.Accept();
        // Without a length the body lasts until the connection closes, so the client can't tell
        // from the head when it would be done.
        const std::string_view head = "HTTP/1.1 200 OK\r\n\r\n";
        ::send(connection, head.data(), head.size(), MSG_NOSIGNAL);
        // A byte every 20 ms is never a second of silence, yet only about 50 bytes per second, and
        // that has to be too little. The loop also ends when the client has hung up; MSG_NOSIGNAL
        // makes that an error instead of a signal that kills the program.
        while (!isOver && ::send(connection, "x", 1, MSG_NOSIGNAL) == 1)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        ::close(connection);
    });
    EXPECT_FALSE(Ask({.address = "http://" + listener.Place(), .patience = 1}));
    // Set before the join, which could otherwise wait for a loop that nothing stops.
    isOver = true;
    trickle.join();
}

TEST_F(RequestsTest, WhatStandsStillIsGivenUp) {
    // 20 MiB are more than the socket is expected to buffer, so the POST gets stuck while sending.
    // The DELETE has hardly anything to send and gets stuck waiting for the answer.
    const std::vector<FormPart> much = {
        {.name = "file", .fileName = "f", .content = std::string(20 << 20, 'x')}};
    for (const auto& [method, form] : {std::pair("DELETE", std::vector<FormPart>()), {"POST", much}}) {
        const Listener listener; // connections wait in its queue, which takes some of what is sent
        EXPECT_TRUE(
            Ask({.method = method, .address = "http://" + listener.Place(), .form = form, .patience = 1})
                .isBroken)
            << method;
    }
}

TEST_F(RequestsTest, WhatComesSlowlyMayTakeLongerThanItsPatience) {
    const Listener listener;
    std::thread slow([&] {
        const int connection = listener.Accept();
        const std::string_view head = "HTTP/1.1 200 OK\r\nContent-Length: 2500\r\n\r\n";
        ::send(connection, head.data(), head.size(), MSG_NOSIGNAL);
        // 25 pieces of 100 bytes make the promised 2500. With 100 ms after each they take about
        // 2.5 seconds, more than the patience of 1, but data keeps coming at some 1000 bytes per
        // second.
        for (int i = 0; i < 25; ++i) {
            ::send(connection, std::string(100, 'x').data(), 100, MSG_NOSIGNAL);
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
        ::close(connection);
    });
    EXPECT_EQ(Ask({.address = "http://" + listener.Place(), .patience = 1}).body.size(), 2500u);
    // A thread that is still joinable when destroyed ends the program, and this one also uses the
    // listener, so it has to finish first.
    slow.join();
}
