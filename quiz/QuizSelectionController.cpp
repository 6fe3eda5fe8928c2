/*
 * Keeps the list of lit parts and aims the camera at them. Lighting a new list first darkens the
 * old one, and SelectParts adds the camera move if something was found. This lighting is separate
 * from the user's pick, which QuizSelectablePart keeps itself.
 */
#include "quiz/QuizSelectionController.h"

#include "anatomy/AnatomyDataManager.h"
#include "engine/drawing/MeshRenderer.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/PlaceToSee.h"

#include <algorithm>
#include <cmath>

using namespace Engine;
using Brantor::Anatomy::AnatomyDataManager;

namespace {

Handle<QuizSelectablePart> FindPart(const std::string& id) {
    return GetFrom<QuizSelectablePart>(AnatomyDataManager::Instance()->SpawnedObject(id));
}

float Largest(const Vector3& size) { return std::max({size.x, size.y, size.z}); }

} // namespace

void QuizSelectionController::LightParts(const std::vector<std::string>& ids) {
    DeselectSelectedParts();
    // Only ids with a part in the scene get in, so the loop below and MoveCamera can use
    // FindPart's result unchecked.
    std::ranges::copy_if(ids, std::back_inserter(_Multiselectionids),
                         [](const std::string& id) { return bool(FindPart(id)); });
    for (const std::string& id : _Multiselectionids)
        FindPart(id)->Highlight();
}

void QuizSelectionController::SelectParts(const std::vector<std::string>& ids) {
    LightParts(ids);
    if (!_Multiselectionids.empty() && CameraController::s_Instance())
        MoveCamera();
}

void QuizSelectionController::DeselectSelectedParts() {
    // The list is emptied first. Parts that have left the scene since they were lit are skipped.
    for (const std::string& id : std::exchange(_Multiselectionids, {})) {
        if (const Handle<QuizSelectablePart> part = FindPart(id))
            part->RemoveHighlight();
    }
}

void QuizSelectionController::MoveCamera() const {
    const Handle<CameraController> camera = CameraController::s_Instance();
    if (!camera)
        return;
    constexpr float Narrowness = 1.35f; // beside the windows there is less width than height
    Box box;
    for (const std::string& id : _Multiselectionids)
        box.Add(BoundsOf(FindPart(id)->Object()));
    Vector3 place = PlaceToSee(*camera->_CameraRef, box.Center(), Largest(box.Size()), 0.5f);
    if (_Multiselectionids.size() > 1) { // with the middle of the view, to see where they belong
        box.Add(Vector3(0));
        // Adding the origin widens the box. Parts from (1, 0, 0) to (3, 1, 1) then give a box from
        // 0 to 3 in x, a half size of 1.5, and 1.5 * 1.35 = 2.025 as the size to fit.
        const float half = Largest(box.HalfSize()) * Narrowness;
        place = PlaceToSee(*camera->_CameraRef, box.Center(), half, 0.99f);
    }
    place.z = std::min(place.z, camera->_CameraStartPos().z); // further away, it would look at the middle
    camera->SetCameraPosition(place);
}
