/*
 * Finds out whether a key is known by using it: a question to enter the other server's rooms goes
 * out with one end of a local socket pair, and the start of the answer is read from the other end.
 * A yes is kept for ten minutes; a no isn't, so the next question is passed on again. `_known` has
 * no lock, so `Judge` belongs on the thread that runs `_io`.
 */
#include "service/rooms/AccountsElsewhere.h"

#include "engine/files/Cipher.h"

#include <boost/asio.hpp>

#include <array>
#include <memory>
#include <string_view>
#include <utility>

namespace Service {

namespace {

namespace net = boost::asio;
using namespace std::chrono_literals;
using boost::system::error_code;

constexpr auto LongestQuestion = 5s;
constexpr auto Remembered = 10min;
constexpr std::string_view Welcome = "HTTP/1.1 101"; // to its own rooms, which are left at once

struct Question {
    explicit Question(net::io_context& io) : socket(io), timer(io) {}
    net::local::stream_protocol::socket socket;
    net::steady_timer timer;
    std::array<char, Welcome.size()> answer{};
};

std::string AskToEnter(const std::string& authorization) {
    return "GET /rooms HTTP/1.1\r\nHost: localhost\r\nAuthorization: " + authorization +
           "\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n"
           "Sec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\n\r\n";
}

} // namespace

void AccountsElsewhere::Judge(const std::string& authorization, std::function<void(bool isKnown)> then) {
    if (!_access.WayToAccounts() || authorization.empty())
        return then(false);
    // Finding it here doesn't prolong it: ten minutes after its last yes, the other server has to
    // be asked again.
    const auto known = _known.find(Engine::Sha256(authorization));
    if (known != _known.end() && Clock::now() < known->second)
        return then(true);

    const auto question = std::make_shared<Question>(_io);
    net::local::stream_protocol::socket other(_io);
    error_code error;
    net::local::connect_pair(question->socket, other, error);
    const int socket = error ? -1 : other.release(error);
    if (error)
        return then(false);
    _access.WayToAccounts()(socket, AskToEnter(authorization));
    question->timer.expires_after(LongestQuestion);
    // Closing the socket makes the read below fail, so a late answer becomes a no there, and
    // `then` is called from one place only.
    question->timer.async_wait([question](error_code cancelled) {
        error_code ignored; // whoever reads notices it
        if (!cancelled)
            question->socket.close(ignored);
    });
    // Reads exactly 12 characters: `HTTP/1.1 101` is a yes, `HTTP/1.1 401` a no, and so is a
    // connection that ends before the twelfth. The handler uses `this`, which therefore must
    // outlive it.
    net::async_read(question->socket, net::buffer(question->answer),
                    [this, question, authorization, then = std::move(then)](error_code failure, std::size_t) {
                        question->timer.cancel();
                        const bool isKnown = !failure && std::string_view(question->answer.data(),
                                                                          question->answer.size()) == Welcome;
                        if (isKnown)
                            Remember(authorization);
                        then(isKnown);
                    });
}

void AccountsElsewhere::Remember(const std::string& authorization) {
    const Clock::time_point now = Clock::now();
    // Otherwise the map would grow with every key that was ever known.
    std::erase_if(_known, [now](const auto& known) { return known.second < now; });
    _known.insert_or_assign(Engine::Sha256(authorization), now + Remembered);
}

} // namespace Service
