#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"

/// Saves the screen as it is among the user's pictures, and says where. `onTaken` comes when the picture
/// holds what it shall show.
Engine::Routine TakeScreenshot(Engine::Action<> onTaken = {});
