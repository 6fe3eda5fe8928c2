/*
 * Turns the input events of a frame into calls on the scene's interface objects: hover, press,
 * drag, click, wheel, focus and keys. Update first drops an inactive focus and hovers again if the
 * scene has changed, then sends each event either to TakeKey or to TakePointer. A pointer is moved
 * before its press or release is handled, so both work with what lies under it now. Takers are
 * found from the hit object upwards when a press begins and are kept until it ends. Handlers may
 * change or destroy objects during a call, so state is mostly stored before they are told, and
 * handles are tested again afterwards.
 */
#include "engine/input/Pointing.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/Screen.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/KeyNavigation.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Sight.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>

namespace Engine {

using Kind = InputEvent::Kind;

namespace {

// Counted from one click to the next, so from release to release.
constexpr double DoubleClickSeconds = 0.5;

/// How far apart two places of a pointer are. Up to 1 a hand only trembles.
float Apart(const Aim& from, const Aim& to) {
    // The result is in units of this tolerance, not in pixels or metres: 12 pixels at 96 dots an
    // inch give 12 / 8 = 1.5, which is beyond a tremble.
    constexpr float Pixels = 8;     // at 96 dots an inch
    constexpr float Metres = 0.02f; // a metre from the hand
    // A pixel and a ray can't be compared. Infinity is over every limit, and the std::get calls
    // below rely on both being of one kind.
    if (from.index() != to.index())
        return std::numeric_limits<float>::infinity();
    // Comparing points on the rays instead of their origins makes a turn of the hand count as well
    // as a shift: about 0.02 radians come to 1.
    if (const Ray* ray = std::get_if<Ray>(&from))
        return glm::distance(ray->At(1), std::get<Ray>(to).At(1)) / Metres;
    return glm::distance(std::get<Vector2>(from), std::get<Vector2>(to)) /
           Runtime::Current().Screen().AtThisDensity(Pixels);
}

/// The mouse is 0, fingers count upwards and hands downwards.
int PointerIdOf(const InputEvent& event) {
    // This relies on the order of the kinds: mouse, then touch, then hands. Hands must be tested
    // first, as they would pass the touch test too. Finger 0 becomes 1, and the hand with value 0
    // becomes -1, so the numbers can't collide.
    if (event.kind >= Kind::HandMoved)
        return -1 - int(event.hand);
    return event.kind >= Kind::TouchDown ? event.finger + 1 : 0;
}

/// A hand's ray ends at what it meets first. The keyboard and what is written within a model are seen through
/// it, so hands reach them there.
bool IsBehindModel(const Canvas& canvas, const Aim& aim) {
    constexpr int FirstSeenThrough = 3; // of their orders; windows and names are below
    const Ray* ray = std::get_if<Ray>(&aim);
    // A pointer in pixels gives false at once. DistanceAlong counts in lengths of the ray's
    // direction, so it is multiplied by that length: 2 along a direction of length 0.5 is a
    // distance of 1. Models beyond the canvas therefore don't hide it.
    return ray && canvas.Space() == CanvasSpace::World && canvas.Order() < FirstSeenThrough &&
           Runtime::Current().Single<Picking>()->Cast(*ray, Picking::AllLayers,
                                                      canvas.DistanceAlong(aim) * glm::length(ray->direction),
                                                      &MeshRenderer::IsClear);
}

/// A name beside a window lies under that, but a hand from the side may meet it first, where one sees it.
bool IsMetBefore(const Canvas& front, const Canvas& canvas, const Aim& aim) {
    const Ray* ray = std::get_if<Ray>(&aim);
    const float distance = canvas.DistanceAlong(aim);
    const Handle<Camera> eyes = canvas.EventCamera();
    // Only a hand that meets this canvas nearer than the front one can change their order, and a
    // front canvas of order BeforeModels or above keeps its place.
    if (!ray || !eyes || front.Order() >= Canvas::BeforeModels || distance >= front.DistanceAlong(aim))
        return false;
    // Looks from the eye to the point where the hand meets the canvas. If the front canvas has
    // nothing on that line, the user sees the point, and it may go first.
    const Vector3 eye = eyes->Transform().Position();
    return front.HitsAt(Ray{eye, ray->At(distance) - eye}).empty();
}

/// Calls everything on the object that implements `T`. Each may destroy the others.
template <class T, class Call>
void Tell(SceneObject& object, const Call& call, Inactive inactive = Inactive::Skip) {
    // Collected before the first call, because a listener may add or remove components while the
    // loop runs. The handle beside each pointer tells whether the pointer may still be used.
    std::vector<std::pair<Handle<Component>, T*>> listeners;
    for (Component* component : object.Components()) {
        // Inactive::Include also reaches components that are switched off but alive, as Focus
        // needs for an object in a closed window.
        const bool listens = component->IsActive() || (inactive == Inactive::Include && component->IsAlive());
        if (T* listener = listens ? dynamic_cast<T*>(component) : nullptr)
            listeners.emplace_back(component, listener);
    }
    for (const auto& [component, listener] : listeners) {
        // The try is inside the loop, so one listener that throws is logged and the rest are still
        // called.
        try {
            if (component)
                call(*listener);
        } catch (...) {
            Log::Exception("An interface element failed", component.Get());
        }
    }
}

/// The nearest object, from the given one upwards, with something that implements `T`.
template <class T> Handle<SceneObject> FindTaker(const Handle<SceneObject>& from) {
    // Inactive components don't count, so an event passes on to the next parent that has an active
    // one. Null in gives null out.
    for (Transform* at = from ? &from->Transform() : nullptr; at; at = at->Parent()) {
        for (const Component* component : at->Object().Components()) {
            if (component->IsActive() && dynamic_cast<const T*>(component))
                return at->Object();
        }
    }
    return nullptr;
}

/// The nearest object with both of them in it.
Handle<SceneObject> CommonOf(const SceneObject& a, const SceneObject& b) {
    // Climbs from the first object until the second lies within the one reached: for two labels in
    // one row that is the row. Objects in separate trees have nothing in common and give null.
    for (Transform* at = &a.Transform(); at; at = at->Parent()) {
        if (b.Transform().IsWithin(*at))
            return at->Object();
    }
    return nullptr;
}

/// Hooks hear of an event that happens at `from` unless somebody nearer to it takes it.
void TellHooks(const Handle<SceneObject>& from, const Handle<SceneObject>& taker,
               Event<const PointerEvent&> PointerHooks::* which, const PointerEvent& event) {
    // The path is fixed before any hook runs, since a hook may destroy or move its objects. The
    // taker itself is still on it: with a label in a button in a panel, and the button as taker,
    // hooks on label and button hear, those on the panel don't. Without a taker it goes up to the
    // root.
    std::vector<Handle<SceneObject>> path;
    for (Transform* at = from ? &from->Transform() : nullptr; at; at = at->Parent()) {
        path.push_back(at->Object());
        if (taker == &at->Object())
            break;
    }
    for (const Handle<SceneObject>& object : path) {
        if (object)
            Tell<PointerHooks>(*object, [&](PointerHooks& hooks) { (hooks.*which)(event); });
    }
}

} // namespace

// What is remembered of one mouse, finger or hand between events. PointerOf makes it at the first
// event and End removes it.
struct Pointing::Pointer {
    /// From the button's or finger's coming down to its going up.
    struct Press {
        bool isDown = false;
        Aim aim;
        // Stays what it was when the press began, wherever the pointer goes; null if it met
        // nothing or if what it means is gone.
        Handle<SceneObject> hit;
        // LetGo empties `presses`, so the one that took the press hears of its end once.
        Handle<SceneObject> presses, clicks, drags; // who takes what
        // In the units of Apart, so 1 is the tolerance for trembling; Press sets 0 for takers that
        // drag at once.
        float dragDistance = 1;                     // until it becomes a drag
        bool dragging = false;
        bool canClick = true;
        bool isGone = false; // what it means, which the tap before has met
    };

