/*
 * Lays out and paints a text, keeping the last layout until something it depends on changes.
 * Setters discard the measurements through MarkTextChanged, and the const methods renew them when
 * asked. _layoutWidth tells what _layout holds: -1 nothing valid, 0 unbroken lines, more than 0
 * the width at which it was broken. Painting, carets and preferred sizes share this one layout.
 */
#include "engine/ui/Label.h"

#include "engine/Runtime.h"
#include "engine/text/FontFiles.h"
#include "engine/text/Shaping.h"

namespace Engine {

namespace {

struct ChineseForm : Tracked {
    bool isTraditional = false;
};

bool IsChineseTraditional() {
    return Runtime::Exists() && Runtime::Current().Single<ChineseForm>()->isTraditional;
}

} // namespace

void Label::SetText(std::string text) {
    if (text == _text)
        return;
    _text = std::move(text);
    MarkTextChanged();
}

void Label::SetFontSize(float size) {
    if (size == _size)
        return;
    _size = size;
    MarkTextChanged();
}

void Label::SetStyle(FontStyle style) {
    if (style == _style)
        return;
    _style = style;
    MarkTextChanged();
}

void Label::SetAlignment(Engine::Alignment alignment) {
    if (alignment == _alignment)
        return;
    _alignment = alignment;
    MarkTextChanged();
}

void Label::SetWraps(bool wraps) {
    if (wraps == _wraps)
        return;
    _wraps = wraps;
    MarkTextChanged();
}

void Label::SetHyphenates(bool hyphenates) {
    if (hyphenates == _hyphenates)
        return;
    _hyphenates = hyphenates;
    MarkTextChanged();
}

// Layout and preferred size stay as they are; the shortening happens only in Paint.
void Label::Abridge(float width) {
    if (width == _shownWidth)
        return;
    _shownWidth = width;
    MarkChanged();
}

void Label::WriteTraditionalChinese(bool traditional) {
    Runtime& runtime = Runtime::Current();
    if (std::exchange(runtime.Single<ChineseForm>()->isTraditional, traditional) == traditional)
        return;
    MarkAllChanged(runtime.Scene());
}

// The count is shared by all calls, so the work is done once for each change in it.
void Label::TakeNewFonts(const Engine::Scene& scene) {
    static int taken = 0;
    const int arrived = ArrivedFontFiles();
    if (std::exchange(taken, arrived) == arrived)
        return;
    ForgetShaped();
    MarkAllChanged(scene);
}

void Label::MarkAllChanged(const Engine::Scene& scene) {
    for (const auto* root : scene.Roots()) {
        // Inactive labels are included, as they would otherwise come back with an outdated layout.
        for (const Handle<Label>& label : root->Object().FindAllInChildren<Label>(Inactive::Include))
            label->MarkTextChanged();
    }
}

void Label::MarkTextChanged() {
    // No real width or area is negative, so each of these forces a new measurement.
    _layoutWidth = _preferredWidth = -1;
    _fittedArea = Vector2(-1);
    MarkChanged(News::Size);
}

TextStyle Label::StyleNow() const {
    TextStyle style{_size,      _style,      _weight,     _lineHeight,
                    _alignment, _evenDigits, _hyphenates, IsChineseTraditional()};
    if (!_bestFit)
        return style;
    // The fitting size is sought again only for a new area or after MarkTextChanged. The layout
    // made with the former size is then discarded.
    if (const Vector2 area = Area().Size(); area != _fittedArea) {
        _fittedArea = area;
        _fittedSize = FittingSize(_text, style, area, _smallestSize, _largestSize, _wraps);
        _layoutWidth = -1;
    }
    style.size = _fittedSize;
    return style;
}

float Label::PreferredWidth() const {
    // With best fit the area can change the font size without any setter being called, so the
    // stored width isn't relied on.
    if (_preferredWidth < 0 || _bestFit) {
        const TextStyle style = StyleNow();
        if (_layoutWidth != 0) {
            _layout = LayOutText(_text, style);
            _layoutWidth = 0;
        }
        _preferredWidth = _layout.size.x;
    }
    return _preferredWidth;
}

float Label::PreferredHeight() const { return Layout().size.y; }

const TextLayout& Label::Layout() const {
    float width = _wraps ? Area().Width() : 0;
    // A layout gives exactly the preferred width, but sums of places round.
    if (const float unbroken = PreferredWidth(); width <= 0 || unbroken <= width + 0.01f)
        width = 0;
    // Compared only after PreferredWidth, which may itself have put the unbroken layout here. With
    // 200 available, a text of 150 stays unbroken, and one of 340 is laid out again at 200. The
    // returned reference shows the stored layout, which later measurements overwrite.
    if (width != _layoutWidth) {
        _layout = LayOutText(_text, StyleNow(), width);
        _layoutWidth = width;
    }
    return _layout;
}

std::vector<TextCaret> Label::Carets() const {
    // Brings _layoutWidth up to date, so that the carets follow the same line breaks as the
    // painted text.
    Layout();
    return CaretsIn(_text, StyleNow(), _layoutWidth);
}

TextLayout Label::AbridgedLayout() const {
    constexpr std::string_view Ellipsis = "…";
    const TextStyle style = StyleNow();
    // With a shown width of 100 and an ellipsis of 12 there is room for 88; of stops at 0, 30, 60
    // and 90 the one at 60 is the last to fit. With no room at all only the ellipsis remains.
    const float room = _shownWidth - LayOutText(Ellipsis, style).size.x;
    std::size_t end = 0;
    for (const TextCaret& caret : Carets()) {
        if (caret.position.x > room)
            break;
        end = caret.byte;
    }
    while (end > 0 && _text[end - 1] == ' ')
        --end;
    return LayOutText(_text.substr(0, end) + std::string(Ellipsis), style);
}

void Label::Paint(Painter& painter) const {
    const Color color = ShownColor();
    if (color.a <= 0 || _text.empty())
        return;
    const TextLayout& layout = Layout();
    const Vector2 corner = CornerOf(layout, Area().LocalRect(), _alignment);
    if (_shownWidth > 0 && layout.lines == 1 && layout.size.x > _shownWidth + 0.01f)
        painter.Draw(AbridgedLayout(), corner, color);
    else
        painter.Draw(layout, corner, color);
}

} // namespace Engine
