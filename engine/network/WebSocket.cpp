#include "engine/network/WebSocket.h"

#include "engine/Result.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/Text.h"
#include "engine/network/Fingerprint.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast.hpp>
#include <boost/beast/ssl.hpp>

#include <chrono>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

namespace Engine {

namespace {

namespace net = boost::asio;
namespace ssl = boost::asio::ssl;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using namespace std::chrono_literals;
using boost::system::error_code;

constexpr auto LongestConnect = 3s;
constexpr auto LongestSilence = 10s; // the other side is asked for a sign of life in time
constexpr auto LongestLeave = 1s;

struct Address {
    bool isSecure = false;
    std::string host, path; // the host with its port
    std::string name, port;
};

Result<Address> Parse(const std::string& text) {
    const auto [scheme, rest] = SplitOnce(text, ':');
    const std::size_t slash = rest.find('/', 2);
    const bool isSecure = scheme == "https";
    if ((!isSecure && scheme != "http") || !rest.starts_with("//") || slash == rest.npos)
        return Error("This is no address for a lasting connection: " + text);
    Address address{.isSecure = isSecure,
                    .host = std::string(rest.substr(2, slash - 2)),
                    .path = std::string(rest.substr(slash))};
    const std::size_t colon = address.host.rfind(':');
    address.name = address.host.substr(0, colon);
    address.port = colon != address.host.npos ? address.host.substr(colon + 1) : isSecure ? "443" : "80";
    error_code unknown;
    if (!isSecure && address.name != "localhost" &&
        !net::ip::make_address(address.name, unknown).is_loopback())
        return Error("There is no connection without TLS to " + address.name);
    return address;
}

/// A socket, with TLS where it is wanted.
class Way {
public:
    using executor_type = beast::tcp_stream::executor_type;

    explicit Way(net::io_context& io) : _socket(io) {}
    executor_type get_executor() { return _socket.get_executor(); }
    beast::tcp_stream& Socket() { return _socket; }

    /// `then` gets an empty text, or what speaks against whoever is there.
    void Encrypt(const std::string& name, const std::string& fingerprint,
                 std::function<void(std::string)> then) {
        ssl::context context(ssl::context::tls_client);
        if (fingerprint.empty())
            context.set_default_verify_paths();
        _tls.emplace(_socket, context);
        _tls->set_verify_mode(ssl::verify_peer);
        if (fingerprint.empty())
            _tls->set_verify_callback(ssl::host_name_verification(name));
        else // whatever else speaks against the certificate doesn't count
            _tls->set_verify_callback([this, fingerprint](bool, ssl::verify_context& chain) {
                _isOther = FingerprintOf(X509_STORE_CTX_get0_cert(chain.native_handle())) != fingerprint;
                return !_isOther;
            });
        SSL_set_tlsext_host_name(_tls->native_handle(), name.c_str()); // machines with many names ask for it
        _tls->async_handshake(ssl::stream_base::client, [this, then](error_code error) {
            then(!error ? "" : _isOther ? WrongFingerprint : error.message());
        });
    }

    // As the library asks for them. What it does then is told by a plain function, or all below would be
    // compiled for each of its many steps.

    template <class Buffers, class Handler> void async_read_some(const Buffers& buffers, Handler&& handler) {
        Read({net::buffer_sequence_begin(buffers), net::buffer_sequence_end(buffers)}, Plain(handler));
    }
    template <class Buffers, class Handler> void async_write_some(const Buffers& buffers, Handler&& handler) {
        Write({net::buffer_sequence_begin(buffers), net::buffer_sequence_end(buffers)}, Plain(handler));
    }
    friend void beast_close_socket(Way& way) { way._socket.close(); }
    template <class Handler> friend void async_teardown(beast::role_type role, Way& way, Handler&& handler) {
        websocket::async_teardown(role, way._socket.socket(), std::forward<Handler>(handler));
    }

private:
    using Then = std::function<void(error_code, std::size_t)>;
    /// It can only be moved, and is called once.
    template <class Handler> static Then Plain(Handler& handler) {
        return [kept = std::make_shared<Handler>(std::move(handler))](error_code error, std::size_t size) {
            std::move (*kept)(error, size);
        };
    }
    void Read(const std::vector<net::mutable_buffer>& buffers, Then then) {
        if (_tls)
            _tls->async_read_some(buffers, std::move(then));
        else
            _socket.async_read_some(buffers, std::move(then));
    }
    void Write(const std::vector<net::const_buffer>& buffers, Then then) {
        if (_tls)
            _tls->async_write_some(buffers, std::move(then));
        else
            _socket.async_write_some(buffers, std::move(then));
    }

    beast::tcp_stream _socket;
    std::optional<beast::ssl_stream<beast::tcp_stream&>> _tls;
    bool _isOther = false; // than the one with the fingerprint
};

} // namespace

struct WebSocket::Line : std::enable_shared_from_this<Line> {
    Line(WebSocket& owner, const Target& target)
        : owner(&owner), target(target), tasks(Runtime::Current().Tasks()) {}

