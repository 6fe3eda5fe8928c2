#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Record.h"
#include "engine/drawing/TextLayout.h"

#include <vector>

namespace Engine {

/// What an element would like to have along one axis. A layout gives the preferred size when there is room,
/// never less than `min`, and shares out what is left over by `flexible`.
struct Extent {
    float min = 0, preferred = 0, flexible = 0;
};

/// An element's wishes in the layout around it. Below 0: none, its content decides.
class LayoutElement : public Component {
public:
    RECORD(LayoutElement, _ignored, _minWidth, _minHeight, _width, _height, _flexibleWidth, _flexibleHeight)

    bool IsIgnored() const { return _ignored; }
    void SetIgnored(bool ignored);
    Vector2 Min() const { return {_minWidth, _minHeight}; }
    Vector2 Preferred() const { return {_width, _height}; }
    Vector2 Flexible() const { return {_flexibleWidth, _flexibleHeight}; }
    void SetMin(const Vector2& size);
    void SetPreferred(const Vector2& size);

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

/// Places the children that are switched on and don't ignore it. Widths (axis 0) of all nested groups are
/// settled before the heights (axis 1), so that a text's height follows from its width.
class LayoutGroup : public Component {
public:
    RECORD(LayoutGroup, _padding, _alignment)

    const Padding& Edges() const { return _padding; }
    void SetEdges(const Padding& padding);
    void SetAlignment(Alignment alignment);

    /// What it needs for all children.
    Extent Wish(int axis) const;
    virtual void Place(int axis) = 0;
    /// Whether it decides about the children's sizes and not only about their places.
    virtual bool Sizes(int axis) const = 0;
    std::vector<AnchoredRect*> Elements() const;

protected:
    virtual Extent Measure(int axis) const = 0;
    AnchoredRect& Area() const;
    /// Left or top, and both together.
    float EdgeBefore(int axis) const { return float(axis == 0 ? _padding.left : _padding.top); }
    float BothEdges(int axis) const;
    /// 0 for left or top, 1 for right or bottom.
    float AlignedShare(int axis) const;
    void MarkChanged();

    Padding _padding;
    Alignment _alignment = Alignment::UpperLeft;

private:
    mutable Extent _wishes[2];
    mutable unsigned _measuredIn[2] = {0, 0};
};

/// In a row or a column. Children keep their own sizes in a direction that isn't controlled.
class LineLayout : public LayoutGroup {
public:
    RECORD_ON(LayoutGroup, LineLayout, _spacing, _controlsWidth, _controlsHeight, _expandsWidth,
              _expandsHeight)

    float Spacing() const { return _spacing; }
    void SetSpacing(float spacing);

    void Place(int axis) override;
    bool Sizes(int axis) const override { return axis == 0 ? _controlsWidth : _controlsHeight; }

protected:
    virtual int Axis() const = 0; // 0: along x
    Extent Measure(int axis) const override;

    float _spacing = 0;
    bool _controlsWidth = true, _controlsHeight = true, _expandsWidth = false, _expandsHeight = false;

private:
    Extent WishOfChild(const AnchoredRect& child, int axis) const;
    /// Along its own axis. Fingers may need more than the author's spacing.
    float SpaceBetween(const AnchoredRect& child, const AnchoredRect& next) const;
    void PlaceAcross(int axis);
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

/// Cells of one size, row after row.
class GridLayout final : public LayoutGroup {
public:
    RECORD_ON(LayoutGroup, GridLayout, _cell, _spacing, _columns)

    const Vector2& Cell() const { return _cell; }
    void SetCell(const Vector2& size);

    /// Which of so many cells lie, at least in part, between two distances from the upper edge.
    struct Part {
        int begin = 0, end = 0;
        friend bool operator==(const Part&, const Part&) = default;
    };
    Part CellsBetween(float top, float bottom, int count) const;
    /// The elements stand in the cells from `begin` on, and there is room for `count`. So a long list needs
    /// elements only where it is seen.
    void SetPart(int begin, int count);

    void Place(int axis) override;
    bool Sizes(int) const override { return true; }

protected:
    Extent Measure(int axis) const override;

private:
    int ColumnCount() const;
    int CellCount() const;
    float SpaceAlong(int axis) const;

    Vector2 _cell{100}, _spacing{0};
    int _columns = 0; // 0: as many as fit
    int _begin = 0, _count = 0;
};

/// For components that follow the sizes around them.
struct LaidOutHandler {
    /// Its element's size, or something below it, is another than before.
    virtual void OnLaidOut() = 0;

protected:
    virtual ~LaidOutHandler() = default;
};

/// What layouts and fitters would give an element.
Vector2 PreferredSize(const AnchoredRect& element);
/// Brings the element, and all that its size depends on, up to date now instead of at the frame's end. Works
/// for inactive ones too.
void LayOutNow(AnchoredRect& element);
/// The same for everything below that has changed.
void LayOutBelow(AnchoredRect& top);

} // namespace Engine
