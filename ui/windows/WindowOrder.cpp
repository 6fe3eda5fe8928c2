#include "ui/windows/WindowOrder.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Sight.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/ViewBesideWindows.h"
#include "ui/windows/WindowPlace.h"

#include <algorithm>
#include <cmath>
#include <optional>

using namespace Engine;

namespace {

bool HasBeenDragged(const AnchoredRect& window) {
    const Handle<WindowPlace> place = window.Object().Get<WindowPlace>();
    return place && place->IsDragged();
}

} // namespace

std::vector<Rect> WindowOrder::TakenBefore(const Engine::Transform& window) const {
    std::vector<Rect> taken;
    const auto add = [&](const SceneObject& element) {
        if (const std::optional<Sight> sight = SightOf(element))
            taken.push_back(OnCanvas(sight->area));
    };
    for (const auto* windows : {&_Windows, &_BesideBody}) {
        for (const Handle<AnchoredRect>& other : *windows) {
            if (!other || other->IsWithin(window))
                return taken;
            if (HasBeenDragged(*other))
                continue;
            add(other->Object());
            for (const Engine::Transform* part : other->Children()) {
                const Handle<SlidingArrow> arrow = part->Object().Get<SlidingArrow>();
                if (arrow && SightOf(arrow->Object())) // it reacts around what is seen of it
                    taken.push_back(OnCanvas(AreaOnScreen(arrow->Reach())));
            }
        }
    }
    return taken;
}

Rect WindowOrder::OnCanvas(const Rect& pixels) const {
    const AnchoredRect& canvas = *AsRect(&Transform());
    const Vector2 low = PointOn(canvas, pixels.Position()).value_or(Vector2(0)),
                  high = PointOn(canvas, Vector2(pixels.Right(), pixels.Top())).value_or(Vector2(0));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

std::optional<Rect> WindowOrder::PlaceFor(const Engine::Transform& window,
                                          const std::vector<Rect>& places) const {
    constexpr float Margin = 16;
    const Rect canvas = AsRect(&Transform())->LocalRect();
    const Rect room{canvas.x + Margin, canvas.y + Margin, canvas.width - 2 * Margin,
                    canvas.height - 2 * Margin};
    std::vector<Rect> taken = TakenBefore(window);
    const std::size_t windows = taken.size();
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    if (view && std::ranges::any_of(_BesideBody, [&](const auto& other) { return other.Get() == &window; }))
        taken.insert(taken.end(), {OnCanvas(view->Trunk()), OnCanvas(view->Arms())});
    for (; taken.size() > windows; taken.pop_back()) {
        if (const std::optional<Rect> place = Choose(places, room, taken))
            return place;
    }
    return Choose(places, room, taken);
}

std::optional<Rect> WindowOrder::Choose(const std::vector<Rect>& places, const Rect& room,
                                        const std::vector<Rect>& taken) {
    constexpr float Gap = 16, Sliver = 4; // what is authored side by side may touch
    const auto isFree = [&](const Rect& place) {
        return std::ranges::none_of(taken, [&](const Rect& other) {
            const Rect common = place.Intersection(other);
            return std::min(common.width, common.height) > Sliver;
        });
    };
    if (const auto free = std::ranges::find_if(places, isFree); free != places.end())
        return *free;
    const Rect& wish = places.front();
    std::vector<float> lefts{wish.x, room.x, room.Right() - wish.width},
        bottoms{wish.y, room.y, room.Top() - wish.height};
    for (const Rect& other : taken) {
        lefts.insert(lefts.end(), {other.x - Gap - wish.width, other.Right() + Gap});
        bottoms.insert(bottoms.end(), {other.y - Gap - wish.height, other.Top() + Gap});
    }
    const auto isInside = [&room](const Rect& place) {
        constexpr float Rounding = 0.01f;
        return place.x > room.x - Rounding && place.Right() < room.Right() + Rounding &&
               place.y > room.y - Rounding && place.Top() < room.Top() + Rounding;
    };
    std::optional<Rect> nearest;
    const auto wayTo = [&](const Rect& place) {
        return std::abs(place.x - wish.x) + std::abs(place.y - wish.y);
    };
    for (const float left : lefts) {
        for (const float bottom : bottoms) {
            const Rect place{left, bottom, wish.width, wish.height};
            if (isInside(place) && (!nearest || wayTo(place) < wayTo(*nearest)) && isFree(place))
                nearest = place;
        }
    }
    return nearest;
}
