/*
 * Finds places for windows on a canvas so that they don't lie over each other, over the body that
 * ViewBesideWindows reports or over what is looked at. Obstacles are gathered from _Windows and
 * _BesideBody and turned from pixels into canvas units. PlaceFor combines them and lets Choose
 * pick the cheapest place that covers none of them. MoveAside applies such a place, while
 * WayBesideAll and WayOff return a shift for the caller to apply.
 */
#include "ui/windows/WindowOrder.h"

#include "engine/Runtime.h"
#include "engine/input/Pointing.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Sight.h"
#include "ui/widgets/FocusFadePanel.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/ViewBesideWindows.h"
#include "ui/windows/WindowDragger.h"
#include "ui/windows/WindowPlace.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

using namespace Engine;

namespace {

bool HasBeenDragged(const AnchoredRect& window) {
    const Handle<WindowPlace> place = window.Object().Get<WindowPlace>();
    return place && place->IsDragged();
}

/// Nothing makes room for it any more, also when the pointer brings it back.
bool HasFaded(const AnchoredRect& window, const Handle<ViewBesideWindows>& view) {
    return view && window.Object().Get<FocusFadePanel>() && view->MayCover(window);
}

Handle<SlidingArrow> HandleOf(const AnchoredRect& window) {
    for (const Engine::Transform* part : window.Children()) {
        if (const auto arrow = part->Object().Get<SlidingArrow>())
            return arrow;
    }
    return nullptr;
}

/// All that is seen of a loose window, as a note, while the user types in it: it stays where it is.
const AnchoredRect* TypedIn() {
    const Handle<SceneObject> focused = Runtime::Current().Pointing().Focused();
    const Handle<InputField> field = focused ? focused->Get<InputField>() : nullptr;
    if (!field || !field->IsTypedIn())
        return nullptr;
    Engine::Transform* part = &field->Transform();
    // The climb ends at the direct child of the nearest ancestor with a WindowDragger, not at that
    // ancestor itself. Without one it ends at the root, which has no parent, and the result is
    // null.
    while (part->Parent() && !part->Parent()->Object().Get<WindowDragger>())
        part = part->Parent();
    return part->Parent() ? AsRect(part) : nullptr;
}

/// The canvas in squares, of which each shows something or nothing.
class CoveredFields {
public:
    /// `pixel` is the lower left one of the screen.
    CoveredFields(const Rect& canvas, const Rect& pixel, const std::vector<Vector2>& pixels)
        : _low(canvas.Position()), _columns(int(canvas.width / Side) + 1),
          _rows(int(canvas.height / Side) + 1), _areCovered(std::size_t(_columns * _rows)) {
        for (const Vector2& each : pixels) {
            // Rounded down before the test, as a plain conversion to int would turn -0.5 into 0
            // and count a pixel left of the canvas in the first column.
            const Vector2 field = glm::floor((pixel.Position() + each * pixel.Size() - _low) / Side);
            if (field.x >= 0 && field.y >= 0 && field.x < float(_columns) && field.y < float(_rows))
                _areCovered[std::size_t(int(field.y) * _columns + int(field.x))] = true;
        }
    }
    float ShareOf(const Rect& place) const {
        // Edges go to the nearest border between fields: from 40 to 200 are the columns 1 to 5. A
        // very thin place may hold no field, which is why the divisor is at least 1.
        const auto first = [](float edge) { return int(std::round(edge / Side)); };
        const int left = std::max(first(place.x - _low.x), 0), bottom = std::max(first(place.y - _low.y), 0),
                  right = std::min(first(place.Right() - _low.x), _columns),
                  top = std::min(first(place.Top() - _low.y), _rows);
        int covered = 0;
        for (int row = bottom; row < top; ++row) {
            for (int column = left; column < right; ++column)
                covered += _areCovered[std::size_t(row * _columns + column)];
        }
        return float(covered) / float(std::max((right - left) * (top - bottom), 1));
    }

private:
    static constexpr float Side = 32;

