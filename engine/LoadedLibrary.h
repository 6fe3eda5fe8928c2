#pragma once

#include "engine/Result.h"

namespace Engine {

/// What a library beside the program has under a name. It is loaded with the first call and then stays.
Result<const void*> FindInLibrary(const char* library, const char* name);

} // namespace Engine
