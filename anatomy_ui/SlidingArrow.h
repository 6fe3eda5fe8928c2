#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/Routine.h"
#include "ui/windows/MenuToggleInfo.h"

/// The handle of a window that slides out of sight. `point` turns it to where a click will send the window.
MenuToggleInfo& CreateSlidingArrow(Engine::AnchoredRect& place, Engine::Action<bool> slide,
                                   Engine::Action<Engine::Transform&, bool> point);

/// Brings a window along an axis (0: x) to where its anchored position is `target`.
Engine::Routine Slide(Engine::Handle<Engine::AnchoredRect> window, int axis, float target, float seconds);
/// The same with the handle at `place`, which is rounder while its window is out of sight.
Engine::Routine SlideWithHandle(Engine::Handle<Engine::AnchoredRect> window, int axis, float target,
                                float seconds, Engine::Handle<Engine::AnchoredRect> place);
