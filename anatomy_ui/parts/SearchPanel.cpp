#include "anatomy_ui/parts/SearchPanel.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sight.h"
#include "ui/factory/ElementParts.h"
#include "ui/widgets/FocusFadePanel.h"
#include "ui/windows/ViewBesideWindows.h"
#include "ui/windows/WindowOrder.h"

#include <algorithm>

using namespace Engine;

namespace {

constexpr float Corner = 12; // which the surface above has while it ends the window

} // namespace

void SearchPanel::OnCreated() {
    PanelBase::OnCreated();
    _home = AsRect(&Transform())->AnchoredPosition();
}

void SearchPanel::OnLateUpdate(float seconds) {
    if (!_Beside)
        return; // in VR the tools open it
    LeavePlace();
    FitHeight();
    StayOnCanvas();
    if (!_arrow)
        _arrow = Transform().Parent()->Object().FindInChildren<SlidingArrow>();
    const bool areSystemsShown = !_arrow || _arrow->IsWindowShown();
    SetPanelActive(!_hasToGo && areSystemsShown && HasRoom() && !CoversBody() && !CoversWindow(seconds),
                   false);
}

/// Which has found no place beside it, as a tool's settings. Until then it may still go aside, which it only
/// does once the systems are there.
bool SearchPanel::CoversWindow(float seconds) {
    constexpr float ToGoAside = 0.5f;
    const Handle<PanelBase> systems = Transform().Parent()->Object().Get<PanelBase>();
    _covering = systems->IsPanelActive() && IsOverOthers(*_Head) ? _covering + seconds : 0;
    return _covering > ToGoAside;
}

bool SearchPanel::HasRoom() const {
    const auto sideOf = [](const AnchoredRect& rect, float share) {
        const Vector2 corner = rect.LocalRect().Position() + Vector2(share, 0) * rect.Size();
        return rect.PointToWorld(Vector3(corner, 0)).x;
    };
    const auto& own = static_cast<const AnchoredRect&>(Transform());
    const Handle<WindowOrder> others = Canvas::Of(own)->Object().Get<WindowOrder>();
    return sideOf(*_Beside, 1) < sideOf(own, 0) || (others && others->LeavesFree(own));
}

bool SearchPanel::IsOverOthers(const AnchoredRect& part) const {
    const Handle<WindowOrder> windows = Canvas::Of(Transform())->Object().Get<WindowOrder>();
    return windows && windows->IsOverOthers(part, Transform());
}

bool SearchPanel::IsOverSight() const {
    constexpr float Little = 16; // pixels
    const Handle<ViewBesideWindows> view = Canvas::Of(Transform())->Object().Get<ViewBesideWindows>();
    const Engine::Rect found = AreaOnScreen(_Found->Object());
    return view && std::ranges::any_of(view->LookedAt().closely, [&](const Engine::Rect& piece) {
               return WindowOrder::Covers(piece, found, Little);
           });
}

/// What nobody uses any more fades. It takes none of the body's from then on, also when the pointer brings it
/// back, or others would leave their places for what has gone a moment later.
void SearchPanel::LeavePlace() {
    const Handle<ViewBesideWindows> view = Canvas::Of(Transform())->Object().Get<ViewBesideWindows>();
    const Handle<FocusFadePanel> found = _Found->Object().Get<FocusFadePanel>();
    _hasFaded = found && found->Object().IsActive() && (_hasFaded || !found->StaysWhile());
    if (view)
        view->LetCover(*_Found, _hasFaded);
}

/// What has been found doesn't count, or the window would go while the user types.
bool SearchPanel::CoversBody() const {
    const Handle<ViewBesideWindows> view = Canvas::Of(Transform())->Object().Get<ViewBesideWindows>();
    return view && !view->HasRoomFor(*_Head);
}

void SearchPanel::StayOnCanvas() {
    constexpr float Gap = 24, WideCanvas = 1.5f; // by its height
    AnchoredRect& own = *AsRect(&Transform());
    const AnchoredRect &systems = *own.ParentRect(), &canvas = *systems.ParentRect();
    const auto cornerOf = [](const AnchoredRect& rect) {
        return rect.LocalRect().Position() + rect.LocalRect().Size();
    };
    const Vector2 beyond = cornerOf(canvas) - Vector2(systems.LocalPosition()) - cornerOf(systems);
    const float highest = beyond.y - Gap;
    if (canvas.Height() > canvas.Width())
        own.SetAnchoredPosition({beyond.x - own.Width() - Gap, highest});
    else if (canvas.Width() < WideCanvas * canvas.Height()) // beside the head, above the arms
        own.SetAnchoredPosition({_home.x, highest});
    else
        own.SetAnchoredPosition({_home.x, std::min(_home.y, highest)});
}

void SearchPanel::ShowResults(Results results, float height) {
    constexpr float BelowResults = 12;
    _hasFaded = false; // one wants to see what one chooses of the new ones
    _ScrollViewOfButtonsRectTransform->SetHeight(height);
    _Found->SetHeight(height + BelowResults);
    _Found->Object().SetActive(results != Results::None);
    _Message->Object().SetActive(results == Results::Nothing);
    _Head->SetHeight((results == Results::None ? Corner : 0) - _Found->AnchoredPosition().y);
    FitHeight();
}

void SearchPanel::FitHeight() {
    const GroupFade& fade = *_Found->Object().Get<GroupFade>();
    const bool isThere = _Found->Object().IsSwitchedOn(),
               takesPlace = isThere && fade.BlocksRays() && !_hasFaded,
               endsWindow = isThere && fade.Alpha() > 0;
    const float top = -_Found->AnchoredPosition().y;
    _Surface->SetHeight(top + (endsWindow ? 0 : Corner));
    AsRect(&Transform())->SetHeight(top + (takesPlace ? _Found->Height() : Corner));
}

void SearchPanel::FitOptions() {
    constexpr float BesideText = 30;
    const SearchPanel::Toggle options[] = {_PartOnly, _DeepSearch, _CameraFocus};
    for (const SearchPanel::Toggle& option : options) {
        const float text = option->Object().FindInChildren<Label>(Inactive::Include)->PreferredWidth();
        option->Object().Get<LayoutElement>()->SetPreferred({BesideText + text, -1});
    }
    for (const SearchPanel::Toggle& option : options) // each gets its place from the others
        ElementParts::LetScroll(option->Object().FindInChildren<Label>(Inactive::Include));
}
