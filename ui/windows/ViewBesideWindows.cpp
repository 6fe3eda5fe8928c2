#include "ui/windows/ViewBesideWindows.h"

#include "core/Session.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "engine/ui/Sight.h"
#include "ui/widgets/SlidingArrow.h"
#include "ui/windows/Subject.h"
#include "ui/windows/WindowOrder.h"
#include "ui/windows/WindowPlace.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <tuple>
#include <utility>

using namespace Engine;

const std::vector<Rect> ViewBesideWindows::StandingBody{{-0.15f, -0.15f, 0.3f, 1.08f},
                                                        {-0.18f, -0.93f, 0.36f, 0.78f},
                                                        {-0.25f, 0.1f, 0.5f, 0.52f},
                                                        {-0.39f, -0.2f, 0.78f, 0.3f}};

namespace {

constexpr float ClearlyLarger = 1.15f; // so that it is worth to move

/// Parts that spread push the whole further away, so that it keeps its height and gets wider.
Rect Spread(const Rect& piece, float widened) {
    constexpr float Height = 1.86f; // of the whole
    const float way = (widened - 1) * Height / 2;
    return {(piece.x - way) / widened, (piece.y - way) / widened, (piece.width + 2 * way) / widened,
            (piece.height + 2 * way) / widened};
}

/// What has to be free then, if there is no room for more: its middle, without arms.
std::vector<Rect> InnerPart(std::vector<Rect> form, const Vector2& share) {
    constexpr std::size_t Trunk = 2; // with the legs
    form.resize(std::min(form.size(), Trunk));
    const Vector2 middle = BoundsOf(form).Center();
    for (Rect& piece : form) {
        const Vector2 place = middle + (piece.Position() - middle) * share, size = piece.Size() * share;
        piece = {place.x, place.y, size.x, size.y};
    }
    return form;
}

bool IsHeld() {
    const Input& input = Runtime::Current().Input();
    return input.IsDown(MouseButton::Left) || input.IsDown(MouseButton::Right) || !input.Touches().empty();
}

float Worth(const FreeView& view) { return view.size * (1 - view.covered); }

float Approach(float place, float target, float seconds) {
    constexpr float Speed = 12, Near = 0.002f;
    const float way = target - place;
    return std::abs(way) < Near ? target : place + way * std::min(seconds * Speed, 1.0f);
}

} // namespace

void ViewBesideWindows::OnLateUpdate(float seconds) {
    constexpr float AfterSlides = 0.1f, LongestFrame = 0.03f; // seconds; slow programs need more of them
    if (!_camera)
        _camera = Brantor::Session::Current().PlayerCamera();
    if (!_camera)
        return;
    std::erase_if(_dragged, [](const auto& window) { return !window || !SightOf(window->Object()); });
    _choosing = std::max(_choosing - std::min(seconds, LongestFrame), 0.0f);
    Situation situation = Look(List::AsItIs);
    if (situation != _situation) {
        _hasMoreRoom |= situation.Taken() < _situation.Taken();
        if (_unchanged > AfterSlides && !_home.near)
            KeepPlace();
        _unchanged = 0;
        SeeWhereMoved();
        FindPlace(std::move(situation));
    } else if ((_unchanged += seconds) > AfterSlides) {
        if (_home.whenChosen.empty())
            _home.whenChosen = _situation.All(); // the first ones are there
        if (_hasMoreRoom && !_home.near && _home.put == Vector2(0)) {
            _hasMoreRoom = false;
            UseRoom();
        }
    }
    if (_choosing > 0 && _situation.hasList && Subject::IsNear(Subject::Current()->enlarged))
        LetListGiveWay(); // the camera may still be on its way
    FollowZoom();
    FollowOthers();
    FollowPart();
    FollowDrawn();
    Glide(seconds);
    TellPictures(seconds);
}

void ViewBesideWindows::OnDisabled() {
    if (!_camera)
        return;
    _camera->SetPlace({});
    _camera->SetSubject({});
}

bool ViewBesideWindows::HasRoomFor(AnchoredRect& window) {
    const Rect area = AreaOnScreen(window.Object());
    if (_asked != area) {
        const FreeView alone = FindAlone(_home.view);
        _coversCorner = CoversOnlyCorner(area, alone);
        _asked = area;
        _hasRoom = HasRoomBeside(area, alone);
    }
    LetCover(window, _coversCorner);
    return _hasRoom || _coversCorner;
}