    int id = 0;
    Aim aim;
    std::vector<Handle<SceneObject>> entered; // the front-most element under it and all above that one
    std::vector<Handle<SceneObject>>
        owed; // became inactive under it, and learn of the exit when they are back
    Press press;

    Handle<SceneObject> Hit() const { return entered.empty() ? nullptr : entered.front(); }
    // A snapshot: handlers get the state as it was when this was called, even if they change the
    // pointer. Wheel steps and the count of clicks are added by the callers.
    PointerEvent Event() const {
        PointerEvent event;
        event.aim = aim;
        event.pressAim = press.aim;
        event.dragging = press.dragging;
        event.byFinger = id > 0;
        event.hit = Hit();
        event.pressed = press.presses;
        return event;
    }
};

std::optional<Vector2> PointerEvent::PointOn(const AnchoredRect& element) const {
    return Engine::PointOn(element, aim);
}
std::optional<Vector2> PointerEvent::PressPointOn(const AnchoredRect& element) const {
    return Engine::PointOn(element, pressAim);
}
bool PointerEvent::DragsFromBeside(const AnchoredRect& element) const {
    const std::optional<Vector2> begun = PressPointOn(element);
    // Also true if the press has no point on the element's plane at all.
    return dragging && !(begun && element.LocalRect().Contains(*begun));
}

Pointing::Pointing(Scene& scene, Input& input) : _scene(scene), _input(input) {}
Pointing::~Pointing() = default;

std::vector<Pointing::Hit> Pointing::HitsAt(const Aim& aim) const {
    std::vector<Hit> hits;
    std::vector<Handle<Canvas>> canvases = Canvas::All(_scene);
    // Only the canvases before the first overlay are sorted. The overlays keep their places at the
    // end, and as the loop below runs backwards, they are asked first.
    const auto overlays = std::ranges::find(canvases, CanvasSpace::Overlay,
                                            [](const Handle<Canvas>& canvas) { return canvas->Space(); });
    // Sorted from back to front, the lower order first and within one order the farther first. Of
    // order 0 at 1 and at 2 metres and order 1 at 3 metres, the loop meets order 1, then the one
    // at 1 metre, then the one at 2.
    std::stable_sort(canvases.begin(), overlays, [&aim](const Handle<Canvas>& a, const Handle<Canvas>& b) {
        return a->Order() != b->Order() ? a->Order() < b->Order()
                                        : a->DistanceAlong(aim) > b->DistanceAlong(aim);
    });
    Handle<Canvas> front;
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas) {
        const std::vector<Hit> found = (*canvas)->HitsAt(aim);
        if (found.empty() || IsBehindModel(**canvas, aim))
            continue;
        // A canvas without hits has been skipped, so `front` has something under the pointer. The
        // hits of one canvas stay together, either before all others or after them, and FrontAt
        // takes the very first.
        const bool isFirst = !front || IsMetBefore(*front, **canvas, aim);
        hits.insert(isFirst ? hits.begin() : hits.end(), found.begin(), found.end());
        if (isFirst)
            front = *canvas;
    }
    return hits;
}

