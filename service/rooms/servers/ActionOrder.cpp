#include "service/rooms/servers/ActionOrder.h"

#include <algorithm>

namespace Service {

bool ActionOrder::HasNews(const std::string& room) const {
    const auto known = _rooms.find(room);
    return known == _rooms.end() || known->second.isNews;
}

bool ActionOrder::Add(const std::string& room, const std::string& server, std::int64_t number) {
    Delivered& delivered = _rooms[room];
    const Heard& heard = _heard[server]; // nothing by this one, nor by those that don't tell
    const bool isUnheardOf = std::ranges::any_of(delivered.last, [&](const auto& last) {
        const auto known = heard.find(last.first);
        return known != heard.end() && last.second >= known->second;
    });
    delivered.last[server] = number;
    delivered.isNews = server != _self;
    return !isUnheardOf;
}

} // namespace Service
