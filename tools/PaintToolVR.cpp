/*
 * Draws lines in space at the tip of the tool hand and keeps them on the model. The lines hang
 * below the holder, which takes on the model's position, rotation and scale in each late update
 * and again whenever a line's matrix is asked for. The base class collects the points; the
 * overrides here say where a point lies, how wide a brush may be and how a piece becomes a tube.
 */
#include "tools/PaintToolVR.h"

#include "anatomy/AnatomyModule.h"
#include "core/util/Gliding.h"
#include "tools/GenericToolsManager.h"
#include "tools/LineOnModel.h"
#include "tools/marks/TubeMesh.h"

#include <algorithm>
#include <limits>

using namespace Engine;
using Brantor::Anatomy::AnatomyModule, Brantor::Anatomy::ToolsIds;

namespace Brantor::Tools {

namespace {

constexpr float WidthOfBrush = 0.1f; // of a line, in metres

} // namespace

void PaintToolVR::OnCreated() {
    // A single point with radius 1, so the scale set in `OnLateUpdate` alone gives the ball its
    // size.
    _paintBall = AddShape(Transform(), "PaintBall", MakeTube(std::array{Vector3(0)}, 1), {});
    _paintBall->Object().SetActive(false);
}

void PaintToolVR::FollowModel() const {
    const Engine::Transform& model = AnatomyModule::Instance()->_ModelHolder->Transform();
    Holder()->SetPosition(model.Position());
    Holder()->SetRotation(model.Rotation());
    Holder()->SetLocalScale(model.LocalScale());
}

void PaintToolVR::OnLateUpdate(float) {
    // Before the early return, so that lines follow the model even while the ball is hidden.
    FollowModel();
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    const Handle<Vit_VRInteractorController> hand = tools ? tools->ToolHand() : nullptr;
    const Handle<TrackedHand> tracked =
        hand && hand->IsActive() ? hand->Object().Get<TrackedHand>() : nullptr;
    // `tracked` is set only if `tools` is, which therefore needs no test of its own.
    const bool isShown =
        tracked && tracked->IsTracked() && tools->CurrentTool == ToolsIds::Paint && IsPaintActive();
    _paintBall->Object().SetActive(isShown);
    if (!isShown)
        return;
    _paintBall->Transform().SetPosition(tracked->Tip());
    _paintBall->Transform().SetLocalScale(Vector3(tools->CurrentToolBrushSize * WidthOfBrush * 0.8f));
    _paintBall->SetColor("color", tools->ToolColor(ToolsIds::Paint));
}

Vector3 PaintToolVR::PointAt(const ModelPointer&) const {
    return GenericToolsManager::s_Instance()->ToolHand()->Object().Get<TrackedHand>()->Tip();
}

/// They grow with the model.
float PaintToolVR::Allowed(float brush) const {
    constexpr float Most = 10;
    // The base class clamps these extremes to its own limits. If those were 0.2 and 2, widths from
    // 0.02 to 20 would pass here.
    const float thinnest = PaintTool::Allowed(0),
                widest = PaintTool::Allowed(std::numeric_limits<float>::max());
    return std::clamp(brush, thinnest / Most, widest * Most);
}

SceneObject& PaintToolVR::CreateLineObject() {
    SceneObject& line = Scene().Create("Line", Holder().Get());
    // `PaintPiece` fetches this from the line's object and needs it there.
    line.Add<LineOnModel>();
    return line;
}

Matrix4 PaintToolVR::PlaceOf(const SceneObject& line) const {
    // The holder may lag behind the model until the next late update, so the glide ends and the
    // pose is copied before the matrix is read.
    Gliding::End(AnatomyModule::Instance()->_ModelHolder->Transform());
    FollowModel();
    return line.Transform().WorldMatrix();
}

std::optional<Rect> PaintToolVR::PaintPiece(Engine::Transform& pieces, std::size_t index,
                                            const LineData& look, std::vector<Vector3> points) {
    pieces.Object().Get<LineOnModel>()->LeadBy(points);
    // Half the width, as a radius: a `_LineWidth` of 0.5 gives 0.025.
    MeshRef line = MakeTube(points, look._LineWidth * WidthOfBrush / 2);
    if (pieces.Children().size() <= index)
        AddShape(pieces, "Piece", std::move(line), look._LineColor);
    else
        pieces.Children().back()->Object().Get<MeshRenderer>()->SetMesh(std::move(line));
    // It lies in space and covers no area of the flat picture.
    return std::nullopt;
}

} // namespace Brantor::Tools