bool ViewBesideWindows::HasRoomBeside(const Rect& window) const {
    return HasRoomBeside(window, FindAlone(_home.view));
}

/// It goes by where the view would be `alone`, not by where that has come to rest beside this one, or it
/// would come and go for ever.
bool ViewBesideWindows::HasRoomBeside(const Rect& window, const FreeView& alone) const {
    if (_home.near)
        return LeavesMiddle({window}, *_home.near);
    const float mostLess = _situation.subject ? 0.7f : 0.85f;
    return WorthBeside(window, alone) > mostLess * Worth(alone);
}

float ViewBesideWindows::WorthBeside(const Rect& window, const FreeView& alone) const {
    Areas windows = _situation.windows;
    windows.push_back(window);
    return Worth(FindFreeView(_situation.form, _situation.screen, windows, alone));
}

bool ViewBesideWindows::IsSmallerBeside(const Rect& there, const Rect& here) const {
    if (_home.near) // it keeps its size
        return false;
    const FreeView alone = FindAlone(_home.view);
    return WorthBeside(here, alone) > ClearlyLarger * WorthBeside(there, alone);
}

/// Of what is hardly ever as wide there as in its middle, so that nobody minds. Windows that choose their
/// place by that one don't count, or both would chase each other.
bool ViewBesideWindows::CoversOnlyCorner(const Rect& window, const FreeView& alone) const {
    constexpr float Little = 0.05f; // of the form
    return !_home.near && alone.CoveredOf(_situation.form, _situation.screen, {window}) < Little;
}

void ViewBesideWindows::LetCover(AnchoredRect& window, bool mayCover) {
    std::erase_if(_dragged, [&](const auto& other) { return other.Get() == &window; });
    if (mayCover)
        _dragged.emplace_back(window);
}

bool ViewBesideWindows::MayCover(const AnchoredRect& window) const {
    return std::ranges::any_of(_dragged, [&](const auto& other) { return other.Get() == &window; });
}

ViewBesideWindows::Areas ViewBesideWindows::Situation::All() const {
    Areas all = windows;
    std::ranges::copy(besideBody, std::back_inserter(all));
    return all;
}

bool ViewBesideWindows::Situation::HasMoreThan(const Areas& windows) const {
    constexpr float Same = 2; // pixels
    const auto isAmongThem = [&windows](const Rect& window) {
        return std::ranges::any_of(windows, [&window](const Rect& other) {
            return glm::distance(window.Position(), other.Position()) < Same &&
                   glm::distance(window.Size(), other.Size()) < Same;
        });
    };
    return !std::ranges::all_of(All(), isAmongThem);
}

bool ViewBesideWindows::Situation::HasSame(const Areas& windows) const {
    return windows.size() == All().size() && !HasMoreThan(windows);
}

float ViewBesideWindows::Situation::Taken() const {
    float taken = 0;
    for (const Rect& window : All())
        taken += window.width * window.height;
    return taken;
}

ViewBesideWindows::Situation ViewBesideWindows::Look(List list) const {
    const Subject& subject = *Subject::Current();
    Situation situation{Runtime::Current().Screen().Size(),
                        subject.area,
                        subject.choice,
                        ShownForm(),
                        subject.around,
                        SeenOf(_Windows, list)};
    if (const Handle<WindowOrder> order = Object().Get<WindowOrder>()) {
        std::ranges::copy(SeenOf(order->First(), list), std::back_inserter(situation.windows));
        situation.besideBody = SeenOf(order->BesideBody(), list);
    }
    std::ranges::copy(SeenOf(_BesideBody, list), std::back_inserter(situation.besideBody));
    situation.hasList = _GivesWay && _GivesWay->IsPanelActive();
    return situation;
}

