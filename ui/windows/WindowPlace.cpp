#include "ui/windows/WindowPlace.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Sight.h"
#include "multiuser/bus/NetworkManager.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/Subject.h"
#include "ui/windows/ViewBesideWindows.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace {

constexpr float LongestSlide = 0.6f; // seconds

/// One that is on its way out with its window needs no room any more.
bool IsInSight(const Handle<SlidingArrow>& list) {
    const Handle<PanelBase> panel = list ? list->Object().FindInParents<PanelBase>() : nullptr;
    return list && list->IsWindowShown() && (!panel || panel->IsPanelActive()) &&
           SightOf(list->Window()->Object());
}

/// Of those in sight.
WindowOrder::Windows WindowsOf(const std::vector<Handle<SlidingArrow>>& lists) {
    WindowOrder::Windows windows;
    for (const Handle<SlidingArrow>& list : lists) {
        if (IsInSight(list))
            windows.push_back(list->Window());
    }
    return windows;
}

/// What a window at the right edge leaves no room for, in canvas units. One that is on its way out needs
/// none.
float Covered(const AnchoredRect& window) {
    if (const Handle<PanelBase> panel = window.Object().Get<PanelBase>(); panel && !panel->IsPanelActive())
        return 0;
    const std::optional<Sight> sight = SightOf(window.Object());
    const float right = Runtime::Current().Screen().Size().x;
    return sight ? (right - sight->area.x) / Canvas::Of(window)->Scale() : 0;
}

Rect Moved(const Rect& area, const Vector2& way) {
    return {area.x + way.x, area.y + way.y, area.width, area.height};
}

} // namespace

Vector2 WindowPlace::WayFromPointer(const Rect& area, const WindowOrder* windows) {
    const Vector2 pointer = Runtime::Current().Input().PointerPosition();
    const Handle<PanelBase> panel = Object().Get<PanelBase>();
    if (const bool isOpen = panel && panel->IsPanelActive(); isOpen != std::exchange(_wasOpen, isOpen)) {
        _openedAt = pointer;
        _fromPointer = Vector2(0);
    }
    const bool hasJustOpened = _wasOpen && _openFor < LongestSlide; // later it only grows over it
    if (hasJustOpened && !_isForWatcher && pointer == _openedAt) {
        const std::optional<Vector2> place = PointOn(*AsRect(Transform().Parent()), pointer);
        _fromPointer = place && area.Contains(*place) ? WayFrom(*place, area, windows) : Vector2(0);
    }
    if (_fromPointer != Vector2(0) && windows && !windows->IsFree(Transform(), Moved(area, _fromPointer)))
        _fromPointer = Vector2(0);
    return _fromPointer;
}

Vector2 WindowPlace::WayFrom(const Vector2& point, const Rect& area, const WindowOrder* windows) const {
    constexpr float Gap = 24;
    const float lowest = std::max(area.y - AsRect(&Transform())->ParentRect()->LocalRect().y, 0.0f);
    const Vector2 down(0, -std::min(area.Top() - point.y + Gap, lowest)),
        left(point.x - Gap - area.Right(), -Gap); // also below the part's path
    if (!windows)
        return down;
    // Further down, a thing would have to go below it.
    const bool isAside = Subject::Current()->area && windows->IsOverBody(Moved(area, down)) &&
                         windows->IsFree(Transform(), Moved(area, left));
    const Vector2 way = isAside ? left : down;
    return windows->IsBodySmallerBeside(Moved(area, way), area) ? Vector2(0) : way;
}

bool WindowPlace::MovesNothing(const SceneObject& window) {
    const Handle<WindowPlace> place = window.Get<WindowPlace>();
    return place && (place->_isByOthers || place->_leftAt);
}

void WindowPlace::LeaveRoom(bool isNeeded) {
    const Handle<PanelBase> panel = Object().Get<PanelBase>();
    const bool isKept = panel && panel->IsPanelActive() && !IsDragged();
    _leftAt = isNeeded && isKept ? _place : std::nullopt;
    _leftFor = 0;
    _isRoomNeeded = isNeeded;
    if (std::exchange(_hasComeMeanwhile, false) && isKept && !isNeeded)
        TakePlaceOfLists();
    if (_leftAt && WindowOrder::IsUsed(Transform()))
        Runtime::Current().Pointing().Focus(nullptr); // that was before
}

