#pragma once

namespace Engine {

/// Makes the user's hands and eyes known to templates. Once at the start; again does no harm.
void RegisterHeadsetComponents();

} // namespace Engine
