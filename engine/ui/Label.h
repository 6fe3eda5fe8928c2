#pragma once

#include "engine/drawing/TextLayout.h"
#include "engine/ui/Graphic.h"

#include <string>

namespace Engine {

/// A text.
class Label : public Graphic {
public:
    RECORD_ON(Graphic, Label, _text, _size, _style, _weight, _lineHeight, _alignment, _wraps, _evenDigits,
              _bestFit, _smallestSize, _largestSize)

    const std::string& Text() const { return _text; }
    void SetText(std::string text);
    float FontSize() const { return _size; }
    void SetFontSize(float size);
    FontStyle Style() const { return _style; }
    void SetStyle(FontStyle style);
    Engine::Alignment Alignment() const { return _alignment; }
    void SetAlignment(Engine::Alignment alignment);
    void SetWraps(bool wraps);
    /// Off for a text that the user writes, in which he would look for the hyphens.
    void SetHyphenates(bool hyphenates);
    /// Shows only so much of a line that is longer, with "…" at its end; 0 shows all.
    void Abridge(float width);
    /// For all labels; until the first call they write simplified Chinese.
    static void WriteTraditionalChinese(bool traditional);
    /// For all labels, once a frame: fonts may have arrived that a text has waited for.
    static void TakeNewFonts(const Engine::Scene& scene);

    /// Up to date at once after every change; the height is for the present width.
    float PreferredWidth() const;
    float PreferredHeight() const;
    float PreferredAlong(int axis) const override { return axis == 0 ? PreferredWidth() : PreferredHeight(); }
    const TextLayout& Layout() const;
    std::vector<TextCaret> Carets() const;
    void Paint(Painter& painter) const override;

private:
    TextStyle StyleNow() const;
    TextLayout AbridgedLayout() const;
    void MarkTextChanged();
    static void MarkAllChanged(const Engine::Scene& scene);

    std::string _text;
    float _size = 17;
    FontStyle _style = FontStyle::Normal;
    int _weight = 400;
    float _lineHeight = 1.35f;
    Engine::Alignment _alignment = Engine::Alignment::MiddleLeft;
    bool _wraps = true;
    bool _evenDigits = false;
    bool _bestFit = false;
    float _smallestSize = 10, _largestSize = 40;
    bool _hyphenates = true;
    float _shownWidth = 0; // 0: all
    mutable TextLayout _layout;
    mutable float _layoutWidth = -1;    // for which `_layout` was made; 0: without breaks, below 0: none yet
    mutable float _preferredWidth = -1; // below 0: not measured yet
    mutable Vector2 _fittedArea{-1};    // for which `_fittedSize` was found
    mutable float _fittedSize = 0;
};

} // namespace Engine
