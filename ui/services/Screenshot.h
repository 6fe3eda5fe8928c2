#pragma once

#include "engine/Event.h"
#include "engine/Routine.h"
#include "engine/drawing/Picture.h"
#include "engine/ui/GroupFade.h"

#include <string>

/// Saves the screen as it is among the user's pictures, and says where. `onTaken` comes when the picture
/// holds what it shall show.
Engine::Routine TakeScreenshot(Engine::Action<> onTaken = {});
/// The same with another picture. The time follows the name.
Engine::Routine KeepScreenshot(Engine::Picture picture, std::string name);
/// Lights up for a moment what covers the user's view.
Engine::Routine FlashScreen(Engine::Handle<Engine::GroupFade> light);
