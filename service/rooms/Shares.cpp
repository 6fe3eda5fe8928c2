#include "service/rooms/Shares.h"

#include <algorithm>
#include <tuple>
#include <unordered_map>

namespace Service {

namespace {

class Counts {
public:
    explicit Counts(const std::vector<Use>& uses) {
        for (const Use& use : uses) {
            if (use.isKnown)
                ++(use.account.empty() ? _strangers[use.address] : _accounts[use.account]);
            ++_addresses[use.address];
        }
    }
    std::size_t OfOwner(const Use& use) const {
        if (!use.isKnown)
            return 1;
        return use.account.empty() ? Find(_strangers, use.address) : Find(_accounts, use.account);
    }
    std::size_t OfAddress(const Use& use) const { return Find(_addresses, use.address); }

private:
    using Numbers = std::unordered_map<std::string_view, std::size_t>;
    static std::size_t Find(const Numbers& numbers, std::string_view name) {
        const auto found = numbers.find(name);
        return found == numbers.end() ? 0 : found->second;
    }
    Numbers _accounts, _strangers, _addresses;
};

} // namespace

std::optional<std::size_t> WhoGivesWay(const std::vector<Use>& uses, const Use& newcomer,
                                       std::size_t little) {
    if (uses.empty())
        return std::nullopt;
    const Counts counts(uses);
    const auto ofOwner = [&](const Use& use) { return std::max(counts.OfOwner(use), little); };
    const auto first = std::ranges::max_element(uses, {}, [&](const Use& use) {
        return std::tuple(ofOwner(use), !use.isNeeded, counts.OfAddress(use), -use.since.time_since_epoch());
    });
    const std::size_t ofNewcomer =
        std::max(newcomer.isKnown ? counts.OfOwner(newcomer) + 1 : std::size_t(1), little);
    const bool usesMore = ofOwner(*first) > ofNewcomer;
    if (!usesMore && (first->isNeeded || ofNewcomer > little))
        return std::nullopt;
    return std::size_t(first - uses.begin());
}

} // namespace Service
