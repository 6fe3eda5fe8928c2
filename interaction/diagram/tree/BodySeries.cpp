/*
 * Turns the flat table of items into a list of series, one for each item that has others below it,
 * by walking down from the top items. A series comes before those of its children. The walk also
 * removes unwanted ids from the table's own lists, so it changes its input.
 */
#include "interaction/diagram/tree/BodySeries.h"

#include "anatomy/ItemIds.h"
#include "ui/languages/LanguagesController.h"

#include <algorithm>
#include <unordered_set>

using namespace Engine;
using Ids = std::vector<std::string>;

namespace Diagram {

namespace {

class Generator {
public:
    Generator(OrderedMap<std::string, ChildrenDataIdsList>& items, const Ids& idsToRemove)
        : _items(items), _idsToRemove(idsToRemove) {}

    // The ids come by value, since erasing the item itself mustn't touch the table.
    void Generate(const std::string& id, Ids childrenIds) {
        std::erase(childrenIds, id); // some list themselves
        if (childrenIds.empty())
            return;
        // This reference holds only until the recursion below adds to `all`, which may move the
        // series. So the list is filled completely first.
        Series& series = all.emplace_back(Series{id, {}});
        for (const std::string& child : childrenIds)
            series.dataList.push_back({.id = child, .name = NameOf(child), .status = "Good"});
        for (const std::string& child : childrenIds) {
            ChildrenDataIdsList* item = _items.Find(child);
            // An item below two parents is listed twice but gets one series. It is marked before
            // going down, so that circles end: if A lists B and B lists A, the second A is
            // skipped.
            if (!item || !_generated.insert(child).second)
                continue;
            Remove(item->childrenids);
            Generate(child, item->childrenids);
        }
    }
    void Remove(Ids& ids) const {
        std::erase_if(ids, [&](const std::string& id) {
            return std::ranges::find(_idsToRemove, id) != _idsToRemove.end();
        });
    }

    std::vector<Series> all;

private:
    std::string NameOf(const std::string& id) const {
        const ChildrenDataIdsList* item = _items.Find(id);
        // An unknown id stays visible in the tree, but gets no series.
        return item ? item->dataname : "Missing ID : " + id;
    }

    OrderedMap<std::string, ChildrenDataIdsList>& _items;
    const Ids& _idsToRemove;
    std::unordered_set<std::string> _generated;
};

} // namespace

std::vector<Series> GenerateSeries(OrderedMap<std::string, ChildrenDataIdsList>& items, Ids topIds,
                                   const Ids& idsToRemove) {
    Generator generator(items, idsToRemove);
    // The top ids are no list of the table, so the walk wouldn't filter them.
    generator.Remove(topIds);
    generator.Generate("Main", std::move(topIds));
    return std::move(generator.all);
}

std::string NameOf(const Data& node) { return Languages::Translated(Brantor::Anatomy::PartIdOf(node.id)); }

} // namespace Diagram
