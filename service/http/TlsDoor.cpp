/*
 * Carries bytes between TLS connections outside and local socket pairs inside, on four threads
 * that share one `io_context`. `Add` takes an accepted socket: after the handshake a pair is made,
 * one end goes to `serve` and the other stays with the `Passage`. `PassOn` goes the other way,
 * from a given local socket to a server known by its fingerprint. The sockets, resolver and timer
 * of a passage share one strand, so its handlers don't overlap and its fields need no lock.
 */
#include "service/http/TlsDoor.h"

#include "engine/Log.h"
#include "engine/network/Fingerprint.h"
#include "service/http/ThisMachine.h"

#include <boost/asio.hpp>
#include <boost/asio/ssl.hpp>

#include <array>
#include <deque>
#include <thread>
#include <utility>

#include <netinet/tcp.h>

namespace Service {

namespace {

namespace net = boost::asio;
namespace ssl = net::ssl;
using namespace std::chrono_literals;
using boost::system::error_code;
using Outside = ssl::stream<net::ip::tcp::socket>;
using Inside = net::local::stream_protocol::socket;

constexpr auto LongestHandshake = 10s;
constexpr auto LongestSilence = 30s; // of who doesn't take what is sent
constexpr auto LongestLeave = 3s;    // somewhat more than the inside waits
constexpr std::size_t ManyBegun = 400, MostBegun = 4000;
constexpr auto QuickHandshake = 1s; // a whole school may connect within a moment
using Piece = std::array<char, 32 * 1024>;

/// One connection. It owns itself, by what it waits for.
class Passage : public std::enable_shared_from_this<Passage> {
public:
    Passage(net::ip::tcp::socket socket, ssl::context& context)
        : _outside(std::move(socket), context), _inside(_outside.get_executor()),
          _timer(_outside.get_executor()) {}

    void Begin(const TlsDoor::Serving& serve) {
        auto& socket = _outside.lowest_layer();
        error_code ignored; // it would only be slower
        socket.set_option(net::ip::tcp::no_delay(true), ignored);
        const unsigned int silence = std::chrono::milliseconds(LongestSilence).count();
        ::setsockopt(socket.native_handle(), IPPROTO_TCP, TCP_USER_TIMEOUT, &silence, sizeof silence);
        EndAfter(LongestHandshake);
        // `self` keeps the passage alive while it waits. After a failed handshake nothing holds it
        // any longer, and its sockets close as it is destroyed. `serve` is only referred to: it
        // belongs to `Passages`, where it is declared before `io` and so outlives the handlers.
        _outside.async_handshake(ssl::stream_base::server,
                                 [self = shared_from_this(), &serve](error_code error) {
                                     self->_timer.cancel();
                                     if (!error)
                                         self->Open(serve);
                                 });
    }

    /// The other way round.
    void Reach(const OtherServer& server, int inside, std::string received) {
        _inside.assign(net::local::stream_protocol(), inside);
        _received = std::move(received);
        EndAfter(LongestHandshake);
        // The certificate that the server itself shows decides, whatever the usual check says of
        // its chain. One that no authority has signed passes if its fingerprint fits; a well
        // signed one with another fingerprint doesn't.
        _outside.set_verify_callback([fingerprint = server.fingerprint](bool, ssl::verify_context& chain) {
            return Engine::FingerprintOf(X509_STORE_CTX_get0_cert(chain.native_handle())) == fingerprint;
        });
        // The steps stand here from last to first, since each is handed to the one before:
        // resolve, connect, `encrypt`, `greet`, `begin`. One timer spans them, so they have 10
        // seconds together, not each.
        const auto begin = [self = shared_from_this()](error_code error, std::size_t) {
            self->_timer.cancel();
            if (error)
                return self->Close();
            self->CarryBothWays();
        };
        const auto greet = [self = shared_from_this(), begin](error_code error) {
            if (error)
                return self->Close();
            // The buffer only points to `_received`, which is a member so that it lasts until the
            // write is done. It has to go out before anything is carried, or later bytes would
            // overtake it.
            net::async_write(self->_outside, net::buffer(self->_received), begin);
        };
        const auto encrypt = [self = shared_from_this(), greet](error_code error, const auto&) {
            if (error)
                return self->Close();
            self->_outside.async_handshake(ssl::stream_base::client, greet);
        };
        _resolver.async_resolve(server.host, server.port,
                                [self = shared_from_this(), encrypt](error_code error, const auto& places) {
                                    if (error)
                                        return self->Close();
                                    net::async_connect(self->_outside.lowest_layer(), places, encrypt);
                                });
    }

    /// Who hasn't said what he wants makes room for others.
    void GiveUpHandshake() {
        // Posted, since `Add` calls it from outside the strand. The inside opens only in `Open`,
        // after the handshake, so a passage that has come that far is left alone.
        net::post(_outside.get_executor(), [self = shared_from_this()] {
            if (!self->_inside.is_open())
                self->Close();
        });
    }

private:
    void Open(const TlsDoor::Serving& serve) {
        Inside other(_outside.get_executor());
        error_code error;
        net::local::connect_pair(_inside, other, error);
        // `release` gives up the descriptor without closing it, so it belongs to whoever is served
        // from then on.
        const int socket = error ? -1 : other.release(error);
        if (error)
            return Close();
        const auto asker = _outside.lowest_layer().remote_endpoint(error);
        serve(socket, error ? "" : asker.address().to_string());
        CarryBothWays();
    }

