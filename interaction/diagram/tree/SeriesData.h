#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Result.h"

#include <cstdint>
#include <filesystem>
#include <string>
#include <unordered_map>
#include <vector>

namespace Diagram {

/// A node of a tree.
struct Data {
    std::string id; // of the item that it stands for
    std::string name, status;
    std::int32_t statusColorIndex = 0;
    std::string linkedItemID; // what listeners get when it is selected
    bool check = false;
    bool expend = false; // its children are shown
    RECORD(Data, id, name, status, statusColorIndex, linkedItemID, check, expend)
};

/// The children of the node with this id, in their order. Those at the top have the id "Main".
struct Series {
    std::string id;
    std::vector<Data> dataList;
    RECORD(Series, id, dataList)
};

/// What a tree shows. Its views keep their places in it, so they are refreshed after it has changed.
class SeriesData : public Engine::Component {
public:
    RECORD(SeriesData)
    using Dictionary = std::unordered_map<std::string, std::vector<Data>*>;

    std::vector<Series> series;

    /// The lists themselves, by the ids of their series.
    Dictionary GetSeriesDictionary();
    /// Takes them from the document "Series (old).xml" in this folder.
    Engine::Result<> Load(const std::filesystem::path& folder);

    /// The node's and those of all below it.
    void SetChecked(Data& node, bool isChecked);
    /// The linked ids of all nodes that are checked.
    std::vector<std::string> GetSelectedItems() const;
};

} // namespace Diagram
