#include "ui/windows/FreeView.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <utility>

using namespace Engine;

namespace {

// Of its own size. A smaller body shows less than one whose arms are covered; anything else is seen whole.
constexpr float LeastBody = 0.4f, LeastThing = 0.25f;
constexpr float Gap = 0.03f;     // beside the first piece, in halves of the screen's height; others may touch
constexpr float Comfort = 0.06f; // as much more beside all pieces where there is room
constexpr float Rounding = 0.1f; // pixels

using Areas = std::vector<Rect>;

/// A window, and a piece of the form that it mustn't cover.
struct Pair {
    Rect piece, window;
};

/// Where the middle of the form may be.
struct Places {
    Rect room;     // within the screen; its width or height is negative where that is too small
    Areas blocked; // by windows

    bool IsFree(const Vector2& place) const {
        return IsWithin(room, place, Rounding) && !IsInAny(blocked, place);
    }

private:
    static bool IsWithin(const Rect& area, const Vector2& place, float margin) {
        return place.x > area.x - margin && place.x < area.Right() + margin && place.y > area.y - margin &&
               place.y < area.Top() + margin;
    }
    static bool IsInAny(const Areas& areas, const Vector2& place) {
        return std::ranges::any_of(areas, [&](const Rect& area) { return IsWithin(area, place, -Rounding); });
    }
};

Rect Around(const Rect& area, float margin) {
    return {area.x - margin, area.y - margin, area.width + 2 * margin, area.height + 2 * margin};
}

class Search {
public:
    Search(const Areas& form, const Vector2& screen, const Areas& taken, float most = 1)
        : _bounds(BoundsOf(form)),
          _trunk(BoundsOf({form.front(), form[std::min<std::size_t>(form.size(), 2) - 1]})), _screen(screen),
          _hasSeveralPieces(form.size() > 1), _most(most),
          _least(std::min(_hasSeveralPieces ? LeastBody : LeastThing, most)) {
        for (const Rect& piece : form) {
            for (const Rect& window : taken)
                _pairs.push_back({piece, window});
        }
        GiveUp();
        _size = Largest();
    }

    float Size() const { return _size; }
    /// Where nearly as much room is in another place as in the one for the largest size, that may be wider.
    FreeView Middle() const;
    /// The least way from there.
    std::optional<Vector2> Nearest(const Vector2& wish, float comfort = 0) const;

private:
    float Half() const { return _screen.y / 2; }
    /// So much further from all windows than needed, in halves of the screen's height.
    Places PlacesAt(float size, float comfort = 0) const;
    /// The largest of the areas in which the form has room.
    Rect Widest(const Places& places) const;
    bool HasRoom(float size) const;
    /// What has to be covered, so that the form doesn't get too small.
    void GiveUp();
    float Largest() const;

