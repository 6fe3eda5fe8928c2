#pragma once

#include "engine/Component.h"

#include <algorithm>
#include <utility>
#include <vector>

/// Brings a list's rows up to date. They stay where their items do, with what somebody types in them:
/// `rowOf(item)` finds or makes the one that shows it.
template <class Row, class Items, class RowOf>
void KeepRows(std::vector<Engine::Handle<Row>>& rows, const Items& items, const RowOf& rowOf) {
    std::vector<Engine::Handle<Row>> present;
    for (const auto& item : items) {
        Row& row = rowOf(item);
        row.Transform().SetSiblingIndex(int(present.size()));
        present.push_back(row);
    }
    std::swap(rows, present);
    for (const Engine::Handle<Row>& row : present) {
        if (!std::ranges::count(rows, row))
            row->Object().Destroy();
    }
}
