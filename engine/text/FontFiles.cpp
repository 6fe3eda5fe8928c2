/*
 * Maps font names to paths in `content/` or the system's font folder, without checking that the
 * file exists.
 */
#include "engine/text/FontFiles.h"

namespace Engine {

std::optional<std::string> FindFontFile(const std::string& name) {
    return name.starts_with("content/") ? name : "/usr/share/fonts/" + name;
}
int ArrivedFontFiles() { return 0; }

} // namespace Engine
