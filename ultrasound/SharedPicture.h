#pragma once

#include "multiuser/bus/RoomActions.h"
#include "tools/LineData.h"

#include <optional>
#include <string>
#include <vector>

namespace Brantor::Ultrasound {

/// Among headsets: whether the frozen picture is shown on which somebody draws; itself, as a PNG in base 64;
/// and all lines on it. What is drawn afterwards comes as on the model.
inline constexpr RoomAction<bool, std::optional<std::string>, std::optional<std::vector<Tools::LineData>>>
    SharedPicture{AllStateactions::SetPaintActive, {"Status", "Picture", "Lines"}};

} // namespace Brantor::Ultrasound
