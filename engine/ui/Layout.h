#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/TextLayout.h"

namespace Engine {

/// An element's wishes in the layout around it. Below 0: none, its content decides.
class LayoutElement : public Component {
public:
    RECORD(LayoutElement, _ignored, _minWidth, _minHeight, _width, _height, _flexibleWidth, _flexibleHeight)

    bool IsIgnored() const { return _ignored; }
    void SetIgnored(bool ignored);
    Vector2 Min() const { return {_minWidth, _minHeight}; }
    Vector2 Preferred() const { return {_width, _height}; }
    Vector2 Flexible() const { return {_flexibleWidth, _flexibleHeight}; }
    void SetPreferred(const Vector2& size);
    void SetMin(const Vector2& size);

private:
    bool _ignored = false;
    float _minWidth = -1, _minHeight = -1, _width = -1, _height = -1, _flexibleWidth = -1,
          _flexibleHeight = -1;
};

enum class Fit { None, Preferred };
ENUMERATION(Fit, None, Preferred)

/// Gives its own rectangle the size that its content wants.
class SizeFitter : public Component {
public:
    RECORD(SizeFitter, _horizontal, _vertical)

    Fit Horizontal() const { return _horizontal; }
    Fit Vertical() const { return _vertical; }
    void SetFit(Fit horizontal, Fit vertical);

private:
    Fit _horizontal = Fit::None, _vertical = Fit::None;
};

/// Left, right, top, bottom.
struct Padding {
    int left = 0, right = 0, top = 0, bottom = 0;
    RECORD(Padding, left, right, top, bottom)
    friend bool operator==(const Padding&, const Padding&) = default;
};

/// Places the active children that don't ignore it.
class LayoutGroup : public Component {
public:
    RECORD(LayoutGroup, _padding, _alignment)

    const Padding& Edges() const { return _padding; }
    void SetEdges(const Padding& padding);
    void SetAlignment(Alignment alignment);

    virtual Vector2 PreferredSize() const = 0;
    virtual Vector2 MinSize() const = 0;
    virtual void Place() = 0;

protected:
    std::vector<AnchoredRect*> Elements() const;

    Padding _padding;
    Alignment _alignment = Alignment::UpperLeft;
};

/// In a row or a column. Children keep their own sizes in a direction that isn't controlled.
class LineLayout : public LayoutGroup {
public:
    RECORD_ON(LayoutGroup, LineLayout, _spacing, _controlsWidth, _controlsHeight, _expandsWidth,
              _expandsHeight)

    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing);

    Vector2 PreferredSize() const override;
    Vector2 MinSize() const override;
    void Place() override;

protected:
    virtual int Axis() const = 0; // 0: along x

    float _spacing = 0;
    bool _controlsWidth = true, _controlsHeight = true, _expandsWidth = false, _expandsHeight = false;
};

class HorizontalLayout final : public LineLayout {
public:
    RECORD_ON(LineLayout, HorizontalLayout)
    int Axis() const override { return 0; }
};

class VerticalLayout final : public LineLayout {
public:
    RECORD_ON(LineLayout, VerticalLayout)
    int Axis() const override { return 1; }
};

class GridLayout final : public LayoutGroup {
public:
    RECORD_ON(LayoutGroup, GridLayout, _cell, _spacing, _columns)

    void SetCell(const Vector2& size);

    Vector2 PreferredSize() const override;
    Vector2 MinSize() const override;
    void Place() override;

private:
    int ColumnCount() const;

    Vector2 _cell{100}, _spacing{0};
    int _columns = 0; // 0: as many as fit
};

/// What layouts and fitters would give an element.
Vector2 PreferredSize(const AnchoredRect& element);
Vector2 MinSize(const AnchoredRect& element);
/// Now instead of at the frame's end: sizes first, from the inside out, then places, from the outside in.
void LayOutNow(AnchoredRect& element);

} // namespace Engine
