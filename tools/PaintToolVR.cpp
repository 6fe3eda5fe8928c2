#include "tools/PaintToolVR.h"

#include "tools/GenericToolsManager.h"
#include "tools/marks/TubeMesh.h"

using namespace Engine;
using Brantor::Anatomy::ToolsIds;

namespace Brantor::Tools {

namespace {

constexpr float WidthOfBrush = 0.1f; // of a line, in metres

} // namespace

void PaintToolVR::OnCreated() {
    _paintBall = AddShape(Transform(), "PaintBall", MakeTube(std::array{Vector3(0)}, 1), {});
    _paintBall->Object().SetActive(false);
}

void PaintToolVR::OnLateUpdate(float) {
    const Handle<GenericToolsManager> tools = GenericToolsManager::s_Instance();
    const Handle<Vit_VRInteractorController> hand = tools ? tools->ToolHand() : nullptr;
    const bool isShown = hand && hand->IsActive() && tools->CurrentTool == ToolsIds::Paint && IsPaintActive();
    _paintBall->Object().SetActive(isShown);
    if (!isShown)
        return;
    _paintBall->Transform().SetPosition(PointAt(ModelPointer(hand->Object().Get<TrackedHand>()->Ray())));
    _paintBall->Transform().SetLocalScale(Vector3(tools->CurrentToolBrushSize * WidthOfBrush * 0.8f));
    _paintBall->SetColor("color", tools->ToolColor(ToolsIds::Paint));
}

Vector3 PaintToolVR::PointAt(const ModelPointer& pointer) const {
    constexpr float BeforeHand = 0.12f;
    return pointer.Ray().At(BeforeHand);
}

SceneObject& PaintToolVR::CreateLineObject() { return Scene().Create("Line", Holder().Get()); }

void PaintToolVR::PaintPiece(Engine::Transform& pieces, std::size_t index, const LineData& look,
                             std::vector<Vector3> points) {
    MeshRef line = MakeTube(points, look._LineWidth * WidthOfBrush / 2);
    if (pieces.Children().size() <= index)
        AddShape(pieces, "Piece", std::move(line), look._LineColor);
    else
        pieces.Children().back()->Object().Get<MeshRenderer>()->SetMesh(std::move(line));
}

} // namespace Brantor::Tools
