#pragma once

#include "engine/AnchoredRect.h"
#include "engine/drawing/Picture.h"
#include "engine/input/Pointing.h"
#include "tools/PaintTool.h"

namespace Brantor::Ultrasound {

/// Draws lines on the picture that its object shows, with the trigger of a hand that points there. Their points
/// are shares of the picture.
class PicturePaint : public Brantor::Tools::PaintTool,
                     public Engine::PointerDownHandler,
                     public Engine::PointerUpHandler,
                     public Engine::DragHandler {
public:
    RECORD_ON(PaintTool, PicturePaint)
    static constexpr float Thinnest = 10, Thickest = 100, StartWidth = 20;

    Engine::Color CurrentLineColor = Engine::Color::White();
    float CurrentLineWidth = StartWidth;
    Engine::Event<> OnLineBegun; // also by somebody else in the room

    /// Onto a copy of the picture.
    void DrawOnto(Engine::Picture& picture) const;

    void OnPointerDown(const Engine::PointerEvent& event) override;
    void OnPointerUp(const Engine::PointerEvent&) override { ContinueTool(false); }
    void OnDrag(const Engine::PointerEvent& event) override;
    void OnDragEnd(const Engine::PointerEvent&) override { ContinueTool(false); }
    bool DragsAtOnce() const override { return true; }

protected:
    Brantor::Tools::LineData NewLine() const override { return {CurrentLineColor, CurrentLineWidth, {}}; }
    float Allowed(float brush) const override;
    Engine::Vector3 PointAt(const ModelPointer& pointer) const override;
    float Nearest() const override { return 0.002f; }
    Engine::Vector3 Origin() const override { return Engine::Vector3(0); }
    Engine::SceneObject& CreateLineObject() override;
    void PaintPiece(Engine::Transform& pieces, std::size_t index, const Brantor::Tools::LineData& look,
                    std::vector<Engine::Vector3> points) override;
};

} // namespace Brantor::Ultrasound
