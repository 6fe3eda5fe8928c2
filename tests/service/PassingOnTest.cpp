/*
 * Runs three HTTPS servers in one process and checks that one which has no route for a question
 * hands it to another and returns that one's answer. The first server holds the routes that do
 * work; the second is given the first's address and fingerprint, the third the same address with a
 * wrong fingerprint. Passing on is set up, the fingerprints are trusted and the serving threads
 * started before the first question goes out.
 */
#include "engine/network/Requests.h"
#include "service/http/Server.h"
#include "tests/ServiceTest.h"

using namespace Engine;
using Service::Answer, Service::Question, Service::Asker;

namespace {

struct Machine {
    Machine(const std::filesystem::path& folder, const std::string& name)
        : certificate(*Service::Certificate::MakeOwn(folder / name, {"localhost"})),
          server(router, "a:b", folder / name / "incoming", nullptr),
          port(server.OpenForOthers(0, certificate)) {
        router.Add("GET", "/name", Asker::Anybody, [name](const Question&) { return Answer{name}; });
    }
    // Serve has to return before its thread can be joined, so Stop comes first. The thread must
    // have been started by then, as joining an empty one throws.
    ~Machine() {
        server.Stop();
        thread.join();
    }
    // The credential stands before the host and has to bring its own "@".
    std::string Address(const std::string& credential = "") const {
        return "https://" + credential + "127.0.0.1:" + std::to_string(port);
    }

    // Members are built in this order: opening the port needs the server and the certificate, and
    // the server needs the router.
    Service::Certificate certificate;
    Service::Router router;
    Service::Server server;
    int port;
    std::thread thread;
};

/// For any file.
struct Boundless : Service::Space {
    // No answer means no objection, whatever the size.
    std::optional<Answer> Take(std::uint64_t) override { return std::nullopt; }
};

} // namespace

TEST_F(ServiceTest, WhatAServerDoesNotKnowAnotherOneAnswers) {
    Machine first(Folder(), "first"), second(Folder(), "second"), misled(Folder(), "misled");
    first.router.Add("GET", "/size/*", Asker::Application, [](const Question& question) {
        // The part that "*" matched is names[0], so "/size/5000000" gives five million letters.
        return Answer{std::string(std::stoul(question.names[0]), 'x')};
    });
    first.router.Add(
        "POST", "/length", Asker::Application,
        [](const Question& question) {
            return Answer{std::to_string(std::filesystem::file_size(question.files.at("file")))};
        },
        {}, [](const Question&) { return std::make_unique<Boundless>(); });
    const std::string address = first.Address("a:b@") + "#";
    second.server.PassOnTo(*Service::OtherServer::Parse(address + first.certificate.Fingerprint()));
    misled.server.PassOnTo(*Service::OtherServer::Parse(address + second.certificate.Fingerprint()));
    for (Machine* machine : {&first, &second, &misled}) {
        runtime->Requests().Trust(machine->Address(), machine->certificate.Fingerprint());
        machine->thread = std::thread([machine] { machine->server.Serve(); });
    }

    const auto ask = [&](Request request) {
        request.headers.emplace_back("Authorization", "Basic YTpi");
        const auto pending = runtime->Requests().Send(std::move(request));
        EXPECT_TRUE(WaitUntil([&] { return pending->ended.HasHappened(); }));
        return pending->reply;
    };
    const std::vector<FormPart> much = {
        {.name = "file", .fileName = "f", .content = std::string(900'000, 'm')}};
    EXPECT_EQ(ask({.address = second.Address() + "/name"}).body, "second");
    EXPECT_EQ(ask({.address = second.Address() + "/size/5000000"}).body.size(), 5'000'000u);
    EXPECT_EQ(ask({.method = "POST", .address = second.Address() + "/length", .form = much}).body, "900000");
    EXPECT_EQ(ask({.address = second.Address() + "/nothing"}).status, 404);
    EXPECT_TRUE(ask({.address = misled.Address() + "/size/1"}).isBroken); // as somebody else answers there
}
