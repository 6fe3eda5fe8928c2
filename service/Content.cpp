#include "service/Content.h"

#include "engine/Text.h"
#include "engine/files/Files.h"

#include <algorithm>

namespace Service {

std::optional<std::filesystem::path> FindIn(const std::filesystem::path& folder, const std::string& name) {
    std::error_code missing; // a folder that isn't there holds nothing
    for (const auto& entry : std::filesystem::directory_iterator(folder, missing)) {
        if (entry.path().filename() == name && entry.is_regular_file())
            return entry.path();
    }
    return std::nullopt;
}

std::string Content::Number() const {
    const Engine::Result<std::string> number = Engine::ReadFile(_folder / "number");
    return number ? std::string(Engine::Trimmed(*number)) : "0";
}

std::vector<std::string> Content::Catalogues() const {
    std::vector<std::string> names;
    std::error_code missing; // a folder that isn't there holds nothing
    for (const auto& entry : std::filesystem::directory_iterator(_folder, missing)) {
        if (entry.path().extension() == ".json")
            names.push_back(entry.path().filename().string());
    }
    std::ranges::sort(names);
    return names;
}

std::optional<std::filesystem::path> Content::FindPayload(const std::string& hash) const {
    if (hash.find_first_not_of("0123456789abcdef") != hash.npos)
        return std::nullopt; // a name that could lead elsewhere
    std::error_code missing;
    const std::filesystem::path file = _folder / "payloads" / hash;
    return std::filesystem::is_regular_file(file, missing) ? std::optional(file) : std::nullopt;
}

} // namespace Service
