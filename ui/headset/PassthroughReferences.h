#pragma once

#include "engine/Component.h"
#include "engine/Record.h"
#include "engine/Runtime.h"
#include "engine/xr/Headset.h"

/// On the user's eyes: shows the room in which they stand, wherever the camera's background is transparent.
class PassthroughReferences : public Engine::Component {
public:
    RECORD(PassthroughReferences)

    void SetPassthrough(bool status) { Engine::Runtime::Current().Headset().ShowSurroundings(status); }
};