    void CarryBothWays() {
        Carry(_outside, _inside, _in);
        Carry(_inside, _outside, _out);
    }

    // The next piece is read only when the last one is written whole. So a slow receiver holds
    // back the sender, and a passage buffers no more than 32 KiB in each direction here.
    template <class From, class To> void Carry(From& from, To& to, Piece& piece) {
        const auto goOn = [self = shared_from_this(), &from, &to, &piece](error_code error, std::size_t) {
            error ? self->EndTowards(to) : self->Carry(from, to, piece);
        };
        from.async_read_some(net::buffer(piece), [=, &to, &piece](error_code error, std::size_t size) {
            if (error)
                return goOn(error, 0);
            net::async_write(to, net::buffer(piece, size), goOn);
        });
    }

    /// What came before is still on its way, and so may be an answer.
    template <class To> void EndTowards(To& to) {
        error_code ignored; // it has ended already
        to.lowest_layer().shutdown(net::socket_base::shutdown_send, ignored);
        // The first direction to end leaves the other 3 seconds to finish; when that ends too, all
        // is closed at once. Without the limit, a side that never ends would hold the passage for
        // ever.
        if (std::exchange(_hasEnded, true))
            Close();
        else
            EndAfter(LongestLeave);
    }

    // A new time cancels the wait before it, whose handler then gets an error and closes nothing.
    // So only the last time set counts.
    void EndAfter(std::chrono::seconds time) {
        _timer.expires_after(time);
        _timer.async_wait([self = shared_from_this()](error_code error) {
            if (!error)
                self->Close();
        });
    }

    void Close() {
        error_code ignored; // nothing more can go wrong
        _outside.lowest_layer().close(ignored);
        _inside.close(ignored);
        _timer.cancel();
    }

    Outside _outside;
    Inside _inside;
    net::steady_timer _timer;
    net::ip::tcp::resolver _resolver{_outside.get_executor()};
    std::string _received;
    Piece _in, _out;
    bool _hasEnded = false; // in one direction
};

} // namespace

struct TlsDoor::Passages {
    Passages(const Certificate& certificate, Serving serving) : serve(std::move(serving)) {
        AllowSockets(32 * 1024); // each connection takes three
        context.set_options(ssl::context::no_tlsv1 | ssl::context::no_tlsv1_1);
        context.use_certificate_chain_file(certificate.File());
        context.use_private_key_file(certificate.Key(), ssl::context::pem);
        toOthers.set_verify_mode(ssl::verify_peer);
        // Started last, when the contexts are ready. The calls above throw for a certificate or
        // key they can't use, and then no thread is running yet that would have to be joined.
        for (std::thread& thread : threads)
            thread = std::thread([this] { Work(); });
    }
    ~Passages() {
        io.stop();
        for (std::thread& thread : threads)
            thread.join();
    }

    void Work() {
        // An exception in a handler comes out of `run`, which may simply be called again; without
        // the loop, each one would cost a thread. `stays` keeps `run` from returning while there
        // are no connections.
        while (!io.stopped()) {
            try {
                io.run();
            } catch (...) {
                Engine::Log::Exception("What takes connections with TLS goes on after a failure");
            }
        }
    }

    void Add(int socket) {
        net::ip::tcp::socket taken(net::make_strand(io));
        taken.assign(net::ip::tcp::v4(), socket);
        const auto passage = std::make_shared<Passage>(std::move(taken), context);
        const auto now = std::chrono::steady_clock::now();
        begun.push_back({passage, now});
        // The oldest stand in front. With 401 in the queue, the first gives way if it came more
        // than a second ago; if all came within that second, nobody does until there are 4001.
        // Passages past their handshake still count, but `GiveUpHandshake` spares them.
        while (begun.size() > MostBegun ||
               (begun.size() > ManyBegun && now - begun.front().since > QuickHandshake)) {
            if (const std::shared_ptr<Passage> first = begun.front().passage.lock())
                first->GiveUpHandshake();
            begun.pop_front();
        }
        passage->Begin(serve);
    }

    const Serving serve;
    ssl::context context{ssl::context::tls_server}, toOthers{ssl::context::tls_client};
    net::io_context io; // the passages go with it
    net::executor_work_guard<net::io_context::executor_type> stays{io.get_executor()};
    struct Begun {
        std::weak_ptr<Passage> passage;
        std::chrono::steady_clock::time_point since;
    };
    std::deque<Begun> begun;
    std::array<std::thread, 4> threads;
};

TlsDoor::TlsDoor(const Certificate& certificate, Serving serve)
    : _passages(std::make_unique<Passages>(certificate, std::move(serve))) {}
TlsDoor::~TlsDoor() = default;

void TlsDoor::Add(int socket) { _passages->Add(socket); }

void TlsDoor::PassOn(int socket, std::string received, const OtherServer& to) {
    net::ip::tcp::socket outside(net::make_strand(_passages->io));
    const auto passage = std::make_shared<Passage>(std::move(outside), _passages->toOthers);
    passage->Reach(to, socket, std::move(received));
}

} // namespace Service