    Rect _bounds, _trunk; // the latter with the legs
    Vector2 _screen;
    std::vector<Pair> _pairs;
    bool _hasSeveralPieces;
    float _most, _least, _size = 1;
};

Places Search::PlacesAt(float size, float comfort) const {
    const float scale = size * Half();
    // The handles of lists that have slid away stand at the sides.
    const Vector2 edge = Vector2(Gap, _hasSeveralPieces ? 0 : Gap / 2) * Half();
    const Vector2 low = edge - _bounds.Position() * scale,
                  high = _screen - edge - (_bounds.Position() + _bounds.Size()) * scale;
    Places places{{low.x, low.y, high.x - low.x, high.y - low.y}, {}};
    for (const auto& [piece, window] : _pairs) {
        const float gap = comfort + (piece == _pairs.front().piece ? Gap : 0);
        const Rect area = Around({window.x - piece.Right() * scale, window.y - piece.Top() * scale,
                                  window.width + piece.width * scale, window.height + piece.height * scale},
                                 gap * Half());
        if (area.Right() > places.room.x && area.x < places.room.Right() && area.Top() > places.room.y &&
            area.y < places.room.Top())
            places.blocked.push_back(area);
    }
    return places;
}

/// Both ends of each area along an axis, and of the room.
std::vector<float> Edges(const Places& places, int axis) {
    const auto from = [axis](const Rect& area) { return axis == 0 ? area.x : area.y; };
    const auto to = [axis](const Rect& area) { return axis == 0 ? area.Right() : area.Top(); };
    std::vector<float> edges{from(places.room), to(places.room)};
    for (const Rect& area : places.blocked) {
        for (const float edge : {from(area), to(area)}) {
            if (edge > edges[0] && edge < edges[1])
                edges.push_back(edge);
        }
    }
    std::ranges::sort(edges);
    return edges;
}

/// The parts of the room's height that are free everywhere between two places of its width.
std::vector<std::pair<float, float>> FreeHeights(const Places& places, float left, float right) {
    std::vector<std::pair<float, float>> blocked, free;
    for (const Rect& area : places.blocked) {
        if (area.x < right && area.Right() > left)
            blocked.emplace_back(area.y, area.Top());
    }
    std::ranges::sort(blocked);
    float bottom = places.room.y;
    for (const auto& [from, to] : blocked) {
        if (from >= bottom)
            free.emplace_back(bottom, std::min(from, places.room.Top()));
        bottom = std::max(bottom, to);
    }
    if (bottom <= places.room.Top())
        free.emplace_back(bottom, places.room.Top());
    return free;
}

bool Search::HasRoom(float size) const {
    const Places places = PlacesAt(size);
    if (std::min(places.room.width, places.room.height) < 0)
        return false;
    return std::ranges::any_of(Edges(places, 0),
                               [&places](float x) { return !FreeHeights(places, x, x).empty(); });
}

void Search::GiveUp() {
    constexpr float LittleLess = 0.8f;
    std::vector<Pair> pairs;
    std::swap(pairs, _pairs);
    while (!HasRoom(_least) && _least > 0.01f) // as on a screen that is much higher than wide
        _least *= 0.9f;
    _pairs = pairs;
    if (HasRoom(_least))
        return;
    _least = std::min(_least, LeastThing); // rather a small trunk than none
    _bounds = _trunk;                      // arms may lie beyond the screen as well
    _pairs.clear();
    const Rect* piece = nullptr;
    for (const Pair& pair : pairs) {
        if (piece && *piece != pair.piece)
            _least = std::max(_least, LittleLess * Largest()); // the next ones mustn't cost much
        piece = &pair.piece;
        _pairs.push_back(pair);
        if (!HasRoom(_least))
            _pairs.pop_back();
    }
}

float Search::Largest() const {
    constexpr float Precision = 0.002f;
    if (HasRoom(_most))
        return _most;
    float size = _least, tooLarge = _most;
    while (tooLarge - size > Precision) {
        const float middle = (size + tooLarge) / 2;
        (HasRoom(middle) ? size : tooLarge) = middle;
    }
    return size;
}

Rect Search::Widest(const Places& places) const {
    const std::vector<float> edges = Edges(places, 0);
    const Vector2 form = _bounds.Size() * _size * Half();
    Rect widest{places.room.x, places.room.y, 0, 0};
    float most = 0;
    for (std::size_t i = 0; i < edges.size(); ++i) {
        for (std::size_t j = i; j < edges.size(); ++j) {
            for (const auto& [bottom, top] : FreeHeights(places, edges[i], edges[j])) {
                const Rect found{edges[i], bottom, edges[j] - edges[i], top - bottom};
                const float area = (found.width + form.x) * (found.height + form.y);
                if (area > most) {
                    most = area;
                    widest = found;
                }
            }
        }
    }
    return widest;
}

std::optional<Vector2> Search::Nearest(const Vector2& wish, float comfort) const {
    const Places places = PlacesAt(_size, comfort);
    std::vector<float> xs = Edges(places, 0), ys = Edges(places, 1);
    xs.push_back(std::clamp(wish.x, xs.front(), std::max(xs.front(), xs.back())));
    ys.push_back(std::clamp(wish.y, ys.front(), std::max(ys.front(), ys.back())));
    std::optional<Vector2> nearest;
    for (const float x : xs) {
        for (const float y : ys) {
            const Vector2 place(x, y);
            if ((!nearest || glm::distance(place, wish) < glm::distance(*nearest, wish)) &&
                places.IsFree(place))
                nearest = place;
        }
    }
    return nearest;
}

FreeView Search::Middle() const {
    constexpr float HardlySmaller = 0.75f;
    const FreeView largest{Widest(PlacesAt(_size)).Center(), _size};
    if (_size == 1 || _hasSeveralPieces)
        return largest;
    const float size = HardlySmaller * _size;
    const Rect places = Widest(PlacesAt(size));
    const Vector2 room = places.Size() + size * Half() * _bounds.Size();
    const float fits = std::min(room.x / _bounds.width, room.y / _bounds.height) / Half();
    return {places.Center(), std::min(fits, _size)};
}

} // namespace

