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
    _paintBall = CreateShape("PaintBall", Transform());
    _paintBall->SetMesh(MakeTube(std::array{Vector3(0)}, 1));
    _paintBall->Object().SetActive(false);
}

MeshRenderer& PaintToolVR::CreateShape(const char* name, Engine::Transform& parent) {
    static const auto material = [] {
        Material look("hand");
        look.Set("shaded", 1.0f);
        return std::make_shared<const Material>(std::move(look));
    }();
    MeshRenderer& renderer = Scene().Create(name, &parent).Add<MeshRenderer>();
    renderer.SetMaterial(material);
    return renderer;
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
    if (pieces.Children().size() <= index)
        CreateShape("Piece", pieces);
    MeshRenderer& piece = *pieces.Children().back()->Object().Get<MeshRenderer>();
    piece.SetMesh(MakeTube(points, look._LineWidth * WidthOfBrush / 2));
    piece.SetColor("color", look._LineColor);
}

} // namespace Brantor::Tools