float WindowPlace::WayOutOfSight() const { return 2 * AsRect(&Transform())->ParentRect()->Height(); }

/// Once others have ended their ways, it stays there, as any other does, or out of sight.
void WindowPlace::WaitForRoom(const WindowOrder& windows, float seconds) {
    AnchoredRect& own = *AsRect(&Transform());
    const bool isDecided = (_leftFor += seconds) > LongestSlide;
    if (isDecided && !_left)
        return;
    if (isDecided) {
        if (_left != _chosen)
            KeepInMind(*_left);
        _chosen = _left;
        return _leftAt.reset();
    }
    _left = _chosen;
    if (_chosen && !windows.IsFree(own, *_chosen))
        _left = windows.PlaceFor(own, {*_chosen});
    _place = *_leftAt + (_left ? _left->Position() - _chosen->Position() : Vector2(0, -WayOutOfSight()));
    own.SetAnchoredPosition(*_place);
}

bool WindowPlace::IsDragged() const { return _place && AsRect(&Transform())->AnchoredPosition() != *_place; }

Vector2 WindowPlace::PositionAt(const AnchoredRect& place, float edge) const {
    constexpr float BelowWindow = 16, BelowLines = 8;
    Vector2 position = place.AnchoredPosition();
    if (_Aside == &place)
        return position - Vector2(edge, 0);
    for (const auto& [other, gap] : {std::pair(_Above, BelowWindow), {_Below, BelowLines}}) {
        if (other && other->AnchorMin().y == place.AnchorMin().y && SightOf(other->Object()))
            position.y = std::min(position.y, other->AnchoredPosition().y - other->Height() - gap);
    }
    return position;
}

/// It stands still under the user's hand, whatever opens beside it.
bool WindowPlace::IsTypedIn() const {
    const Handle<SceneObject> focused = Runtime::Current().Pointing().Focused();
    const Handle<InputField> field = focused ? focused->Get<InputField>() : nullptr;
    const bool isHere =
        field && field->IsTypedIn() &&
        (field->Transform().IsWithin(Transform()) || (_With && field->Transform().IsWithin(*_With)));
    return isHere && _place && _canvas == AsRect(&Transform())->ParentRect()->LocalRect();
}

/// In the canvas's space, which both places have in common with the window.
Rect WindowPlace::AreaAt(const AnchoredRect& place, float edge) const {
    const AnchoredRect& own = *AsRect(&Transform());
    Vector2 size = own.Size(), pivot = place.Pivot();
    if (_With && _With->Object().IsActive()) {
        constexpr float Gap = 24;
        size.y += _With->Height() + Gap;
    }
    const Rect canvas = own.ParentRect()->LocalRect();
    const Vector2 corner =
        canvas.Position() + place.AnchorMin() * canvas.Size() + PositionAt(place, edge) - pivot * size;
    return {corner.x, corner.y, size.x, size.y};
}

Vector2 WindowPlace::CornerAt(const Rect& place, const Vector2& size) const {
    return place.Position() + Place().Pivot() * (place.Size() - size);
}

/// What it shows may have made it higher since.
Rect WindowPlace::Standing(const Rect& place, const Vector2& size) const {
    const Vector2 corner = CornerAt(place, size);
    const float highest = _canvas.Top() - size.y;
    return {corner.x, std::max(std::min(corner.y, highest), _canvas.y), size.x, size.y};
}

void WindowPlace::KeepInMind(const Rect& place) {
    constexpr std::size_t Most = 8;
    if (_places.size() == Most) // others have slid past it
        _places.pop_back();
    _places.push_back(place);
}

