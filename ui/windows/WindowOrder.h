#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Component.h"
#include "engine/Record.h"

#include <optional>
#include <vector>

/// The windows of its canvas, the most important first. Those that a `WindowPlace` keeps stand where they
/// cover none of the windows before them, and the last ones where they leave the body free, too.
class WindowOrder : public Engine::Component {
public:
    RECORD(WindowOrder, _Windows, _BesideBody)

    using Windows = std::vector<Engine::Handle<Engine::AnchoredRect>>;
    const Windows& First() const { return _Windows; }
    /// Behind them. These choose their place by the body.
    const Windows& BesideBody() const { return _BesideBody; }

    /// Whether more than a sliver of the other one lies there: what is authored side by side may touch.
    static bool Covers(const Engine::Rect& place, const Engine::Rect& other, float sliver = 4);

    /// The user has clicked or typed there last.
    static bool IsUsed(const Engine::Transform& window);

    /// Moves one that the user may drag to where it covers no other. False where there is no room for that.
    static bool MoveAside(Engine::AnchoredRect& window);
    /// How far one has to go for which the body doesn't move, so that it covers no other, nor these places of
    /// the canvas, nor what one looks at, or at least not the middle of that. Nothing where there is no room.
    std::optional<Engine::Vector2> WayBesideAll(const Engine::AnchoredRect& window,
                                                const std::vector<Engine::Rect>& others) const;

    /// How far it has to go so that it covers clearly less of what one sees at these pixels, and neither
    /// others, nor these places of the canvas, nor more of what one looks at. Nothing where it stands well.
    Engine::Vector2 WayOff(const Engine::AnchoredRect& window, const std::vector<Engine::Rect>& others,
                           const std::vector<Engine::Vector2>& pixels) const;

    /// For a window that would like to stand at one of these places, as `Choose` does. These lists slide away
    /// for it.
    std::optional<Engine::Rect> PlaceFor(const Engine::Transform& window,
                                         const std::vector<Engine::Rect>& places,
                                         const std::optional<Engine::Rect>& current = {},
                                         const Windows& lists = {},
                                         const std::vector<Engine::Rect>& others = {}) const;
    /// In the space of the canvas.
    Engine::Rect AreaOf(const Engine::AnchoredRect& window) const;

    bool LeavesFree(const Engine::AnchoredRect& window) const { return IsFree(window, AreaOf(window)); }
    /// Whether none of those before the window lies there, but for these lists while the user works
    /// elsewhere.
    bool IsFree(const Engine::Transform& window, const Engine::Rect& place, Windows lists = {}) const;
    /// Whether the body would have to make room for a window there.
    bool IsOverBody(const Engine::Rect& place) const;
    /// Whether the middle of the window lies over what one looks at now.
    bool IsOverSight(const Engine::AnchoredRect& window) const;
    /// Whether it would get small, or be covered, beside one there.
    bool LeavesBodyNoRoom(const Engine::Rect& place) const;
    /// Whether it would get clearly smaller beside one `there` than beside one `here`.
    bool IsBodySmallerBeside(const Engine::Rect& there, const Engine::Rect& here) const;
    /// Whether a part of `window` lies where any other one does, also one behind it.
    bool IsOverOthers(const Engine::AnchoredRect& part, const Engine::Transform& window) const;
    /// What is seen of those before `window`, and of their handles. What the user has dragged somewhere takes
    /// no place.
    std::vector<Engine::Rect> TakenBefore(const Engine::Transform& window, const Windows& lists = {}) const;

    /// Would slide away. A window had rather go so far, in canvas units.
    struct List {
        Engine::Rect area;
        float worth;
    };
    /// The first of these places, if that is free, or else another free one as near to it as possible, beside
    /// which the body can nearly stay where it is. Nothing where the room has no place for it. It leaves its
    /// `current` one only for one that is clearly better: the body moves a little with the windows beside it,
    /// and both would go on for ever.
    static std::optional<Engine::Rect>
    Choose(const std::vector<Engine::Rect>& places, const Engine::Rect& room,
           const std::vector<Engine::Rect>& taken, const std::vector<Engine::Rect>& body = {},
           const std::optional<Engine::Rect>& current = {}, const std::vector<List>& lists = {});

private:
    Engine::Rect OnCanvas(const Engine::Rect& pixels) const;
    Engine::Rect OnScreen(const Engine::Rect& place) const;
    std::vector<Engine::Rect> Body() const;
    /// With the selected part, but without what lies at its sides.
    std::vector<Engine::Rect> MiddleOfBody() const;
    /// As `TakenBefore`, without the body.
    std::vector<Engine::Rect> WindowsBefore(const Engine::Transform& window, const Windows& lists) const;
    /// Those that have faded, and come back under the pointer.
    std::vector<Engine::Rect> Faded() const;
    /// Where the user has dragged others: those are left free only where there is room for that.
    std::vector<Engine::Rect> Dragged(const Engine::Transform& window) const;

    Windows _Windows, _BesideBody;
};
