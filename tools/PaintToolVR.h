#pragma once

#include "engine/drawing/MeshRenderer.h"
#include "tools/PaintTool.h"

namespace Brantor::Tools {

/// Draws lines in space on the model, with a ball at the tip of the hand that has the tools. They go along
/// with the model, as marks do.
class PaintToolVR : public PaintTool {
public:
    RECORD_ON(PaintTool, PaintToolVR)

    bool IsAimed() const override { return false; }

protected:
    void OnCreated() override;
    void OnLateUpdate(float seconds) override;

    Engine::Vector3 PointAt(const ModelPointer& pointer) const override;
    float Nearest() const override { return 0.002f; }
    Engine::Vector3 Origin() const override { return Engine::Vector3(0); }
    float Allowed(float brush) const override;
    Engine::SceneObject& CreateLineObject() override;
    Engine::Matrix4 PlaceOf(const Engine::SceneObject& line) const override;
    std::optional<Engine::Rect> PaintPiece(Engine::Transform& pieces, std::size_t index, const LineData& look,
                                           std::vector<Engine::Vector3> points) override;

private:
    void FollowModel() const;

    Engine::Handle<Engine::MeshRenderer> _paintBall;
};

} // namespace Brantor::Tools