Vector2 WindowPlace::LeaveFree(const WindowOrder& windows, float edge, float seconds) {
    const Rect wish = AreaAt(Place(), edge);
    std::vector<Rect> places{wish};
    std::erase_if(_lists, [](const auto& list) { return !IsInSight(list); });
    const WindowOrder::Windows lists = WindowsOf(_lists);
    if (_Aside) {
        places.push_back(AreaAt(_isAside ? *_Home : *_Aside, edge));
        if (!lists.empty())
            places.push_back(AreaAt(*_Aside, 0)); // in their place
    }
    const Rect canvas = AsRect(&Transform())->ParentRect()->LocalRect();
    if (std::exchange(_canvas, canvas) != canvas || _openFor < LongestSlide) // others may come with it
        _places.clear();
    const auto isOverBody = [&](const Rect& place) {
        return windows.IsOverBody(Standing(place, wish.Size()));
    };
    if (HasWishMoved(wish.x, seconds) && wish.x != _rested) {
        if (!_Others.empty() && _chosen && windows.IsOverBody(*_chosen)) {
            const auto other = windows.PlaceFor(Transform(), places, _chosen, lists, HandlesBeside(windows));
            if (other && !windows.IsOverBody(*other))
                std::erase_if(_places, isOverBody); // there is a better one now
        }
        if (wish.x < std::exchange(_rested, wish.x) &&
            !_Edges.empty()) // what has pushed it into the lists has gone
            GoBesideLists(windows, places);
    }
    if (GoesBackToEdge(seconds) && windows.IsFree(Transform(), wish, lists)) {
        _places.clear();
        _chosen.reset();
    }
    auto free = std::ranges::find_if(_places, [&](const Rect& place) {
        const bool isHere = &place - _places.data() == _index; // lists don't go only for it to come back
        return windows.IsFree(Transform(), Standing(place, wish.Size()),
                              isHere ? lists : WindowOrder::Windows());
    });
    if (free != _places.end() && GoesOverBody(windows, Standing(*free, wish.Size()))) {
        _places.clear();
        free = _places.end();
    }
    const bool isKnown = free != _places.end();
    const int index = int(free - _places.begin());
    const bool goesBack = index < std::exchange(_index, index) && isKnown;
    std::optional<Rect> chosen;
    if (isKnown) {
        chosen = Standing(*free, wish.Size());
        if (_FitsItself)
            *free = *chosen; // its top stays when what it shows gets shorter
    } else if ((chosen = windows.PlaceFor(Transform(), places, _chosen, lists, HandlesBeside(windows)))) {
        if (_FitsItself && _chosen && wish.height > _chosen->height)
            _places.clear(); // else it would go back as soon as it has done so
        KeepInMind(*chosen);
    }
    const std::optional<Rect> before = std::exchange(_chosen, chosen);
    if (before != chosen && !goesBack) // where others have gone, it needn't fold
        _chosenFor = 0;
    if (!chosen) // for a moment it stays, as it may get shorter there
        return before ? Standing(*before, wish.Size()).Position() - wish.Position() : Vector2(0);
    for (const Handle<SlidingArrow>& arrow : std::vector(_lists)) {
        if (WindowOrder::Covers(*chosen, windows.AreaOf(*arrow->Window()), 1))
            MakeRoomOf(*arrow);
    }
    return chosen->Position() - wish.Position();
}

/// Whether it would leave its place, because it has got lower, for one where the body has come meanwhile.
bool WindowPlace::GoesOverBody(const WindowOrder& windows, const Rect& place) const {
    return _chosen && place.height < _chosen->height &&
           glm::distance(CornerAt(*_chosen, place.Size()), place.Position()) > 1 && windows.IsOverBody(place);
}

/// Once all is at rest after a list beside it has opened or closed.
bool WindowPlace::HasWishMoved(float wish, float seconds) {
    const float before = std::exchange(_restsFor, wish == _wish ? _restsFor + seconds : 0);
    _wish = wish;
    return before <= LongestSlide && _restsFor > LongestSlide;
}

/// What has made room for a window at the edge goes back there with whatever is chosen after that has gone.
bool WindowPlace::GoesBackToEdge(float seconds) {
    const int choice = Subject::Current()->choice;
    _besideNothing = _isAside ? 0 : _besideNothing + seconds;
    return std::exchange(_choice, choice) != choice && _besideNothing >= LongestSlide && _Others.empty() &&
           !_Edges.empty() && !AreaOnScreen(Object()).Contains(Runtime::Current().Input().PointerPosition());
}

