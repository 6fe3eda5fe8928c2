#pragma once

#include <cstdint>
#include <map>
#include <string>

namespace Service {

/// Each server delivers what its own programs do at once, so when two people act at the same moment, two
/// servers may do so in different orders. All of them notice it: before an action, its server says how far it
/// has heard the others.
class ActionOrder {
public:
    /// `self` is this server's name.
    explicit ActionOrder(std::string self) : _self(std::move(self)) {}

    /// Whether the others have to hear that before the next action of this server in the room.
    bool HasNews(const std::string& room) const;
    /// By the other servers' names: the number below which that server had heard all that they say.
    using Heard = std::map<std::string, std::int64_t>;
    void Learn(const std::string& server, Heard heard) { _heard[server] = std::move(heard); }

    /// An action is delivered here, which its server has said under this number. False when one was delivered
    /// before it of which that server hadn't heard.
    bool Add(const std::string& room, const std::string& server, std::int64_t number);
    void Forget(const std::string& room) { _rooms.erase(room); }

private:
    struct Delivered {
        std::map<std::string, std::int64_t> last; // of each server
        bool isNews = true;                       // since this one's own last action
    };
    std::string _self;
    std::map<std::string, Delivered> _rooms;
    std::map<std::string, Heard> _heard; // by whom
};

} // namespace Service
