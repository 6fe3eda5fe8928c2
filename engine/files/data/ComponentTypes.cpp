/*
 * Keeps one table from component names to the types that make them, filled by
 * RegisterComponentType and searched by FindComponentType, and turns authored text into the
 * numbers and colours that the templates in the header ask for.
 */
#include "engine/Template.h"

#include <array>

namespace Engine {

namespace {

using Types = std::map<std::string, std::unique_ptr<ComponentType>, std::less<>>;

// Types are the same for every run, so this outlives the runtimes of tests.
Types& AllTypes() {
    static Types types;
    return types;
}

} // namespace

void RegisterComponentType(std::string_view name, std::unique_ptr<ComponentType> type) {
    // A name registered again replaces its type, and pointers found earlier for that name then
    // dangle.
    AllTypes()[std::string(name)] = std::move(type);
}

const ComponentType* FindComponentType(std::string_view name) {
    const auto found = AllTypes().find(name);
    return found == AllTypes().end() ? nullptr : found->second.get();
}

int Authored::ReadNumbers(std::string_view text, float* numbers, int count) {
    int read = 0;
    for (std::string_view rest = Trimmed(text); !rest.empty(); ++read) {
        const auto [first, more] = SplitOnce(rest, ' ');
        const std::optional<float> number = ParseFloat(first);
        // What was read before a failure is already written: with room for 2, "1 2 3" stores 1 and
        // 2, then returns -1.
        if (!number || read == count)
            return -1;
        numbers[read] = *number;
        rest = Trimmed(more);
    }
    return read;
}

std::optional<Color> Authored::ReadColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9))
        return std::nullopt;
    std::array<float, 4> channels{1, 1, 1, 1};
    for (std::size_t i = 1; i < text.size(); ++i) {
        const std::size_t digit =
            std::string_view("0123456789ABCDEF").find(text[i] >= 'a' ? char(text[i] - 32) : text[i]);
        if (digit == std::string_view::npos)
            return std::nullopt;
        float& channel = channels[(i - 1) / 2];
        // The first digit of a pair counts sixteens and the second completes it: "80" gives 128,
        // then (128 + 0) / 255, about 0.5. Without a fourth pair, alpha stays 1.
        channel = i % 2 ? float(digit) * 16 : (channel + float(digit)) / 255;
    }
    return Color{channels[0], channels[1], channels[2], channels[3]};
}

} // namespace Engine
