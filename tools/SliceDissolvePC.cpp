/*
 * Turns a straight drag over the view into a plane that cuts the body, and keeps the room in step
 * with it. PlaceTool starts a line, MoveTool moves its end, OnUpdate draws and sends it while it
 * is being drawn, and letting go in ContinueTool makes the cut. The plane itself lives in the
 * DissolveController on the same object; here are the line's ends, the starts of others' lines and
 * the plane last cleared, for Undo. FollowRoom applies what others do to the same controller and
 * the same line, where this user's own drawing goes first.
 */
#include "tools/SliceDissolvePC.h"

#include "engine/Runtime.h"
#include "engine/drawing/Drawing.h"
#include "interaction/camera/CameraController.h"
#include "multiuser/bus/RoomActions.h"
#include "tools/GenericToolsManager.h"

using namespace Engine;

namespace Brantor::Anatomy {

namespace {

const Camera& View() { return *CameraController::s_Instance()->_CameraRef; }

/// Under the pointer, as far away as the model.
Vector3 PointerInWorld(const ModelPointer& pointer) { return pointer.Ray().At(pointer.Ray().origin.z); }

} // namespace

void SliceDissolvePC::OnStarted() {
    // A reset of the tools leaves nothing that Undo could bring back.
    Tools::GenericToolsManager::s_Instance()->OnReset.Add(*this, [this] { _cleared.reset(); });
    FollowRoom();
}

void SliceDissolvePC::PlaceTool(const ModelPointer& pointer) {
    _isPainting = true;
    // Has to come before the start is taken, which is otherwise the end of the line before.
    MoveTool(pointer);
    _mouseWorldStartPos = _thisFrameWorldMousePos;
    Object().Get<DissolveController>()->PutAside(); // each line is drawn over the whole body
    ShareAction(RoomActions::DissolveStart, _mouseWorldStartPos);
}

void SliceDissolvePC::MoveTool(const ModelPointer& pointer) {
    // The cut and the shortest length are reckoned from the eye of the last move, not of the
    // start.
    _eye = pointer.Ray().origin;
    _thisFrameWorldMousePos = PointerInWorld(pointer);
}

void SliceDissolvePC::OnUpdate(float) {
    constexpr float Width = 0.01f; // of the line
    if (!_isPainting)
        return;
    ShowLine(_mouseWorldStartPos, _thisFrameWorldMousePos);
    ShareAction(RoomActions::DissolveLine, _thisFrameWorldMousePos, Width);
}

void SliceDissolvePC::ContinueTool(bool isHeld) {
    constexpr float Shortest = 0.1f; // with the camera where it stands at first
    // The exchange lets a line end once: after GiveUp, or when called again, nothing is cut.
    if (isHeld || !std::exchange(_isPainting, false))
        return;
    const Vector3 line = _thisFrameWorldMousePos - _mouseWorldStartPos, toEye = _eye - _mouseWorldStartPos;
    // Nearer to the model, shorter lines count: at half the first distance, 0.05 is enough instead
    // of 0.1.
    const float zoom = _eye.z / CameraController::s_Instance()->_CameraStartPos().z;
    // A mere click takes the cut away. ClearContent also tells the others, whose view of this line
    // ends with it.
    if (glm::length(line) <= Shortest * zoom)
        return ClearContent(ToolsIds::Dissolve);
    HideLine();
    // Through the line and the eye, so that the cut runs as it was drawn.
    const Vector3 middle = (_mouseWorldStartPos + _thisFrameWorldMousePos) / 2.0f,
                  across = glm::cross(line, toEye);
    // The direction of drawing chooses the side: from (0,0,0) to (1,0,0) with the eye at (0,0,1),
    // `across` is (0,-1,0) and the normal (0,1,0). Drawn the other way, it is (0,-1,0).
    Object().Get<DissolveController>()->Cut(middle, -glm::normalize(across));
    _cleared.reset();
    ShareCut();
}

// Needs a present cut, so it follows Cut. The point sent is the plane's nearest to the origin:
// normal (0,1,0) and w -0.5 give (0,0.5,0), and (0,-0.5,0) as the point behind it, from which the
// receiver gets the normal back.
void SliceDissolvePC::ShareCut() const {
    const Handle<DissolveController> cuts = Object().Get<DissolveController>();
    const Vector4 plane = cuts->Present()->InWorld();
    const Vector3 normal(plane), middle = -normal * plane.w / glm::dot(normal, normal);
    const auto& [place, degrees] = cuts->PresentPlane();
    ShareAction(RoomActions::DissolveCut, middle - normal, middle, place, degrees);
}

// For this user alone; CallOff tells the others too.
void SliceDissolvePC::GiveUp() {
    _isPainting = false;
    HideLine();
    Object().Get<DissolveController>()->BringBack();
}

void SliceDissolvePC::CallOff() {
    GiveUp();
    // Two equal points stand for no new cut, so that receivers bring back the one put aside.
    ShareAction(RoomActions::DissolveCut, Vector3(0), Vector3(0), std::nullopt, std::nullopt);
}

void SliceDissolvePC::GiveUpOf(const std::string& userId, const std::string&) {
    EndLineOf(userId);
    // While somebody still draws, the body stays whole under his line.
    if (!_isPainting && _startsOfOthers.empty())
        Object().Get<DissolveController>()->BringBack();
}

/// This user's own one stays before his eyes.
void SliceDissolvePC::EndLineOf(const std::string& userId) {
    if (_startsOfOthers.erase(userId) > 0 && !_isPainting)
        HideLine();
}

void SliceDissolvePC::ShowLine(const Vector3& from, const Vector3& to) {
    const auto share = [this](const Vector3& point) {
        // Through this user's own camera, so a line from elsewhere lies where its points are in
        // his view. In an area of 1000 units, 250 from the middle becomes 0.75.
        const Vector2 pixel(View().WorldToScreen(point));
        return _Canvas->ScreenToCanvas(pixel) / _Line->Area().Size() + 0.5f;
    };
    _Line->SetPoints({share(from), share(to)});
}

void SliceDissolvePC::HideLine() { _Line->SetPoints({}); }

bool SliceDissolvePC::HasContent(ToolsIds) const { return Object().Get<DissolveController>()->_IsActive(); }

bool SliceDissolvePC::IsContentShown(ToolsIds) const {
    return Object().Get<DissolveController>()->_IsVisible();
}

void SliceDissolvePC::ShowContent(ToolsIds tool, bool isShown) {
    Object().Get<DissolveController>()->SetVisible(isShown);
    ShareAction(RoomActions::ToolShown, isShown, int(tool));
}

void SliceDissolvePC::ClearContent(ToolsIds) {
    const Handle<DissolveController> cuts = Object().Get<DissolveController>();
    // Clearing twice must not lose the plane that the first time has kept.
    if (cuts->_IsActive())
        _cleared = cuts->PresentPlane();
    HideLine();
    cuts->ResetTransform();
    ShareAction(RoomActions::DissolveReset);
}

std::string SliceDissolvePC::Undo(ToolsIds, const Tools::TraceNames::Choice&) {
    const Handle<DissolveController> cuts = Object().Get<DissolveController>();
    // A cut made since is not replaced. `_cleared` stays set, which lets Redo take the cut away
    // again.
    if (!_cleared || cuts->_IsActive())
        return {};
    cuts->Cut(*_cleared);
    ShareCut();
    return {};
}

std::string SliceDissolvePC::Redo(ToolsIds tool, const Tools::TraceNames::Choice&) {
    if (_cleared && HasContent(tool))
        ClearContent(tool);
    return {};
}

void SliceDissolvePC::FollowRoom() {
    const auto actor = [] { return NetworkManager::Instance()->Actor(); };
    const auto isOther = [actor] { return actor() != NetworkManager::Instance()->Connection().UserId(); };
    FollowAction(*this, RoomActions::DissolveStart, [this, actor, isOther](const Vector3& start) {
        if (isOther())
            _startsOfOthers[actor()] = start;
        if (isOther() || _isPainting) // else he has ended it since
            Object().Get<DissolveController>()->PutAside();
    });
    FollowAction(*this, RoomActions::DissolveLine, [this, actor](const Vector3& end, float) {
        const auto start = _startsOfOthers.find(actor());
        // There is one line for everybody: when two others draw at once, it shows whoever sent
        // last.
        if (start != _startsOfOthers.end() && !_isPainting)
            ShowLine(start->second, end);
    });
    FollowAction(*this, RoomActions::DissolveCut,
                 [this, actor](const Vector3& direction, const Vector3& position,
                               const std::optional<Vector3>& place, const std::optional<Vector3>& degrees) {
                     const Handle<DissolveController> cuts = Object().Get<DissolveController>();
                     EndLineOf(actor());
                     if (direction == position)
                         return cuts->BringBack();
                     // The plane in the controller's own terms comes first; the two world points
                     // serve when it wasn't sent.
                     if (place && degrees)
                         cuts->Cut({*place, *degrees});
                     else
                         cuts->Cut(position, -glm::normalize(direction - position));
                     // The new cut is kept, but waits until this user has finished his line.
                     if (_isPainting)
                         cuts->PutAside();
                 });
    FollowAction(*this, RoomActions::DissolveReset, [this, actor] {
        EndLineOf(actor());
        Object().Get<DissolveController>()->ResetTransform();
    });
}

} // namespace Brantor::Anatomy
