/*
 * Half a second after its start, hangs its object below the player's camera, one unit along z and
 * turned halfway round; without a camera nothing moves.
 */
#include "ui/headset/AttatchOverlayCanvasToVRCamera.h"

#include "core/Session.h"

using namespace Engine;

void AttatchOverlayCanvasToVRCamera::OnStarted() { Start(Attach()); }

Routine AttatchOverlayCanvasToVRCamera::Attach() {
    co_await Seconds(0.5f);
    const Handle<Camera> eyes = Brantor::Session::Current().PlayerCamera();
    if (!eyes)
        co_return;
    Transform().SetParent(&eyes->Transform());
    Transform().SetLocalEuler({0, 180, 0});
    Transform().SetLocalPosition({0, 0, 1});
    Destroy();
}