bool ViewBesideWindows::IsAmong(const Elements& windows, const AnchoredRect& part) {
    return std::ranges::any_of(windows, [&](const auto& window) { return part.IsWithin(*window); });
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
        if (!window || WindowPlace::MovesNothing(window->Object()) || IsAmong(_dragged, *window) ||
            IsAmong(_Hidden, *window) || (_home.near && IsAmong(_OverNear, *window)))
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
    const Subject& subject = *Subject::Current();
    if (subject.area) {
        const Vector2& screen = Runtime::Current().Screen().Size();
        const bool isNarrower =
            subject.widthWhenSaved && Subject::IsNarrower(screen, *subject.widthWhenSaved);
        return {isNarrower && subject.seenWhenSaved ? BoundsOf({*subject.area, *subject.seenWhenSaved})
                                                    : *subject.area};
    }
    Areas form = _Form.empty() ? StandingBody : Areas();
    for (const Vector4& piece : _Form)
        form.push_back({piece.x, piece.y, piece.z - piece.x, piece.w - piece.y});
    for (Rect& piece : form)
        piece = Spread(piece, _camera->Widened());
    return form;
}

FreeView ViewBesideWindows::MiddleOf(const Situation& situation, const Areas& windows) {
    constexpr float NearForThing = 0.1f, NearForWhole = 0.35f; // that stays where it begins beside the menu
    return FindMiddleView(situation.form, situation.screen, windows,
                          situation.subject ? NearForThing : NearForWhole);
}

void ViewBesideWindows::GoHome(const FreeView& view) {
    _home = {view, _situation.All(), {}, view, {}};
    _home.subject = _situation.subject;
}

/// Before a window comes or goes.
void ViewBesideWindows::KeepPlace() {
    constexpr std::size_t Most = 8;
    std::erase_if(_home.stood, [this](const auto& known) { return _situation.HasSame(known.first); });
    _home.stood.emplace_back(_situation.All(), _found);
    if (_home.stood.size() > Most)
        _home.stood.erase(_home.stood.begin());
}

/// Where the same stood beside the same windows.
std::optional<FreeView> ViewBesideWindows::Situation::KeptIn(const Home& home) const {
    for (const auto& [windows, view] : home.stood) {
        if (subject == home.subject && HasSame(windows))
            return view;
    }
    return std::nullopt;
}

/// Where something has been chosen, or another size of the screen.
void ViewBesideWindows::FindHome(const Situation& before) {
    constexpr float UntilAllHasCome = 0.6f; // seconds, for the windows that slide with it
    if (_situation.choice != before.choice || _situation.subject != before.subject)
        _moved = {};
    if (before.screen == Vector2(0) && !_situation.subject)
        return GoHome({_situation.screen / 2.0f}); // a body: its windows come once it has been loaded
    if (_situation.screen != before.screen)
        _homes.clear();
    else if (_situation.choice != before.choice)
        _homes[before.choice] = _home;
    else if (_situation.subject != before.subject) // its parts go apart, or it is turned
        _homes.try_emplace(before.choice, _home);
    if (const auto known = _homes.find(_situation.choice);
        known != _homes.end() && (_situation.choice != before.choice || _situation.KeptIn(known->second))) {
        _home = known->second;
        _homes.erase(known);
        _choosing = 0;
        return;
    }
    if (_situation.choice != before.choice || _situation.subject != before.subject ||
        _situation.screen != before.screen || CanLeaveHome())
        _choosing = UntilAllHasCome;
    if (_choosing <= 0)
        return;
    constexpr float Smallest = 0.1f;    // others' scenes may tell anything
    const Areas taken = AlsoOverNear(); // before it is forgotten that one has come near
    GoHome(MiddleBesideAll());
    _enlarged = Subject::Current()->enlarged;
    _home.view.middle = _home.atRest.middle = WithAround(_home.view, _situation.windows).middle;
    const FreeView saved = NearAsSaved();
    if (saved.size <= Smallest || saved.size > 1 || !Subject::IsNear(Subject::Current()->enlarged))
        return;
    const Vector2& screen = _situation.screen;
    const Vector2 seenFrom = MiddleWhenSaved().value_or(screen / 2.0f);
    _home.near = FindMostFree(SeenAt({seenFrom, saved.size}), screen, taken, saved);
}

std::optional<Vector2> ViewBesideWindows::MiddleWhenSaved() const {
    const std::optional<Vector2>& place = Subject::Current()->placeWhenSaved;
    const Vector2& screen = _situation.screen;
    return place ? std::optional((screen + *place * screen.y) / 2.0f) : std::nullopt;
}

