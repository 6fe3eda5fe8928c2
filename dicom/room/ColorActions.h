#pragma once

#include "dicom/TransferFunctionDatabase.h"
#include "multiuser/bus/RoomActions.h"

/// How a volume's colours reach the others.
namespace ColorActions {

using Record = TransferFunctionDatabase::TF1DSerialisationData;
constexpr auto Receiver = AllStateactions::SetApplyDicomColorScheme;

inline constexpr RoomAction<Record> SchemeChanged{Receiver, {"DicomTF1"}, {"isNode", false}};
inline constexpr RoomAction<> SchemeReset{Receiver, {}, {"isReset", true}};
/// A point's opacity, value and index; with the scheme if the point was moved.
inline constexpr RoomAction<float, float, std::int32_t, std::optional<Record>> NodeSelected{
    Receiver, {"NodeAlpha", "NodeHU", "NodeIndex", "DicomTF1"}, {"isNode", true}};
inline constexpr RoomAction<Engine::Color, std::int32_t> NodeColored{
    Receiver, {"CurrentColor", "CurrentNodeIndex"}, {"isPalette", true}};

} // namespace ColorActions
