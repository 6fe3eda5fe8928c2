/*
 * Keeps at most one view open in the area for reading and gives that area its height.
 * AdjustReadingArea derives a wished height from the content of the open view, and on late updates
 * KeepOnCanvas cuts it down to what the canvas and other windows leave. Two heights carry this
 * between frames: _wishedToRead is what is wanted, _fittingToRead what was last set. If the actual
 * height differs from the latter, something else has changed it, and it becomes the new wish.
 */
#include "anatomy_ui/parts/PartToolsPanel.h"

#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Sight.h"
#include "ui/windows/WindowPlace.h"

#include <algorithm>
#include <cmath>
#include <utility>

using namespace Engine;

namespace {

constexpr float LowestToRead = 60;

} // namespace

void PartToolsPanel::AddView(const Object& view, std::function<bool()> isWanted) {
    _views.push_back({view, std::move(isWanted)});
}

void PartToolsPanel::ShowView(const Object& view) {
    for (const View& other : _views)
        other.object->SetActive(other.object == view);
    AdjustReadingArea();
}

void PartToolsPanel::ShowWantedView() {
    // Searched from the back, so of several wanted views the one added last wins. With none
    // wanted, ShowView gets a null handle, which closes them all and hides the area.
    const auto wanted = std::ranges::find_if(_views.rbegin(), _views.rend(),
                                             [](const View& view) { return view.isWanted(); });
    ShowView(wanted == _views.rend() ? nullptr : wanted->object);
}

void PartToolsPanel::ShieldAMoment() {
    constexpr float ToNotice = 0.7f; // seconds
    _shielded = ToNotice;
    _Shield->SetActive(true);
}

void PartToolsPanel::OnLateUpdate(float seconds) {
    KeepOnCanvas();
    if (_shielded > 0 && (_shielded -= seconds) <= 0)
        _Shield->SetActive(false);
}

float PartToolsPanel::ToReadBesideOthers(const WindowPlace& place) {
    constexpr float Step = 10;
    // Once crowded, it stays so until the whole wished height has room again, even if the place no
    // longer reports it.
    _isCrowded |= place.IsCrowded();
    if (!_isCrowded)
        return _wishedToRead;
    const float present = PartScrollViewHolder->Height();
    float height = _wishedToRead;
    // Asks for the growth over the present height: wished 300 and present 200 ask for 100, then
    // 90, until one fits or the height is down to 60, which is taken unasked.
    while (height > LowestToRead && !place.HasRoomFor(height - present))
        height = std::max(height - Step, LowestToRead);
    _isCrowded = height < _wishedToRead;
    return height;
}

void PartToolsPanel::KeepOnCanvas() {
    constexpr float Margin = 16, Most = 0.75f;
    const Handle<WindowPlace> place = Component::Object().Get<WindowPlace>();
    AnchoredRect& own = *AsRect(&Transform());
    const bool standsBelow = own.Pivot().y == 0; // as on phones
    if (!PartScrollViewHolder->Object().IsActive() ||
        (!standsBelow && (!place || place->IsDragged() || place->IsLeavingRoom())))
        return;
    const float present = PartScrollViewHolder->Height();
    if (std::abs(present - _fittingToRead) > 0.1f) // by its content, or by the user
        _wishedToRead = present;
    const Engine::Rect area = AreaOnScreen(Component::Object());
    const float room = standsBelow ? Runtime::Current().Screen().Size().y - area.Top() : area.y;
    const float wished = standsBelow ? _wishedToRead : ToReadBesideOthers(*place);
    // The room is in screen pixels and can be negative: present 300, room -50 and scale 2 give 300
    // - 25 - 16 = 259. The lower limit of 60 holds for the room only, so a smaller wish still
    // wins.
    _fittingToRead =
        std::min(wished, std::max(present + room / Canvas::Of(own)->Scale() - Margin, LowestToRead));
    PartScrollViewHolder->SetHeight(_fittingToRead);
    if (_fittingToRead < present && _fittingToRead > Most * _wishedToRead)
        LayOutNow(own); // for so little more, it looks for no other place
}

void PartToolsPanel::AdjustReadingArea() {
    // Whatever is selected, list and maps take as much room, so that the model stands still meanwhile.
    constexpr float ListWithMaps = 160;
    const auto open =
        std::ranges::find_if(_views, [](const View& view) { return view.object->IsSwitchedOn(); });
    PartScrollViewHolder->Object().SetActive(open != _views.end());
    if (open == _views.end())
        return;
    ScrollView& view = *open->object->Get<ScrollView>();
    AnchoredRect& content = *view.Content();
    LayOutNow(content); // a text's height follows from its width
    const bool isList = open->object == MultiselectScrollView;
    const float highest = _MostToRead * AsRect(&Canvas::Of(Transform())->Transform())->Height();
    const float maps = _BonemapsPanel->IsActive() ? AsRect(&_BonemapsPanel->Transform())->Height() : 0;
    // With maps 100 high, the list gets the remaining 60.
    const float wished =
        isList ? ListWithMaps - maps : std::clamp(PreferredSize(content).y, LowestToRead, highest);
    if (std::exchange(_wishedToRead, wished) != wished) {
        PartScrollViewHolder->SetHeight(wished);
        LayOutNow(*AsRect(&Transform())); // lists would give way to the height that it had before
    }
    if (isList)
        view.SetPosition({0, 0}); // to the part that was selected last
}
