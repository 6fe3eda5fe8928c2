/*
 * Moves an element's edges to the largest rectangle that other windows leave free. OnLateUpdate
 * gathers the visible areas of the others in the parent's space and searches again only when they
 * or the authored place have changed. If the result is too small, it asks a list to slide away and
 * uses the authored place.
 */
#include "ui/windows/FreePlace.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/FingerRoom.h"
#include "engine/ui/Sight.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>
#include <utility>

using namespace Engine;

Rect FreePlace::Find(const Rect& room, const std::vector<Rect>& others) {
    // The largest free rectangle touches the room or another rectangle on each side, so only these
    // edges need trying. Two others already give 3 * 3 * 3 * 3 = 81 combinations.
    std::vector<float> lefts{room.x}, rights{room.Right()}, bottoms{room.y}, tops{room.Top()};
    for (const Rect& other : others) {
        lefts.push_back(other.Right());
        rights.push_back(other.x);
        bottoms.push_back(other.Top());
        tops.push_back(other.y);
    }
    constexpr float Rounding = 0.01f; // they may touch
    Rect best;
    const auto consider = [&](const Rect& place) {
        const Rect inside = place.Intersection(room);
        // Reversed edges give a negative size and drop out here, as do places that leave the room
        // or aren't larger than the best. The costlier comparison with all others comes after.
        if (std::min(place.width, place.height) <= 0 ||
            glm::distance(inside.Size(), place.Size()) > Rounding ||
            place.width * place.height <= best.width * best.height)
            return;
        const bool isFree = std::ranges::none_of(
            others, [&place](const Rect& other) { return WindowOrder::Covers(place, other, Rounding); });
        if (isFree)
            best = place;
    };
    for (const float left : lefts) {
        for (const float right : rights) {
            for (const float bottom : bottoms) {
                for (const float top : tops)
                    consider({left, bottom, right - left, top - bottom});
            }
        }
    }
    return best;
}

void FreePlace::OnCreated() {
    const AnchoredRect& own = *AsRect(&Transform());
    _lower = own.OffsetMin();
    _upper = own.OffsetMax();
}

/// In the parent's space.
Rect FreePlace::Home() const {
    const Rect parent = AsRect(&Transform())->ParentRect()->LocalRect();
    // In a parent 1000 wide, offsets of 10 and -20 leave a width of 970.
    const Vector2 size = parent.Size() - _lower + _upper;
    return {parent.x + _lower.x, parent.y + _lower.y, size.x, size.y};
}

/// As long as there is something in this place.
void FreePlace::AskForRoom(bool isNarrow) {
    // Once made, the request holds until the place is empty. If it ended as soon as there was
    // room, the list would come back, take the room and be sent off again.
    const bool isUsed = !Transform().Children().empty(), isNeeded = isUsed && (isNarrow || _hasAsked);
    if (!_GivesWay || std::exchange(_hasAsked, isNeeded) == isNeeded)
        return;
    if (const auto arrow = _GivesWay->FindInChildren<SlidingArrow>())
        arrow->MakeRoom(*this, isNeeded);
}

void FreePlace::OnLateUpdate(float) {
    constexpr float Gap = 8, RoomToDrag = 1500;
    constexpr Vector2 Least(320, 200); // with less of it a window had better lie over the others
    AnchoredRect& own = *AsRect(&Transform());
    const AnchoredRect& parent = *own.ParentRect();
    if (!FingerRoom::Current().IsNeeded() && parent.Width() >= RoomToDrag) {
        own.SetOffsetMin(_lower);
        own.SetOffsetMax(_upper);
        // Makes a later search settle anew before it is applied.
        _found = {};
        return;
    }
    std::vector<Rect> others;
    for (const Handle<AnchoredRect>& other : _Others) {
        const std::optional<Sight> sight = other ? SightOf(other->Object()) : std::nullopt;
        const auto lower = sight ? PointOn(parent, sight->area.Position()) : std::nullopt;
        const auto upper =
            sight ? PointOn(parent, sight->area.Position() + sight->area.Size()) : std::nullopt;
        if (!lower || !upper)
            continue;
        const Vector2 size = *upper - *lower; // small ones react around them
        // If fingers need 50 and a window is 30 wide, it gets 8 + 20 = 28 on each side.
        const Vector2 gap = Gap + glm::max(FingerRoom::Current().size - size, 0.0f);
        others.push_back({lower->x - gap.x, lower->y - gap.y, size.x + 2 * gap.x, size.y + 2 * gap.y});
    }
    const Rect home = Home();
    // The exchange stands first, so _home is renewed whether or not the others have changed.
    if (std::exchange(_home, home) != home || _taken != others) {
        _taken = std::move(others);
        _largest = Find(home, _taken);
    }
    Rect found = _largest;
    const bool isNarrow = found.width < Least.x || found.height < Least.y;
    AskForRoom(isNarrow);
    if (isNarrow)
        found = home;
    // A place is applied only when two updates in a row find the same one, so the element doesn't
    // follow each stage of a moving window.
    if (std::exchange(_found, found) != found)
        return; // others are still on their way
    // Adds how far each edge lies from home to the authored offsets; if the place is home itself,
    // these come out unchanged.
    own.SetOffsetMin(_lower + found.Position() - home.Position());
    own.SetOffsetMax(_upper + Vector2(found.Right(), found.Top()) - Vector2(home.Right(), home.Top()));
}
