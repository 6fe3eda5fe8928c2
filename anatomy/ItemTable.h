#pragma once

#include "engine/OrderedMap.h"
#include "engine/Record.h"
#include "engine/Result.h"
#include "engine/files/Xml.h"

#include <string>
#include <string_view>
#include <vector>

/// The tree of all named groups and parts, as "Assets/Items.xml" lists it. Its columns are parallel.
struct DataHolder {
    enum class BelongsTo { Male, Female, Both };

    std::vector<std::string> DataID, DataName, DataInfo, DataLatin, DataMaxFileName;
    std::vector<std::string> DataPartOfMaleOrFemale; // "Male", "Female" or "Both"
    std::vector<std::string> DataChild;              // ids, separated by ","
    std::vector<std::string> DataDisease;
    std::vector<std::string> DataChildOrder; // ids from the item itself up to its system, separated by ","
    std::vector<BelongsTo> SelectionBelongs; // stands in the document only
    RECORD(DataHolder, DataID, DataName, DataInfo, DataLatin, DataMaxFileName, DataPartOfMaleOrFemale,
           DataChild, DataDisease, DataChildOrder, SelectionBelongs)

    /// Refuses a table with a column that ends before the ids do: its texts would stand at other items. What
    /// is refused changes nothing.
    Engine::Result<> Load(std::string_view text);
};
ENUMERATION(DataHolder::BelongsTo, Male, Female, Both)
template <> inline std::string Engine::Xml::TypeName<DataHolder::BelongsTo>() { return "BelongsTo"; }

/// A row of the table, as the hierarchy, the search and the diagram use it.
struct ChildrenDataIdsList {
    int index = 0; // of the row
    std::string dataname, datanameLatin;
    std::vector<std::string> childrenids;
};

namespace Brantor::Anatomy {

/// By item id, in the table's order. The first row of a repeated id counts.
Engine::OrderedMap<std::string, ChildrenDataIdsList> RowsById(const DataHolder& table);

/// The ids from the system down to the item itself. `childOrder` is the item's `DataChildOrder`.
std::vector<std::string> SelectionPath(std::string_view childOrder);

} // namespace Brantor::Anatomy
