#pragma once

#include "anatomy/ItemTable.h"
#include "interaction/diagram/tree/SeriesData.h"

#include <string>
#include <vector>

namespace Diagram {

/// The table of names as a tree: the series "Main" has the items at the top, and each item with others below
/// it has one of its own. What is to be removed goes from the table too, for everybody who reads it.
std::vector<Series> GenerateSeries(Engine::OrderedMap<std::string, ChildrenDataIdsList>& items,
                                   std::vector<std::string> topIds,
                                   const std::vector<std::string>& idsToRemove);
/// Of what a node stands for, in the user's first language.
std::string NameOf(const Data& node);

} // namespace Diagram
