/*
 * Shows a long list through a few rows that take turns. `Show` and `Refresh` merely mark what is
 * out of date; `OnLateUpdate` then finds the first visible place and fills the rows whose place
 * has changed.
 */
#include "ui/widgets/LongList.h"

#include "engine/ui/FingerRoom.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

AnchoredRect& LongList::Content() const { return *Object().Get<ScrollView>()->Content(); }

float LongList::StepOf(float rowHeight) {
    const FingerRoom& fingers = FingerRoom::Current();
    return std::max(rowHeight, fingers.size) + fingers.gap;
}

void LongList::Show(int count, float rowHeight) {
    _count = count;
    _rowHeight = StepOf(rowHeight);
    Content().SetHeight(float(count) * _rowHeight);
    Content().SetAnchoredPosition({0, 0});
    Refresh();
}

void LongList::Refresh() {
    // No place has the index -1, so the next `OnLateUpdate` fills each row again.
    for (Row& row : _rows)
        row.index = -1;
}

void LongList::Reveal(int index) {
    ScrollView& view = *Object().Get<ScrollView>();
    const float top = float(index) * _rowHeight, place = Content().AnchoredPosition().y;
    const float highest = top + _rowHeight - view.Viewport()->Height();
    // Moves up to `top` or down to `highest`, or not at all. With steps of 50 and a view of 200,
    // row 10 lies between 350 and 500: from 0 it moves by 350, from 600 by -100.
    view.MoveBy({0, std::max(std::min(place, top), highest) - place});
}

void LongList::OnLateUpdate(float) {
    // Before the first `Show` there is no height to divide by.
    if (_rowHeight <= 0)
        return;
    const float height = Object().Get<ScrollView>()->Viewport()->Height();
    const std::size_t needed = std::size_t(std::ceil(height / _rowHeight)) + 1; // two of them in part
    if (_rows.size() < needed) {
        // The row for a place depends on the number of rows, which changes here.
        Refresh(); // all get other places
        while (_rows.size() < needed)
            _rows.push_back({AsRect(&_Row.Instantiate(Scene(), &Content()).Transform()), -1});
    }
    const int shown = int(_rows.size());
    const int first = std::max(int(Content().AnchoredPosition().y / _rowHeight), 0);
    for (int index = first; index < first + shown; ++index) {
        // With 5 rows, scrolling from place 3 to 4 gives row 3 the new place 8, and the other four
        // stay untouched.
        Row& row = _rows[std::size_t(index % shown)];
        if (row.index != index)
            Place(row, index);
    }
}

void LongList::Place(Row& row, int index) {
    // Noted even beyond the list's end, so that a hidden row isn't placed again in each frame.
    row.index = index;
    row.area->Object().SetActive(index < _count);
    if (index >= _count)
        return;
    row.area->SetAnchors({0, 1}, {1, 1});
    row.area->SetPivot({0.5f, 1});
    row.area->SetSizeDelta({0, _rowHeight - FingerRoom::Current().gap});
    row.area->SetAnchoredPosition({0, -float(index) * _rowHeight});
    OnShowRow(row.area->Object(), index);
}
