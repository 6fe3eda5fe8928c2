#pragma once

#include "multiuser/bus/RoomActions.h"

/// What hands do in a volume. Tools go by the numbers of `ToolType`. Places are those in the world; where
/// they come a second time, as "LocalPos", they are those in the volume, which may be on its way elsewhere.
/// Marks go by their names, and look as their maker wants it.
namespace ToolActions {

using Engine::Color;
using Engine::Quaternion;
using Engine::Vector3;
using std::string, std::int32_t;
using All = AllStateactions;

/// With whether the tool goes on for as long as it is held, and how many places the mark had before.
inline constexpr RoomAction<bool, Vector3, Vector3, int32_t, string, int32_t, Vector3, Quaternion, Color,
                            float>
    Place{All::SetPlaceDicomTool,
          {"Continuous", "PlacePos", "StartPos", "Tool", "Name", "Places", "LocalPos", "LocalRot", "Color",
           "Width"},
          {"Release", false}};
/// It is let go now, with what was measured.
inline constexpr RoomAction<bool, Vector3, int32_t, std::optional<string>, string> Release{
    All::SetPlaceDicomTool, {"Continuous", "PlacePos", "Tool", "Distance", "Name"}, {"Release", true}};
/// All that a tool has left is deleted, or else shown or hidden.
inline constexpr RoomAction<bool, int32_t, bool> Remove{All::SetRemoveDicomTool,
                                                        {"PermDel", "ToolType", "Visibility"}};

constexpr RoomFunction Change(int32_t what) { return {"Change", what}; }
inline constexpr RoomAction<int32_t, Engine::Color> SetColor{
    All::SetAdjustDicomTool, {"ToolType", "Color"}, Change(0), 0};
/// By so many steps.
inline constexpr RoomAction<int32_t, int32_t> SizeBrush{
    All::SetAdjustDicomTool, {"BrushChange", "ToolType"}, Change(1), 1};
inline constexpr RoomAction<int32_t, string, int32_t, string> WritePin{
    All::SetAdjustDicomTool, {"ToolType", "PinText", "PinIndex", "Name"}, Change(2), 2};
inline constexpr RoomAction<Vector3, int32_t, bool, string, string, Vector3> MovePoint{
    All::SetAdjustDicomTool,
    {"DistancePointPos", "DistancePairIndex", "IsStartingPoint", "Distance", "Name", "LocalPos"},
    Change(3),
    3};

} // namespace ToolActions