Handle<SceneObject> Pointing::Hovered() const {
    // The mouse is asked first, as PointerOf keeps it at the front of the list.
    for (const auto& pointer : _pointers) {
        if (!pointer->entered.empty() && pointer->entered.front())
            return pointer->entered.front();
    }
    return nullptr;
}

Handle<SceneObject> Pointing::Pressed() const {
    for (const auto& pointer : _pointers) {
        if (pointer->press.hit)
            return pointer->press.hit;
    }
    return nullptr;
}

void Pointing::Update(double time) {
    _time = time;
    // Done before any key is handed out, so that an object that has been switched off gets none.
    if (_focused && !_focused->IsActive())
        Focus(nullptr);
    // What lies under a resting pointer changes only with the scene.
    if (const std::uint64_t changes = _scene.VisibleChanges();
        std::exchange(_seenChanges, changes) != changes) {
        // By index, because listeners called from Hover may change the list. The new count is
        // stored already, so what they change in the scene is noticed at the next Update.
        for (std::size_t i = 0; i < _pointers.size(); ++i)
            Hover(*_pointers[i], FrontAt(_pointers[i]->aim));
    }
    const std::vector<InputEvent> events = _input.Events(); // listeners may run for long
    for (std::size_t i = 0; i < events.size(); ++i) {
        const InputEvent& event = events[i];
        const bool isMove = event.kind == Kind::PointerMoved || event.kind == Kind::TouchMoved ||
                            event.kind == Kind::HandMoved;
        // Only direct neighbours of one kind and one pointer are merged. Of move, move, press the
        // second move stays, so the press still happens at the right place.
        if (isMove && i + 1 < events.size() && events[i + 1].kind == event.kind &&
            PointerIdOf(events[i + 1]) == PointerIdOf(event))
            continue; // the next one says where it got to
        if (event.kind >= Kind::KeyDown)
            TakeKey(event);
        else
            TakePointer(event);
    }
}

