#include "ui/windows/ViewBesideWindows.h"

#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Sight.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/Subject.h"
#include "ui/windows/WindowOrder.h"
#include "ui/windows/WindowPlace.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

using namespace Engine;

namespace {

// A standing body, as the camera first sees it: head and trunk, legs, shoulders, hands.
const std::vector<Rect> StandingBody{{-0.15f, -0.15f, 0.3f, 1.08f},
                                     {-0.18f, -0.93f, 0.36f, 0.78f},
                                     {-0.24f, 0.1f, 0.48f, 0.52f},
                                     {-0.39f, -0.2f, 0.78f, 0.3f}};

/// Parts that spread push the whole further away, so that it keeps its height and gets wider.
Rect Spread(const Rect& piece, float widened) {
    constexpr float Height = 1.86f; // of the whole
    const float way = (widened - 1) * Height / 2;
    return {(piece.x - way) / widened, (piece.y - way) / widened, (piece.width + 2 * way) / widened,
            (piece.height + 2 * way) / widened};
}

float Worth(const FreeView& view) { return view.size * (1 - view.covered); }

float Approach(float place, float target, float seconds) {
    constexpr float Speed = 12, Near = 0.002f;
    const float way = target - place;
    return std::abs(way) < Near ? target : place + way * std::min(seconds * Speed, 1.0f);
}

} // namespace

void ViewBesideWindows::OnLateUpdate(float seconds) {
    if (!_camera)
        _camera = Brantor::Session::Current().PlayerCamera();
    if (!_camera)
        return;
    std::erase_if(_dragged, [](const auto& window) { return !window || !SightOf(window->Object()); });
    if (Situation situation = Look(List::AsItIs); situation != _situation)
        FindPlace(std::move(situation));
    FollowOthers();
    FollowPart();
    Glide(seconds);
    TellPictures(seconds);
}

void ViewBesideWindows::OnDisabled() {
    if (!_camera)
        return;
    _camera->SetPlace({});
    _camera->SetSubject({});
}

bool ViewBesideWindows::HasRoomFor(const AnchoredRect& window) {
    constexpr float MostLess = 0.85f;
    const Rect area = AreaOnScreen(window.Object());
    if (_asked != area) {
        Areas windows = _situation.windows;
        windows.push_back(area);
        const FreeView view = FindFreeView(_situation.form, _situation.screen, windows, _alone);
        _asked = area;
        _hasRoom = Worth(view) > MostLess * Worth(_alone);
    }
    return _hasRoom;
}

void ViewBesideWindows::LetCover(AnchoredRect& window) {
    if (std::ranges::none_of(_dragged, [&](const auto& other) { return other.Get() == &window; }))
        _dragged.emplace_back(window);
}

ViewBesideWindows::Areas ViewBesideWindows::Situation::All() const {
    Areas all = windows;
    std::ranges::copy(besideBody, std::back_inserter(all));
    return all;
}

ViewBesideWindows::Situation ViewBesideWindows::Look(List list) const {
    Situation situation{Runtime::Current().Screen().Size(), ShownForm(), SeenOf(_Windows, list)};
    if (const Handle<WindowOrder> order = Object().Get<WindowOrder>()) {
        std::ranges::copy(SeenOf(order->First(), list), std::back_inserter(situation.windows));
        situation.besideBody = SeenOf(order->BesideBody(), list);
    }
    std::ranges::copy(SeenOf(_BesideBody, list), std::back_inserter(situation.besideBody));
    if (const std::optional<Rect> room = KeptRoom(situation.windows)) {
        situation.windows.push_back(*room);
        situation.keepsRoom = true;
    }
    situation.hasList = _GivesWay && _GivesWay->IsPanelActive();
    situation.choices = Subject::Current()->choices;
    return situation;
}

/// Not where other windows make the one that is expected open elsewhere.
std::optional<Rect> ViewBesideWindows::KeptRoom(const Areas& windows) const {
    if (!_Opener || !SightOf(_Opener->Object()))
        return std::nullopt;
    const Rect room = AreaOnScreen(_Room->Object());
    const std::optional<Sight> opened = SightOf(_Opened->Object());
    const auto isTaken = [&](const Rect& window) {
        const Rect common = room.Intersection(window);
        return common.width > 0 && common.height > 0 && !(opened && opened->area == window);
    };
    const bool isElsewhere = opened && std::abs(opened->area.x - room.x) > 1;
    return isElsewhere || std::ranges::any_of(windows, isTaken) ? std::nullopt : std::optional(room);
}