/// A narrower screen than there shows all the breadth that was seen, in its middle.
FreeView ViewBesideWindows::NearAsSaved() const {
    const Subject& subject = *Subject::Current();
    const Vector2& screen = _situation.screen;
    FreeView view{MiddleWhenSaved().value_or(_home.view.middle), subject.sizeWhenSaved.value_or(0)};
    const float breadth = view.size * subject.enlarged * BoundsOf(_situation.form).width / 2;
    const float seen = std::min(breadth, subject.widthWhenSaved.value_or(0)), width = screen.x / screen.y;
    if (seen > width) {
        view.size *= width / seen;
        view.middle.x = screen.x / 2;
    }
    return view;
}

/// Windows that choose their place by it may leave no room near the middle between the others, or all of it
/// in that of the screen.
FreeView ViewBesideWindows::MiddleBesideAll() const {
    constexpr float Far = 0.25f; // halves of the screen's height
    const auto& [form, screen] = std::tie(_situation.form, _situation.screen);
    const FreeView middle = MiddleOf(_situation, AtRest(_situation));
    const Areas all = _situation.All();
    const FreeView besideAll = MiddleOf(_situation, all);
    const float way = glm::distance(FindFreeView(form, screen, all, middle).middle, middle.middle);
    const bool isAside = besideAll.middle != screen / 2.0f || besideAll.size < middle.size;
    return isAside && way < Far * screen.y / 2 ? middle : besideAll;
}

/// What has stood at one side, beside windows that have gone, rather goes to the middle than further aside
/// when others come over it.
bool ViewBesideWindows::CanLeaveHome() const {
    constexpr float Little = 0.02f, Clearly = 0.1f; // of the form, and of the screen's height
    const auto& [form, screen] = std::tie(_situation.form, _situation.screen);
    const FreeView& home = _home.view;
    if (_home.near || !_moved.form.empty() ||
        home.CoveredOf(form, screen, _situation.All()) <= home.covered + Little)
        return false;
    const FreeView middle = MiddleOf(_situation, AtRest(_situation));
    const auto aside = [&screen](const FreeView& view) { return glm::distance(view.middle, screen / 2.0f); };
    return middle.size >= home.size && aside(home) - aside(middle) > Clearly * screen.y;
}

ViewBesideWindows::Areas ViewBesideWindows::Dragged() const {
    Areas dragged;
    for (const Handle<AnchoredRect>& window : _dragged) {
        if (const std::optional<Sight> sight = SightOf(window->Object()))
            dragged.push_back(sight->area);
    }
    return dragged;
}

float ViewBesideWindows::BelowDragged(const FreeView& view) const {
    return view.CoveredOf(_situation.form, _situation.screen, Dragged());
}

/// Once windows have gone: what stands small beside others goes to the middle, if it would be clearly larger
/// there, comes out from below what the user has dragged over it, or comes back from clearly higher or lower,
/// where it doesn't get smaller for that.
/// All else stays where one looks at it, unless it has only gone to one side for windows that came later.
void ViewBesideWindows::UseRoom() {
    constexpr float Clearly = 0.1f; // of the form, and of the screen's height
    const FreeView middle = MiddleOf(_situation, AtRest(_situation));
    const auto isAside = [&](const FreeView& view) {
        const Vector2 way = glm::abs(view.middle - middle.middle);
        return std::max(way.y, _home.isBesideLater ? way.x : 0) > Clearly * _situation.screen.y;
    };
    if (middle.size > ClearlyLarger * _home.view.size ||
        BelowDragged(middle) + Clearly < BelowDragged(_found)) {
        const bool isBesideLater = _situation.HasMoreThan(_home.whenChosen);
        GoHome(middle);
        _home.isBesideLater = isBesideLater;
        FindPlaceFrom(middle);
    } else if (isAside(_home.view) && MiddleBesideAll().middle == middle.middle) {
        const float x = (_home.isBesideLater ? middle : _home.view).middle.x;
        GoHome({{x, middle.middle.y}, std::max(middle.size, _home.view.size)});
        FindPlaceFrom(_home.view);
    } else if (isAside(_found)) {
        const FreeView back = FindBeside(_situation.All(), _home.view);
        if (!isAside(back) && back.size >= _found.size)
            FindPlaceFrom(_home.view);
    }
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
    std::swap(_situation, situation);
    FindHome(situation);
    // It comes back when the windows have gone. As long as there is another one beside which it hasn't stood
    // there, it doesn't for a little, and goes the least way from where it stands.
    const float little = 0.5f * _situation.screen.y / 2;
    const FreeView home = _home.view;
    FreeView atRest = _home.atRest;
    FindPlaceFrom(_home.near.value_or(home));
    const auto away = [&home](const FreeView& view) { return glm::distance(view.middle, home.middle); };
    if (_home.near || !_situation.HasMoreThan(_home.whenChosen) ||
        _found.size > ClearlyLarger * atRest.size || away(atRest) - away(_found) > little)
        return;
    constexpr float Same = 2; // pixels
    if (const std::optional<FreeView> before = _situation.KeptIn(_home);
        before && glm::distance(before->middle, _found.middle) < Same)
        return;
    const float nearHome = _found.size;
    atRest.covered = std::min(atRest.covered, _found.covered); // larger windows may have left no place then
    FindPlaceFrom(atRest);
    if (nearHome > ClearlyLarger * _found.size)
        FindPlaceFrom(home);
}

