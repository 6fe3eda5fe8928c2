/*
 * Takes over accepted sockets, lets their owners in as WebSocket clients and carries messages
 * between them and the rooms. Sessions, rooms, crowd and memory are used on the one thread of
 * Connections, so they are shared without locks; looking up accounts happens on another thread and
 * comes back by a post. A Session goes from Begin through Judge to Accept, then reads one message,
 * hands it to the rooms and reads the next when they call Listen. What goes out waits in the Line,
 * which writes it as the socket takes it. End closes a session at once, but tells the rooms later.
 */
#include "service/rooms/RoomServer.h"

#include "engine/LetterCase.h"
#include "engine/Log.h"
#include "multiuser/wire/ActionFrame.h"
#include "multiuser/wire/VoiceFrame.h"
#include "service/http/ThisMachine.h"
#include "service/rooms/AccountsElsewhere.h"
#include "service/rooms/Crowd.h"
#include "service/rooms/Rooms.h"
#include "service/rooms/Waiting.h"

#include <boost/asio.hpp>
#include <boost/beast.hpp>

#include <algorithm>
#include <array>
#include <atomic>
#include <future>
#include <optional>
#include <thread>

namespace Service {

namespace {

namespace net = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
using namespace std::chrono_literals;
using boost::system::error_code;

constexpr auto LongestHandshake = 5s;
constexpr auto LongestJudging = 1s;  // of who may enter in any case
constexpr auto LongestSilence = 10s; // it is asked for a sign of life in time
constexpr auto BetweenUpdates = 250ms;
constexpr std::uint32_t LongestHead = 16 * 1024;

constexpr std::size_t MostBetween = 64 * 1024; // of signs of life that wait for a client

/// What a client says takes of a time that may run ahead of the clock by so much. So it can say much at once,
/// but not for long.
constexpr auto LongestAhead = 5s;
// With LongestAhead that is about 50 at once, or ten a second for long.
constexpr auto TimeOfSign = 100ms; // of life; whoever gives more is dropped
constexpr std::size_t BytesAMillisecond = 5000;

/// Pages can't choose the head of their question, but they may name protocols.
constexpr const char* Protocol = "vitrane";
constexpr std::string_view CredentialOfPage = "vitrane, credential.";

Asking AskingOf(const http::request<http::empty_body>& request) {
    Asking asking = Asking::Of([&](const char* name) { return std::string(request[name]); });
    const std::string protocols(request[http::field::sec_websocket_protocol]);
    // The credential is part of the second protocol that a page names. A real Authorization head
    // goes before it.
    if (asking.authorization.empty() && protocols.starts_with(CredentialOfPage)) {
        std::string credential = protocols.substr(CredentialOfPage.size());
        std::ranges::replace(credential, '-', '+'); // as Base64 is written where it mustn't have these
        std::ranges::replace(credential, '_', '/');
        // Base64 is read in groups of four: 22 characters get two `=`, 24 get none.
        credential.append((4 - credential.size() % 4) % 4, '=');
        asking.authorization = "Basic " + credential;
    }
    return asking;
}

/// A socket that sends messages itself, past the library, which would take twice as long for each. The
/// library reads, and what it has to say in between finds its place.
class Line {
public:
    using executor_type = net::ip::tcp::socket::executor_type;

    Line(net::ip::tcp::socket socket, Memory& memory) : _socket(std::move(socket)), _messages(memory) {
        error_code ignored; // it would only be slower
        _socket.set_option(net::ip::tcp::no_delay(true), ignored);
        // So `write_some` returns would_block instead of holding up the thread that serves
        // everybody.
        _socket.non_blocking(true, ignored);
    }
    executor_type get_executor() { return _socket.get_executor(); }

    /// What the rooms have for the client; `Write` follows.
    Waiting& Messages() { return _messages; }
    const Waiting& Messages() const { return _messages; }
    /// As much as the socket takes.
    void Write() {
        // Goes on until nothing waits or the socket is full. While it is full, further calls
        // return at once, so no second wait is started.
        while (!_isFull && Prepare()) {
            error_code error;
            const std::size_t sent =
                _body.empty() ? _socket.write_some(net::buffer(_head), error) // which the system does quicker
                              : _socket.write_some(std::array{net::buffer(_head), net::buffer(_body)}, error);
            if (error == net::error::would_block) {
                _isFull = true;
                // The wait may end after the Line has gone. The weak pointer tells so without
                // touching `this`.
                const auto goOn = [this, life = std::weak_ptr(_life)](error_code failure) {
                    if (failure || life.expired())
                        return;
                    _isFull = false;
                    Write();
                };
                _socket.async_wait(net::ip::tcp::socket::wait_write, goOn);
            } else if (error) {
                return; // whoever reads notices it
            }
            // The system may take only a part: when 30000 bytes go of a head of 10 and a body of
            // 65536, the head is used up and 29990 bytes leave the body. The next round goes on
            // from there.
            const std::size_t ofHead = std::min(sent, _head.size());
            _head.remove_prefix(ofHead);
            _body.remove_prefix(sent - ofHead);
        }
    }
    // A pending read or wait ends with an error, by which the session learns of it.
    void Close() {
        error_code ignored; // nothing more can go wrong
        _socket.shutdown(net::ip::tcp::socket::shutdown_both, ignored);
        _socket.close(ignored);
        _messages.Forget();
        _head = _body = {};
    }

