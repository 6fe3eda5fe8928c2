#pragma once

#include "service/rooms/SharedRooms.h"

#include <cstddef>
#include <list>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

namespace Service {

/// Who takes memory for others to wait for.
class Holder {
public:
    virtual ~Holder() = default;
    virtual std::size_t BytesHeld() const = 0;
    virtual void End() = 0;
};

/// What waits for all clients, or has come from them in part. When it is too much, whoever holds most gives
/// way, so that nobody who means harm fills it for the others.
class Memory {
public:
    void Add(Holder& holder) { _holders.insert(&holder); }
    void Remove(Holder& holder) { _holders.erase(&holder); }
    void MakeRoom() const;
    void Take(std::size_t bytes) { _bytes += bytes; }
    void Free(std::size_t bytes) { _bytes -= bytes; }
    /// One that waits for several counts once.
    void Take(const Message& message);
    void Free(const Message& message);

private:
    std::size_t _bytes = 0;
    std::unordered_set<Holder*> _holders;
    std::unordered_map<const std::string*, int> _waiting;
};

/// The messages that wait for one client, in order.
class Waiting {
public:
    explicit Waiting(Memory& memory) : _memory(memory) {}
    ~Waiting() { Forget(); }
    Waiting(const Waiting&) = delete;
    Waiting& operator=(const Waiting&) = delete;

    /// `from` is a member without rights, or empty. With `about`, it takes the place of an earlier one about
    /// the same, if that still waits.
    void Add(Message message, const std::string& from, const std::string& about = "");
    /// Whether the client falls behind so far that he must have gone. What members without rights say doesn't
    /// count, as they could bring that about.
    bool IsTooMuch() const;
    /// Of such members, who has filled the line; nothing of his waits any more. Empty when nobody has.
    std::string TakeOutWhoFills();
    void Forget();

    std::size_t Count() const { return _entries.size(); }
    std::size_t Bytes() const { return _bytes; }

    struct Piece {
        std::string_view bytes; // until the next piece is taken
        bool isFirst, isLast;   // of its message
    };
    std::optional<Piece> TakePiece(std::size_t longest);

private:
    struct Entry {
        Message message;
        std::string from, about;
    };
    using Entries = std::list<Entry>;

    void Take(const Entry& entry);
    void Free(const Entry& entry);
    void Remove(Entries::iterator entry);

    Memory& _memory;
    Entries _entries;
    std::size_t _begun = 0;                                     // bytes of the first
    std::size_t _bytes = 0;                                     // of all
    std::unordered_map<std::string, Entries::iterator> _latest; // about each thing
    std::size_t _lessonBytes = 0, _lessonMessages = 0;          // without those of members without rights
    std::map<std::string, std::size_t> _ofMembers;              // how much of the line each of these takes
    std::size_t _ofAllMembers = 0;
};

} // namespace Service