/// Where what one has come nearer to stands still: in all its breadth, but only as high as it came.
ViewBesideWindows::Areas ViewBesideWindows::NearForm() const {
    const std::optional<Rect>& paused = Subject::Current()->paused;
    return paused ? InnerPart({*paused}, {1, 1 / _enlarged}) : _situation.form;
}

/// What one sees of the subject there, as a form.
ViewBesideWindows::Areas ViewBesideWindows::SeenAt(const FreeView& view) const {
    const std::optional<Rect>& paused = Subject::Current()->paused;
    return paused ? Areas{SeenPiece(*paused, view)} : SeenAt(view, _situation.form);
}

/// The same of a form around it, wherever the user has moved that.
ViewBesideWindows::Areas ViewBesideWindows::SeenAt(const FreeView& view, Areas form) const {
    for (Rect& piece : form) {
        const Vector2 place = _enlarged * piece.Position() + Subject::Current()->wayAside,
                      size = _enlarged * piece.Size();
        piece = SeenPiece({place.x, place.y, size.x, size.y}, view);
    }
    return form;
}

Rect ViewBesideWindows::SeenPiece(const Rect& piece, const FreeView& view) const {
    const Vector2& screen = _situation.screen;
    const float scale = view.size * screen.y / 2;
    const Rect area = view.PlaceOf(piece, screen).Intersection({0, 0, screen.x, screen.y});
    const Vector2 from = (area.Position() - view.middle) / scale;
    return {from.x, from.y, area.width / scale, area.height / scale};
}

/// Before other windows come or go: turning a thing around one of its parts moves it, too. What the user has
/// moved beyond the screen's edge or below a window may stay there.
void ViewBesideWindows::SeeWhereMoved() {
    constexpr float Little = 0.02f;
    const Vector2 way = Subject::Current()->wayAside;
    if (_home.near || glm::length(way) < Little ||
        glm::distance(way, _moved.form.empty() ? _home.put : _moved.way) < Little)
        return;
    const auto seen = [this](const Areas& form) {
        Areas pieces = SeenAt(_target, form);
        std::erase_if(pieces, [](const Rect& piece) { return piece.width <= 0 || piece.height <= 0; });
        return pieces;
    };
    _moved = {way, seen(_situation.form), {}};
    if (const Areas around = _situation.around ? seen({*_situation.around}) : Areas(); !around.empty())
        _moved.around = around.front();
    _home.view.covered = _home.atRest.covered =
        _target.CoveredOf(FormWhereItWasPut(), _situation.screen, _situation.All());
}

bool ViewBesideWindows::LeavesMiddle(const Areas& windows, const FreeView& view) const {
    constexpr float Little = 0.05f;
    return view.CoveredOf(InnerPart(NearForm(), Vector2(0.5f)), _situation.screen, windows) < Little;
}

