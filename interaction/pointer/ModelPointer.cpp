/*
 * Turns an aim, either a pixel on the flat screen or a hand's ray, into a ray and answers what it
 * meets. Every question goes back to the stored aim, so the answer for a pixel changes with the
 * camera.
 */
#include "interaction/pointer/ModelPointer.h"

#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/Screen.h"
#include "engine/input/Input.h"
#include "interaction/camera/CameraController.h"

#include <cmath>

using namespace Engine;

namespace {

const Camera& Eyes() { return *CameraController::s_Instance()->_CameraRef; }

/// Of what the screen shows in its height, one metre away.
float HalfView() { return 1 / Eyes().ProjectionMatrix()[1][1]; }

} // namespace

Engine::Ray ModelPointer::Ray() const {
    const Vector2* pixel = std::get_if<Vector2>(&_aim);
    return pixel ? Eyes().ScreenToRay(*pixel) : std::get<Engine::Ray>(_aim);
}

bool ModelPointer::IsFinger() const {
    return std::holds_alternative<Vector2>(_aim) && !Runtime::Current().Input().Touches().empty();
}

float ModelPointer::Spread() const {
    constexpr float OfMouse = 0.014f, OfFinger = 0.025f; // of the screen's height
    constexpr float OfHand = 0.02f;
    if (std::holds_alternative<Engine::Ray>(_aim))
        return OfHand;
    // Where the screen shows 1 m of height at a distance of 1 m, a mouse gets 0.014 and a finger
    // 0.025.
    return (IsFinger() ? OfFinger : OfMouse) * 2 * HalfView();
}

bool ModelPointer::IsOnWindow() const { return HelperFunctions::IsPointerOverUIElement(_aim); }

std::optional<PickHit> ModelPointer::Hit(float furthest) const {
    return Runtime::Current().Single<Picking>()->Cast(Ray(), Picking::AllLayers, furthest);
}

std::optional<ModelPointer> ModelPointer::Beside(float reach) const {
    constexpr int Rings = 3, Around = 12;
    const Vector2* pixel = std::get_if<Vector2>(&_aim);
    // Twelve directions on each ring, the innermost first: a reach of 6 tries 2, 4 and 6 pixels. A
    // hand's ray has no pixel, so the loop never starts.
    for (int i = 0; pixel && i < Rings * Around; ++i) {
        const float angle = 2 * glm::pi<float>() * float(i) / Around,
                    way = reach * float(i / Around + 1) / Rings;
        const ModelPointer beside(*pixel + way * Vector2(std::cos(angle), std::sin(angle)));
        if (beside.Hit())
            return beside;
    }
    return std::nullopt;
}
