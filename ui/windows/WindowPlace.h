#pragma once

#include "engine/AnchoredRect.h"
#include "engine/Event.h"
#include "engine/Record.h"
#include "ui/windows/PanelBase.h"

#include <optional>
#include <vector>

class SlidingArrow;
class WindowOrder;

/// Keeps a window at its place, and at another one while a window is open that needs the first. On a canvas
/// with a `WindowOrder`, it covers none of the windows before it. When it would open under the pointer, it
/// stands lower or beside it, as long as others leave that free. The user may drag it away from there.
///
/// Nothing moves for one that somebody else in a room has opened, or that leaves its room to others.
class WindowPlace : public Engine::Component {
public:
    RECORD(WindowPlace, _Home, _Aside, _Others, _Above, _Below, _Edges, _With, _GiveWay, _FitsItself)

    /// It goes further to the right when the window there slides away.
    bool IsBesideEdge() const { return !_Edges.empty() && _isAside; }
    bool IsDragged() const;
    /// It takes a place that is left, and where there is none, it waits out of sight.
    static bool MovesNothing(const Engine::SceneObject& window);
    /// One that is open goes to a place for which nothing has to move. Where there is none, it is out of
    /// sight until its room is no longer needed, or the user asks for it.
    void LeaveRoom(bool isNeeded);
    bool IsLeavingRoom() const { return _leftAt.has_value(); }
    bool IsTypedIn() const;
    /// Whether other windows have come to rest in all places where it would fit in.
    bool IsCrowded() const;
    /// Whether there would be a place for it if it were so much higher.
    bool HasRoomFor(float more) const;
    /// Those that have slid away for it come back.
    void GiveRoomBack();

    /// Other windows have taken all places where it would fit in, or beside it what one looks at would get
    /// small.
    Engine::Event<> OnCrowded;

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

private:
    /// How far from there it stands when it would open under the pointer: a second click is meant for the
    /// model.
    Engine::Vector2 WayFromPointer(const Engine::Rect& area, const WindowOrder* windows);
    Engine::Vector2 WayFrom(const Engine::Vector2& point, const Engine::Rect& area,
                            const WindowOrder* windows) const;
    /// Where it is anchored at this one.
    Engine::Vector2 PositionAt(const Engine::AnchoredRect& place, float edge) const;
    Engine::Rect AreaAt(const Engine::AnchoredRect& place, float edge) const;
    const Engine::AnchoredRect& Place() const { return _isAside ? *_Aside : *_Home; }
    /// With its anchored side where it was.
    Engine::Vector2 CornerAt(const Engine::Rect& place, const Engine::Vector2& size) const;
    Engine::Rect Standing(const Engine::Rect& place, const Engine::Vector2& size) const;
    /// Chooses a place when it is opened, and another one only while more important windows need that. Says
    /// how far from the authored one it is.
    Engine::Vector2 LeaveFree(const WindowOrder& windows, float edge, float seconds);
    /// As the last one of `_places`.
    void KeepInMind(const Engine::Rect& place);
    bool GoesOverBody(const WindowOrder& windows, const Engine::Rect& place) const;
    bool GoesBackToEdge(float seconds);
    bool HasWishMoved(float wish, float seconds);
    /// Where fingers reach the handles of lists that stay, from the canvas's top to its bottom: it may still
    /// get higher.
    std::vector<Engine::Rect> HandlesBeside(const WindowOrder& windows) const;
    /// Those in sight of `_GiveWay`.
    std::vector<Engine::Handle<SlidingArrow>> ListsInSight() const;
    void WaitForRoom(const WindowOrder& windows, float seconds);
    float WayOutOfSight() const;
    void TellCrowded(const WindowOrder& windows, float seconds);
    void ComeBeforeDragged();
    /// Until it is closed.
    void MakeRoomOf(SlidingArrow& list);
    void TakePlaceOfLists();
    /// Those that have made room come back, if there is a place beside them.
    void GoBesideLists(const WindowOrder& windows, const std::vector<Engine::Rect>& places);

    Engine::Handle<Engine::AnchoredRect> _Home, _Aside; // siblings; the second one may be missing
    std::vector<Engine::Handle<PanelBase>> _Others;     // none: those at the edge, while they are seen
    Engine::Handle<Engine::AnchoredRect> _Above;        // reaches down to its first place while it is seen
    Engine::Handle<Engine::AnchoredRect> _Below;        // ends close above that, unless it needs more lines
    // Windows at the right edge, which the second place leaves free.
    std::vector<Engine::Handle<Engine::AnchoredRect>> _Edges;
    Engine::Handle<Engine::AnchoredRect> _With; // stands next to it, and needs room, too
    std::vector<Engine::Handle<Engine::SceneObject>>
        _GiveWay; // lists that slide away where it has no good place else
    // Of these: what has been there when it was opened, and has been asked since then. What the user has
    // opened later, or brought back, stays, and so does all for a window that somebody else has opened.
    std::vector<Engine::Handle<SlidingArrow>> _lists, _asked;
    bool _FitsItself = false;                              // it gets lower where it has less room
    Engine::Vector2 _fitting{0};                           // the last size for which there was room
    std::optional<Engine::Rect> _chosen;                   // where it stands now; none: there is no place
    float _openFor = 0, _restsFor = 0, _besideNothing = 0; // seconds
    float _wish = 0;   // where it would like to stand, from the canvas's left edge
    float _rested = 0; // where it would have liked to stand before that moved
    int _choice = 0;   // of what is seen
    std::vector<Engine::Rect>
        _places;          // that have left the others free since it was opened, the first one first
    int _index = 0;       // of these, where it stands
    Engine::Rect _canvas; // on which that was
    std::optional<Engine::Vector2> _place;  // where it was put last
    std::optional<Engine::Vector2> _leftAt; // where it was when it began to leave its room to others
    float _leftFor = 0;                     // seconds
    std::optional<Engine::Rect> _left;      // a place for which nothing has to move
    bool _isRoomNeeded = false, _hasComeMeanwhile = false; // by others; the user has opened it all the same
    bool _isAside = false, _wasOpen = false;
    float _chosenFor = 0;         // seconds
    bool _isForWatcher = false;   // others have opened it for one who can't click on the model
    bool _isByOthers = false;     // for one who can, until he works in it
    Engine::Vector2 _openedAt{0}; // where the pointer was then
    Engine::Vector2 _fromPointer{0};
};