/// What one has come nearer to keeps its size. It moves only where its middle is covered, or more of it is
/// seen then.
FreeView ViewBesideWindows::FindBeside(const Areas& windows, const FreeView& home) const {
    constexpr float Little = 0.05f; // more
    const Vector2& screen = _situation.screen;
    if (!Subject::IsNear(_enlarged))
        return FindFreeView(FormWhereItWasPut(), screen, windows, home);
    const Areas form = NearForm();
    FreeView best = FindFreeView(form, screen, windows, home);
    const float less = 1 / _enlarged;
    const Vector2 shares[] = {{_enlarged, less}, Vector2(1), Vector2(less)}; // first in all its breadth
    for (const Vector2& share : shares) {
        if (best.size >= home.size)
            break;
        const FreeView inner = FindFreeView(InnerPart(form, share), screen, windows, home);
        best = inner.size >= best.size ? inner : best;
    }
    const Areas seen = SeenAt(home);
    if (best.middle != home.middle && best.size >= home.size) { // then it goes as far as that is worth it
        const FreeView more = FindMostFree(seen, screen, windows, best);
        best = LeavesMiddle(windows, more) ? more : best;
    }
    if (LeavesMiddle(windows, home) &&
        home.CoveredOf(seen, screen, windows) < best.CoveredOf(seen, screen, windows) + Little)
        best = home;
    best.covered = best.CoveredOf(form, screen, windows);
    return best;
}

/// What a thing shows around its area gets free as well, if half its size is enough for that. Screens that
/// are too narrow show only the area.
FreeView ViewBesideWindows::WithAround(const FreeView& view, const Areas& windows) const {
    constexpr float Least = 0.5f, NextToNothing = 0.02f;
    const Vector2& screen = _situation.screen;
    const std::optional<Rect>& around = _moved.form.empty() ? _situation.around : _moved.around;
    const Areas form = FormWhereItWasPut();
    if (!around || Subject::IsNear(_enlarged) || _home.put != Vector2(0) ||
        2 * screen.x / screen.y < Least * around->width)
        return view;
    FreeView all = FindFreeView({*around}, screen, windows, {view.middle, view.size});
    if (all.size < Least)
        all = FindFreeView(form, screen, windows, {view.middle, std::min(view.size, Least)});
    all.covered = all.CoveredOf(form, screen, windows);
    return all.covered <= std::max(view.covered, NextToNothing) ? all : view;
}

/// Without the windows that go beside the body.
FreeView ViewBesideWindows::FindAlone(const FreeView& home) const {
    return WithAround(FindBeside(_situation.windows, home), _situation.windows);
}

void ViewBesideWindows::FindPlaceFrom(const FreeView& home) {
    _enlarged = Subject::Current()->enlarged;
    _alone = FindAlone(home);
    _found = FindBeside(_situation.All(), _alone);
    if (_found.middle != _alone.middle) { // else it stays still
        const FreeView all = WithAround(_alone, _situation.All());
        _found = all.middle == _alone.middle ? _found : all;
    }
    _asked.reset();
    _part.clear();
}

ViewBesideWindows::Areas ViewBesideWindows::FormWhereItWasPut() const {
    if (!_moved.form.empty())
        return _moved.form;
    Areas form = _situation.form;
    for (Rect& piece : form) {
        piece.x += _home.put.x;
        piece.y += _home.put.y;
    }
    return form;
}

/// Gets its size again, if that is clearly larger, around where the user sees it.
void ViewBesideWindows::StayWherePut(const Vector2& way) {
    const float size = _home.view.size > ClearlyLarger * _found.size ? _home.view.size : _found.size;
    GoHome({_found.middle + way * (_found.size - size) * _situation.screen.y / 2.0f, size});
    _home.put = way;
    _moved = {};
    _home.view.covered =
        _home.view.CoveredOf(FormWhereItWasPut(), _situation.screen, _situation.All()); // as he wanted it
    FindPlaceFrom(_home.view);
}

/// A saved view, which somebody had moved by hand there.
void ViewBesideWindows::StandAsSaved(const Vector2& way) {
    const std::optional<Vector2> middle = MiddleWhenSaved();
    if (!middle)
        return;
    GoHome({*middle, std::min(_home.view.size, Subject::Current()->sizeWhenSaved.value_or(1))});
    _home.put = way;
    _moved = {};
    _home.view.covered = _home.view.CoveredOf(FormWhereItWasPut(), _situation.screen, {}); // beyond its edge
    FindPlaceFrom(_home.view);
}

