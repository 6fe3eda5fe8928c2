#pragma once

#include <optional>
#include <string>

namespace Engine {

/// Where a font's file lies, by its path below the system's fonts, or in `content/`. None while it is still
/// on its way here.
std::optional<std::string> FindFontFile(const std::string& name);

/// Grows with each file that has arrived, so that texts can be set anew.
int ArrivedFontFiles();

} // namespace Engine
