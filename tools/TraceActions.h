#pragma once

#include "multiuser/bus/RoomActions.h"
#include "tools/LineData.h"

#include <optional>
#include <string>
#include <vector>

/// What rooms say about lines and marks beside the plain actions.
namespace Brantor::Tools::TraceActions {

using All = AllStateactions;

/// A line as it is so far, by its name, in place of what is there of it.
inline constexpr RoomAction<std::string, std::vector<LineData>> WholeLine{
    All::SetPaintCreateLine, {"Name", "Line"}, {"Whole", true}};

// Of those that a scene has brought, in its order; the text is that of `TraceNames`.
// Headsets also tell what each line was drawn on, one after a ";".
inline constexpr RoomAction<std::string, std::optional<std::string>> LineNames{
    All::SetPaintCreateLine, {"Names", "Views"}, {"Naming", true}};
inline constexpr RoomAction<std::string> MarkNames{All::SetToolSpawn, {"Names"}, {"Naming", true}};

} // namespace Brantor::Tools::TraceActions