Pointing::Pointer& Pointing::PointerOf(int id) {
    for (const auto& pointer : _pointers) {
        if (pointer->id == id)
            return *pointer;
    }
    // Pressing the mouse to the front lets TurnWheel and LetMouseRest look at the first entry
    // only. The pointers are held by unique_ptr, so references to the others stay valid when the
    // list grows.
    const auto place = id == 0 ? _pointers.begin() : _pointers.end();
    Pointer& pointer = **_pointers.insert(place, std::make_unique<Pointer>());
    pointer.id = id;
    return pointer;
}

void Pointing::TakePointer(const InputEvent& event) {
    // For the wheel, `position` holds the steps and not a place.
    if (event.kind == Kind::Wheel)
        return TurnWheel(event.position);
    // Mouse and touch events pass through this test too, so their `handButton` has to be Trigger.
    if (event.kind == Kind::HandStick || event.handButton != HandButton::Trigger)
        return; // for the scene
    Pointer& pointer = PointerOf(PointerIdOf(event));
    // A lost hand has no new aim, so the last one stays. Its press and drag still end in Release
    // below, but without a click.
    if (event.kind == Kind::HandLost)
        pointer.press.canClick = false; // whatever it holds is let go
    else
        MoveTo(pointer, event.kind >= Kind::HandMoved ? Aim(event.ray) : Aim(event.position));
    switch (event.kind) {
    case Kind::ButtonDown:
        return event.button == MouseButton::Left ? Press(pointer) : void();
    case Kind::ButtonUp:
        return event.button == MouseButton::Left ? Release(pointer) : void();
    case Kind::TouchDown:
    case Kind::HandPressed:
        return Press(pointer);
    case Kind::HandReleased:
        return Release(pointer);
    // A finger that is lifted or a hand that is lost has no place any more, so its pointer goes
    // after the release. The reference is dead once End returns.
    case Kind::TouchUp:
    case Kind::HandLost:
        Release(pointer);
        return End(pointer);
    default:
        return;
    }
}

/// It comes from nowhere the next time.
void Pointing::End(Pointer& pointer) {
    // The exits must be sent while the pointer still exists. Those still owed to inactive objects
    // are dropped with it.
    Hover(pointer, nullptr);
    std::erase_if(_pointers, [&](const auto& one) { return one.get() == &pointer; });
}

void Pointing::LetMouseRest() {
    // A mouse that is held down stays, or its release would find no press. The next mouse event
    // makes the pointer anew.
    if (!_pointers.empty() && _pointers.front()->id == 0 && !_pointers.front()->press.isDown)
        End(*_pointers.front());
}

void Pointing::TurnWheel(const Vector2& steps) {
    // Wheel steps belong to the mouse alone and are dropped while it has no pointer.
    if (_pointers.empty() || _pointers.front()->id != 0)
        return;
    PointerEvent event = _pointers.front()->Event();
    event.wheel = steps;
    if (const Handle<SceneObject> taker = FindTaker<WheelHandler>(event.hit))
        Tell<WheelHandler>(*taker, [&](WheelHandler& handler) { handler.OnWheel(event); });
}

void Pointing::MoveTo(Pointer& pointer, const Aim& aim) {
    // An event at the same place, such as a press without a movement, hovers again but can't begin
    // or continue a drag.
    const bool hasMoved = std::exchange(pointer.aim, aim) != aim;
    Hover(pointer, FrontAt(aim));
    if (pointer.press.isDown && hasMoved)
        Drag(pointer);
}

Handle<SceneObject> Pointing::FrontAt(const Aim& aim) const {
    const std::vector<Hit> hits = HitsAt(aim);
    return hits.empty() ? nullptr : hits.front().object;
}