    // As the library asks for them.

    template <class Buffers, class Handler> auto async_read_some(const Buffers& buffers, Handler&& handler) {
        return _socket.async_read_some(buffers, std::forward<Handler>(handler));
    }
    template <class Buffers, class Handler> auto async_write_some(const Buffers& buffers, Handler&& handler) {
        // The library's bytes are put aside and reported as sent; Prepare takes them before the
        // next piece. The handler is posted, since it must not run inside the call that starts the
        // operation.
        const auto begin = [this](auto then, const std::string& bytes) {
            _between += bytes;
            Write();
            if (_between.size() > MostBetween) // of answers that nobody reads
                Close();
            net::post(get_executor(), beast::bind_front_handler(std::move(then), error_code(), bytes.size()));
        };
        return net::async_initiate<Handler, void(error_code, std::size_t)>(begin, handler,
                                                                           beast::buffers_to_string(buffers));
    }
    // The library closes through this and the next one. Neither waits for a farewell from the
    // other side.
    friend void beast_close_socket(Line& line) { line.Close(); }
    template <class Handler> friend void async_teardown(beast::role_type, Line& line, Handler&& handler) {
        line.Close();
        net::post(line.get_executor(),
                  beast::bind_front_handler(std::forward<Handler>(handler), error_code()));
    }

private:
    /// False when there is nothing to send. Long messages go in pieces, with signs of life between them.
    bool Prepare() {
        constexpr std::size_t LongestPiece = 64 * 1024, Short = 1024;
        // What has been begun is finished first, since other bytes amid a frame would break it.
        if (!_head.empty() || !_body.empty())
            return true;
        if (!_between.empty()) {
            _headBytes = std::exchange(_between, {});
            _head = _headBytes;
            return true;
        }
        const std::optional<Waiting::Piece> piece = _messages.TakePiece(LongestPiece);
        if (!piece)
            return false;
        _body = piece->bytes;
        // The length is needed before a short body moves into the head, where it saves the second
        // buffer.
        _headBytes = HeadOf(_body.size(), piece->isFirst, piece->isLast);
        if (_body.size() <= Short)
            _headBytes += std::exchange(_body, {});
        _head = _headBytes;
        return true;
    }

    // The head of a WebSocket frame, unmasked as a server's are. Of a message in pieces, the first
    // has the type 2 for binary and the others 0, and the last has the highest bit set. A length
    // up to 125 stands in the second byte. A length of 300 gives 126, then 1 and 44. A full piece
    // of 65536 is just too long for two bytes, so it gives 127 and then eight bytes.
    static std::string HeadOf(std::size_t size, bool isFirst, bool isLast) {
        constexpr std::size_t Short = 125, Medium = 0xFFFF;
        std::string head{char((isLast ? 0x80 : 0) | (isFirst ? 2 : 0))};
        head += char(size <= Short ? size : size <= Medium ? 126 : 127);
        for (int shift = size <= Short ? -8 : size <= Medium ? 8 : 56; shift >= 0; shift -= 8)
            head += char(size >> shift);
        return head;
    }

    net::ip::tcp::socket _socket;
    Waiting _messages;
    std::string _between; // whole frames of the library
    // Owns what `_head` looks at, so it may change only when `_head` is used up.
    std::string _headBytes;
    std::string_view _head, _body; // of the piece that is on its way, what is left
    bool _isFull = false;
    std::shared_ptr<char> _life = std::make_shared<char>(); // ends with this
};

/// A program's connection. It owns itself, by what it waits for.
class Session final : public Client, private Holder {
public:
    Session(net::ip::tcp::socket socket, std::string address, Rooms& rooms, const Access& access,
            net::thread_pool& judges, AccountsElsewhere& elsewhere, Crowd& crowd, Memory& memory,
            std::atomic<std::size_t>& count)
        : _stream(std::move(socket), memory), _address(std::move(address)), _rooms(rooms), _access(access),
          _judges(judges), _elsewhere(elsewhere), _crowd(crowd), _memory(memory),
          _timer(_stream.get_executor()), _count(count) {
        ++_count;
        _memory.Add(*this);
        _crowd.Add(*this, _address);
    }
    ~Session() override {
        _crowd.Remove(*this);
        _memory.Remove(*this);
        // Bytes of a message that never became whole. After End this is 0.
        _memory.Free(_come);
        --_count;
    }

