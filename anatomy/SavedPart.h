#pragma once

#include "engine/Math.h"
#include "engine/Text.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Brantor::Anatomy {

/// A part as documents of views name it: "N01130010,True" for one that is faded, "N07130220,False,RightHalf",
/// "N08310020,False,Cut 0 0 -1 0.05".
struct SavedPart {
    std::string id;
    bool isFaded = false;
    /// In the body's space. Only what lies on its positive side is shown.
    std::optional<Engine::Vector4> cut;

    static SavedPart Read(std::string_view text) {
        const std::vector<std::string_view> pieces = Engine::Split(text, ',');
        return {std::string(pieces[0]), pieces.size() > 1 && pieces[1].find("True") != std::string_view::npos,
                pieces.size() > 2 ? ReadCut(pieces[2]) : std::nullopt};
    }

    std::string ToText() const {
        return id + (isFaded ? ",True" : ",False") + (cut ? "," + TextOf(*cut) : "");
    }

    /// Several in one text.
    static std::vector<SavedPart> ReadAll(std::string_view text) {
        std::vector<SavedPart> parts;
        for (const std::string_view entry : Engine::Split(text, ';')) {
            if (!entry.empty())
                parts.push_back(Read(entry));
        }
        return parts;
    }

private:
    static constexpr std::string_view Median = "RightHalf", Any = "Cut ";

    static std::optional<Engine::Vector4> ReadCut(std::string_view text) {
        if (text == Median)
            return Engine::Vector4(1, 0, 0, 0);
        if (!text.starts_with(Any))
            return std::nullopt;
        const std::vector<std::string_view> numbers = Engine::Split(text.substr(Any.size()), ' ');
        Engine::Vector4 plane(0);
        for (std::size_t i = 0; i < std::min<std::size_t>(4, numbers.size()); ++i)
            plane[int(i)] = Engine::ParseFloat(numbers[i]).value_or(0);
        const bool isPlane = Engine::IsFinite(Engine::Vector3(plane)) && std::isfinite(plane.w) &&
                             Engine::Vector3(plane) != Engine::Vector3(0);
        return isPlane ? std::optional(plane) : std::nullopt;
    }

    static std::string TextOf(const Engine::Vector4& plane) {
        if (plane == Engine::Vector4(1, 0, 0, 0))
            return std::string(Median);
        std::string text(Any);
        for (int i = 0; i < 4; ++i) // a tenth of a millimetre is enough, and 0 has no sign
            text += (i > 0 ? " " : "") + Engine::ToText(std::round(plane[i] * 1e4f) / 1e4f + 0.0f);
        return text;
    }
};

} // namespace Brantor::Anatomy
