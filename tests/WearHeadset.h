#pragma once

#include "engine/Runtime.h"
#include "engine/xr/Headset.h"
#include "engine/xr/ScriptedHeadset.h"

#include <memory>

/// The user has a headset on from now on, which the test moves.
inline Engine::ScriptedHeadset* WearHeadset(Engine::Runtime& runtime) {
    auto worn = std::make_unique<Engine::ScriptedHeadset>();
    Engine::ScriptedHeadset* headset = worn.get();
    runtime.Headset().Add(std::move(worn));
    return headset;
}
