/*
 * Draws a line from the row of a selected part to the part itself, anew in each late update, since
 * list, camera and model may all have moved. While the row is in view the part's place goes from
 * the world through the screen to the canvas; once it is not, the selection's list is told to
 * leave the part alone.
 */
#include "anatomy_ui/parts/SetTargetOnMultiSelection.h"

#include "anatomy/AnatomyDataManager.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScrollView.h"
#include "interaction/camera/CameraController.h"
#include "interaction/parts/PartToolsManager.h"

#include <cmath>

using namespace Engine;
using namespace Brantor;
using Brantor::Anatomy::AnatomyDataManager;
using Brantor::Anatomy::PartToolsManager;

void SetTargetOnMultiSelection::OnLateUpdate(float) {
    if (!buttonToFocus)
        return;
    if (IsRowInView())
        return SetLinesOnObject();
    PartToolsManager::s_SelectionController()->list.LeaveAlone(partToFocus);
}

// The middle of the row decides, so a row cut off by less than half still counts. Outside a scroll
// view it is always in view.
bool SetTargetOnMultiSelection::IsRowInView() const {
    const AnchoredRect& row = *AsRect(&buttonToFocus->Transform());
    const Handle<ScrollView> list = buttonToFocus->Object().FindInParents<ScrollView>();
    if (!list)
        return true;
    const Vector3 middle = row.PointToWorld(Vector3(row.LocalRect().Center(), 0));
    return list->Viewport()->LocalRect().Contains(Vector2(list->Viewport()->PointToLocal(middle)));
}

void SetTargetOnMultiSelection::SetLinesOnObject() {
    const Handle<Brantor::Anatomy::PartState>* part =
        AnatomyDataManager::Instance()->_SpawnedParts.Find(partToFocus);
    const Handle<Camera> camera = CameraController::s_Instance()->_CameraRef;
    if (!part || !camera)
        return;
    const Vector3 pixel = camera->WorldToScreen((*part)->_PartObject->Transform().Position());
    // A point behind the camera would be projected too, but to a wrong place, so marker and line
    // are hidden.
    const bool isInFront = pixel.z > 0;
    _TargetRect->Object().SetActive(isInFront);
    if (UILine)
        UILine->Object().SetActive(isInFront);
    if (isInFront)
        ShowLinesOnModel(Canvas::Of(Transform())->ScreenToCanvas(Vector2(pixel)));
}

void SetTargetOnMultiSelection::ShowLinesOnModel(const Vector2& target) {
    _TargetRect->SetLocalPosition(Vector3(target, 0));
    if (!UILine)
        return;
    const AnchoredRect& row = *AsRect(&buttonToFocus->Transform());
    // The row's bounds in this component's own space, in which the line is placed.
    const Rect area = BoundsOf(row.LocalRect(), glm::inverse(Transform().WorldMatrix()) * row.WorldMatrix());
    // Starts at the side nearer to the target: for a row from 0 to 100, a target at 300 gives 100,
    // one at 20 gives 0.
    const Vector2 start(target.x < area.Center().x ? area.x : area.Right(), area.Center().y);
    const Vector2 way = target - start;
    UILine->SetLocalPosition(Vector3(start, 0));
    // The line turns about its left end: a way of (200, 200) gives 45 degrees and a width of about
    // 283.
    UILine->SetLocalRotation(glm::angleAxis(std::atan2(way.y, way.x), Vector3(0, 0, 1)));
    UILine->SetWidth(glm::length(way));
}