void Pointing::Hover(Pointer& pointer, Handle<SceneObject> hit) {
    std::vector<Handle<SceneObject>> entered;
    for (Transform* at = hit ? &hit->Transform() : nullptr; at; at = at->Parent())
        entered.push_back(at->Object());
    // With exits still owed it goes on even if nothing else has changed, since one of those
    // objects may be active again.
    if (entered == pointer.entered && pointer.owed.empty())
        return;
    // Stored before anyone is told, so handlers that ask for Hovered find the new state, and the
    // event carries the new hit.
    const std::vector<Handle<SceneObject>> before = std::exchange(pointer.entered, entered);
    const auto isIn = [](const std::vector<Handle<SceneObject>>& list, const Handle<SceneObject>& object) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    const PointerEvent event = pointer.Event();
    // Old debts come first, then what was left just now. From a button to a label in the same
    // panel, the button hears an exit and the label an enter, but the panel, being in both lists,
    // hears nothing.
    std::vector<Handle<SceneObject>> left = std::exchange(pointer.owed, {});
    std::copy_if(before.begin(), before.end(), std::back_inserter(left),
                 [&](const Handle<SceneObject>& object) { return !isIn(entered, object); });
    for (const Handle<SceneObject>& object : left) {
        // Tell would skip its components, so the exit waits for a later Hover. Objects that were
        // destroyed meanwhile are forgotten.
        if (object && !object->IsActive())
            pointer.owed.push_back(object);
        else if (object)
            Tell<PointerExitHandler>(*object,
                                     [&](PointerExitHandler& handler) { handler.OnPointerExit(event); });
    }
    for (const Handle<SceneObject>& object : entered) {
        if (object && !isIn(before, object))
            Tell<PointerEnterHandler>(*object,
                                      [&](PointerEnterHandler& handler) { handler.OnPointerEnter(event); });
    }
}

/// The second tap of a double tap means what the first one has met. If that is beside the pointer by now,
/// what has come in its place isn't meant: a window before the model, or the next row of a list that has
/// moved on.
bool Pointing::MeansWhatIsGone(const Pointer& pointer) {
    constexpr double Slowest = 0.7; // seconds; nobody finds and presses anything new sooner
    // Taken out, so a tap can be the first one for a single press only.
    const std::optional<Tap> first = std::exchange(_tap, std::nullopt);
    const Vector2* pixel = std::get_if<Vector2>(&pointer.aim);
    const bool isSlow = first && _time - first->at > DoubleTap::Seconds;
    // Up to 0.3 seconds the full 20 pixels count, from there to 0.7 only a third, about 6.7. A
    // press 15 pixels away is a second tap after 0.2 seconds but not after 0.5. A hand's ray has
    // no pixel and is no second tap.
    const float reach = isSlow ? DoubleTap::Pixels / 3 : DoubleTap::Pixels; // else he corrects himself
    const bool isSecond =
        first && pixel && _time - first->at <= Slowest &&
        glm::distance(*pixel, first->where) <= Runtime::Current().Screen().AtThisDensity(reach);
    // If the first tap met nothing, the second means nothing either, whatever has appeared there
    // since.
    if (!isSecond || first->isBesideAll)
        return isSecond;
    Handle<SceneObject> clicked = first->clicked;
    // Nothing took the first click, or the same object would take this one: an ordinary press.
    if (!clicked || clicked == FindTaker<ClickHandler>(pointer.Hit()))
        return false;
    while (!clicked->IsActive() && clicked->Transform().Parent()) // as a button that has become another one
        clicked = clicked->Transform().Parent()->Object();
    // If the object or its nearest active parent still covers the pixel, the press counts as
    // usual. If not, it has moved away and the press is to meet nothing.
    return clicked->IsActive() && !AreaOnScreen(*clicked).Contains(*pixel);
}

