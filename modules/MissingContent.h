#pragma once

#include "engine/Component.h"

namespace Brantor {

/// Says it when something of the body can't be fetched, as long as `module` lives. Without any of it the user
/// goes back to the lobby.
void TellMissingContent(Engine::Component& module);

} // namespace Brantor
