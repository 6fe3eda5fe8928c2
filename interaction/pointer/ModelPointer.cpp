#include "interaction/pointer/ModelPointer.h"

#include "core/util/HelperFunctions.h"
#include "engine/Runtime.h"
#include "engine/input/Input.h"
#include "interaction/camera/CameraController.h"

using namespace Engine;

namespace {

const Camera& Eyes() { return *CameraController::s_Instance()->_CameraRef; }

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
    return (IsFinger() ? OfFinger : OfMouse) * 2 / Eyes().ProjectionMatrix()[1][1];
}

bool ModelPointer::IsOnWindow() const { return HelperFunctions::IsPointerOverUIElement(_aim); }

std::optional<PickHit> ModelPointer::Hit(float furthest) const {
    return Runtime::Current().Single<Picking>()->Cast(Ray(), Picking::AllLayers, furthest);
}