    Vector2 _low;
    int _columns, _rows;
    std::vector<bool> _areCovered;
};

/// How far to the side one of them would have to go so that they don't lie over each other.
float WayOut(const Rect& place, const Rect& other) {
    // Sideways only: 0 to 100 against 80 to 300 gives 20, the shorter of 20 to the left and 300 to
    // the right.
    return WindowOrder::Covers(place, other) ? std::min(place.Right() - other.x, other.Right() - place.x) : 0;
}

} // namespace

bool WindowOrder::Covers(const Rect& place, const Rect& other, float sliver) {
    const Rect common = place.Intersection(other);
    return std::min(common.width, common.height) > sliver;
}

std::vector<Rect> WindowOrder::TakenBefore(const Engine::Transform& window, const Windows& lists) const {
    std::vector<Rect> taken = WindowsBefore(window, lists);
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    // For such a window the resting body is as forbidden as another window; for others, lying over
    // the body is a matter of cost in Choose.
    if (WindowPlace::MovesNothing(window.Object()) && view)
        std::ranges::transform(view->BodyAtRest(), std::back_inserter(taken),
                               [this](const Rect& part) { return OnCanvas(part); });
    return taken;
}

// Walks the lists in order and stops at the first entry within the window, so with A, B and C
// open, C keeps off A and B, but A off none. A window that moves nothing walks on past itself and
// minds those after it too. An empty handle ends the walk in both cases.
std::vector<Rect> WindowOrder::WindowsBefore(const Engine::Transform& window, const Windows& lists) const {
    std::vector<Rect> taken;
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    const bool isKept = bool(window.Object().Get<WindowPlace>()); // others, as notes, find their place later
    const bool movesNothing = WindowPlace::MovesNothing(window.Object()); // it comes behind all that is open
    const auto add = [&](const SceneObject& element) {
        if (const std::optional<Sight> sight = SightOf(element))
            taken.push_back(OnCanvas(sight->area));
    };
    for (const auto* windows : {&_Windows, &_BesideBody}) {
        for (const Handle<AnchoredRect>& other : *windows) {
            if (!other || (!movesNothing && other->IsWithin(window)))
                return taken;
            // No obstacles here are dragged windows, faded ones, a window that holds this one, and
            // the given lists, for which PlaceFor charges a price instead.
            if ((isKept && WindowPlace::MovesNothing(other->Object())) || HasBeenDragged(*other) ||
                HasFaded(*other, view) || window.IsWithin(*other) ||
                std::ranges::find(lists, other) != lists.end())
                continue;
            const Handle<SlidingArrow> arrow = HandleOf(*other);
            const Handle<PanelBase> panel = other->Object().Get<PanelBase>();
            if ((arrow && arrow->IsLeaving()) || (panel && !panel->IsPanelActive()))
                continue;
            add(other->Object());
            if (arrow && SightOf(arrow->Object())) // it reacts around what is seen of it
                taken.push_back(OnCanvas(AreaOnScreen(arrow->Reach())));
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

// The way back from OnCanvas, for questions to ViewBesideWindows, which works in pixels. World
// coordinates are taken for pixels as they are.
Rect WindowOrder::OnScreen(const Rect& place) const {
    const AnchoredRect& canvas = *AsRect(&Transform());
    const Vector2 low(canvas.PointToWorld(Vector3(place.Position(), 0))),
        high(canvas.PointToWorld(Vector3(place.Right(), place.Top(), 0)));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Rect WindowOrder::AreaOf(const AnchoredRect& window) const { return OnCanvas(AreaOnScreen(window.Object())); }

bool WindowOrder::IsUsed(const Engine::Transform& window) {
    const Handle<SceneObject> focused = Runtime::Current().Pointing().Focused();
    return focused && focused->Transform().IsWithin(window);
}

// True also when the canvas has no WindowOrder and nothing is moved; false when no place was
// found, and then the window stays where it is.
bool WindowOrder::MoveAside(AnchoredRect& window) {
    const Handle<WindowOrder> windows = Canvas::Of(window)->Object().Get<WindowOrder>();
    if (!windows)
        return true;
    const Rect area = windows->AreaOf(window);
    const std::optional<Rect> place = windows->PlaceFor(window, {area});
    // Adds the difference and not the place itself, since the anchored position has another origin
    // than the lower left corner of the area: from 100 to 148 moves it by 48.
    if (place)
        window.SetAnchoredPosition(window.AnchoredPosition() + place->Position() - area.Position());
    return place.has_value();
}

std::optional<Vector2> WindowOrder::WayBesideAll(const AnchoredRect& window,
                                                 const std::vector<Rect>& others) const {
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    const auto [closely, around] = view ? view->LookedAt() : ViewBesideWindows::Sights();
    const auto onCanvas = [this](const Rect& pixels) { return OnCanvas(pixels); };
    std::vector<Rect> places; // the most important first
    std::ranges::transform(closely, std::back_inserter(places), onCanvas);
    std::ranges::copy(others, std::back_inserter(places));
    std::ranges::transform(around, std::back_inserter(places), onCanvas);
    std::ranges::copy(Faded(), std::back_inserter(places));

    const Rect area = AreaOf(window);
    const auto wayBeside = [&](const std::vector<Rect>& places) -> std::optional<Vector2> {
        if (LeavesFree(window) &&
            std::ranges::none_of(places, [&](const Rect& place) { return Covers(area, place); }))
            return Vector2(0);
        const std::optional<Rect> place = PlaceFor(window, {area}, {}, {}, places);
        return place ? std::optional(place->Position() - area.Position()) : std::nullopt;
    };
    if (const std::optional<Vector2> way = wayBeside(places))
        return way;
    // When they can't all be avoided, they are added one by one in order of importance, and one
    // that leaves no place is dropped again. If A and B can't both be kept free, B goes, and C is
    // still tried beside A. So an earlier one never yields to a later one, and the result is empty
    // only if none could be kept.
    std::vector<Rect> kept;
    for (const Rect& place : places) {
        kept.push_back(place);
        if (!PlaceFor(window, {area}, {}, {}, kept))
            kept.pop_back();
    }
    return wayBeside(kept);
}

// WindowsBefore leaves these out, so a plain PlaceFor may cover them; WayBesideAll and WayOff add
// them to their obstacles.
std::vector<Rect> WindowOrder::Faded() const {
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    std::vector<Rect> faded;
    for (const auto* windows : {&_Windows, &_BesideBody}) {
        for (const Handle<AnchoredRect>& other : *windows) {
            const bool mayComeBack = other && HasFaded(*other, view);
            if (const std::optional<Sight> sight = mayComeBack ? SightOf(other->Object()) : std::nullopt)
                faded.push_back(OnCanvas(sight->area));
        }
    }
    return faded;
}

// Tries a grid of places over the canvas and returns the shift to the one with the best mix of a
// short way and little beneath it, or zero when none beats staying.
Vector2 WindowOrder::WayOff(const AnchoredRect& window, const std::vector<Rect>& others,
                            const std::vector<Vector2>& pixels) const {
    constexpr float Margin = 16, Step = 16;
    constexpr float Worth = 10'000, Clearly = 0.1f; // so far it had rather go than lie all over it
    const Rect canvas = AsRect(&Transform())->LocalRect(), area = AreaOf(window);
    const CoveredFields seen(canvas, OnCanvas({0, 0, 1, 1}), pixels);
    const float here = seen.ShareOf(area);
    if (here < Clearly)
        return Vector2(0);

    std::vector<Rect> taken = TakenBefore(window);
    const auto add = [&taken](const std::vector<Rect>& places) {
        std::ranges::copy(places, std::back_inserter(taken));
    };
    add(others);
    add(Dragged(window));
    add(Faded());
    if (const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>()) {
        const auto [closely, around] = view->LookedAt();
        for (const auto* sights : {&closely, &around})
            std::ranges::transform(*sights, std::back_inserter(taken),
                                   [this](const Rect& sight) { return OnCanvas(sight); });
    }
    // What it covers already doesn't hinder it, so a short step that still touches the same thing
    // remains possible.
    std::erase_if(taken, [&area](const Rect& place) { return Covers(area, place); });

    Vector2 way(0);
    // A place has to beat staying, which for a half covered area costs 10000 * (0.5 - 0.1) = 4000.
    // One 1000 away with a share of 0.2 costs 1000 + 2000 = 3000 and wins; one 300 away with 0.4
    // costs 4300 and is passed over.
    float least = Worth * (here - Clearly);
    const Vector2 first = canvas.Position() + Margin,
                  last = canvas.Position() + canvas.Size() - area.Size() - Margin;
    for (float x = last.x; x >= first.x; x -= Step) {
        for (float y = last.y; y >= first.y; y -= Step) {
            const Rect place{x, y, area.width, area.height};
            const Vector2 aside = place.Position() - area.Position();
            const float far = std::abs(aside.x) + std::abs(aside.y);
            // If the way alone costs too much, the fields needn't be counted. On equal costs the
            // place found first stays, which is the one further right, then the higher one.
            if (far >= least ||
                std::ranges::any_of(taken, [&place](const Rect& other) { return Covers(place, other); }))
                continue;
            if (const float worth = far + Worth * seen.ShareOf(place); worth < least) {
                least = worth;
                way = aside;
            }
        }
    }
    return way;
}

// `places` are the wishes, best first, and mustn't be empty, as Choose reads the first. `current`
// gets a small preference, `lists` may be covered at a price, and `others` are further obstacles
// in canvas units.
std::optional<Rect> WindowOrder::PlaceFor(const Engine::Transform& window, const std::vector<Rect>& places,
                                          const std::optional<Rect>& current, const Windows& lists,
                                          const std::vector<Rect>& others) const {
    constexpr float Margin = 16;
    constexpr float Worth = 100, WorthWhileUsed = 1000; // of a list; the latter rather more than the body's
    const Rect canvas = AsRect(&Transform())->LocalRect();
    const Rect room{canvas.x + Margin, canvas.y + Margin, canvas.width - 2 * Margin,
                    canvas.height - 2 * Margin};
    const bool isFirst =
        std::ranges::any_of(_Windows, [&](const auto& other) { return other->IsWithin(window); });
    std::vector<List> giveWay;
    for (const Handle<AnchoredRect>& list : lists)
        giveWay.push_back({AreaOf(*list), IsUsed(*list) ? WorthWhileUsed : Worth});
    std::vector<Rect> taken = TakenBefore(window, lists);
    std::ranges::copy(others, std::back_inserter(taken));
    const std::vector<Rect> body = isFirst ? std::vector<Rect>() : Body();
    std::vector<Rect> beside = Dragged(window);
    const AnchoredRect* typedIn = WindowPlace::MovesNothing(window.Object()) ? TypedIn() : nullptr;
    if (typedIn)
        beside.push_back(AreaOf(*typedIn));
    // Choose refuses whatever covers an obstacle, so wishes that may be given up need tries of
    // their own: first beside the dragged windows and the note as well, at last without them.
    if (!beside.empty()) {
        std::ranges::copy(taken, std::back_inserter(beside));
        if (const std::optional<Rect> place = Choose(places, room, beside, body, current, giveWay))
            return place;
    }
    if (typedIn) { // it had rather cover a foot than lie below the note
        // Not TakenBefore, which would bring back the whole resting body; its narrower middle
        // stands in for it here.
        std::vector<Rect> middle = WindowsBefore(window, lists);
        std::ranges::copy(others, std::back_inserter(middle));
        std::ranges::copy(MiddleOfBody(), std::back_inserter(middle));
        middle.push_back(AreaOf(*typedIn));
        if (const std::optional<Rect> place = Choose(places, room, middle, body, current, giveWay))
            return place;
    }
    return Choose(places, room, taken, body, current, giveWay);
}

std::vector<Rect> WindowOrder::MiddleOfBody() const {
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    if (!view)
        return {};
    constexpr float Side = 32; // as a foot, but no arm
    std::vector<Rect> middle = view->LookedAt().closely;
    std::ranges::copy(view->BodyAtRest(), std::back_inserter(middle));
    for (Rect& part : middle) {
        part = OnCanvas(part);
        // Both sides lose 32, but no more than a quarter of the width, so at least half of it
        // remains: 200 becomes 136, and 80 becomes 40.
        const float side = std::min(Side, part.width / 4);
        part = {part.x + side, part.y, part.width - 2 * side, part.height};
    }
    return middle;
}

// The order doesn't count here: unlike in WindowsBefore, later windows are included too. Without a
// view the result is empty.
std::vector<Rect> WindowOrder::Dragged(const Engine::Transform& window) const {
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    std::vector<Rect> dragged;
    for (const auto* windows : {&_Windows, &_BesideBody}) {
        for (const Handle<AnchoredRect>& other : *windows) {
            if (!other || !view || !view->MayCover(*other) || HasFaded(*other, view) ||
                other->IsWithin(window) || window.IsWithin(*other))
                continue;
            if (const std::optional<Sight> sight = SightOf(other->Object()))
                dragged.push_back(OnCanvas(sight->area));
        }
    }
    return dragged;
}

// Takes its own copy of the lists to thin it out. Lists in use stay obstacles, while the rest are
// handed on to be left out.
bool WindowOrder::IsFree(const Engine::Transform& window, const Rect& place, Windows lists) const {
    std::erase_if(lists, [](const Handle<AnchoredRect>& list) { return IsUsed(*list); });
    return std::ranges::none_of(TakenBefore(window, lists),
                                [&](const Rect& other) { return Covers(place, other); });
}

std::vector<Rect> WindowOrder::Body() const {
    std::vector<Rect> body;
    // Keeps the order of the parts, since Choose charges most for the first.
    if (const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>())
        std::ranges::transform(view->Body(), std::back_inserter(body),
                               [this](const Rect& part) { return OnCanvas(part); });
    return body;
}

bool WindowOrder::IsOverBody(const Rect& place) const {
    return std::ranges::any_of(Body(), [&](const Rect& part) { return Covers(place, part); });
}

bool WindowOrder::IsOverSight(const AnchoredRect& window) const {
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    // The window's centre alone decides, and it is in pixels like the sights, so nothing is
    // converted.
    const Vector2 middle = AreaOnScreen(window.Object()).Center();
    const auto isThere = [middle](const Rect& sight) { return sight.Contains(middle); };
    return view && std::ranges::any_of(view->LookedAt().around, isThere);
}

bool WindowOrder::LeavesBodyNoRoom(const Rect& place) const {
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    return view && !view->HasRoomBeside(OnScreen(place));
}

bool WindowOrder::IsBodySmallerBeside(const Rect& there, const Rect& here) const {
    const Handle<ViewBesideWindows> view = Object().Get<ViewBesideWindows>();
    return view && view->IsSmallerBeside(OnScreen(there), OnScreen(here));
}

bool WindowOrder::IsOverOthers(const AnchoredRect& part, const Engine::Transform& window) const {
    // Compared in pixels, so the sliver that Covers allows is one in pixels here. Both lists
    // count, whatever the order.
    const Rect area = AreaOnScreen(part.Object());
    const auto isBelow = [&](const Handle<AnchoredRect>& other) {
        if (!other || window.IsWithin(*other) || other->IsWithin(window))
            return false;
        const std::optional<Sight> sight = SightOf(other->Object());
        return sight && Covers(area, sight->area);
    };
    return std::ranges::any_of(_Windows, isBelow) || std::ranges::any_of(_BesideBody, isBelow);
}

// The candidate with the lowest cost wins, and covering anything in `taken` rules one out. The
// result is empty only when that happens to all of them.
std::optional<Rect> WindowOrder::Choose(const std::vector<Rect>& places, const Rect& room,
                                        const std::vector<Rect>& taken, const std::vector<Rect>& body,
                                        const std::optional<Rect>& current, const std::vector<List>& lists) {
    // As ways in canvas units: a window had rather go so far.
    constexpr float ToSecondPlace = 100, ToLeavePlaces = 50, ToLeave = 30;
    constexpr float ToBareFirstPart = 300, TimesWayOfBody = 2.5f, Furthest = 600;
    constexpr float Gap = 16;
    std::optional<Rect> best;
    float least = 0;
    const auto consider = [&](const Rect& place, float way) {
        if (place == current)
            way -= ToLeave;
        // What follows can only add to the cost, so a place that is too dear by now can go. On
        // equal costs the earlier one stays.
        if (best && way >= least)
            return;
        float furthest = 0, worth = ToBareFirstPart;
        // Parts cost half as much as the one before, 300, 150, 75, and the halving goes on past
        // those left uncovered. Covering just the first with a way out of 40 costs 300 + 2.5 * 40
        // = 400; the second term stops growing at 600, which a way out of 240 reaches.
        for (const Rect& part : body) {
            const float out = WayOut(place, part);
            furthest = std::max(furthest, out);
            way += out > 0 ? worth : 0;
            worth /= 2;
        }
        way += std::min(TimesWayOfBody * furthest, Furthest);
        for (const List& list : lists)
            way += Covers(place, list.area) ? list.worth : 0;
        if ((best && way >= least) ||
            std::ranges::any_of(taken, [&](const Rect& other) { return Covers(place, other); }))
            return;
        best = place;
        least = way;
    };
    // The wishes are tried as they are, even outside `room`; the check against it further down is
    // for the derived places.
    for (std::size_t i = 0; i < places.size(); ++i)
        consider(places[i], i == 0 ? 0 : ToSecondPlace);

    const Rect& wish = places.front();
    // Instead of a grid, places against an edge are tried: the room's, the wishes' and both sides
    // of each obstacle. With a wish 200 wide, an obstacle from 400 to 700 adds the lefts 184 and
    // 716.
    std::vector<float> lefts{room.x, room.Right() - wish.width}, bottoms{room.y, room.Top() - wish.height};
    for (const Rect& place : places) {
        lefts.push_back(place.x);
        bottoms.push_back(place.y);
    }
    for (const auto* others : {&taken, &body}) {
        for (const Rect& other : *others) {
            lefts.insert(lefts.end(), {other.x - Gap - wish.width, other.Right() + Gap});
            bottoms.insert(bottoms.end(), {other.y - Gap - wish.height, other.Top() + Gap});
        }
    }
    const auto isWithin = [](float from, float length, float begin, float end) {
        // The place at the room's far edge was found by subtracting the length, and adding it
        // again may overshoot by a rounding error.
        constexpr float Rounding = 0.01f;
        return from > begin - Rounding && from + length < end + Rounding;
    };
    std::erase_if(lefts, [&](float x) { return !isWithin(x, wish.width, room.x, room.Right()); });
    std::erase_if(bottoms, [&](float y) { return !isWithin(y, wish.height, room.y, room.Top()); });
    const auto wayTo = [&](const Vector2& corner) {
        // Measured from the cheapest wish: with wishes at 0 and 500, a corner at 450 costs 100 +
        // 50 = 150 by the second instead of 450 by the first.
        float way = INFINITY;
        for (const Rect& place : places) {
            const Vector2 aside = glm::abs(corner - place.Position());
            way = std::min(way, (place == wish ? 0 : ToSecondPlace) + aside.x + aside.y);
        }
        return way;
    };
    for (const float left : lefts) {
        // Lefts and bottoms are crossed freely, and `consider` weeds out the pairs that hit an
        // obstacle. The extra 50 keeps an exact wish ahead of a derived place at the same spot.
        for (const float bottom : bottoms)
            consider({left, bottom, wish.width, wish.height}, ToLeavePlaces + wayTo({left, bottom}));
    }
    return best;
}
