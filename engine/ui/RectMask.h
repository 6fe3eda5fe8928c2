#pragma once

#include "engine/Component.h"
#include "engine/Record.h"

namespace Engine {

/// Nothing below it is shown, or hit, outside its rectangle.
class RectMask : public Component {
public:
    RECORD(RectMask)
};

} // namespace Engine