    // Calls Self, so a shared pointer has to exist already and the constructor can't do this. What
    // was received before goes into the buffer first, where the parser finds it. When the time
    // runs out, End closes the socket and the read fails.
    void Begin(std::string_view received) {
        net::buffer_copy(_in.prepare(received.size()), net::buffer(received));
        _in.commit(received.size());
        _question.header_limit(LongestHead);
        _timer.expires_after(LongestHandshake);
        _timer.async_wait([self = Self()](error_code error) {
            if (!error)
                self->End();
        });
        http::async_read_header(_stream.next_layer(), _in, _question,
                                [self = Self()](error_code error, std::size_t) {
                                    self->_timer.cancel();
                                    if (!error)
                                        self->Judge();
                                });
    }

    void Send(Message message, const std::string& from, const std::string& about) override {
        if (_hasEnded)
            return;
        Waiting& messages = _stream.next_layer().Messages();
        messages.Add(std::move(message), from, about);
        // Written before it is judged, so that only what the socket doesn't take counts as too
        // much.
        _stream.next_layer().Write();
        if (messages.IsTooMuch())
            End();
        _memory.MakeRoom();
    }
    std::string TakeOutWhoFills() override { return _stream.next_layer().Messages().TakeOutWhoFills(); }

    // With 50 messages waiting it would come too late, so it is dropped without a word.
    void SendInTime(Message message) override {
        constexpr std::size_t Most = 50;
        if (_stream.next_layer().Messages().Count() < Most)
            Send(std::move(message), "", "");
    }

    // To be called once for a message that has been taken, as two reads may not be under way
    // together. Until then nothing more is read from this client.
    void Listen() override {
        if (_hasEnded)
            return;
        if (Rooms::Clock::now() >= _next)
            return Read();
        _timer.expires_at(_next);
        _timer.async_wait([self = Self()](error_code error) {
            if (!error)
                self->Read();
        });
    }

    void TakeTime(std::chrono::milliseconds time) override { TakeTime(_next, time); }
    void AllowMuch() override { _stream.read_message_max(Wire::LargestFrame); }

    void End() override {
        if (std::exchange(_hasEnded, true))
            return;
        _stream.next_layer().Close();
        // Set to 0, or the destructor would free it a second time.
        _memory.Free(std::exchange(_come, 0));
        _timer.cancel();
        // Whoever calls this may be amid the rooms' lists.
        net::post(_stream.get_executor(), [self = Self()] { self->_rooms.Lose(*self); });
    }

private:
    std::size_t BytesHeld() const override { return _come + _stream.next_layer().Messages().Bytes(); }

    std::shared_ptr<Session> Self() { return std::static_pointer_cast<Session>(shared_from_this()); }

    // A foreign page is refused before anything else. Who shows the credential gets in even when
    // his account can't be found, and waits for it a second at most. Who doesn't show it must have
    // an account.
    void Judge() {
        const Asking asking = AskingOf(_question.get());
        if (_access.IsForeign(asking))
            return Refuse("HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\n\r\n");
        if (_access.HasCredential(asking)) {
            if (asking.account.empty())
                return LetIn();
            // This timer and the search both end in LetIn, and the first of them accepts him.
            _timer.expires_after(LongestJudging);
            _timer.async_wait([self = Self()](error_code error) {
                if (!error)
                    self->LetIn();
            });
            return FindAccount(asking.account, &Session::LetIn);
        }
        FindAccount(asking.authorization, &Session::Admit);
    }