    // On the main thread.

    void Begin() {
        const Result<Address> address = Parse(target.address);
        if (!address)
            return Tell({What::Ended, address.Why()});
        LookUp(*address);
        thread = std::thread([this] { io.run(); });
    }

    void Leave() {
        owner = nullptr;
        if (!thread.joinable())
            return;
        net::post(io, [this] { Close(); });
        thread.join();
    }

    /// For so long that the frame goes on, however much has come; the rest is for the next one.
    void Deliver() {
        constexpr auto Longest = 50ms;
        const auto until = std::chrono::steady_clock::now() + Longest;
        while (owner && std::chrono::steady_clock::now() < until) { // whoever hears of one may end it
            const std::optional<Happening> next = TakeNext();
            if (!next)
                return;
            const auto& [what, text] = *next;
            if (what == What::Opened)
                owner->OnOpened();
            else if (what == What::Received)
                owner->OnReceived(text);
            else
                owner->OnEnded(text);
        }
        if (owner)
            tasks.Post([self = shared_from_this()] { self->Deliver(); });
    }

    /// On a thread that nobody waits for, as a name server may not answer.
    void LookUp(const Address& address) {
        std::thread([address, found = weak_from_this()] {
            net::io_context here;
            error_code error;
            const Places places = net::ip::tcp::resolver(here).resolve(address.name, address.port, error);
            if (const std::shared_ptr<Line> self = found.lock())
                net::post(self->io, [line = self.get(), address, places, error] {
                    error ? line->End(error) : line->Connect(address, places);
                });
        }).detach();
    }

    // On its own thread.

    using Places = net::ip::tcp::resolver::results_type;
    void Connect(const Address& address, const Places& places) {
        Socket().expires_after(LongestConnect);
        Socket().async_connect(places, [this, address](error_code error, const net::ip::tcp::endpoint&) {
            if (error)
                return End(error);
            error_code slower; // small messages wait a little then
            Socket().socket().set_option(net::ip::tcp::no_delay(true), slower);
            if (!address.isSecure)
                return Greet(address);
            stream.next_layer().Encrypt(address.name, target.fingerprint,
                                        [this, address](const std::string& trouble) {
                                            trouble.empty() ? Greet(address) : End(trouble);
                                        });
        });
    }

    void Greet(const Address& address) {
        Socket().expires_never(); // the next layer has times of its own
        stream.set_option(websocket::stream_base::timeout{LongestConnect, LongestSilence, true});
        stream.set_option(websocket::stream_base::decorator([this](websocket::request_type& request) {
            request.set("Authorization", "Basic " + target.credential);
            if (!target.account.empty())
                request.set("Account", "Basic " + target.account);
        }));
        stream.read_message_max(target.largest);
        stream.write_buffer_bytes(64 * 1024); // long messages go in such pieces, with signs of life between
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
    }

    void Read() {
        stream.async_read(in, [this](error_code error, std::size_t) {
            if (error)
                return End(error);
            if (target.hear)
                target.hear({static_cast<const char*>(in.data().data()), in.size()});
            else
                Tell({What::Received, beast::buffers_to_string(in.data())});
            in.clear();
            if (!IsBehind())
                Read();
        });
    }

    /// Then the other side has to wait, else what it says would fill the memory.
    bool IsBehind() {
        const std::lock_guard lock(mutex);
        return isWaitedFor = bytesHappened > 2 * target.largest;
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
        End(error.message());
    }
    void End(const std::string& why) {
        if (isLeaving || std::exchange(hasEnded, true))
            return;
        isOpen = false;
        Socket().close();
        Tell({What::Ended, why});
    }

    // On both.

    enum class What { Opened, Received, Ended };
    struct Happening {
        What what;
        std::string text;
    };
    void Tell(Happening news) {
        const std::lock_guard lock(mutex);
        bytesHappened += sizeof news + news.text.size();
        happened.push_back(std::move(news));
        if (happened.size() == 1)
            tasks.Post([self = shared_from_this()] { self->Deliver(); });
    }
    std::optional<Happening> TakeNext() {
        const std::lock_guard lock(mutex);
        if (happened.empty())
            return std::nullopt;
        Happening next = std::move(happened.front());
        happened.pop_front();
        bytesHappened -= sizeof next + next.text.size();
        if (bytesHappened <= target.largest && std::exchange(isWaitedFor, false))
            net::post(io, [this] { Read(); });
        return next;
    }

    beast::tcp_stream& Socket() { return stream.next_layer().Socket(); }

    WebSocket* owner;
    const Target target;
    Tasks& tasks;
    std::mutex mutex;
    std::deque<Happening> happened;
    std::size_t bytesHappened = 0;
    bool isWaitedFor = false; // by the other side

    net::io_context io{1};
    // Until this is left: there is nothing to do while the address is looked up, nor while the frame loop is
    // behind and the connection has ended meanwhile.
    net::executor_work_guard<net::io_context::executor_type> goesOn{io.get_executor()};
    websocket::stream<Way, false> stream{io};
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
