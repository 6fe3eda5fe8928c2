/*
 * Measures and places interface elements, one axis at a time. Visit walks down from a top element
 * through what was resized or carries news of a size. Where no group around it has done so
 * already, it calls Arrange for widths and then for heights: wishes are gathered from the inside
 * out by WishOf and Measure, and sizes are given from the outside in by Place. `currentPass`
 * limits how long a group's measured wish is kept, so it has to be raised before a new
 * measurement. Handlers run after the whole walk, and another round picks up what they change.
 */
#include "engine/ui/Layout.h"

#include "engine/Log.h"
#include "engine/Scene.h"
#include "engine/ui/FingerRoom.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Parts.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

// Groups measure themselves once in each pass, however often they are asked.
unsigned currentPass = 0;

// Setters announce a size only when this returns true, so a handler that sets the same value again
// doesn't cause another round in LayOutBelow.
template <class T> bool Change(T& value, const T& wanted) {
    if (value == wanted)
        return false;
    value = wanted;
    return true;
}

// 0 is a real wish; only a value below 0 leaves the decision to the content.
float WishOr(float wish, float content) { return wish >= 0 ? wish : content; }

// Takes the largest wishes among the enabled graphics and groups, then lets a LayoutElement
// override min, preferred and flexible one by one.
Extent WishOf(const AnchoredRect& element, int axis) {
    Extent wish;
    const LayoutElement* own = nullptr;
    for (const Component* component : element.Object().Components()) {
        const Part part = PartOf(*component);
        if (part == Part::None || !component->IsAlive() || !component->IsEnabled())
            continue;
        if (part == Part::LayoutElement)
            own = static_cast<const LayoutElement*>(component);
    }
    // A wish of its own saves measuring the content.
    const bool asksContent = !own || own->Preferred()[axis] < 0;
    for (const Component* component : element.Object().Components()) {
        const Part part = PartOf(*component);
        if ((part != Part::Graphic && part != Part::LayoutGroup) || !component->IsAlive() ||
            !component->IsEnabled())
            continue;
        // Groups are asked even when the preferred size is given, because their min and flexible
        // still count where the LayoutElement leaves them open.
        if (part == Part::LayoutGroup) {
            const Extent content = static_cast<const LayoutGroup*>(component)->Wish(axis);
            wish.min = std::max(wish.min, content.min);
            wish.preferred = std::max(wish.preferred, content.preferred);
            wish.flexible = std::max(wish.flexible, content.flexible);
        } else if (asksContent) {
            wish.preferred =
                std::max(wish.preferred, static_cast<const Graphic*>(component)->PreferredAlong(axis));
        }
    }
    if (own) {
        wish.min = WishOr(own->Min()[axis], wish.min);
        wish.preferred = WishOr(own->Preferred()[axis], wish.preferred);
        wish.flexible = WishOr(own->Flexible()[axis], wish.flexible);
    }
    // With a preferred size of 50 of its own and a group inside that needs at least 80, the
    // element wishes for 80. LineLayout shrinks from preferred towards min and relies on this
    // order.
    wish.preferred = std::max(wish.preferred, wish.min);
    return wish;
}

bool Fits(const AnchoredRect& element, int axis) {
    const SizeFitter* fitter = FindPart<SizeFitter>(element.Object(), Part::Fitter);
    return fitter && (axis == 0 ? fitter->Horizontal() : fitter->Vertical()) == Fit::Preferred;
}

void SetSizeAlong(AnchoredRect& element, int axis, float size) {
    Vector2 sizes = element.Size();
    if (sizes[axis] == size)
        return;
    sizes[axis] = size;
    element.SetSize(sizes);
}

/// Holds the element at its parent's left or top edge.
void PlaceAlong(AnchoredRect& element, int axis, float inset, float size) {
    // Insets count from the left and from the top, but y grows upwards, so axis 1 is anchored at
    // 1. The vectors are read whole and changed in one component, which keeps the other axis as it
    // was.
    const float anchor = axis == 0 ? 0 : 1;
    Vector2 min = element.AnchorMin(), max = element.AnchorMax(), delta = element.SizeDelta(),
            position = element.AnchoredPosition();
    min[axis] = max[axis] = anchor;
    delta[axis] = size;
    const float pivot = element.Pivot()[axis];
    // This is where the pivot goes: inset 10, size 40 and pivot 0.5 give 30 along x and -30 along
    // y.
    position[axis] = axis == 0 ? inset + size * pivot : -inset - size * (1 - pivot);
    element.SetAnchors(min, max);
    element.SetSizeDelta(delta);
    element.SetAnchoredPosition(position);
}

