#pragma once

#include "engine/files/XmlDocument.h"

namespace Engine {

/// The characters inside an element and all those below it, in their order. Empty for none.
std::string WholeText(const XmlElement& element);

} // namespace Engine