float FreeView::CoveredOf(const Areas& form, const Vector2& screen, const Areas& taken) const {
    float whole = 0, covered = 0;
    for (const Rect& piece : form) {
        const Rect place = PlaceOf(piece, screen);
        const Rect inside = place.Intersection({0, 0, screen.x, screen.y});
        whole += place.width * place.height;
        covered += place.width * place.height - inside.width * inside.height;
        for (const Rect& window : taken) {
            const Rect common = place.Intersection(window);
            covered += common.width * common.height;
        }
    }
    return whole > 0 ? std::min(covered / whole, 1.0f) : 0;
}

Rect FreeView::PlaceOf(const Rect& piece, const Vector2& screen) const {
    const float scale = size * screen.y / 2;
    return {middle.x + piece.x * scale, middle.y + piece.y * scale, piece.width * scale,
            piece.height * scale};
}

Rect BoundsOf(const Areas& form) {
    Vector2 low(INFINITY), high(-INFINITY);
    for (const Rect& piece : form) {
        low = glm::min(low, piece.Position());
        high = glm::max(high, piece.Position() + piece.Size());
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

/// Those take no side of the screen.
static Areas WithoutHandles(Areas windows, const Vector2& screen) {
    constexpr float Handle = 0.01f; // of the screen
    std::erase_if(windows, [&screen](const Rect& window) {
        return window.width * window.height < Handle * screen.x * screen.y;
    });
    return windows;
}

FreeView FindMiddleView(const Areas& form, const Vector2& screen, const Areas& taken, float near) {
    FreeView view = Search(form, screen, WithoutHandles(taken, screen)).Middle();
    if (glm::distance(view.middle, screen / 2.0f) < near * screen.y / 2)
        view = {screen / 2.0f};
    view = FindFreeView(form, screen, taken, view);
    const auto isLevel = [&screen](const FreeView& found) {
        return std::abs(found.middle.y - screen.y / 2) < Rounding;
    };
    if (isLevel(view))
        return view;
    // Rather between two windows than lower or higher.
    const FreeView level = FindFreeView(form, screen, taken, {{view.middle.x, screen.y / 2}, view.size});
    return isLevel(level) && level.size >= view.size && level.covered <= view.covered ? level : view;
}

/// Between two windows rather than at the other end of the screen, if it is hardly smaller there.
static FreeView FindNearest(const Areas& form, const Vector2& screen, const Areas& windows,
                            const FreeView& home) {
    constexpr float HardlySmaller[] = {1, 0.95f, 0.9f, 0.85f};
    constexpr float Far = 0.25f; // halves of the screen's height
    std::optional<FreeView> best;
    float least = INFINITY, size = home.size;
    for (const float share : HardlySmaller) {
        const Search search(form, screen, windows, share * size);
        for (const float comfort : {Comfort, 0.0f}) {
            const std::optional<Vector2> middle = search.Nearest(home.middle, comfort);
            const float way = middle ? glm::distance(*middle, home.middle) : INFINITY;
            if (way < least / 2) {
                best = {*middle, search.Size()};
                least = way;
            }
            if (least < Far * screen.y / 2)
                return *best;
        }
        if (share == 1)
            size = search.Size();
    }
    return best.value_or(FreeView{home.middle, size});
}

FreeView FindFreeView(const Areas& form, const Vector2& screen, const Areas& taken, const FreeView& home) {
    constexpr float NextToNothing = 0.02f;
    FreeView view = home;
    const auto isFree = [&] {
        view.covered = view.CoveredOf(form, screen, taken);
        return view.covered <= std::max(home.covered, NextToNothing);
    };
    if (isFree())
        return view;
    const Areas larger = WithoutHandles(taken, screen);
    for (const Areas* windows : {&larger, &taken}) {
        view = FindNearest(form, screen, *windows, home);
        if (isFree() || larger.size() == taken.size()) // else handles may lie over it
            break;
    }
    return view;
}

FreeView FindMostFree(const Areas& form, const Vector2& screen, const Areas& taken, const FreeView& home) {
    constexpr int Steps = 20;                        // to each side
    constexpr float Step = 0.025f;                   // of the screen's height
    constexpr float ToLeave = 0.08f, ToGo = 0.0025f; // of the form, for each step
    FreeView best = home;
    float least = home.CoveredOf(form, screen, taken);
    for (int x = -Steps; x <= Steps; ++x) {
        for (int y = -Steps; y <= Steps; ++y) {
            const Vector2 way(x, y);
            const FreeView view{home.middle + way * Step * screen.y, home.size};
            const float cost = view.CoveredOf(form, screen, taken) + ToLeave + ToGo * glm::length(way);
            if (cost < least) {
                best = view;
                least = cost;
            }
        }
    }
    return best;
}

Vector2 FindWayToFree(const Areas& pieces, const Vector2& screen, const Areas& taken) {
    const auto isFree = [&](const Rect& piece) {
        const auto isBelow = [&](const Rect& window) {
            const Rect common = piece.Intersection(window);
            return common.width > 0 && common.height > 0;
        };
        return piece.x >= 0 && piece.y >= 0 && piece.Right() <= screen.x && piece.Top() <= screen.y &&
               std::ranges::none_of(taken, isBelow);
    };
    if (std::ranges::any_of(pieces, isFree))
        return Vector2(0); // it stays where it was clicked, however close to a window
    const float half = screen.y / 2;
    std::optional<Vector2> shortest;
    for (const Rect& piece : pieces) {
        const Vector2 size = piece.Size() / half;
        const Search search({{-size.x / 2, -size.y / 2, size.x, size.y}}, screen, taken);
        const Vector2 way = search.Nearest(piece.Center()).value_or(piece.Center()) - piece.Center();
        if (!shortest || glm::length(way) < glm::length(*shortest))
            shortest = way;
        if (way == Vector2(0))
            break;
    }
    return shortest.value_or(Vector2(0));
}

FreeView ShowBeside(const FreeView& view, const Rect& thing, const Areas& form, const Vector2& screen,
                    const Areas& taken) {
    constexpr float NextToNothing = 0.02f;
    if (view.CoveredOf({thing}, screen, taken) <= NextToNothing)
        return view;
    Areas both{thing};
    std::ranges::copy(form, std::back_inserter(both));
    const Search search(both, screen, taken, view.size);
    return {search.Nearest(view.middle).value_or(view.middle), search.Size(), view.covered};
}

Vector2 FindWayBack(const Rect& thing, const Vector2& middle, const Vector2& screen) {
    Vector2 way(0);
    for (int axis = 0; axis < 2; ++axis) {
        const float half = screen[axis] / 2, length = thing.Size()[axis] / 2, center = thing.Center()[axis],
                    home = middle[axis];
        const float kept = length <= half ? length : std::max(2 * half - length, half / 2);
        const float nearest = std::clamp(home, center - length + kept, center + length - kept);
        way[axis] = std::clamp(nearest, std::min(kept, home), std::max(screen[axis] - kept, home)) - nearest;
    }
    return way;
}
