#include "engine/OptionValue.h"

#include "engine/Text.h"
#include "engine/files/Files.h"

namespace Engine {

bool TakeOptionValue(const std::string& value, std::string& to) {
    to = value;
    if (value.starts_with('@')) {
        const Result<std::string> text = ReadFile(value.substr(1));
        to = text ? Trimmed(*text) : "";
    }
    return !to.empty();
}

} // namespace Engine
