/*
 * Works out in each late update where the selected part lies in the picture and how far the model
 * was moved or enlarged, and leaves the results in the shared `Subject`. The static calls mainly
 * leave notes in the component on the camera's object, which `OnLateUpdate` reads later. The size
 * is told before the paused area, which depends on it. Then a change of the selected id resets the
 * notes about the part, and `AreasOf` measures the part, following single pieces of one that is
 * too large for the picture.
 */
#include "interaction/camera/PartInSight.h"

#include "anatomy/ActionsManager.h"
#include "anatomy/AnatomyDataManager.h"
#include "anatomy/AnatomyModule.h"
#include "core/util/Gliding.h"
#include "engine/picking/MeshCollider.h"
#include "interaction/camera/ArManager.h"
#include "interaction/camera/CameraController.h"
#include "interaction/camera/ModelTransformInteractionControllerNonVrBase.h"
#include "interaction/camera/ModelView.h"
#include "interaction/parts/PartToolsManager.h"
#include "interaction/pointer/ModelLock.h"
#include "ui/windows/Subject.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <utility>

using namespace Engine;
using namespace Brantor::Anatomy;

namespace {

Handle<PartInSight> Current() {
    const Handle<CameraController> camera = CameraController::s_Instance();
    return camera ? camera->Object().Get<PartInSight>() : nullptr;
}

/// While several are picked, the picture stays still.
std::string SelectedPart() {
    // Empty for no selection and for several alike; `OnLateUpdate` asks again which of the two it
    // is.
    const Handle<SelectionController> selection = PartToolsManager::s_SelectionController();
    return selection && !SelectionController::s_MultiSelectionEnabled() ? selection->_SelectedPartId()
                                                                        : std::string();
}

/// A volume is seen in the middle of its holder at first.
ShownThing InPicture(const Transform& model) {
    if (AnatomyModule::Instance())
        return ModelView::Instance()->InPicture();
    // Only place and camera are set. The middle keeps its default, which `MovedWith` takes as the
    // point of the model to follow.
    ShownThing volume;
    volume.place = model.Parent()->Position();
    volume.camera = CameraController::s_Instance()->_CameraStartPos();
    return volume;
}

bool IsWithin(const Vector2& frame, const Vector2& place) {
    return std::abs(place.x) < frame.x && std::abs(place.y) < frame.y;
}

bool IsInPicture(const Rect& area) { return IsWithin(Subject::UsualFrame, area.Center()); }

/// Sees points as `Subject` counts, and none that are behind the camera.
class Lens {
public:
    // The matrix takes points from their own space straight into the view. At 60 degrees the slope
    // is 0.577, so a point 2 ahead and 0.577 up gets y = 0.577 / (0.577 * 2) = 0.5, halfway to the
    // upper edge. x is divided by the same, so the side edge lies at width / height.
    Lens(const Camera& camera, const Engine::Transform& space)
        : _toView(camera.ViewMatrix() * space.WorldMatrix()),
          _slope(std::tan(glm::radians(camera.FieldOfView()) / 2)) {}

