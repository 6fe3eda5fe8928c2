#pragma once

#include "multiuser/bus/RoomActions.h"

/// What hands do in a volume. Tools go by the numbers of `ToolType`, places are those in the world.
namespace ToolActions {

using Engine::Vector3;
using std::optional, std::string, std::int32_t;
using All = AllStateactions;

/// With the function of the menu that it belongs to. No tool: that function has been switched off.
inline constexpr RoomAction<int32_t, int32_t> Activate{All::SetActivateDicomTool, {"ToolType", "FuncID"}};
/// With whether the tool goes on for as long as it is held, whether it is let go now, and then what was
/// measured.
inline constexpr RoomAction<bool, bool, Vector3, optional<Vector3>, int32_t, optional<string>> Place{
    All::SetPlaceDicomTool, {"Continuous", "Release", "PlacePos", "StartPos", "Tool", "Distance"}};
/// All that a tool has left is deleted, or else shown or hidden.
inline constexpr RoomAction<bool, int32_t, bool> Remove{All::SetRemoveDicomTool,
                                                        {"PermDel", "ToolType", "Visibility"}};

constexpr RoomFunction Change(int32_t what) { return {"Change", what}; }
inline constexpr RoomAction<int32_t, Engine::Color> SetColor{
    All::SetAdjustDicomTool, {"ToolType", "Color"}, Change(0), 0};
/// By so many steps, and the size that this leads to.
inline constexpr RoomAction<int32_t, int32_t, optional<float>> SizeBrush{
    All::SetAdjustDicomTool, {"BrushChange", "ToolType", "BrushSize"}, Change(1), 1};
inline constexpr RoomAction<int32_t, string, int32_t> WritePin{
    All::SetAdjustDicomTool, {"ToolType", "PinText", "PinIndex"}, Change(2), 2};
inline constexpr RoomAction<Vector3, int32_t, bool, string> MovePoint{
    All::SetAdjustDicomTool,
    {"DistancePointPos", "DistancePairIndex", "IsStartingPoint", "Distance"},
    Change(3),
    3};

} // namespace ToolActions