/// One axis of an element and of the groups directly inside one another.
void Arrange(AnchoredRect& element, int axis, bool isSized) {
    // A fitter has a say only where no group around the element decides its size. It must come
    // before Place, which divides up the size found here.
    if (!isSized && Fits(element, axis))
        SetSizeAlong(element, axis, WishOf(element, axis).preferred);
    LayoutGroup* group = FindPart<LayoutGroup>(element.Object(), Part::LayoutGroup);
    if (!group)
        return;
    group->Place(axis);
    for (AnchoredRect* child : group->Elements())
        Arrange(*child, axis, group->Sizes(axis));
}

bool IsIgnored(const SceneObject& object) {
    const LayoutElement* element = FindPart<LayoutElement>(object, Part::LayoutElement);
    return element && element->IsIgnored();
}

/// `isArranged`: by a group around it.
void Visit(Transform& element, bool isArranged, std::vector<Handle<Component>>& handlers) {
    AnchoredRect* area = AsRect(&element);
    const bool isResized = area && area->TakeResized();
    // A branch without news is skipped whole, so a change deep inside is found only if the
    // elements above it carry the news too.
    if (!isResized && !element.Has(News::Size))
        return;
    const SceneObject& object = element.Object();
    const LayoutGroup* group = FindPart<LayoutGroup>(object, Part::LayoutGroup);
    // What stands in a group got its sizes when Arrange came down from there. Arranging it again
    // as a top would let its fitter override them.
    if (area && !isArranged && (group || FindPart<SizeFitter>(object, Part::Fitter))) {
        for (const int axis : {0, 1}) {
            // Each axis needs a pass of its own: heights follow from the widths just set, and a
            // wish kept from before would belong to the old ones.
            ++currentPass;
            Arrange(*area, axis, false);
        }
        // Called for its effect, not its result: arranging may just have resized this element
        // itself.
        area->TakeResized();
    }
    for (Transform* child : element.Children()) {
        // A child that ignores the group is passed on as not arranged, so its own group or fitter
        // starts afresh.
        if (child->Object().IsSwitchedOn())
            Visit(*child, group && !IsIgnored(child->Object()), handlers);
    }
    // Comes after arranging, so that news from the layout's own work goes too, and before the
    // handlers run, so that theirs stays for the next round.
    element.Forget(News::Size);
    for (Component* component : object.Components()) {
        if (PartOf(*component) == Part::LaidOutHandler && component->IsAlive() && component->IsEnabled())
            handlers.push_back(component);
    }
}

} // namespace

void LayoutElement::SetIgnored(bool ignored) {
    if (Change(_ignored, ignored))
        Transform().Announce(News::Size);
}

void LayoutElement::SetMin(const Vector2& size) {
    // Both values are stored before the test; `||` alone would skip the height once the width has
    // changed.
    const bool changed = Change(_minWidth, size.x);
    if (Change(_minHeight, size.y) || changed)
        Transform().Announce(News::Size);
}

void LayoutElement::SetPreferred(const Vector2& size) {
    const bool changed = Change(_width, size.x);
    if (Change(_height, size.y) || changed)
        Transform().Announce(News::Size);
}

void SizeFitter::SetFit(Fit horizontal, Fit vertical) {
    const bool changed = Change(_horizontal, horizontal);
    if (Change(_vertical, vertical) || changed)
        Transform().Announce(News::Size);
}

void LayoutGroup::SetEdges(const Padding& padding) {
    if (Change(_padding, padding))
        MarkChanged();
}

void LayoutGroup::SetAlignment(Alignment alignment) {
    if (Change(_alignment, alignment))
        MarkChanged();
}

