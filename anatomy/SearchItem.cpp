#include "anatomy/SearchItem.h"

#include "anatomy/AnatomyDataManager.h"
#include "anatomy/ItemIds.h"
#include "engine/Text.h"

#include <algorithm>
#include <tuple>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::Anatomy::PartIdOf;

namespace {

bool IsSubPart(const std::string& id) {
    return AnatomyDataManager::Instance()->_subPartInfos.contains(PartIdOf(id));
}

/// A group's id ends in zeros, the more the larger it is.
std::uint8_t LevelOf(const std::string& id) {
    if (SearchItem::IsPart(id))
        return SearchItem::PART_LEVEL;
    const std::size_t zeros = id.size() - (id.find_last_not_of('0') + 1);
    const bool isGroup = zeros > 0 && !IsSubPart(id);
    return std::uint8_t(isGroup ? SearchItem::PART_LEVEL - std::min<std::size_t>(zeros, 6)
                                : SearchItem::PART_LEVEL + 1);
}

std::string Piece(const std::string& id, std::size_t from, std::size_t length) {
    return from < id.size() ? id.substr(from, length) : std::string();
}

} // namespace

SearchItem::SearchItem(std::string id)
    : Id(std::move(id)), Level(LevelOf(Id)), SystemIndex(ParseInt(Piece(Id, 0, 2)).value_or(0)),
      GroupChar(Piece(Id, 2, 1)), GroupIndex(ParseInt(Piece(Id, 3, 5)).value_or(0)) {}

int SearchItem::CompareTo(const SearchItem& other) const {
    const auto order = std::tie(SystemIndex, GroupChar, GroupIndex) <=>
                       std::tie(other.SystemIndex, other.GroupChar, other.GroupIndex);
    return order < 0 ? -1 : order > 0;
}

bool SearchItem::IsPart(const std::string& id) {
    return AnatomyDataManager::Instance()->_partInfos.contains(PartIdOf(id));
}
