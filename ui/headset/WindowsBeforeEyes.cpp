/*
 * Pins the camera canvases and the keyboard to a pose in the world while there is something to
 * press, and lets them follow the head otherwise. Stay compares the eyes with the pinned _view,
 * renews it while the head turns, and passes it on to the canvases and the keyboard; MoveAlong
 * passes no pose, which releases them.
 */
#include "ui/headset/WindowsBeforeEyes.h"

#include "engine/Runtime.h"
#include "engine/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "ui/headset/KeyboardManager.h"

#include <algorithm>
#include <cmath>

using namespace Engine;

namespace {

std::vector<Handle<Canvas>> CanvasesBeforeEyes() {
    std::vector<Handle<Canvas>> canvases = Canvas::All(Runtime::Current().Scene());
    std::erase_if(canvases, [](const Handle<Canvas>& canvas) {
        return canvas->Space() != CanvasSpace::Camera || &canvas->Outermost() != canvas.Get() ||
               !canvas->TakesRays(); // a flash covers the whole view
    });
    return canvases;
}

void StandBefore(const std::optional<Pose>& view) {
    for (const Handle<Canvas>& canvas : CanvasesBeforeEyes())
        canvas->StandBefore(view);
    if (const Handle<KeyboardManager> keyboard = KeyboardManager::instance())
        keyboard->StandBefore(view);
}

bool IsAnythingToPress() {
    const Handle<KeyboardManager> keyboard = KeyboardManager::instance();
    return (keyboard && keyboard->Object().IsActive()) ||
           std::ranges::any_of(CanvasesBeforeEyes(), [](const Handle<Canvas>& canvas) {
               return std::ranges::any_of(canvas->Object().FindAllInChildren<Selectable>(),
                                          [](const auto& element) { return element->IsUsable(); });
           });
}

/// In degrees.
float Between(const Pose& one, const Pose& other) {
    // Rounding can bring the dot product of two unit vectors just past 1, where acos gives NaN.
    const float cosine = glm::dot(one.Ahead().direction, other.Ahead().direction);
    return glm::degrees(std::acos(std::clamp(cosine, -1.0f, 1.0f)));
}

bool HasLeft(const Pose& eyes, const Pose& view) {
    constexpr float Aside = 45;  // degrees; the keyboard's outer keys lie 33 from the middle
    constexpr float Away = 0.4f; // metres
    return Between(eyes, view) > Aside || glm::distance(eyes.position, view.position) > Away;
}

} // namespace

void WindowsBeforeEyes::Stay(const Transform& eyes, float seconds) {
    constexpr float AtRest = 20; // degrees a second
    if (!IsAnythingToPress())
        return MoveAlong();
    const Pose now{eyes.Position(), eyes.Rotation()};
    // A turn starts beyond 45 degrees or 0.4 metres and ends once the head is slower than 20
    // degrees a second, which is 0.4 degrees in a frame of 0.02 seconds. An empty _view must be
    // tested first, as HasLeft gets its value.
    _isTurning = !_view || HasLeft(now, *_view) || (_isTurning && Between(now, _eyes) > AtRest * seconds);
    if (_isTurning)
        _view = now;
    // Stored after the test, which needs the pose of the frame before.
    _eyes = now;
    StandBefore(_view);
}

void WindowsBeforeEyes::MoveAlong() {
    // Repeated calls find no view and release nothing again; the next Stay then starts with a
    // fresh one.
    if (_view)
        StandBefore(std::nullopt);
    _view.reset();
}