Extent LayoutGroup::Wish(int axis) const {
    // Changes to the children within the same pass don't show in the kept wish.
    if (_measuredIn[axis] != currentPass) {
        _wishes[axis] = Measure(axis);
        _measuredIn[axis] = currentPass;
    }
    return _wishes[axis];
}

// Measure and Place both take their children from here, so they agree on which ones count and in
// what order.
std::vector<AnchoredRect*> LayoutGroup::Elements() const {
    std::vector<AnchoredRect*> elements;
    elements.reserve(Transform().Children().size());
    for (Engine::Transform* child : Transform().Children()) {
        AnchoredRect* element = AsRect(child);
        if (element && child->Object().IsSwitchedOn() && !IsIgnored(child->Object()))
            elements.push_back(element);
    }
    return elements;
}

AnchoredRect& LayoutGroup::Area() const {
    AnchoredRect* area = AsRect(&Transform());
    Require(area != nullptr, "A layout stands in a rectangle");
    return *area;
}

float LayoutGroup::BothEdges(int axis) const {
    return float(axis == 0 ? _padding.left + _padding.right : _padding.top + _padding.bottom);
}

float LayoutGroup::AlignedShare(int axis) const {
    // The value is read as row * 3 + column: 5 is column 2 and row 1, which gives 1 along x and
    // 0.5 along y. The conversion to float before the division keeps the half.
    return float(axis == 0 ? int(_alignment) % 3 : int(_alignment) / 3) / 2;
}

void LayoutGroup::MarkChanged() { Transform().Announce(News::Size); }

void LineLayout::SetSpacing(float spacing) {
    if (Change(_spacing, spacing))
        MarkChanged();
}

Extent LineLayout::WishOfChild(const AnchoredRect& child, int axis) const {
    Extent wish;
    // A child whose size isn't controlled gets equal min and preferred, so it keeps its length
    // when others shrink.
    if (Sizes(axis))
        wish = WishOf(child, axis);
    else
        wish.min = wish.preferred = Fits(child, axis) ? WishOf(child, axis).preferred : child.Size()[axis];
    // Expanding gives each child at least one share of the room left over. Where sizes aren't
    // controlled, this widens the child's cell and not the child.
    if (axis == 0 ? _expandsWidth : _expandsHeight)
        wish.flexible = std::max(wish.flexible, 1.0f);
    return wish;
}

float LineLayout::SpaceBetween(const AnchoredRect& child, const AnchoredRect& next) const {
    const FingerRoom& fingers = FingerRoom::Current();
    if (fingers.gap <= 0)
        return _spacing;
    const auto lengthOf = [&](const AnchoredRect& element) {
        // A child that fills has no final length yet while gaps are summed up, so the finger size
        // stands in for it. WishOf is asked directly, so growth that comes merely from
        // `_expandsWidth` or `_expandsHeight` doesn't count as filling.
        const bool fills = Sizes(Axis()) && WishOf(element, Axis()).flexible > 0;
        return fills ? fingers.size : WishOfChild(element, Axis()).preferred;
    };
    return std::max(_spacing,
                    fingers.Between(child.Object(), lengthOf(child), next.Object(), lengthOf(next)));
}

// Along its own axis wishes add up, across it the largest counts. Children of 30 and 50 with a gap
// of 10 and edges of 5 and 5 prefer 100 along the axis.
Extent LineLayout::Measure(int axis) const {
    const std::vector<AnchoredRect*> elements = Elements();
    Extent all;
    for (const AnchoredRect* element : elements) {
        const Extent wish = WishOfChild(*element, axis);
        if (axis == Axis()) {
            all.min += wish.min;
            all.preferred += wish.preferred;
            all.flexible += wish.flexible;
        } else {
            all.min = std::max(all.min, wish.min);
            all.preferred = std::max(all.preferred, wish.preferred);
            all.flexible = std::max(all.flexible, wish.flexible);
        }
    }
    float rest = BothEdges(axis);
    for (std::size_t i = 1; axis == Axis() && i < elements.size(); ++i)
        rest += SpaceBetween(*elements[i - 1], *elements[i]);
    // Edges and gaps go into min as well, since they don't shrink.
    return {all.min + rest, all.preferred + rest, all.flexible};
}

