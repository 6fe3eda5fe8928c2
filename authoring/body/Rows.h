#pragma once

#include "engine/Record.h"
#include "engine/Text.h"

#include <string>
#include <string_view>
#include <vector>

namespace Content {

/// A table as text: a line each row, its values divided by tabs. The first line names the members that they
/// go to, all of them texts; what has another name is left out.
template <Engine::IsRecord T> std::vector<T> ReadRows(std::string_view text) {
    const std::vector<std::string_view> lines = Engine::Lines(text);
    std::vector<std::string T::*> columns;
    for (const std::string_view name : lines.empty() ? lines : Engine::Split(lines[0], '\t')) {
        columns.push_back(nullptr);
        Engine::EachMember<T>([&](std::string_view member, std::string T::* place) {
            if (member == name)
                columns.back() = place;
        });
    }
    std::vector<T> rows;
    for (std::size_t line = 1; line < lines.size(); ++line) {
        const std::vector<std::string_view> values = Engine::Split(lines[line], '\t');
        T& row = rows.emplace_back();
        for (std::size_t i = 0; i < std::min(values.size(), columns.size()); ++i) {
            if (columns[i])
                row.*columns[i] = Engine::Trimmed(values[i]);
        }
    }
    return rows;
}

} // namespace Content