/// What one comes nearer to stays where he sees it. What gets smaller again shows more of itself, unless he
/// has put it where he wants it.
void ViewBesideWindows::FollowZoom() {
    constexpr float Rounding = 0.001f, Little = 0.02f;
    const Vector2 way = Subject::Current()->wayByHand;
    const bool isPut = glm::length(way) > Little;
    const bool isBack = !IsHeld() && std::exchange(_isPut, isPut) && !isPut;
    if (isBack && _home.put != Vector2(0)) {
        _moved = {};
        GoHome(MiddleOf(_situation, AtRest(_situation)));
        FindPlaceFrom(_home.view);
    } else if (!_moved.form.empty() && !IsHeld() && glm::length(Subject::Current()->wayAside) < Little) {
        _moved = {};
        FindPlaceFrom(_home.near.value_or(_home.view));
    }
    if (_choosing > 0 && isPut && !_home.near && _home.put != way)
        StandAsSaved(way);
    const float enlarged = Subject::Current()->enlarged, before = _enlarged;
    if (std::abs(enlarged - before) < Rounding)
        return;
    _enlarged = enlarged;
    const bool wasNear = _home.near.has_value();
    _found.middle += std::exchange(_way, Vector2(0));
    _wayBefore = Vector2(0);
    const bool isNear = Subject::IsNear(enlarged) || (wasNear && isPut && enlarged > 1 + Rounding);
    _home.near = isNear ? std::optional(_found) : std::nullopt;
    if (wasNear && !_home.near)
        isPut ? StayWherePut(way) : FindPlace(_situation);
    else if (enlarged < before && !isPut)
        FindPlaceFrom(_home.near.value_or(_alone));
}

void ViewBesideWindows::LetListGiveWay() {
    const auto arrow = _GivesWay->Object().FindInChildren<SlidingArrow>();
    if (!arrow)
        return;
    const bool needsList = !IsListWanted(*arrow) && NeedsPlaceOfList();
    if (std::exchange(_needsList, needsList) != needsList)
        arrow->MakeRoom(*this, needsList);
}

/// The user has worked in it or brought it back, and has neither chosen something else than there nor opened
/// another window since.
bool ViewBesideWindows::IsListWanted(const SlidingArrow& arrow) {
    const Beside now{arrow.LastWish(), Subject::Current()->choice, Look(List::Hidden).All().size()};
    if (WindowOrder::IsUsed(_GivesWay->Transform()) ||
        (now.wish != 0 && (!_listWanted || now.wish != _listWanted->wish)))
        _listWanted = now;
    return _listWanted && now.choice == _listWanted->choice && now.windows <= _listWanted->windows;
}

/// What was chosen from near fills the screen, and one looks at all but its edges.
bool ViewBesideWindows::CoversNearView() const {
    constexpr float Clearly = 1.12f, Share = 0.75f;
    const Vector2 screen = _situation.screen, half = Share * screen / screen.y;
    const auto free = [&](List list) {
        return 1 - FreeView{screen / 2.0f}.CoveredOf({{-half.x, -half.y, 2 * half.x, 2 * half.y}}, screen,
                                                     Look(list).windows);
    };
    return free(List::Hidden) > Clearly * free(List::Shown);
}

/// When the view is clearly better without it. It doesn't come back over what one has come nearer to.
bool ViewBesideWindows::NeedsPlaceOfList() const {
    if (const std::optional<FreeView>& near = _home.near;
        near && _needsList && FindBeside(Look(List::Shown).windows, *near).middle != near->middle)
        return true;
    if (Subject::IsNear(Subject::Current()->enlarged) && (_needsList || _choosing > 0) && CoversNearView())
        return true;
    const float clearly = _needsList ? 1.05f : 1.15f; // it doesn't go to and fro
    const auto worth = [this](List list) {
        const Situation situation = Look(list);
        const FreeView view =
            FindFreeView(situation.form, situation.screen, situation.windows, {situation.screen / 2.0f});
        return Worth(view);
    };
    return worth(List::Hidden) > clearly * worth(List::Shown);
}