void Pointing::Press(Pointer& pointer) {
    const bool isGone = MeansWhatIsGone(pointer);
    // Without a hit no taker is found below, and the focus is given up as with a press beside
    // everything.
    const Handle<SceneObject> hit = isGone ? nullptr : pointer.Hit();
    const Handle<SceneObject> focus = FindTaker<FocusHandler>(hit);
    const Handle<Selectable> selectable = focus ? focus->Get<Selectable>() : nullptr;
    // Pressing something that takes no focus, or a Selectable that can't be used, clears the
    // focus.
    Focus(selectable && !selectable->IsUsable() ? nullptr : focus);

    // Fields that aren't named here get their defaults, so nothing of the last press is left: the
    // drag distance is 1 again and a click is possible.
    pointer.press = {.isDown = true,
                     .aim = pointer.aim,
                     .hit = hit,
                     .presses = FindTaker<PointerDownHandler>(hit),
                     .clicks = FindTaker<ClickHandler>(hit),
                     .drags = FindTaker<DragHandler>(hit),
                     .isGone = isGone};
    const PointerEvent event = pointer.Event();
    if (const Handle<DragHandler> drags = GetFrom<DragHandler>(pointer.press.drags);
        drags && drags->DragsAtOnce(event))
        pointer.press.dragDistance = 0;
    // Hooks hear before the taker does and may destroy it, which is why `event.pressed` is tested
    // after them.
    TellHooks(hit, event.pressed, &PointerHooks::OnPressed, event);
    if (event.pressed)
        Tell<PointerDownHandler>(*event.pressed,
                                 [&](PointerDownHandler& taker) { taker.OnPointerDown(event); });
}

void Pointing::Drag(Pointer& pointer) {
    Pointer::Press& press = pointer.press;
    // With a distance of 0 the first movement is enough, as anything above 0 begins the drag.
    const bool begins = !press.dragging && Apart(press.aim, pointer.aim) > press.dragDistance;
    if (begins) {
        press.dragging = true;
        // Without a taker for the drag the press can still become a click, though hooks hear of
        // the movement.
        if (press.drags) {
            press.canClick = false;
            // When a list is dragged by a button in it, the button is let go and won't be clicked.
            // If one object takes both, it keeps the press until the release.
            if (press.presses && press.presses != press.drags)
                LetGo(pointer);
            const PointerEvent event = pointer.Event();
            Tell<DragHandler>(*press.drags, [&](DragHandler& taker) { taker.OnDragBegin(event); });
        }
    }
    if (!press.dragging)
        return;
    // Made anew after the beginning, whose handlers may have changed things. The first OnDrag
    // follows OnDragBegin in the same call.
    const PointerEvent event = pointer.Event();
    TellHooks(press.hit, press.drags, &PointerHooks::OnDragged, event);
    if (press.drags)
        Tell<DragHandler>(*press.drags, [&](DragHandler& taker) { taker.OnDrag(event); });
}

/// What took the press learns that it is over.
void Pointing::LetGo(Pointer& pointer) {
    // Made before `presses` is emptied, so the handler still finds itself in `event.pressed`. A
    // second call, as from Release after a drag, finds no taker and does nothing.
    const PointerEvent event = pointer.Event();
    const Handle<SceneObject> taker = std::exchange(pointer.press.presses, nullptr);
    if (taker)
        Tell<PointerUpHandler>(*taker, [&](PointerUpHandler& handler) { handler.OnPointerUp(event); });
}

void Pointing::Release(Pointer& pointer) {
    if (!pointer.press.isDown)
        return;
    // Only a tap in pixels that was no drag is kept for the next press. One that met what is gone
    // isn't, so it can't start another pair.
    if (const Vector2* pixel = std::get_if<Vector2>(&pointer.aim);
        pixel && !pointer.press.dragging && !pointer.press.isGone)
        _tap = {_time, *pixel, !pointer.press.hit, pointer.press.clicks};
    // Must come before LetGo, which empties `presses`, the end of the path for the hooks.
    TellHooks(pointer.press.hit, pointer.press.presses, &PointerHooks::OnReleased, pointer.Event());
    LetGo(pointer);
    if (pointer.press.canClick)
        Click(pointer);
    // Taken before the press is reset, so OnDragEnd still sees that it was a drag and where it
    // began.
    const PointerEvent event = pointer.Event();
    const Handle<SceneObject> drags = pointer.press.dragging ? pointer.press.drags : nullptr;
    pointer.press = {};
    if (drags)
        Tell<DragHandler>(*drags, [&](DragHandler& taker) { taker.OnDragEnd(event); });
}