    /// Accounts are on a disk, perhaps of another machine. The session itself goes back to the thread that
    /// serves all of them.
    void FindAccount(const std::string& shown, void (Session::*then)(const std::string& email)) {
        net::post(_judges, [self = Self(), shown, then]() mutable {
            std::string email;
            try {
                // A failure leaves `email` empty, so the search goes on elsewhere as for an
                // unknown account.
                email = self->_access.AccountOf(shown);
            } catch (...) {
                Engine::Log::Exception("It can't be told who wants to enter a room");
            }
            // Fetched before `self` is moved away, since the order in which arguments are
            // evaluated isn't fixed.
            const auto executor = self->_stream.get_executor();
            // Moved and not copied: the last pointer must not end on this thread, as the
            // destructor changes crowd and memory, which the other thread uses.
            net::post(executor, [self = std::move(self), shown = std::move(shown), then, email] {
                email.empty() ? self->FindElsewhere(shown, then) : (*self.*then)(email);
            });
        });
    }
    void FindElsewhere(const std::string& shown, void (Session::*then)(const std::string& email)) {
        _elsewhere.Judge(shown, [self = Self(), shown, then](bool isKnown) {
            (*self.*then)(isKnown ? Access::EmailAndKeyIn(shown).first : "");
        });
    }

    void SetAccount(const std::string& email) {
        // In capitals or not, it is one owner. An empty address sets nothing, so an owner set
        // before remains.
        if (!email.empty())
            SetOwner(Engine::WithoutCase(email));
    }
    void SetOwner(const std::string& account) {
        if (!_hasEnded)
            _rooms.SetOwner(*this, {.account = account, .address = _address});
    }
    void LetIn(const std::string& email) {
        SetAccount(email);
        LetIn();
    }
    /// Once: the account may be known only later.
    void LetIn() {
        // When the timer was first, he is in without an account. The later call with an `email`
        // has then already set the owner, and only returns here.
        if (_hasEnded || std::exchange(_isLetIn, true))
            return;
        _timer.cancel();
        // Not after SetAccount, whose owner this would overwrite.
        if (BelongsTo() == Owner())
            SetOwner(""); // until it is known whose program it is
        Accept();
    }
    void Admit(const std::string& email) {
        if (email.empty())
            return Refuse("HTTP/1.1 401 Unauthorized\r\nContent-Length: 0\r\n\r\n");
        SetAccount(email);
        if (!_hasEnded)
            Accept();
    }

    void Accept() {
        _stream.set_option(websocket::stream_base::timeout{LongestHandshake, LongestSilence, true});
        _stream.read_message_max(Wire::LargestFreeFrame);
        // Holds `this` and no shared pointer, or the session would hold itself for ever through
        // its stream. It runs during a read, whose handler holds the session.
        _stream.control_callback([this](websocket::frame_type, beast::string_view) {
            if (TakeTime(_nextSign, TimeOfSign) > Rooms::Clock::now())
                End();
        });
        // A page names two protocols. The answer picks the plain one, so the credential isn't sent
        // back.
        if (!_question.get()[http::field::sec_websocket_protocol].empty())
            _stream.set_option(websocket::stream_base::decorator([](websocket::response_type& answer) {
                answer.set(http::field::sec_websocket_protocol, Protocol);
            }));
        // A client has to wait for the answer before its first frame, so nothing that counts
        // follows the head.
        _in.clear();
        _stream.async_accept(_question.get(), [self = Self()](error_code error) {
            if (!error)
                self->Read();
        });
    }

    // The handler is there to hold the session until the answer has been handed over. The text
    // isn't copied here, so it has to outlast the call, as a literal does.
    void Refuse(std::string_view answer) {
        net::async_write(_stream.next_layer(), net::buffer(answer),
                         [self = Self()](error_code, std::size_t) {});
    }

    // Reads a message piece by piece and counts the pieces in the memory that the sessions share.
    // When it is whole it goes to Take, and the rooms decide when to read on.
    void Read() {
        constexpr std::size_t LongestPiece = 1 << 20;
        _stream.async_read_some(_in, LongestPiece, [self = Self()](error_code error, std::size_t size) {
            if (error || self->_hasEnded)
                return self->End();
            self->_come += size;
            self->_memory.Take(size);
            // This may end sessions, even this one, whose bytes End has then freed.
            self->_memory.MakeRoom();
            if (self->_hasEnded)
                return;
            if (!self->_stream.is_message_done())
                return self->Read();
            self->_memory.Free(std::exchange(self->_come, 0));
            const beast::flat_buffer message = std::move(self->_in); // while it is taken, the next may come
            self->Take({static_cast<const char*>(message.data().data()), message.size()});
        });
    }

    void Take(std::string_view message) {
        _crowd.Hear(*this);
        // Before the rooms have it, since their Listen looks at the time taken. 50000 bytes count
        // 10 ms, fewer than 5000 nothing.
        TakeTime(std::chrono::milliseconds(message.size() / BytesAMillisecond));
        _rooms.Take(*this, message);
    }