std::vector<Rect> WindowPlace::HandlesBeside(const WindowOrder& windows) const {
    std::vector<Rect> handles;
    for (const Handle<SceneObject>& list : _GiveWay) {
        const auto arrow = list->FindInChildren<SlidingArrow>();
        if (!arrow || !arrow->SlidesSideways() || !SightOf(arrow->Object()) ||
            std::ranges::find(_lists, arrow) != _lists.end())
            continue;
        const Rect reach = windows.AreaOf(*AsRect(&arrow->Reach().Transform()));
        handles.push_back({reach.x + arrow->WayToGo(), _canvas.y, reach.width, _canvas.height});
    }
    return handles;
}

std::vector<Handle<SlidingArrow>> WindowPlace::ListsInSight() const {
    std::vector<Handle<SlidingArrow>> lists;
    for (const Handle<SceneObject>& list : _GiveWay) {
        if (const auto arrow = list->FindInChildren<SlidingArrow>(); IsInSight(arrow))
            lists.push_back(arrow);
    }
    return lists;
}

/// Once others have ended their ways.
void WindowPlace::TellCrowded(const WindowOrder& windows, float seconds) {
    const float before = std::exchange(_chosenFor, _chosenFor + seconds);
    if (before > LongestSlide || _chosenFor <= LongestSlide)
        return;
    // A whole body may hold its arms below it.
    const bool hasRoom = _chosen && !(Subject::Current()->area && windows.LeavesBodyNoRoom(*_chosen));
    const Vector2 size = AreaAt(Place(), 0).Size();
    if (hasRoom)
        _fitting = size;
    else if (size == _fitting) // the user may make it larger all the same
        OnCrowded();
}

bool WindowPlace::IsCrowded() const { return !_chosen && _chosenFor > LongestSlide; }

bool WindowPlace::HasRoomFor(float more) const {
    const Handle<WindowOrder> windows = Transform().Parent()->Object().Get<WindowOrder>();
    if (!windows)
        return true;
    Rect area = AreaAt(Place(), 0);
    area.y -= Place().Pivot().y * more;
    area.height += more;
    return windows->PlaceFor(Transform(), {area}, {}, WindowsOf(_lists), HandlesBeside(*windows)).has_value();
}

/// They would have gone for it, so they stay away.
void WindowPlace::TakePlaceOfLists() {
    const Handle<WindowOrder> windows = Transform().Parent()->Object().Get<WindowOrder>();
    if (!windows || !_Aside || !_chosen)
        return;
    Rect place = AreaAt(*_Aside, 0);
    place.y = _chosen->y; // it only goes to the side
    if (!windows->IsFree(Transform(), place))
        return;
    _places = {place};
    _rested = -INFINITY;
    _fromPointer = Vector2(0);
    for (const Handle<SceneObject>& list : _GiveWay) {
        const auto arrow = list->FindInChildren<SlidingArrow>();
        if (arrow && arrow->HasMadeRoom() &&
            WindowOrder::Covers(place, Moved(windows->AreaOf(*arrow->Window()), arrow->WayBack())))
            MakeRoomOf(*arrow);
    }
}

void WindowPlace::MakeRoomOf(SlidingArrow& list) {
    if (std::ranges::find(_asked, &list, &Handle<SlidingArrow>::Get) == _asked.end())
        _asked.emplace_back(list);
    list.MakeRoom(*this, true);
}

void WindowPlace::GoBesideLists(const WindowOrder& windows, const std::vector<Rect>& places) {
    std::vector<Rect> lists;
    for (const Handle<SlidingArrow>& list : _asked) {
        if (list && !list->IsWindowShown())
            lists.push_back(Moved(windows.AreaOf(*list->Window()), list->WayBack()));
    }
    if (lists.empty())
        return;
    if (const std::optional<Rect> place = windows.PlaceFor(Transform(), places, {}, {}, lists)) {
        _places = {*place};
        GiveRoomBack();
    }
}

void WindowPlace::GiveRoomBack() {
    for (const Handle<SlidingArrow>& list : std::exchange(_asked, {})) {
        if (list)
            list->MakeRoom(*this, false);
    }
}

