#pragma once

namespace Engine {

/// Makes the interface toolkit known to templates. Once at the start; again does no harm.
void RegisterInterfaceComponents();

} // namespace Engine