void LineLayout::Place(int axis) {
    if (axis != Axis())
        return PlaceAcross(axis);
    const Extent all = Wish(axis);
    const float size = Area().Size()[axis], left = size - all.preferred, share = AlignedShare(axis);
    // With 60 left over and flexible shares of 1 and 2, `forEach` is 20 and the cells grow by 20
    // and 40.
    const float forEach = left > 0 && all.flexible > 0 ? left / all.flexible : 0;
    // Where there is too little room, all shrink alike.
    const float between = left < 0 && all.preferred > all.min
                              ? std::clamp((size - all.min) / (all.preferred - all.min), 0.0f, 1.0f)
                              : 1;
    // Alignment moves the row only when nothing takes up the rest. If room is short, the row
    // starts at the edge whatever the alignment.
    float at = EdgeBefore(axis) + (left > 0 && forEach == 0 ? left * share : 0);
    const AnchoredRect* before = nullptr;
    for (AnchoredRect* element : Elements()) {
        at += before ? SpaceBetween(*before, *element) : 0;
        before = element;
        const Extent wish = WishOfChild(*element, axis);
        // Two children with min 50 and preferred 100 in a room of 150 give `between` = (150 - 100)
        // / (200 - 100) = 0.5, so each cell is 75. Below the summed minimum it stays 0 and the row
        // runs over its far end.
        const float cell = wish.min + (wish.preferred - wish.min) * between + wish.flexible * forEach;
        const float own = Sizes(axis) ? cell : wish.preferred;
        // A child of 40 in a cell of 100 with a share of 0.5 starts 30 into it. The next one
        // follows after the cell, not after the child.
        PlaceAlong(*element, axis, at + (cell - own) * share, own);
        at += cell;
    }
}

void LineLayout::PlaceAcross(int axis) {
    const float room = Area().Size()[axis] - BothEdges(axis), share = AlignedShare(axis);
    for (AnchoredRect* element : Elements()) {
        const Extent wish = WishOfChild(*element, axis);
        float own = wish.preferred;
        // Min wins over the room: with a room of 100, preferred 140 and min 120 the child gets 120
        // and, if centred, sticks out by 10 on both sides.
        if (Sizes(axis))
            own = std::max(wish.min, wish.flexible > 0 ? room : std::min(room, wish.preferred));
        PlaceAlong(*element, axis, EdgeBefore(axis) + (room - own) * share, own);
    }
}

void GridLayout::SetCell(const Vector2& size) {
    if (Change(_cell, size))
        MarkChanged();
}

float GridLayout::SpaceAlong(int axis) const {
    const std::vector<AnchoredRect*> elements = Elements();
    if (elements.empty())
        return _spacing[axis];
    // Cells are alike, so the gap from the first element to itself stands for every gap.
    const SceneObject& first = elements.front()->Object();
    return std::max(_spacing[axis], FingerRoom::Current().Between(first, _cell[axis], first, _cell[axis]));
}

int GridLayout::ColumnCount() const {
    if (_columns > 0)
        return _columns;
    // n columns have n - 1 gaps, hence the added space: cells of 100 with a space of 10 in a room
    // of 320 give 330 / 110 = 3. The 0.01 saves a column that fits exactly from rounding, and the
    // limit of 1 prevents a division by zero.
    const float room = Area().Width() - BothEdges(0) + SpaceAlong(0);
    return std::max(1, int((room + 0.01f) / std::max(_cell.x + SpaceAlong(0), 1.0f)));
}

// Cells before `_begin` and after the last element count too, so a partly filled list keeps its
// full size.
int GridLayout::CellCount() const { return std::max(_count, _begin + int(Elements().size())); }

GridLayout::Part GridLayout::CellsBetween(float top, float bottom, int count) const {
    const float step = _cell.y + SpaceAlong(1);
    // With rows 110 apart, 3 columns and no edge, the stretch from 120 to 250 touches rows 1 and 2
    // and gives cells 3 up to, but not including, 9.
    const auto cellsAbove = [&](float row) {
        return int(std::clamp(row * float(ColumnCount()), 0.0f, float(count)));
    };
    return {cellsAbove(std::floor((top - EdgeBefore(1)) / step)),
            cellsAbove(std::ceil((bottom - EdgeBefore(1)) / step))};
}

