#pragma once

#include <cstdint>
#include <string>

/// What a search has found: a group of the body, or a part.
class SearchItem {
public:
    static constexpr std::uint8_t PART_LEVEL = 6;

    explicit SearchItem(std::string id);

    std::string Id;
    std::uint8_t Level; // from 0, a body system, to 5 for groups; 7 below the parts
    int SystemIndex;
    std::string GroupChar;
    int GroupIndex;

    /// In the order of the body, where a group stands before what it holds. Negative: this one comes first.
    int CompareTo(const SearchItem& other) const;
    bool IsSystem() const { return Level == 0; }
    bool IsNotSubPart() const { return Level <= PART_LEVEL; }
    bool IsPart() const { return IsPart(Id); }
    static bool IsPart(const std::string& id);
};