    std::optional<Vector2> PlaceOf(const Vector3& pointInSpace) const {
        const Vector3 way = _toView * Vector4(pointInSpace, 1);
        return way.z > 0 ? std::optional(Vector2(way) / (_slope * way.z)) : std::nullopt;
    }

private:
    Matrix4 _toView;
    float _slope;
};

// Side of the square that stands for a piece, a tenth of the picture's height. The fields of the
// grid are twice as wide.
constexpr float PieceSize = 0.2f;

/// Places all over what is seen of a part that goes on beyond the picture. Nothing for one that doesn't.
std::vector<Vector3> SeenPieces(const SceneObject& part, const Camera& camera) {
    constexpr float Narrowest = 0.56f; // a view of a region shows so much everywhere
    // Half the picture, as `Lens` counts: a screen of 400 by 1000 would give a width of 0.4 and
    // gets 0.56.
    const Vector2 screen = camera.PixelSize(), frame(std::max(screen.x / screen.y, Narrowest), 1);
    const std::optional<Rect>& subject = Subject::Current()->area;
    const Vector2 middle = subject ? subject->Center() : Vector2(0);
    std::map<std::pair<int, int>, Vector3> pieces; // one in each field of a grid
    bool goesBeyond = false;
    for (const Handle<MeshCollider>& surface : part.FindAllInChildren<MeshCollider>()) {
        if (!surface->Tree())
            continue;
        const Lens lens(camera, surface->Transform());
        for (const Vector3& point : surface->Tree()->Positions()) {
            const std::optional<Vector2> seen = lens.PlaceOf(point);
            if (!seen || !IsWithin(frame, *seen - middle)) {
                goesBeyond = true;
                continue;
            }
            // Rounds down, so that fields on both sides of the middle stay apart: x = 0.5 falls in
            // field 1, x = -0.1 in field -1, not 0.
            const Vector2 field = glm::floor(*seen / (2 * PieceSize));
            // The first point in a field stands for it. It is kept in the part's space, so that
            // `AreasOf` finds it again after the part or the camera has moved.
            const auto [piece, isNew] = pieces.try_emplace({int(field.x), int(field.y)});
            if (isNew)
                piece->second = part.Transform().PointToLocal(surface->Transform().PointToWorld(point));
        }
    }
    std::vector<Vector3> places;
    // With all points in the frame the list stays empty, and `AreasOf` takes the outline of the
    // whole part.
    if (goesBeyond)
        std::ranges::copy(std::views::values(pieces), std::back_inserter(places));
    return places;
}

} // namespace

// A new selection resets `_movedBy`, but not `_modelMovedBy`, which `Forget` resets.
void PartInSight::Tell(MovedBy whom) {
    if (const Handle<PartInSight> sight = Current())
        sight->_movedBy = sight->_modelMovedBy = whom;
}

void PartInSight::TellTurn() {
    if (const Handle<PartInSight> sight = Current())
        sight->_isTurned = true;
}

void PartInSight::Forget() {
    Tell(MovedBy::Nobody);
    Subject::Current()->byOthers = {};
    Subject::Current()->selected.clear();
    if (const Handle<PartInSight> sight = Current()) {
        // Makes the next `AreasOf` count a new selection and collect pieces anew, even for the
        // same part.
        sight->_part = nullptr;
        sight->_isTurned = false;
    }
}

void PartInSight::Leave() {
    if (const Handle<PartInSight> sight = Current())
        sight->_isLeft = true;
}

std::vector<Rect> PartInSight::AreasOf(const SceneObject& part) {
    const Camera& camera = *CameraController::s_Instance()->_CameraRef;
    if (std::exchange(_part, part) != part) {
        _hasComeToRest = false;
        ++Subject::Current()->selections;
    }
    // While anything glides, the pieces are taken afresh each time. Those from the first time at
    // rest are kept, so coming nearer later doesn't change which places are followed.
    if (!_hasComeToRest) { // camera and part may be on their way
        _pieces = SeenPieces(part, camera);
        _hasComeToRest = !Gliding::IsAnyUnderWay();
    }
    std::vector<Rect> areas;
    const Lens lens(camera, part.Transform());
    for (const Vector3& piece : _pieces) {
        if (const std::optional<Vector2> seen = lens.PlaceOf(piece))
            areas.push_back({seen->x - PieceSize / 2, seen->y - PieceSize / 2, PieceSize, PieceSize});
    }
    // If all kept pieces are behind the camera, this list is empty, and `OnLateUpdate` leaves the
    // last areas as they were.
    if (!_pieces.empty())
        return areas;
    Outlines whole;
    whole.Add(part);
    if (const std::optional<Rect> area = whole.AreaFor(camera))
        areas.push_back(*area);
    return areas;
}

