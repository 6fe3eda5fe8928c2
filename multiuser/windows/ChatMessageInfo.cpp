/*
 * Lays out the whole text and then drops the glyphs of one part, so that two labels in one place
 * line up.
 */
#include "multiuser/windows/ChatMessageInfo.h"

#include <algorithm>

using namespace Engine;

void PartialLabel::Show(const std::string& beginning, const std::string& rest) {
    _beginning = beginning;
    SetText(beginning + rest);
}

void PartialLabel::Paint(Painter& painter) const {
    TextLayout shown = Layout();
    // The beginning is laid out alone to count its glyphs. The smaller number is taken, so that
    // `end` stays within the layout.
    const std::size_t glyphs =
        std::min(shown.glyphs.size(), LayOutText(_beginning, {.size = FontSize()}).glyphs.size());
    const auto end = shown.glyphs.begin() + std::ptrdiff_t(glyphs);
    if (_isBeginning)
        shown.glyphs.erase(end, shown.glyphs.end());
    else
        shown.glyphs.erase(shown.glyphs.begin(), end);
    painter.Draw(shown, CornerOf(shown, Area().LocalRect(), Alignment()), ShownColor());
}
