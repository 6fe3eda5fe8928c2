#include "engine/network/WebSocket.h"

#include "engine/Result.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/Text.h"

#include <boost/asio.hpp>
#include <boost/beast.hpp>

#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace Engine {

namespace {

namespace net = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using namespace std::chrono_literals;
using boost::system::error_code;

constexpr auto LongestConnect = 3s;
constexpr auto LongestSilence = 10s; // the other side is asked for a sign of life in time
constexpr auto LongestLeave = 1s;

struct Address {
    std::string host, path; // the host with its port
    net::ip::tcp::endpoint place;
};

Result<Address> Parse(const std::string& text) {
    const auto [scheme, rest] = SplitOnce(text, ':');
    const std::size_t slash = rest.find('/', 2);
    if (scheme != "http" || !rest.starts_with("//") || slash == rest.npos)
        return Error("This is no address for a lasting connection: " + text);
    Address address{.host = std::string(rest.substr(2, slash - 2)), .path = std::string(rest.substr(slash))};
    const std::size_t colon = address.host.rfind(':');
    const std::string name = address.host.substr(0, colon);
    const int port = colon == name.npos ? 80 : ParseInt(address.host.substr(colon + 1)).value_or(0);
    error_code unknown;
    const auto machine = net::ip::make_address(name == "localhost" ? "127.0.0.1" : name, unknown);
    if (unknown || !machine.is_loopback())
        return Error("There is no connection without TLS to " + name);
    address.place = {machine, std::uint16_t(port)};
    return address;
}

} // namespace

struct WebSocket::Line : std::enable_shared_from_this<Line> {
    Line(WebSocket& owner, const Target& target)
        : owner(&owner), target(target), tasks(Runtime::Current().Tasks()) {}

    // On the main thread.

    void Begin() {
        const Result<Address> address = Parse(target.address);
        if (!address)
            return Tell({What::Ended, address.Why()});
        net::post(io, [this, address = *address] { Connect(address); });
        thread = std::thread([this] { io.run(); });
    }

    void Leave() {
        owner = nullptr;
        if (!thread.joinable())
            return;
        net::post(io, [this] { Close(); });
        thread.join();
    }

    void Deliver() {
        std::vector<Happening> news;
        {
            const std::lock_guard lock(mutex);
            news.swap(happened);
        }
        for (const auto& [what, text] : news) {
            if (!owner) // whoever hears of one may end it
                return;
            if (what == What::Opened)
                owner->OnOpened();
            else if (what == What::Received)
                owner->OnReceived(text);
            else
                owner->OnEnded(text);
        }
    }

    // On its own thread.

    void Connect(const Address& address) {
        Socket().expires_after(LongestConnect);
        Socket().async_connect(address.place, [this, address](error_code error) {
            if (error)
                return End(error);
            Socket().expires_never(); // the next layer has times of its own
            Socket().socket().set_option(net::ip::tcp::no_delay(true));
            stream.set_option(websocket::stream_base::timeout{LongestConnect, LongestSilence, true});
            stream.set_option(websocket::stream_base::decorator([this](websocket::request_type& request) {
                request.set("Authorization", "Basic " + target.credential);
            }));
            stream.read_message_max(target.largest);
            stream.write_buffer_bytes(64 *
                                      1024); // long messages go in such pieces, with signs of life between
            stream.binary(true);
            stream.async_handshake(address.host, address.path, [this](error_code failure) {
                if (failure)
                    return End(failure);
                isOpen = true;
                Tell({What::Opened, {}});
                Read();
                if (!out.empty())
                    Write();
            });
        });
    }

    void Read() {
        stream.async_read(in, [this](error_code error, std::size_t) {
            if (error)
                return End(error);
            Tell({What::Received, beast::buffers_to_string(in.data())});
            in.clear();
            Read();
        });
    }

    void Send(std::string message) {
        out.push_back(std::move(message));
        if (isOpen && out.size() == 1)
            Write();
    }

    void Write() {
        stream.async_write(net::buffer(out.front()), [this](error_code error, std::size_t) {
            if (error)
                return End(error);
            out.pop_front();
            if (!out.empty())
                Write();
            else if (isLeaving)
                SayGoodbye();
        });
    }

    void Close() {
        if (!isOpen)
            return io.stop();
        isLeaving = true;
        timer.expires_after(LongestLeave);
        timer.async_wait([this](error_code) { io.stop(); });
        if (out.empty())
            SayGoodbye();
    }

    /// Else the system may throw away what the other side hasn't read yet.
    void SayGoodbye() {
        stream.async_close(websocket::close_code::normal, [this](error_code) { io.stop(); });
    }

    void End(error_code error) {
        if (isLeaving && error != net::error::operation_aborted) // which the goodbye itself brings
            io.stop();
        if (isLeaving || std::exchange(hasEnded, true))
            return;
        isOpen = false;
        Socket().close();
        Tell({What::Ended, error.message()});
    }

    // On both.

    enum class What { Opened, Received, Ended };
    struct Happening {
        What what;
        std::string text;
    };
    void Tell(Happening news) {
        const std::lock_guard lock(mutex);
        happened.push_back(std::move(news));
        if (happened.size() == 1)
            tasks.Post([self = shared_from_this()] { self->Deliver(); });
    }

    beast::tcp_stream& Socket() { return beast::get_lowest_layer(stream); }

    WebSocket* owner;
    const Target target;
    Tasks& tasks;
    std::mutex mutex;
    std::vector<Happening> happened;

    net::io_context io{1};
    websocket::stream<beast::tcp_stream> stream{io};
    net::steady_timer timer{io};
    beast::flat_buffer in;
    std::deque<std::string> out; // the first is on its way, once it is open
    bool isOpen = false, isLeaving = false, hasEnded = false;
    std::thread thread;
};

WebSocket::WebSocket(const Target& target) : _line(std::make_shared<Line>(*this, target)) { _line->Begin(); }
WebSocket::~WebSocket() { _line->Leave(); }

void WebSocket::Send(std::string message) {
    net::post(_line->io, [line = _line.get(), message = std::move(message)]() mutable {
        line->Send(std::move(message));
    });
}

} // namespace Engine
