#pragma once

#include "scenes/BesideScene.h"
#include "scenes/RoomWorkspace.h"

namespace Brantor::Anatomy::Workspace {

/// Brings what is shown here to what somebody else in the room shows. What is the same already isn't touched,
/// so the user keeps what he has in his hand or open. Where he has done something since that replaces the
/// difference, it stays until that comes on top. Parts may still be on their way afterwards.
void Repair(const RoomWorkspace& there);
/// When they are here, with the actions behind the workspace.
void FinishRepair(const RoomWorkspace& there, const StepsBeside& beside);

} // namespace Brantor::Anatomy::Workspace