bool ViewBesideWindows::IsDragged(const AnchoredRect& window) const {
    return std::ranges::any_of(_dragged, [&](const auto& other) { return window.IsWithin(*other); });
}

/// How much further to the right windows stand beside the list.
float ViewBesideWindows::MovedBy(List list) const {
    if (list == List::AsItIs)
        return 0;
    const std::optional<Sight> sight = SightOf(_GivesWay->Object());
    const float width = list == List::Shown ? AreaOnScreen(_GivesWay->Object()).width : 0;
    return (sight ? Runtime::Current().Screen().Size().x - sight->area.x : 0) - width;
}

ViewBesideWindows::Areas ViewBesideWindows::SeenOf(const Elements& windows, List list) const {
    const float moved = MovedBy(list);
    Areas seen;
    for (const Handle<AnchoredRect>& window : windows) {
        if (!window || IsDragged(*window))
            continue;
        if (list != List::AsItIs && window->IsWithin(_GivesWay->Transform())) {
            Rect area = AreaOnScreen(window->Object());
            area.x = Runtime::Current().Screen().Size().x - area.width;
            if (list == List::Shown && window.Get() == &_GivesWay->Transform())
                seen.push_back(area);
            continue;
        }
        std::optional<Sight> sight = SightOf(window->Object());
        if (!sight)
            continue;
        if (const auto place = moved != 0 ? window->Object().Get<WindowPlace>() : nullptr;
            place && place->IsBesideEdge())
            sight->area.x += moved;
        seen.push_back(sight->area);
    }
    return seen;
}

ViewBesideWindows::Areas ViewBesideWindows::ShownForm() const {
    if (const std::optional<Rect>& area = Subject::Current()->area)
        return {*area};
    Areas form = _Form.empty() ? StandingBody : Areas();
    for (const Vector4& piece : _Form)
        form.push_back({piece.x, piece.y, piece.z - piece.x, piece.w - piece.y});
    for (Rect& piece : form)
        piece = Spread(piece, _camera->Widened());
    return form;
}

ViewBesideWindows::Elements ViewBesideWindows::SeenWindows() const {
    Elements seen = _Windows;
    if (const Handle<WindowOrder> order = Object().Get<WindowOrder>())
        std::ranges::copy(order->First(), std::back_inserter(seen));
    std::erase_if(seen, [this](const auto& window) {
        return !window || IsDragged(*window) || !SightOf(window->Object());
    });
    return seen;
}

/// In the middle of the room when something is chosen. Windows that come later only push it out of their way,
/// so it stays under the user's hand; when one goes beside which it stood, there is another middle.
void ViewBesideWindows::FindHome(const Situation& situation) {
    constexpr float NearForThing = 0.1f, NearForWhole = 0.35f; // that stays where it begins beside the menu
    Elements seen = SeenWindows();
    if (situation.keepsRoom)
        seen.push_back(_Opened);
    const Elements before = std::exchange(_seen, seen);
    const bool isChosen = situation.choices != _situation.choices || situation.form != _situation.form ||
                          situation.screen != _situation.screen;
    const bool stoodBeside =
        _home.middle != situation.screen / 2.0f && std::ranges::any_of(before, [&](const auto& window) {
            return std::ranges::find(seen, window) == seen.end();
        });
    const bool isWhole = !Subject::Current()->area;
    if (!isWhole && !isChosen && !stoodBeside)
        return;
    const MiddleView view = FindMiddleView(situation.form, situation.screen, AtRest(situation),
                                           isWhole ? NearForWhole : NearForThing);
    if (isWhole && view.isNear)
        _home = {situation.screen / 2.0f}; // whatever was open before
    else if (isChosen || stoodBeside)
        _home = view;
}

/// The windows with the list where it slides to.
ViewBesideWindows::Areas ViewBesideWindows::AtRest(const Situation& situation) const {
    const auto arrow =
        situation.hasList ? _GivesWay->Object().FindInChildren<SlidingArrow>() : Handle<SlidingArrow>();
    return arrow ? Look(arrow->IsWindowShown() ? List::Shown : List::Hidden).windows : situation.windows;
}

