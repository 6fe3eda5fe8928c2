/*
 * Reads the item table and turns its text columns into rows and id lists. Loading checks the
 * column lengths first, because RowsById indexes several columns with the row number of the id
 * column.
 */
#include "anatomy/ItemTable.h"

#include "anatomy/data/ReadRecord.h"
#include "engine/Text.h"

using namespace Engine;

Result<> DataHolder::Load(std::string_view text) {
    DataHolder read;
    if (Result<> result = Brantor::Anatomy::ReadRecord(read, text, "ItemsData"); !result)
        return result;
    for (const auto* column :
         {&read.DataName, &read.DataInfo, &read.DataLatin, &read.DataMaxFileName,
          &read.DataPartOfMaleOrFemale, &read.DataChild, &read.DataDisease, &read.DataChildOrder}) {
        if (column->size() < read.DataID.size())
            return Error("A column of the item table has " + std::to_string(column->size()) + " rows for " +
                         std::to_string(read.DataID.size()) + " ids");
    }
    // The column just read is replaced by the one this object already holds, which the assignment
    // below would otherwise overwrite.
    read.SelectionBelongs = std::move(SelectionBelongs);
    *this = std::move(read);
    return {};
}

namespace Brantor::Anatomy {

namespace {

std::vector<std::string> ChildrenIn(std::string_view list) {
    std::vector<std::string> ids;
    for (const std::string_view id : Split(Trimmed(list), ',')) {
        // Empty entries are dropped, so "01130010, 01130020,," gives two ids.
        if (!id.empty())
            ids.emplace_back(Trimmed(id));
    }
    return ids;
}

} // namespace

Engine::OrderedMap<std::string, ChildrenDataIdsList> RowsById(const DataHolder& table) {
    Engine::OrderedMap<std::string, ChildrenDataIdsList> rows;
    for (std::size_t row = 0; row < table.DataID.size(); ++row) {
        const auto [item, isNew] = rows.Add(table.DataID[row]);
        // A repeated id leaves the earlier row as it is, and its index still points to that first
        // row.
        if (isNew)
            item = {.index = int(row),
                    .dataname = std::string(Trimmed(table.DataName[row])),
                    .datanameLatin = std::string(Trimmed(table.DataLatin[row])),
                    .childrenids = ChildrenIn(table.DataChild[row])};
    }
    return rows;
}

std::vector<std::string> SelectionPath(std::string_view childOrder) {
    constexpr std::size_t LongestOfNone = 3; // characters
    if (childOrder.size() <= LongestOfNone)
        return {};
    // The text runs upwards, so "01130010,01130000,01000000" is returned as "01000000",
    // "01130000", "01130010".
    const std::vector<std::string_view> ids = Split(childOrder, ',');
    return {ids.rbegin(), ids.rend()};
}

} // namespace Brantor::Anatomy
