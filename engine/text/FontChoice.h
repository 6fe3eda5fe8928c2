#pragma once

#include "engine/text/Font.h"

#include <cstdint>
#include <string_view>

namespace Engine {

using FontId = std::uint16_t;

/// What a text asks of its fonts; each font comes as near as it can.
struct FontWish {
    int weight = 400;
    bool italic = false;
    bool traditionalChinese = false;
};

/// The first font that has all of the characters, which are one as a user sees it.
FontId FontFor(std::u32string_view character, const FontWish& wish);

/// Opened by this call.
const Font& FontOf(FontId id);

/// The font of the interface's icons.
constexpr FontId IconFont = 0;
/// Of the family that most texts are set in, rather than one that steps in for it.
bool IsInterfaceFont(FontId id);
/// Of pictures, whose blanks are as wide as these.
bool IsEmojiFont(FontId id);

} // namespace Engine