/// What the user has dragged may lie where this one opens, if there is no other room.
void WindowPlace::ComeBeforeDragged() {
    const auto view = Transform().Parent()->Object().Get<ViewBesideWindows>();
    if (!view)
        return;
    const auto& siblings = Transform().Parent()->Children();
    for (int i = int(siblings.size()) - 1; i >= 0 && siblings[i] != &Transform(); --i) {
        const AnchoredRect* other = AsRect(siblings[i]);
        if (other && view->MayCover(*other))
            return Transform().SetSiblingIndex(i);
    }
}

void WindowPlace::OnCreated() {
    const Handle<PanelBase> panel = Object().Get<PanelBase>();
    if (!panel)
        return;
    panel->OnOpened.Add(*this, [this] {
        const bool isByOthers = NetworkManager::SentFromNet();
        _isForWatcher = isByOthers && !NetworkManager::Instance()->IsEntitled();
        const bool wasByOthers = std::exchange(_isByOthers, false);
        const bool hasLeftRoom = !isByOthers && std::exchange(_leftAt, std::nullopt);
        if (isByOthers && !_isForWatcher) { // the user may be working there
            _lists.clear();
            _isByOthers = wasByOthers || _openFor == 0; // else it stays where he has it
            if (_isByOthers && WindowOrder::IsUsed(Transform()))
                Runtime::Current().Pointing().Focus(nullptr); // that was before
        } else if (wasByOthers || hasLeftRoom || IsCrowded()) {
            // It comes only now.
            _lists = ListsInSight();
            _openFor = 0;
            _wasOpen = false;
        }
        _hasComeMeanwhile = _isRoomNeeded && !isByOthers;
        if (!isByOthers)
            ComeBeforeDragged();
    });
}

void WindowPlace::OnLateUpdate(float seconds) {
    AnchoredRect& own = *AsRect(&Transform());
    const auto isOpen = [](const Handle<PanelBase>& other) {
        return other && other->IsPanelActive() && !MovesNothing(other->Object());
    };
    const Handle<PanelBase> panel = Object().Get<PanelBase>();
    const bool isNeeded = panel ? panel->IsPanelActive() : own.Height() > 0;
    _openFor += seconds;
    _isByOthers = _isByOthers && !WindowOrder::IsUsed(own) && NetworkManager::Instance()->IsEntitled();
    if (WindowOrder::IsUsed(own))
        _leftAt.reset();
    if (!isNeeded) {
        GiveRoomBack();
        _places.clear();
        _chosen.reset();
        _openFor = _chosenFor = 0;
        _rested = -INFINITY;
        _lists = ListsInSight();
        if (_place && panel && panel->_CanvasGroup && panel->_CanvasGroup->Alpha() > 0)
            return; // it fades where it stands, or the body would start out of its way
    }
    if (IsDragged() || (isNeeded && IsTypedIn()))
        return;
    float edge = 0;
    for (const Handle<AnchoredRect>& window : _Edges)
        edge = std::max(edge, Covered(*window));
    _isAside = _Others.empty() ? edge >= 1 : std::ranges::any_of(_Others, isOpen);
    _isAside &= bool(_Aside);
    const Handle<WindowOrder> windows = own.Parent()->Object().Get<WindowOrder>();
    Vector2 way(0);
    if (_leftAt && windows && isNeeded)
        return WaitForRoom(*windows, seconds);
    if (windows && isNeeded) {
        way = LeaveFree(*windows, edge, seconds);
        TellCrowded(*windows, seconds);
    }
    const AnchoredRect& place = Place();
    Rect area = AreaAt(place, edge);
    area.x += way.x;
    area.y += way.y;
    _place = PositionAt(place, edge) + way + WayFromPointer(area, windows.Get());
    const bool waits = _isByOthers && windows && isNeeded && !_chosen;
    if (waits || (IsCrowded() && !ListsInSight().empty()))
        _place->y -= WayOutOfSight(); // until what stands there goes
    own.SetPivot(place.Pivot());
    own.SetAnchors(place.AnchorMin(), place.AnchorMax());
    own.SetAnchoredPosition(*_place);
}
