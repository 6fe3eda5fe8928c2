#pragma once

#include "engine/Routine.h"

/// Saves the screen as it is among the user's pictures, and says where.
Engine::Routine TakeScreenshot();
