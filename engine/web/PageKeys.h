#pragma once

#include "engine/input/Input.h"
#include "engine/web/JsonObject.h"

namespace Engine {

/// Those that are held now, as pages count them.
int PageModifiers(const Input& input);

/// A key that went down or up, as a page hears of it. What letters and blanks write comes as a text of its
/// own.
JsonObject PageKey(const InputEvent& event, const Input& input);

} // namespace Engine
