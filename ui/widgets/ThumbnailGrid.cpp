/*
 * Keeps buttons only for those items of a long list that are in or near the visible part of a
 * scroll view. `OnUpdate` compares the visible part with the last one and refreshes when it has
 * changed; `Show` then drops the buttons that have left and makes the missing ones. New items wait
 * in `_awaited` until `ShowPicture` reads their pictures in tasks, a few at a time.
 */
#include "ui/widgets/ThumbnailGrid.h"

#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Tasks.h"
#include "engine/ui/ScrollView.h"
#include "ui/factory/AppUIManager.h"
#include "ui/themes/ThemeManager.h"
#include "ui/widgets/FramedPicture.h"
#include "ui/windows/ItemBadges.h"

#include <algorithm>

using namespace Engine;
using Brantor::AppUIManager;

/// And a row above and below, which is there when it comes.
GridLayout::Part ThumbnailGrid::InView() const {
    const float top = AsRect(&Transform())->AnchoredPosition().y, row = _ItemRect->Height();
    const float height = Object().FindInParents<ScrollView>()->Viewport()->Height();
    // With rows of 100, a position of 250 and a viewport of 400, the cells between 150 and 750 are
    // taken.
    return Object().Get<GridLayout>()->CellsBetween(top - row, top + height + row, int(_items.size()));
}

void ThumbnailGrid::Show(Items items) {
    const Items before = std::exchange(_items, std::move(items));
    // This needs the new list, whose size limits the part; the iterators below rely on it.
    _inView = InView();
    const auto begin = _items.begin() + _inView.begin, end = _items.begin() + _inView.end;
    for (const std::shared_ptr<Item>& item : before) {
        // Items are compared by pointer, so one that is in both lists and still in view keeps its
        // button and picture.
        if (std::find(begin, end, item) == end)
            item->Drop();
    }
    for (auto item = begin; item != end; ++item) {
        if (!(*item)->button) {
            Create(**item);
            _awaited.push_back(*item);
        }
        (*item)->button->Transform().SetSiblingIndex(int(item - begin));
    }
    // Sibling indices count from the first visible item, so the layout has to know which item that
    // is and how many there are in all.
    Object().Get<GridLayout>()->SetPart(_inView.begin, int(_items.size()));
    if (_Message)
        _Message->Object().SetActive(_items.empty());
}

void ThumbnailGrid::Create(Item& item) {
    SceneObject& object = AppUIManager::Instance()->CreateItemButton(
        _ItemTemplate, Transform(), "", "", item.onClicked, _ItemRect, [&item](ItemButtonInfo& info) {
            // The foreground stays off until `ShowPicture` has a sprite for it.
            info._Foreground->Object().SetActive(false);
            info.ShowOwnName(item.name);
            info.ActivateBorderOnHover();
            KeepPainted(info);
        });
    object.SetName(item.name);
    item.button = object.Get<ItemButtonInfo>();
    SizeBadges(*item.button);
    item.onMade(*item.button);
}

void ThumbnailGrid::OnUpdate(float) {
    if (InView() != _inView)
        Refresh();
    constexpr int AtOnce = 8; // so that after a long way those that are seen come first
    // An item that was scrolled away before its turn has lost its button, and its picture needn't
    // be read.
    std::erase_if(_awaited, [](const auto& item) { return !item->button; });
    while (!_awaited.empty() && _picturesOnTheWay < AtOnce) {
        ShowPicture(_awaited.front());
        _awaited.erase(_awaited.begin());
    }
}

/// An item without one stays dark.
void ThumbnailGrid::ShowPicture(const std::shared_ptr<Item>& item) {
    ++_picturesOnTheWay;
    // The task and its end share this result. It starts as an error, so a reading that throws
    // leaves something the end can recognise.
    const auto picture = std::make_shared<Result<Picture>>(Error("It hasn't been read"));
    const Vector2 frame = item->button->_Foreground->Area().Size(); // above the name
    // The frame is measured here and only its proportion goes along: 200 by 100 gives 2. The
    // captured pointer keeps the item alive until the reading is over.
    const auto read = [=, aspect = frame.x / frame.y, read = item->readPicture] {
        *picture = read();
        if (*picture && !item->isStretched)
            *picture = FramedPicture(**picture, aspect);
    };
    Runtime::Current().Tasks().Run(
        read, [self = Handle(this), picture, button = item->button](std::exception_ptr) {
            // The place is given back before any return, or failed pictures would use up all
            // eight. Grid and button are checked separately, since either may have gone during the
            // reading.
            if (self)
                --self->_picturesOnTheWay;
            if (!button || !*picture)
                return;
            button->_Foreground->SetSprite(HelperFunctions::CreateThumbnail(std::move(**picture)));
            button->_Foreground->Object().SetActive(true);
        });
}
