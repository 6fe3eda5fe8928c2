/*
 * Turns a press into a share of the picture and lets the selection look there for an organ.
 */
#include "ultrasound_ui/OrganPointer.h"

#include "engine/AnchoredRect.h"
#include "ultrasound/UltrasoundManager.h"
#include "ultrasound/UltrasoundSelection.h"

using namespace Engine;

void Brantor::Ultrasound::OrganPointer::OnPointerDown(const PointerEvent& event) {
    const AnchoredRect& picture = *AsRect(&Transform());
    const Rect area = picture.LocalRect();
    // A press without a point on the picture is dropped; the middle gives (0.5, 0.5), whatever the
    // size.
    if (const std::optional<Vector2> point = event.PointOn(picture); point && area.Contains(*point))
        UltrasoundManager::Instance()->Object().Get<UltrasoundSelection>()->CheckForOrgan(
            (*point - area.Position()) / area.Size());
}
