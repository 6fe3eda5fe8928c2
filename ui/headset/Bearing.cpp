/*
 * Describes things around a viewer as a direction and a reach in degrees, and finds free
 * directions between them. The Of functions measure windows, controls and boxes through Around;
 * Meets compares two bearings, and Beside uses it to look for a place. Height and distance play no
 * part in the comparison.
 */
#include "ui/headset/Bearing.h"

#include "engine/ui/Selectable.h"
#include "ui/windows/PanelBase.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

using namespace Engine;

namespace {

/// The shorter way around.
float Turn(float from, float to) { return std::remainder(to - from, 360.0f); }

// Zero lies along positive z and 90 along positive x, hence x comes first in atan2.
float DirectionTo(const Vector3& point, const Vector3& eyes) {
    return glm::degrees(std::atan2(point.x - eyes.x, point.z - eyes.z));
}

Bearing Around(const Vector3& middle, std::span<const Vector3> edges, const Vector3& eyes) {
    Bearing bearing{DirectionTo(middle, eyes)};
    // The farthest edge sets the reach for both sides, so a window seen at a slant gets more room
    // on its nearer side.
    for (const Vector3& edge : edges)
        bearing.reach = std::max(bearing.reach, std::abs(Turn(bearing.middle, DirectionTo(edge, eyes))));
    return bearing;
}

} // namespace

Bearing Bearing::Of(const AnchoredRect& window, const Vector3& eyes) {
    const Rect area = window.LocalRect();
    const auto at = [&](float side) { return window.PointToWorld({side, area.Center().y, 0}); };
    return Around(at(area.Center().x), std::array{at(area.x), at(area.Right())}, eyes);
}

Bearing Bearing::Of(const Box& box, const Vector3& eyes) { return Around(box.Center(), box.Corners(), eyes); }

std::vector<Bearing> Bearing::OfAllIn(const SceneObject& place, const Vector3& eyes) {
    std::vector<Bearing> all;
    for (const Handle<PanelBase>& window : place.FindAllInChildren<PanelBase>()) {
        if (window->IsPanelActive())
            all.push_back(Of(*AsRect(&window->Transform()), eyes));
    }
    return all;
}

std::vector<Bearing> Bearing::OfControlsIn(const SceneObject& place, const Vector3& eyes) {
    std::vector<Bearing> all;
    for (const Handle<Selectable>& control : place.FindAllInChildren<Selectable>()) {
        const Handle<PanelBase> window = control->Object().FindInParents<PanelBase>();
        // Controls without a window above them are left out, as are those in closed windows.
        if (control->IsActive() && window && window->IsPanelActive())
            all.push_back(Of(*AsRect(&control->Transform()), eyes));
    }
    return all;
}

bool Bearing::Meets(const Bearing& other) const {
    // Middles at 350 and 10 are 20 degrees apart, not 340. With reaches of 12 and 9 they meet,
    // since 20 is less than 21; bearings that just touch don't.
    return std::abs(Turn(middle, other.middle)) < reach + other.reach;
}

bool Bearing::MeetsAny(const std::vector<Bearing>& others) const {
    return std::ranges::any_of(others, [this](const Bearing& other) { return Meets(other); });
}

Bearing Bearing::Beside(const std::vector<Bearing>& others) const {
    constexpr float Gap = 1;
    std::vector<Bearing> places = {*this};
    for (const Bearing& other : others) {
        // A place of reach 10 at 0, beside one of reach 15 at 5, gets the candidates -21 and 31.
        // The gap keeps them from touching, and -21 is the nearer.
        for (const float side : {-1.0f, 1.0f})
            places.push_back({other.middle + side * (other.reach + reach + Gap), reach});
    }
    // The present place has a turn of 0 and was put in first, so it wins if it is free. Equal
    // turns keep their order, too.
    std::ranges::stable_sort(places, {},
                             [this](const Bearing& place) { return std::abs(Turn(middle, place.middle)); });
    const auto free =
        std::ranges::find_if(places, [&others](const Bearing& place) { return !place.MeetsAny(others); });
    return free == places.end() ? *this : *free;
}
