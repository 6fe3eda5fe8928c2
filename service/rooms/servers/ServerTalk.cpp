#include "service/rooms/servers/ServerTalk.h"

#include "engine/Log.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"

#include <fmt/format.h>

#include <algorithm>
#include <thread>

namespace Service {

namespace {

using namespace std::chrono_literals;

constexpr auto BetweenSigns = 250ms, BetweenQuestions = 200ms;
constexpr auto LongestSilence = 3s;
constexpr auto LongestAlone = 5s; // without a nats-server; then others are no longer waited for
constexpr auto Forgotten = 60s;
constexpr std::size_t MostBytesKept = 64 << 20;

std::size_t SizeOf(const auto& said) { return sizeof said + said.part.size() + said.about.size(); }

void Put(Wire::Writer& writer, std::uint64_t number) {
    writer.Whole(std::int32_t(number >> 32));
    writer.Whole(std::int32_t(number));
}
std::uint64_t TakeNumber(Wire::Reader& reader) {
    const auto high = std::uint32_t(reader.Whole());
    return std::uint64_t(high) << 32 | std::uint32_t(reader.Whole());
}

} // namespace

ServerTalk::ServerTalk(std::unique_ptr<NatsSubject> subject, std::string address)
    : _subject(std::move(subject)), _address(std::move(address)), _secret(Engine::RandomBytes(32)) {
    std::this_thread::sleep_for(4 * BetweenSigns);
    _heardAtFirst = _subject->Take();
    int youngest = 0;
    for (const std::string& bytes : _heardAtFirst) {
        const std::string_view server = Wire::Reader(bytes).Sized();
        youngest = std::max(youngest, Engine::ParseInt(Engine::SplitOnce(server, '-').first).value_or(0));
    }
    _name = fmt::format("{:08}-{}", youngest + 1, Engine::ToHex(Engine::RandomBytes(8)));
    _judgesFrom = Clock::now() + LongestSilence;
}

bool ServerTalk::IsSilent(const std::string& server) const {
    const Clock::time_point now = Clock::now();
    if (server == _name || now < _judgesFrom)
        return false;
    const auto other = _others.find(server);
    return other == _others.end() || now - other->second.heard > LongestSilence;
}

const std::string& ServerTalk::Eldest() const {
    const auto speaks =
        std::ranges::find_if(_others, [&](const auto& other) { return !IsSilent(other.first); });
    return speaks == _others.end() ? _name : std::min(_name, speaks->first);
}

std::vector<std::string> ServerTalk::OtherAddresses() const {
    std::vector<std::string> addresses;
    for (const auto& [server, other] : _others) {
        if (!IsSilent(server) && !other.address.empty())
            addresses.push_back(other.address);
    }
    return addresses;
}

std::int64_t ServerTalk::Say(std::string_view message, const std::string& about) {
    if (!about.empty())
        ForgetEarlier(about);
    for (Kind kind = Kind::Part; kind == Kind::Part;) {
        const std::string_view part = message.substr(0, NatsSubject::MostBytes);
        message.remove_prefix(part.size());
        kind = message.empty() ? Kind::Last : Kind::Part;
        Send(_next++, kind, part);
        _said.push_back({kind, std::string(part), about});
        _saidBytes += SizeOf(_said.back());
    }
    if (!about.empty())
        _latest[about] = _next - 1;
    while (_saidBytes > MostBytesKept) {
        for (Kind kind = Kind::Part; kind == Kind::Part; _said.pop_front()) { // nobody can use half a message
            const Said& first = _said.front();
            kind = first.kind;
            _saidBytes -= SizeOf(first);
            const auto latest = _latest.find(first.about);
            if (latest != _latest.end() && latest->second == _next - _said.size())
                _latest.erase(latest);
        }
    }
    return std::int64_t(_next) - 1;
}

/// Its numbers stay, with nothing behind them.
void ServerTalk::ForgetEarlier(const std::string& about) {
    const auto latest = _latest.find(about);
    if (latest == _latest.end())
        return;
    const std::uint64_t first = _next - _said.size();
    for (std::uint64_t number = latest->second; number >= first; --number) {
        Said& earlier = _said[number - first];
        if (earlier.about != about || (earlier.kind == Kind::Last && number != latest->second))
            return;
        _saidBytes -= SizeOf(earlier);
        earlier.part = {};
        earlier.about = {};
        _saidBytes += SizeOf(earlier);
    }
}

std::map<std::string, std::int64_t> ServerTalk::Heard() const {
    std::map<std::string, std::int64_t> heard;
    for (const auto& [server, other] : _others)
        heard.emplace(server, other.next);
    return heard;
}

void ServerTalk::Update() {
    for (const std::string& bytes : std::exchange(_heardAtFirst, {}))
        Hear(bytes);
    for (const std::string& bytes : _subject->Take())
        Hear(bytes);
    const Clock::time_point now = Clock::now();
    if (now < _nextSign)
        return;
    _nextSign = now + BetweenSigns;
    Wire::Writer sign;
    sign.Sized(_secret);
    sign.Sized(_address);
    Send(_next, Kind::Sign, sign.bytes);
    std::erase_if(_others, [&](const auto& other) { return now - other.second.heard > Forgotten; });
    if (const bool isCutOff = !_subject->IsConnected(); isCutOff != std::exchange(_isCutOff, isCutOff)) {
        _judgesFrom = now + (isCutOff ? LongestAlone : LongestSilence);
        Engine::Log::Warning(isCutOff ? "The connection to other room servers was lost"
                                      : "Other room servers can be reached again");
    }
}

void ServerTalk::Send(std::uint64_t number, Kind kind, std::string_view rest) {
    Wire::Writer writer;
    writer.bytes.reserve(rest.size() + 64);
    writer.Sized(_name);
    writer.Byte(std::uint8_t(kind));
    Put(writer, number);
    writer.bytes += rest;
    _subject->Say(writer.bytes);
}

void ServerTalk::SendAgain(std::uint64_t from) {
    const std::uint64_t first = _next - _said.size();
    if (from < first)
        Send(first, Kind::Gone, {});
    for (std::uint64_t number = std::max(from, first); number < _next; ++number) {
        const Said& said = _said[number - first];
        Send(number, said.kind, said.part);
    }
}

void ServerTalk::Hear(std::string_view bytes) {
    Wire::Reader reader(bytes);
    const std::string server = reader.Text();
    const auto kind = Kind(reader.Byte());
    const std::uint64_t number = TakeNumber(reader);
    if (!reader.IsSound() || server.empty())
        return Engine::Log::Warning("Something that is no room server speaks to them");
    Other& other = _others[server];
    other.heard = Clock::now();
    if (kind == Kind::Again) {
        if (reader.Left() == _name)
            SendAgain(number);
    } else if (kind == Kind::Sign) {
        HearSign(server, other, number, reader);
    } else if (kind == Kind::Gone) {
        if (other.next != 0 && other.next < number)
            Miss(other, number);
    } else if (number == other.next) {
        ++other.next;
        other.parts += reader.Left();
        if (kind != Kind::Last)
            return;
        const std::string message = std::exchange(other.parts, {});
        if (!message.empty()) // else something later about the same follows
            OnSaid(server, std::int64_t(number), message);
    } else {
        AskFor(server, other, number);
    }
}

void ServerTalk::HearSign(const std::string& server, Other& other, std::uint64_t next, Wire::Reader said) {
    const std::string_view secret = said.Sized();
    other.address = said.Text();
    if (server < _name)
        _secret = secret; // the eldest's is everybody's in the end
    if (other.next != 0)
        return AskFor(server, other, next);
    if (next > 1)
        Miss(other, next);
    other.next = next;
    OnListener();
}

/// Unless nothing before this number is missing.
void ServerTalk::AskFor(const std::string& server, Other& other, std::uint64_t number) {
    const Clock::time_point now = Clock::now();
    if (other.next == 0 || number <= other.next || now - other.asked < BetweenQuestions)
        return;
    other.asked = now;
    Send(other.next, Kind::Again, server);
}

void ServerTalk::Miss(Other& other, std::uint64_t next) {
    other.next = next;
    other.parts.clear();
    OnMissed();
}

} // namespace Service