/// All windows: some may cover what one has come nearer to, but not what was chosen there.
ViewBesideWindows::Areas ViewBesideWindows::AlsoOverNear() const {
    Areas taken = _situation.All();
    for (const Handle<AnchoredRect>& window : _OverNear) {
        if (const std::optional<Sight> sight = _home.near ? SightOf(window->Object()) : std::nullopt)
            taken.push_back(sight->area);
    }
    return taken;
}

void ViewBesideWindows::FollowPart() {
    const Subject& subject = *Subject::Current();
    if (subject.selected.empty()) {
        _part.clear();
        _way = Vector2(0);
    }
    if (std::exchange(_selections, subject.selections) != subject.selections)
        _wayBefore = _way; // what one sees of the next one stays where it is
    if (subject.selected.empty() || subject.isMovedByHand)
        return;
    Areas part;
    for (const Rect& piece : subject.selected) {
        Rect area = _found.PlaceOf(piece, _situation.screen);
        area.x += _wayBack.x + _wayBefore.x;
        area.y += _wayBack.y + _wayBefore.y;
        part.push_back(area);
    }
    if (_part == part)
        return;
    _way = _wayBefore + FindWayToFree(part, _situation.screen, AlsoOverNear());
    _part = std::move(part);
}

void ViewBesideWindows::FollowOthers() {
    constexpr Vector2 Frame = Subject::UsualFrame;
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

void ViewBesideWindows::FollowDrawn() {
    const FreeView view{_found.middle + _way + _wayBack, _found.size};
    const std::optional<Rect>& thing = Subject::Current()->drawn;
    if (!thing) {
        _target = view;
        _drawn.reset();
        return;
    }
    Drawn drawn{view, *thing, InnerPart(FormWhereItWasPut(), Vector2(1 / _enlarged)), _situation.screen,
                AlsoOverNear()};
    std::ranges::copy(Dragged(), std::back_inserter(drawn.taken)); // before somebody drew there
    if (_drawn == drawn)
        return;
    _target = ShowBeside(view, *thing, drawn.form, drawn.screen, drawn.taken);
    _drawn = std::move(drawn);
}

void ViewBesideWindows::Glide(float seconds) {
    if (IsHeld())
        return; // it stands still under the hand
    const ViewPlace& now = _camera->Place();
    const Vector2 axis = 2.0f * _target.middle / _situation.screen - 1.0f;
    if (now == ViewPlace{axis, _target.size})
        _home.atRest = _found;
    _camera->SetPlace({{Approach(now.axis.x, axis.x, seconds), Approach(now.axis.y, axis.y, seconds)},
                       Approach(now.size, _target.size, seconds)});
}

/// A whole body stands there as before the camera, whatever it holds aside.
void ViewBesideWindows::TellPictures(float seconds) const {
    const Rect bounds = BoundsOf(_situation.form);
    Vector2 low = bounds.Position(), high = low + bounds.Size();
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

std::vector<Rect> ViewBesideWindows::Body() const { return FormAt(_alone); }

std::vector<Rect> ViewBesideWindows::BodyAtRest() const {
    constexpr float ToFingertips = 0.86f;
    const Areas seen = SeenAt(_target);
    Areas body = _situation.subject ? InnerPart(seen, Vector2(0.8f)) : seen;
    for (Rect& piece : body) {
        if (!_situation.subject)
            piece = {ToFingertips * piece.x, piece.y, ToFingertips * piece.width, piece.height};
        piece = _target.PlaceOf(piece, _situation.screen);
    }
    return body;
}

ViewBesideWindows::Areas ViewBesideWindows::FormAt(const FreeView& view) const {
    Areas body;
    for (const Rect& piece : _situation.form)
        body.push_back(view.PlaceOf(piece, _situation.screen));
    return body;
}

ViewBesideWindows::Sights ViewBesideWindows::LookedAt() const {
    const auto onScreen = [&](Areas form) {
        for (Rect& piece : form)
            piece = _target.PlaceOf(piece, _situation.screen);
        return form;
    };
    Sights sights{onScreen(InnerPart(_situation.form, Vector2(0.5f))), onScreen(SeenAt(_target))};
    for (Rect piece : _part) {
        piece.x += _way.x - _wayBefore.x;
        piece.y += _way.y - _wayBefore.y;
        sights.closely.insert(sights.closely.begin(), piece);
    }
    return sights;
}
