#pragma once

#include "engine/Math.h"
#include "engine/Runtime.h"

#include <optional>

/// The `Subject` of an action has room for its whole movement. While that is paused, one looks only at where
/// its parts are seen now, in the lengths of `Subject`.
struct PausedSubject : Engine::Tracked {
    static Engine::Handle<PausedSubject> Current() {
        return Engine::Runtime::Current().Single<PausedSubject>();
    }

    std::optional<Engine::Rect> area;
};
