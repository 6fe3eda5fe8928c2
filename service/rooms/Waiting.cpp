#include "service/rooms/Waiting.h"

#include <algorithm>
#include <utility>

namespace Service {

namespace {

constexpr std::size_t MostHeld = 128 << 20, AroundMessage = 200;

// What may wait for a client: a whole workspace, and what happens while it is on its way.
constexpr std::size_t MostBytes = 40 << 20, MostMessages = 5000;
// The same of all members without rights, whose short messages count as longer ones.
constexpr std::size_t MostOfMembers = 4 << 20, ShortestOfMember = 4096;

std::size_t ShareOf(const Message& message) { return std::max(message->size(), ShortestOfMember); }

} // namespace

void Memory::MakeRoom() const {
    if (_bytes > MostHeld)
        (*std::ranges::max_element(_holders, {}, &Holder::BytesHeld))->End();
}

void Memory::Take(const Message& message) {
    if (++_waiting[message.get()] == 1)
        Take(message->size() + AroundMessage);
}

void Memory::Free(const Message& message) {
    const auto waiting = _waiting.find(message.get());
    if (--waiting->second > 0)
        return;
    _waiting.erase(waiting);
    Free(message->size() + AroundMessage);
}

void Waiting::Add(Message message, const std::string& from, const std::string& about) {
    const auto earlier = about.empty() ? _latest.end() : _latest.find(about);
    if (earlier != _latest.end() && (earlier->second != _entries.begin() || _begun == 0)) {
        Entry& entry = *earlier->second;
        const Entry before = std::exchange(entry, {std::move(message), from, about});
        Take(entry);
        Free(before);
        return;
    }
    const auto added = _entries.insert(_entries.end(), {std::move(message), from, about});
    Take(*added);
    if (!about.empty())
        _latest[about] = added;
}

bool Waiting::IsTooMuch() const { return _lessonBytes > MostBytes || _lessonMessages > MostMessages; }

std::string Waiting::TakeOutWhoFills() {
    if (_ofAllMembers <= MostOfMembers)
        return "";
    const auto most = std::ranges::max_element(_ofMembers, {}, &decltype(_ofMembers)::value_type::second);
    const std::string member = most->first;
    for (auto entry = _entries.begin(); entry != _entries.end();) {
        const auto next = std::next(entry);
        const bool isOnItsWay = entry == _entries.begin() && _begun > 0;
        if (entry->from == member && !isOnItsWay)
            Remove(entry);
        entry = next;
    }
    return member;
}

void Waiting::Forget() {
    while (!_entries.empty())
        Remove(_entries.begin());
    _begun = 0;
}

std::optional<Waiting::Piece> Waiting::TakePiece(std::size_t longest) {
    if (!_entries.empty() && _begun == _entries.front().message->size()) {
        Remove(_entries.begin());
        _begun = 0;
    }
    if (_entries.empty())
        return std::nullopt;
    const std::string_view left = std::string_view(*_entries.front().message).substr(_begun);
    const Piece piece{left.substr(0, longest), _begun == 0, left.size() <= longest};
    _begun += piece.bytes.size();
    return piece;
}

void Waiting::Take(const Entry& entry) {
    _memory.Take(entry.message);
    _bytes += entry.message->size();
    if (entry.from.empty()) {
        _lessonBytes += entry.message->size();
        ++_lessonMessages;
        return;
    }
    _ofMembers[entry.from] += ShareOf(entry.message);
    _ofAllMembers += ShareOf(entry.message);
}

void Waiting::Free(const Entry& entry) {
    _memory.Free(entry.message);
    _bytes -= entry.message->size();
    if (entry.from.empty()) {
        _lessonBytes -= entry.message->size();
        --_lessonMessages;
        return;
    }
    const auto member = _ofMembers.find(entry.from);
    member->second -= ShareOf(entry.message);
    _ofAllMembers -= ShareOf(entry.message);
    if (member->second == 0)
        _ofMembers.erase(member);
}

void Waiting::Remove(Entries::iterator entry) {
    Free(*entry);
    const auto latest = _latest.find(entry->about);
    if (latest != _latest.end() && latest->second == entry)
        _latest.erase(latest);
    _entries.erase(entry);
}

} // namespace Service
