#pragma once

#include "multiuser/wire/Bytes.h"
#include "service/rooms/servers/NatsSubject.h"

#include <chrono>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace Service {

/// What the servers of a service tell each other. Each hears all that another one says, once and in order:
/// everything has a number, and what is missing is asked for again. One thread uses it.
class ServerTalk {
public:
    /// Listens for a second, to know who is there. `address` is this server's, for programs.
    ServerTalk(std::unique_ptr<NatsSubject> subject, std::string address);

    /// Of this server; another one after each start. Who came later has a higher one.
    const std::string& Name() const { return _name; }
    /// The same for all.
    const std::string& Secret() const { return _secret; }
    /// Has said nothing for so long that it must have ended. Whoever was cut off himself can't tell at once.
    bool IsSilent(const std::string& server) const;
    /// Who has run longest.
    const std::string& Eldest() const;
    /// Of those that aren't silent.
    std::vector<std::string> OtherAddresses() const;

    /// Answers with its number, which is above all that were said before. Of those about the same thing, if
    /// they name one, only the last can be heard again.
    std::int64_t Say(std::string_view message, const std::string& about = "");
    /// By the other servers' names: the number below which all that they have said has come.
    std::map<std::string, std::int64_t> Heard() const;
    /// Tells what has come, and gives signs of life.
    void Update();
    /// `wake` is called when there is something to tell, on another thread.
    void OnNews(std::function<void()> wake) { _subject->OnNews(std::move(wake)); }

    std::function<void(const std::string& server, std::int64_t number, std::string_view message)> OnSaid;
    std::function<void()> OnListener; // who may know nothing so far
    std::function<void()> OnMissed;   // what nobody has kept

private:
    using Clock = std::chrono::steady_clock;
    enum class Kind : std::uint8_t {
        Sign,  // of life: the number that comes next, the secret, and the address
        Part,  // of a message
        Last,  // part of a message
        Again, // asks a server for all from a number on
        Gone   // there is nothing left before this number
    };
    struct Other {
        std::uint64_t next = 0; // 0: not known so far
        std::string parts, address;
        Clock::time_point heard, asked;
    };

    struct Said {
        Kind kind;
        std::string part, about;
    };

    void ForgetEarlier(const std::string& about);
    void Send(std::uint64_t number, Kind kind, std::string_view rest);
    void SendAgain(std::uint64_t from);
    void Hear(std::string_view bytes);
    void HearSign(const std::string& server, Other& other, std::uint64_t next, Wire::Reader said);
    void AskFor(const std::string& server, Other& other, std::uint64_t number);
    void Miss(Other& other, std::uint64_t next);

    std::unique_ptr<NatsSubject> _subject;
    std::vector<std::string> _heardAtFirst;
    std::string _address, _name, _secret;
    std::map<std::string, Other> _others;
    Clock::time_point _nextSign, _judgesFrom;
    bool _isCutOff = false;

    std::uint64_t _next = 1;
    std::deque<Said> _said;                                 // the last one has the number before `_next`
    std::unordered_map<std::string, std::uint64_t> _latest; // the last number about each thing
    std::size_t _saidBytes = 0;
};

} // namespace Service
