#include "engine/text/FontFiles.h"

#include "engine/files/Embedded.h"

#include <emscripten/emscripten.h>

#include <filesystem>

namespace Engine {

// The page brings the fonts that everybody needs; the others are fetched with the first text that wants them.
std::optional<std::string> FindFontFile(const std::string& name) {
    if (ReadEmbedded(name))
        return name;
    const std::string file = "/fonts/" + std::filesystem::path(name).filename().string();
    std::error_code missing;
    if (std::filesystem::exists(file, missing))
        return file;
    EM_ASM({ Module.fetchFont(UTF8ToString($0)); }, file.c_str());
    return std::nullopt;
}

int ArrivedFontFiles() {
    return EM_ASM_INT({ return Module.arrivedFonts; });
}

} // namespace Engine
