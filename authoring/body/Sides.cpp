#include "authoring/body/Sides.h"

#include <string_view>
#include <utility>

namespace Content {

std::string OnRight(std::string name) {
    constexpr std::pair<std::string_view, std::string_view> Sides[] = {
        {"Left", "Right"}, {"left", "right"}, {"sinister", "dexter"}, {"sinistr", "dextr"}};
    for (const auto& [left, right] : Sides) {
        for (std::size_t at = name.find(left); at != std::string::npos;
             at = name.find(left, at + right.size()))
            name.replace(at, left.size(), right);
    }
    return name;
}

} // namespace Content
