/*
 * Turns a click into the probe's picture into a picked part, marks its pieces and shares its id
 * with the room. CheckForOrgan asks the painted picture first and casts a ray from the probe's
 * camera only when that shows no organ. Local clicks and the room's selections meet in
 * HighlightPart, which holds the one selected part and announces it. Only CheckForOrgan shares, so
 * a selection that comes from the room isn't sent back.
 */
#include "ultrasound/UltrasoundSelection.h"

#include "anatomy/AnatomyDataManager.h"
#include "engine/Runtime.h"
#include "engine/drawing/MeshRenderer.h"
#include "engine/picking/Picking.h"
#include "multiuser/bus/RoomActions.h"
#include "ultrasound/UltrasoundLayers.h"
#include "ultrasound/UltrasoundManager.h"

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;

namespace Brantor::Ultrasound {

namespace {

constexpr std::size_t IdLength = 9; // at the beginning of a part's name

const UltraProbeController& Probe() { return *UltrasoundManager::Instance()->Probe; }

/// With all pieces that it consists of.
void Mark(const SceneObject& part, bool isPicked) {
    for (const Handle<MeshRenderer>& piece : part.FindAllInChildren<MeshRenderer>(Inactive::Include)) {
        piece->SetFloat("_USSelected", isPicked ? 1.0f : 0.0f);
        piece->Object().SetLayer(isPicked ? Layers::PickedPart : Layers::Parts);
    }
}

} // namespace

void UltrasoundSelection::OnStarted() {
    // The selected part belongs to the body that is being replaced.
    UltrasoundManager::Instance()->OnGenderChanged.Add(*this, [this](bool) { HighlightPart(nullptr); });
    FollowAction(*this, RoomActions::Select, [this](const std::string& id, const std::optional<bool>&) {
        // An id that isn't in the scene leaves the present selection as it is.
        if (const Handle<SceneObject> part = AnatomyDataManager::Instance()->SpawnedObject(id))
            HighlightPart(part);
    });
}

void UltrasoundSelection::CheckForOrgan(const Vector2& place) {
    if (!NetworkManager::Instance()->IsEntitled())
        return;
    Handle<SceneObject> part = Probe().Visualization().PartAt(place);
    if (!part)
        part = FindOrgan(place);
    HighlightPart(part);
    if (part)
        ShareAction(RoomActions::Select, part->Name().substr(0, IdLength), {});
}

Handle<SceneObject> UltrasoundSelection::FindOrgan(const Vector2& place) const {
    const Camera& camera = *Probe().USCamera;
    const Vector2 size = camera.PixelSize();
    // From shares to metres beside the camera's axis: 0.5 is the middle. At a half height of 0.1
    // and a 4:3 picture, x = 0.75 gives 0.5 * 0.1 * 1.33 = 0.067 to the right.
    const Vector2 beside = (place * 2.0f - Vector2(1)) * camera.HalfHeight() * Vector2(size.x / size.y, 1);
    const Quaternion turn = camera.Transform().Rotation();
    const Ray ray{camera.Transform().Position() + turn * Vector3(beside, 0), turn * Vector3(0, 0, 1)};
    // Skin and pieces that are marked already lie on other layers and don't stop the ray.
    const auto hit = Runtime::Current().Single<Picking>()->Cast(ray, 1u << Layers::Parts, rayRange);
    const Handle<MeshRenderer> piece = hit ? hit->collider->Object().Get<MeshRenderer>() : nullptr;
    return piece ? AnatomyDataManager::Instance()->SpawnedObject(piece->Solid().Name().substr(0, IdLength))
                 : nullptr;
}

void UltrasoundSelection::HighlightPart(Handle<SceneObject> part) {
    // The old one is unmarked first: when the same part is picked again, the other order would
    // leave it unmarked.
    if (_selected)
        Mark(*_selected, false);
    _selected = part;
    if (_selected)
        Mark(*_selected, true);
    OnPicked(SelectedId());
}

std::string UltrasoundSelection::SelectedId() const {
    return _selected ? _selected->Name().substr(0, IdLength) : "";
}

} // namespace Brantor::Ultrasound