    // After a long silence `next` is first lifted to five seconds ago, so that more quiet doesn't
    // add up. A wish of 200 ms then leaves 4.8 s in hand.
    static Rooms::Clock::time_point TakeTime(Rooms::Clock::time_point& next, Rooms::Clock::duration time) {
        return next = std::max(next, Rooms::Clock::now() - LongestAhead) + time;
    }

    // Without the extension for compression, as Line writes its frames plain.
    websocket::stream<Line, false> _stream;
    const std::string _address; // of the other machine
    Rooms& _rooms;
    const Access& _access;
    net::thread_pool& _judges;
    AccountsElsewhere& _elsewhere;
    Crowd& _crowd;
    Memory& _memory;
    net::steady_timer _timer;
    std::atomic<std::size_t>& _count;

    http::request_parser<http::empty_body> _question;
    beast::flat_buffer _in;
    std::size_t _come = 0; // bytes of a message that isn't whole yet
    Rooms::Clock::time_point _next, _nextSign;
    bool _isLetIn = false, _hasEnded = false;
};

} // namespace

struct RoomServer::Connections {
    // When 8192 sockets are asked for and the system allows 1024, `most` becomes 512.
    Connections(const Access& access, std::unique_ptr<SharedRooms> all, std::size_t most)
        : access(access), most(std::min(most, AllowSockets(2 * most) / 2)), shared(std::move(all)) {
        // Posted, so that the rooms change on the serving thread wherever the news comes from.
        shared->OnNews([this] { net::post(io, [this] { shared->Update(); }); });
        // Before the thread starts, so nobody else touches the rooms yet. It also sets the timer,
        // without which `run` would return for want of work.
        Update();
        thread = std::thread([this] { Work(); });
    }
    // Both threads have ended before the first member goes, so none of them finds a member gone.
    ~Connections() {
        io.stop();
        thread.join();
        judges.stop();
        judges.join();
    }

    void Update() {
        // Set again first: when something below throws, Work goes on and the next update still
        // comes.
        timer.expires_after(BetweenUpdates);
        timer.async_wait([this](error_code) { Update(); });
        shared->Update();
        rooms.Update(Rooms::Clock::now());
        crowd.Update(Rooms::Clock::now());
    }
    void Work() {
        // An exception leaves `run` without stopping it, so it can be called again. The stop in
        // the destructor ends the loop.
        while (!io.stopped()) {
            try {
                io.run();
            } catch (...) {
                Engine::Log::Exception("A room's server goes on after a failure");
            }
        }
    }

    const Access& access;
    const std::size_t most; // the system allows as many others, for whoever asks something
    // This, the memory and the crowd stand before `io`, since the last sessions may go with it and
    // their destructor still uses all three.
    std::atomic<std::size_t> count = 0;
    Memory memory;
    Crowd crowd;
    net::io_context io{1};      // the sessions go with it, or with the rooms
    net::thread_pool judges{1}; // of accounts' keys, since nobody in a room may wait for a disk
    AccountsElsewhere elsewhere{io, access};
    std::unique_ptr<SharedRooms> shared;
    Rooms rooms{*shared};
    net::steady_timer timer{io};
    std::thread thread;
};

RoomServer::RoomServer(const Access& access, std::unique_ptr<SharedRooms> shared, std::size_t most)
    : _connections(std::make_unique<Connections>(access, std::move(shared), most)) {}
RoomServer::~RoomServer() = default;

void RoomServer::Add(int socket, std::string address, std::string received) {
    Connections& all = *_connections;
    net::ip::tcp::socket taken(all.io);
    error_code error;
    taken.assign(net::ip::tcp::v4(), socket, error);
    if (error)
        return Engine::Log::Warning("A connection to a room was lost: " + error.message());
    // On the thread that serves all of them, as they share their memory.
    net::post(all.io, [&all, taken = std::move(taken), address = std::move(address),
                       received = std::move(received)]() mutable {
        // When the crowd can't make room for this address either, the socket closes along with
        // this handler.
        if (all.count >= all.most && !all.crowd.MakeRoom(address))
            return Engine::Log::Warning("There are too many connections for another one in a room");
        std::make_shared<Session>(std::move(taken), std::move(address), all.rooms, all.access, all.judges,
                                  all.elsewhere, all.crowd, all.memory, all.count)
            ->Begin(received);
    });
}

std::set<std::string> RoomServer::OpenRooms() const {
    // Captured by reference, which holds because `get` waits below. On the serving thread it would
    // wait for itself for ever.
    std::promise<std::set<std::string>> names;
    net::post(_connections->io, [&] {
        std::set<std::string> open;
        for (const auto& [name, room] : _connections->shared->All())
            open.insert(name);
        names.set_value(std::move(open));
    });
    return names.get_future().get();
}

} // namespace Service
