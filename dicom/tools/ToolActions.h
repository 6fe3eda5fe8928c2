#pragma once

#include "multiuser/bus/RoomActions.h"

/// What hands do in a volume. Tools go by the numbers of `ToolType`. Places are those in the world; where
/// they come a second time, as "LocalPos", they are those in the volume, which may be on its way elsewhere.
/// Marks have names, and look as their maker wants it. Programs that lack these values tell his colour and
/// brush before.
namespace ToolActions {

using Engine::Color;
using Engine::Quaternion;
using Engine::Vector3;
using std::optional, std::string, std::int32_t;
using All = AllStateactions;

/// With whether the tool goes on for as long as it is held, whether it is let go now, and then what was
/// measured; and how many places the mark had before.
inline constexpr RoomAction<bool, bool, Vector3, optional<Vector3>, int32_t, optional<string>,
                            optional<string>, optional<int32_t>, optional<Vector3>, optional<Quaternion>,
                            optional<Color>, optional<float>>
    Place{All::SetPlaceDicomTool,
          {"Continuous", "Release", "PlacePos", "StartPos", "Tool", "Distance", "Name", "Places", "LocalPos",
           "LocalRot", "Color", "Width"}};
/// All that a tool has left is deleted, or else shown or hidden.
inline constexpr RoomAction<bool, int32_t, bool> Remove{All::SetRemoveDicomTool,
                                                        {"PermDel", "ToolType", "Visibility"}};

constexpr RoomFunction Change(int32_t what) { return {"Change", what}; }
inline constexpr RoomAction<int32_t, Engine::Color> SetColor{
    All::SetAdjustDicomTool, {"ToolType", "Color"}, Change(0), 0};
/// By so many steps, and the size that this leads to.
inline constexpr RoomAction<int32_t, int32_t, optional<float>> SizeBrush{
    All::SetAdjustDicomTool, {"BrushChange", "ToolType", "BrushSize"}, Change(1), 1};
inline constexpr RoomAction<int32_t, string, int32_t, optional<string>> WritePin{
    All::SetAdjustDicomTool, {"ToolType", "PinText", "PinIndex", "Name"}, Change(2), 2};
inline constexpr RoomAction<Vector3, int32_t, bool, string, optional<string>, optional<Vector3>> MovePoint{
    All::SetAdjustDicomTool,
    {"DistancePointPos", "DistancePairIndex", "IsStartingPoint", "Distance", "Name", "LocalPos"},
    Change(3),
    3};

} // namespace ToolActions