void ViewBesideWindows::FindPlace(Situation situation) {
    if (situation.hasList)
        LetListGiveWay();
    FindHome(situation);
    _alone = FindFreeView(situation.form, situation.screen, situation.windows, _home);
    _found = FindFreeView(situation.form, situation.screen, situation.All(), _alone);
    _situation = std::move(situation);
    _asked.reset();
    _part.clear();
}

void ViewBesideWindows::LetListGiveWay() {
    if (const bool needsList = NeedsPlaceOfList(); std::exchange(_needsList, needsList) != needsList) {
        if (const auto arrow = _GivesWay->Object().FindInChildren<SlidingArrow>())
            arrow->MakeRoom(*this, needsList);
    }
}

/// When the view is clearly better without it.
bool ViewBesideWindows::NeedsPlaceOfList() const {
    const float clearly = _needsList ? 1.05f : 1.15f; // it doesn't go to and fro
    const auto worth = [this](List list) {
        const Situation situation = Look(list);
        const FreeView view =
            FindFreeView(situation.form, situation.screen, situation.windows, {situation.screen / 2.0f});
        return Worth(view);
    };
    return worth(List::Hidden) > clearly * worth(List::Shown);
}

void ViewBesideWindows::FollowPart() {
    const Subject& subject = *Subject::Current();
    if (subject.selected.empty()) {
        _part.clear();
        _way = Vector2(0);
    }
    if (subject.selected.empty() || subject.isMovedByHand)
        return;
    Areas part;
    for (const Rect& piece : subject.selected) {
        Rect area = _found.PlaceOf(piece, _situation.screen);
        area.x += _wayBack.x;
        area.y += _wayBack.y;
        part.push_back(area);
    }
    if (_part == part)
        return;
    _way = FindWayToFree(part, _situation.screen, _situation.All());
    _part = std::move(part);
}

void ViewBesideWindows::FollowOthers() {
    constexpr Vector2 Frame{16 / 9.0f, 1}; // of most screens
    const auto& [size, way] = Subject::Current()->byOthers;
    if (way == Vector2(0)) {
        _wayBack = way;
        return;
    }
    Vector2 low = Frame, high = -Frame;
    for (const Rect& piece : _situation.form) {
        low = glm::min(low, piece.Position() * size + way);
        high = glm::max(high, (piece.Position() + piece.Size()) * size + way);
    }
    low = glm::max(low, -Frame);
    high = glm::min(high, Frame);
    if (low.x < high.x && low.y < high.y) // else others see it no more
        _wayBack =
            FindWayBack(_found.PlaceOf({low.x, low.y, high.x - low.x, high.y - low.y}, _situation.screen),
                        _found.middle, _situation.screen);
}

void ViewBesideWindows::Glide(float seconds) {
    const ViewPlace& now = _camera->Place();
    const Vector2 target = 2.0f * (_found.middle + _way + _wayBack) / _situation.screen - 1.0f;
    _camera->SetPlace({{Approach(now.axis.x, target.x, seconds), Approach(now.axis.y, target.y, seconds)},
                       Approach(now.size, _found.size, seconds)});
}

/// A whole body stands there as before the camera, whatever it holds aside.
void ViewBesideWindows::TellPictures(float seconds) const {
    Vector2 low(INFINITY), high(-INFINITY);
    for (const Rect& piece : _situation.form) {
        low = glm::min(low, piece.Position());
        high = glm::max(high, piece.Position() + piece.Size());
    }
    if (!Subject::Current()->area) {
        high = glm::max(-low, high);
        low = -high;
    }
    const Rect& now = _camera->Subject();
    const Vector2 nowHigh = now.Position() + now.Size();
    for (int axis = 0; axis < 2; ++axis) {
        low[axis] = Approach(now.Position()[axis], low[axis], seconds);
        high[axis] = Approach(nowHigh[axis], high[axis], seconds);
    }
    _camera->SetSubject({low.x, low.y, high.x - low.x, high.y - low.y});
}

std::vector<Rect> ViewBesideWindows::Body() const {
    Areas body;
    for (const Rect& piece : _situation.form)
        body.push_back(_alone.PlaceOf(piece, _situation.screen));
    return body;
}
