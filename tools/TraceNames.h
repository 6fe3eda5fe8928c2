#pragma once

#include "tools/ToolsIds.h"

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// What a tool has left at one stroke has a name, so that all in a room mean the same when it goes on or is
/// taken back: the tool's number, its maker's id, and what nothing else has.
namespace Brantor::Tools::TraceNames {

Anatomy::ToolsIds ToolOf(std::string_view name);
/// By whoever acts now.
std::string New(Anatomy::ToolsIds tool);
/// That which came from the room; a new one where it tells nonsense.
std::string Of(Anatomy::ToolsIds tool, const std::string& told);

bool HaveSameMaker(std::string_view name, std::string_view other);
/// Whether this user has made it, or opened it with a scene. Alone, everything is his.
bool IsOwn(std::string_view name);

/// Which traces somebody means.
using Choice = std::function<bool(const std::string& name)>;
Choice Only(const std::string& name);

/// A name, and how much there is of it: marks or points.
struct Counted {
    std::string name;
    std::size_t count = 0;
};
/// Whether one stays where somebody else's workspace takes the place of what is here.
using Stays = std::function<bool(const Counted& trace, bool isUndone)>;
std::string ToText(const std::vector<Counted>& names);
std::vector<Counted> Read(std::string_view text);

} // namespace Brantor::Tools::TraceNames