/// A click is a press and a release on the same element.
void Pointing::Click(Pointer& pointer) {
    const Handle<SceneObject> hit = pointer.Hit(), taker = pointer.press.clicks;
    // The takers are compared, not the hits: pressing a button's icon and releasing on its label
    // is a click. If neither place has a taker, both are null and hooks still hear of it.
    if (!hit || !pointer.press.hit || taker != FindTaker<ClickHandler>(hit))
        return;
    const Handle<SceneObject> clicked = taker ? taker : hit;
    // Each click is compared with the one just before, not with the first: four on one object, 0.4
    // seconds apart, count 1, 2, 3, 4.
    const bool follows = clicked == _clicked && _time - _clickedAt <= DoubleClickSeconds &&
                         Apart(pointer.aim, _clickedPlace) <= 1;
    _clicks = follows ? _clicks + 1 : 1;
    _clicked = clicked;
    _clickedAt = _time;
    _clickedPlace = pointer.aim;
    PointerEvent event = pointer.Event();
    event.clicks = _clicks;
    // Begins at the nearest object that holds both places, so a hook on the icon alone hears
    // nothing when the release is on the label.
    TellHooks(CommonOf(*hit, *pointer.press.hit), taker, &PointerHooks::OnClicked, event);
    if (taker)
        Tell<ClickHandler>(*taker, [&](ClickHandler& handler) { handler.OnClick(event); });
}

void Pointing::Focus(Handle<SceneObject> object, bool byKeys) {
    if (object == _focused && byKeys == _focusedByKeys)
        return;
    // Stored before anyone is told, so a handler may call Focus itself.
    const Handle<SceneObject> before = std::exchange(_focused, object);
    _focusedByKeys = byKeys;
    if (before && before != object) // in a closed window too: what was being edited there has ended
        Tell<FocusHandler>(*before, [](FocusHandler& handler) { handler.OnFocusLost(); }, Inactive::Include);
    // A handler of OnFocusLost may have moved the focus on or destroyed the object; then this call
    // has nothing more to tell.
    if (!object || object != _focused)
        return;
    Tell<FocusHandler>(*object, [&](FocusHandler& handler) { handler.OnFocused(byKeys); });
    if (object)
        Tell<PointerHooks>(*object, [](PointerHooks& hooks) { hooks.OnFocused({}); });
}

void Pointing::TakeKey(const InputEvent& event) {
    bool isTaken = false;
    if (const Handle<SceneObject> focused = _focused) {
        // Once one handler has taken the key, the others on the object aren't asked.
        Tell<FocusHandler>(*focused,
                           [&](FocusHandler& handler) { isTaken = isTaken || handler.OnKey(event); });
        isTaken = isTaken || focused != _focused; // what it has opened doesn't get the same key
    }
    // MoveFocus comes before the test for repetition: a key held down goes on moving the focus,
    // but doesn't submit or reach OnFreeKey again.
    if (isTaken || event.kind != Kind::KeyDown || MoveFocus(event.key) || event.repeated)
        return;
    const bool submits = event.key == Key::Enter || event.key == Key::Space;
    // Enter and Space that nobody takes are free keys like others.
    if (!submits || !Submit())
        OnFreeKey(event);
}

bool Pointing::MoveFocus(Key key) {
    const std::optional<KeyStep> step = StepOf(key, _input.IsDown(Key::Shift));
    // Without a focus there is no place to step from, so only Next and Previous can begin one.
    if (!step || (!_focused && *step != KeyStep::Next && *step != KeyStep::Previous))
        return false;
    const Handle<Selectable> next = NextByKeys(_scene, _focused, *step);
    if (!next)
        return false;
    Focus(next->Object(), true);
    return true;
}

bool Pointing::Submit() {
    bool isTaken = false;
    // An object focused by a press isn't submitted, so Enter goes on to OnFreeKey unless its OnKey
    // took it.
    if (_focused && _focusedByKeys)
        Tell<FocusHandler>(*_focused,
                           [&](FocusHandler& handler) { isTaken = isTaken || handler.OnSubmit(); });
    return isTaken;
}

} // namespace Engine