/// What the user moves himself goes on from where he sees it, until it is back.
void PartInSight::TellMove() const {
    constexpr float Near = 0.01f;
    Subject::Move& known = Subject::Current()->byOthers;
    const auto control = ModelTransformInteractionControllerNonVrBase::Current();
    // While others move the model, the shift is measured anew each time. Once the user takes over,
    // the last shift stays as it was until the way is shorter than `Near`, and then it is dropped.
    // A user's move without an earlier shift isn't recorded here.
    if (!control || _modelMovedBy == MovedBy::Nobody || ArManager::s_IsArEnabled())
        known = {};
    else if (_modelMovedBy == MovedBy::Others || known != Subject::Move()) {
        const Engine::Transform& model = control->Transform();
        const Subject::Move move =
            InPicture(model).MovedWith(model, *CameraController::s_Instance()->_CameraRef);
        if (glm::length(move.way) < Near)
            known = {};
        else if (_modelMovedBy == MovedBy::Others)
            known = move;
    }
}

/// By the camera alone: the model may still be on its way. A quiz brings it before each thing by itself.
void PartInSight::TellSize() const {
    constexpr float Least = 0.001f;
    Subject& subject = *Subject::Current();
    float& enlarged = subject.enlarged;
    enlarged = 1;
    subject.wayByHand = subject.wayAside = Vector2(0);
    const auto control = ModelTransformInteractionControllerNonVrBase::Current();
    const bool isModelThere = AnatomyModule::Instance()
                                  ? AnatomyDataManager::Instance()->_ModelHolder() != nullptr
                                  : subject.area.has_value();
    if (!control || !isModelThere || ArManager::s_IsArEnabled())
        return;
    const ShownThing thing = InPicture(control->Transform());
    const float now = CameraController::s_Instance()->GetCurrentCameraPosition().z - thing.place.z;
    // First seen from 2 away and now from 0.5, it is enlarged 4 times. A camera further away than
    // at first gives 1, and `Least` prevents dividing by 0 or less.
    enlarged = std::max((thing.camera.z - thing.place.z) / std::max(now, Least), 1.0f);
    // A turn around another point shifts the middle too, but isn't a move by hand. After a move by
    // others both ways stay 0.
    if (_modelMovedBy == MovedBy::User || (_modelMovedBy == MovedBy::Nobody && _isTurned))
        subject.wayAside =
            thing.MovedWith(control->Transform(), *CameraController::s_Instance()->_CameraRef).way;
    if (_modelMovedBy == MovedBy::User)
        subject.wayByHand = subject.wayAside;
}

/// Only who has come nearer sees less than all of the movement's room.
void PartInSight::TellPaused() const {
    const Handle<AnatomyModule> module = AnatomyModule::Instance();
    std::optional<Rect>& paused = Subject::Current()->paused;
    paused.reset();
    if (!module || module->ModelMode() != ModelModes::Action || ActionsManager::Instance()->IsPlaying() ||
        Subject::Current()->enlarged <= 1)
        return;
    Outlines parts;
    for (const auto& [id, part] : ActionsManager::Instance()->_SpawnedActionPartsObjects())
        parts.Add(*part);
    paused = parts.AreaFor(*CameraController::s_Instance()->_CameraRef);
}

void PartInSight::OnLateUpdate(float) {
    TellMove();
    TellSize();
    TellPaused();
    const Handle<Subject> subject = Subject::Current();
    const std::string id = SelectedPart();
    if (id != std::exchange(_partId, id)) {
        _movedBy = MovedBy::Nobody;
        _isLeft = !id.empty() && ModelLock::IsLocked(ModelControl::Select) && // by a tool in the user's hand
                  PartToolsManager::s_SelectionController()->IsOthersToo();
    }
    const Handle<SceneObject> part = id.empty() ? nullptr : AnatomyDataManager::Instance()->ShownObject(id);
    subject->isMovedByHand = true;
    // With several picked the id is empty too, but then the last areas stay.
    if (_isLeft || (id.empty() && !SelectionController::s_MultiSelectionEnabled()))
        subject->selected.clear();
    if (_isLeft || !part || !part->IsActive() || ArManager::s_IsArEnabled())
        return;
    std::vector<Rect> areas = AreasOf(*part);
    if (areas.empty())
        return;
    // After a move by others, one area with its centre in the picture is enough to go on following
    // the part.
    subject->isMovedByHand = _movedBy == MovedBy::User ||
                             (_movedBy == MovedBy::Others && std::ranges::none_of(areas, IsInPicture));
    subject->selected = std::move(areas);
}
