#pragma once

#include "authoring/drawing/body/Part.h"

namespace Drawing {

/// The valves with their cusps, and the muscles and chords that hold those between atria and ventricles.
Parts MakeHeartValves();

} // namespace Drawing