void GridLayout::SetPart(int begin, int count) {
    // Two statements, so that a new begin can't keep a new count from being stored.
    const bool isElsewhere = Change(_begin, begin), isLonger = Change(_count, count);
    if (isElsewhere || isLonger)
        MarkChanged();
}

Extent GridLayout::Measure(int axis) const {
    const int count = CellCount();
    const float space = SpaceAlong(axis);
    const auto length = [&](int cells) {
        // For no cells the limit of 0 keeps the subtracted space from eating into the edges.
        return BothEdges(axis) + std::max(0.0f, float(cells) * (_cell[axis] + space) - space);
    };
    if (axis == 1) {
        // Unless `_columns` is set, the number of rows depends on the present width, so widths
        // must be placed first. 7 cells in 3 columns round up to 3 rows.
        const float rows = length((count + ColumnCount() - 1) / ColumnCount());
        return {rows, rows, 0};
    }
    if (_columns > 0)
        return {length(_columns), length(_columns), 0};
    // Prefers a roughly square block, 4 columns for 10 cells, but can do with a single one.
    return {length(std::min(count, 1)), length(int(std::ceil(std::sqrt(float(count))))), 0};
}

void GridLayout::Place(int axis) {
    const std::vector<AnchoredRect*> elements = Elements();
    const int count = CellCount(), columns = ColumnCount();
    const int cells = axis == 0 ? std::min(count, columns) : (count + columns - 1) / columns;
    const float step = _cell[axis] + SpaceAlong(axis), used = float(cells) * step - SpaceAlong(axis);
    // The block is aligned as a whole; an unfinished last row starts at the same left edge as the
    // others.
    const float start =
        EdgeBefore(axis) + (Area().Size()[axis] - BothEdges(axis) - used) * AlignedShare(axis);
    int place = _begin;
    for (AnchoredRect* element : elements) {
        // With 3 columns, place 7 is column 1 of row 2. Counting from `_begin` puts the elements
        // of a part where they would stand in the full list.
        const int cell = axis == 0 ? place % columns : place / columns;
        PlaceAlong(*element, axis, start + float(cell) * step, _cell[axis]);
        ++place;
    }
}

Vector2 PreferredSize(const AnchoredRect& element) {
    // Nothing is placed here, so the height is for the width that the element has now, not for the
    // preferred one.
    ++currentPass;
    return {WishOf(element, 0).preferred, WishOf(element, 1).preferred};
}

void LayOutBelow(AnchoredRect& top) {
    // Handlers may change sizes again; a view that shows and hides its bars for ever must not hold the frame.
    for (int round = 0; round < 4; ++round) {
        std::vector<Handle<Component>> handlers;
        Visit(top, false, handlers);
        if (handlers.empty())
            return;
        for (const Handle<Component>& handler : handlers) {
            try {
                // An earlier handler may have destroyed this component, so the handle is tested
                // first. LaidOutHandler isn't derived from Component, which is why the cast has to
                // be dynamic.
                if (handler)
                    dynamic_cast<LaidOutHandler&>(*handler).OnLaidOut();
            } catch (...) {
                // Caught for each handler, so that the others still run.
                Log::Exception("A layout's handler failed", handler.Get());
            }
        }
    }
}

void LayOutNow(AnchoredRect& element) {
    // What is switched off is left out by the layouts around it and then has one of its own.
    std::vector<Handle<AnchoredRect>> tops;
    AnchoredRect* highest = &element;
    for (Transform* at = &element; at; at = at->Parent()) {
        AnchoredRect* area = AsRect(at);
        if (!area)
            continue;
        highest = area;
        if (!at->Object().IsSwitchedOn())
            tops.push_back(area);
    }
    // If the highest rectangle is itself switched off, it is already in the list and mustn't be
    // laid out twice.
    if (tops.empty() || tops.back() != highest)
        tops.push_back(highest);
    // From the outermost inwards, since inner sizes may depend on outer ones. Handlers run in
    // between, so each handle is tested again.
    for (auto top = tops.rbegin(); top != tops.rend(); ++top) {
        if (*top)
            LayOutBelow(**top);
    }
}

} // namespace Engine
