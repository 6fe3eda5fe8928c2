/*
 * Reads the nodes of a tree from XML and handles their check marks. Nodes don't hold their
 * children: a node's id leads to the series with the same id, whose list has them. SetChecked
 * builds that lookup anew for each call and follows it downwards.
 */
#include "interaction/diagram/tree/SeriesData.h"

#include "engine/Text.h"
#include "engine/files/Files.h"
#include "engine/files/Xml.h"

#include <unordered_set>

using namespace Engine;

namespace Diagram {

namespace {

struct SeriesInfos {
    std::vector<Series> series;
    RECORD(SeriesInfos, series)
};

} // namespace

// The pointers lead into the present series, so a dictionary is void once these are loaded again
// or their vector grows. Of two series with the same id, emplace keeps the first.
SeriesData::Dictionary SeriesData::GetSeriesDictionary() {
    Dictionary lists;
    for (Series& each : series)
        lists.emplace(each.id, &each.dataList);
    return lists;
}

Result<> SeriesData::Load(const std::filesystem::path& folder) {
    const Result<std::string> text = ReadFile(folder / "Series (old).xml");
    if (!text)
        return Error(text.Why());
    Result<SeriesInfos> read = FromXml<SeriesInfos>(*text, "SeriesInfos");
    if (!read)
        return Error(read.Why());
    // Comes after both checks, so a failed load leaves the former series as they were.
    series = std::move(read->series);
    for (Series& each : series) {
        // "Data 7" becomes "N7".
        for (Data& node : each.dataList)
            node.name = Replaced(node.name, "Data ", "N");
    }
    return {};
}

void SeriesData::SetChecked(Data& node, bool isChecked) {
    const Dictionary lists = GetSeriesDictionary();
    std::unordered_set<std::string> reached; // an item may lie below itself
    const auto set = [&](const auto& self, Data& at) -> void {
        at.check = isChecked;
        const auto children = lists.find(at.id);
        // If A lists B and B lists A again, both entries of A are marked, but its children are
        // walked only once.
        if (children == lists.end() || !reached.insert(at.id).second)
            return;
        for (Data& child : *children->second)
            self(self, child);
    };
    set(set, node);
}

std::vector<std::string> SeriesData::GetSelectedItems() const {
    std::vector<std::string> ids;
    for (const Series& each : series) {
        for (const Data& node : each.dataList) {
            if (node.check)
                ids.push_back(node.linkedItemID);
        }
    }
    return ids;
}

} // namespace Diagram
